// The operations of the "Cos" table on objects. Those on documents stand in document_operations.cpp.
#include <algorithm>
#include <cmath>
#include <cstring>

#include "host/api/error.h"
#include "host/core/memory.h"
#include "host/core/provide.h"
#include "host/core/streams.h"
#include "host/core/work.h"
#include "host/cos/document_state.h"
#include "host/cos/filters.h"
#include "host/cos/jpeg2000.h"
#include "host/cos/stream_data.h"
#include "host/cos/target.h"

namespace host::cos {
namespace {

// What 1.0 is in 16.16 fixed point: 1.5 is 98304.
constexpr double kFixedOne = 65536;
// An array that somebody extends to a wild index must not fill the memory.
constexpr i32 kLongestArray = 1 << 24;

// Since it never returns, callers may use the pointer they tested right behind the call.
[[noreturn]] void raiseWrongType(i32 code = kErrWrongType) { throw HostError{code, "type of object"}; }

// The dictionary of a dictionary or stream; slot 0 for the null object.
Target dictionary(CosObj obj) {
  Target target(obj);
  // A stream is replaced by its dictionary here, so what calls this function works on streams
  // without a case of its own.
  if (const Stream* stream = target.as<Stream>()) target.slot = stream->dict;
  // This has to come before the type test: an object that reads as null is no dictionary, and
  // would raise an error instead of being answered as empty.
  if (target.isNull()) target.slot = 0;
  if (target.slot && !target.as<Dict>()) raiseWrongType(kErrNotDict);
  return target;
}

// Works as dictionary() does: slot 0 for what reads as null, an error for any other type. Callers
// test the slot before they use the items.
Target array(CosObj obj) {
  Target target(obj);
  if (target.isNull()) target.slot = 0;
  if (target.slot && !target.as<Array>()) raiseWrongType();
  return target;
}

// The same for changing: the null object can't be changed.
Target changeable(const Target& target) {
  // Reading functions take slot 0 as an empty container; those that write pass through here first,
  // so that they never write into slot 0.
  if (!target.slot) throw HostError{kErrBadParameter, "the null object can't be changed"};
  return target;
}

// The slot of a value to be put into a container of this document; 0 for what reads as null.
Slot valueFor(const _t_CosDoc* doc, CosObj value) {
  const Target target(value);
  // Null is tested before the document, so a null object may come from anywhere. Another object
  // must belong to this document, because a slot number means nothing in another one.
  if (target.isNull()) return 0;
  if (target.doc != doc) throw HostError{kErrBadParameter, "object of another document"};
  return target.slot;
}

// The type of the value picks the type of the object: an i32 makes an integer, a bool a boolean.
// Callers must therefore hand over exactly the type they mean, as newBoolean does with its
// comparison.
CosObj newObject(_t_CosDoc* doc, HostBool indirect, decltype(Object::value) value) {
  requireOpen(doc);
  return {doc->number, doc->add(std::move(value), indirect != 0)};
}

// --- creating ---------------------------------------------------------------------------------

CosObj newNull() { return {}; }
CosObj newInteger(_t_CosDoc* doc, HostBool indirect, i32 value) { return newObject(doc, indirect, value); }
CosObj newBoolean(_t_CosDoc* doc, HostBool indirect, HostBool value) {
  return newObject(doc, indirect, value != 0);
}
// The size that the caller expects is ignored; the array starts empty and grows as items are put
// in.
CosObj newArray(_t_CosDoc* doc, HostBool indirect, i32) { return newObject(doc, indirect, Array{}); }
CosObj newDict(_t_CosDoc* doc, HostBool indirect, i32) { return newObject(doc, indirect, Dict{}); }

CosObj newFixed(_t_CosDoc* doc, HostBool indirect, QSFixed value) {
  // Five decimals tell all values of 16.16 apart, and 0.45 stays 0.45 in the file.
  return newObject(doc, indirect, Real{std::round(value / kFixedOne * 1e5) / 1e5});
}

CosObj newName(_t_CosDoc* doc, HostBool indirect, Atom name) {
  // The test in newObject would come too late, since the name table of the document is used for
  // the argument before that call.
  requireOpen(doc);
  return newObject(doc, indirect, doc->names.id(name));
}

// The length decides, not a zero byte, so the string may hold zero bytes. A null pointer is
// accepted only together with length 0.
CosObj newString(_t_CosDoc* doc, HostBool indirect, const char* bytes, i32 length) {
  if (length < 0 || (length > 0 && !bytes)) throw HostError{kErrBadParameter, "string length"};
  return newObject(doc, indirect,
                   String(length ? std::string(bytes, static_cast<size_t>(length)) : std::string()));
}

// A negative length reads until the source ends. A source that ends early gives fewer bytes and no
// error, so callers must go by the size of the result.
std::string readSource(_t_QSStmRec* source, i32 length) {
  if (!source) throw HostError{kErrBadParameter, "no source of stream data"};
  std::string bytes;
  const size_t wanted = length < 0 ? std::string::npos : static_cast<size_t>(length);
  while (bytes.size() < wanted) {
    char piece[1 << 14];
    // Never asks for more than is still wanted, so nothing behind the data is taken from the
    // source: 20000 bytes are read as 16384 and 3616 when the source fills each piece. A short
    // read is no end; only 0 is.
    const size_t count = source->read(piece, std::min(sizeof piece, wanted - bytes.size()));
    if (count == 0) break;
    bytes.append(piece, count);
  }
  return bytes;
}

// Builds three objects that hold each other: the length in the dictionary, the dictionary in the
// stream. With plain set the data is still to be encoded, and the filter in the attributes says
// how; otherwise the bytes are stored as they come and must already fit the filters named there.
CosObj newStream(_t_CosDoc* doc, HostBool, _t_QSStmRec* source, i32, HostBool plain, CosObj attributes,
                 CosObj, i32 length) {
  requireOpen(doc);
  std::string bytes = readSource(source, length);
  ObjectStore& objects = doc->objects;
  Target own = dictionary(attributes);
  if (!own.slot) {
    own.slot = doc->add(Dict{}, false);
  } else if (own.doc != doc || own.object().number || own.object().holder) {
    // A dictionary of another document, one with an object number or one that already has a holder
    // is copied, because it must belong to this stream alone and gets a new Length below. A free
    // one of this document is taken over itself, so the caller's handle then shows the stream's
    // own dictionary.
    own.slot = doc->add(*Target(copyObject(attributes, *doc, false)).as<Dict>(), false);
  }
  if (plain) {
    const std::vector<Filter> filters = filtersOf(objects, own.slot);
    if (filters.size() > 1 || (filters.size() == 1 && filters[0].name != "FlateDecode"))
      throw HostError{kErrBadParameter, "no encoder for this filter"};
    // Without a filter plain data stays as it is. The only encoder is the one for FlateDecode.
    if (!filters.empty()) bytes = deflate(bytes);
  }
  // Taken after the encoding, since Length counts the bytes as they are stored. The number is held
  // at the largest i32 when the data is longer.
  const Slot size = doc->add(static_cast<i32>(std::min<size_t>(bytes.size(), INT32_MAX)), false);
  objects.unread(size).holder = own.slot;
  objects.put(own.slot, doc->names.id("Length"), size);
  // A stream is made indirect whatever the caller asked for, because PDF knows no direct streams.
  const Slot stream = doc->add(Stream{own.slot, std::make_shared<StreamData>(std::move(bytes))}, true);
  // The dictionary had to exist before the stream that names it, so its holder can be set only
  // now.
  objects.unread(own.slot).holder = stream;
  return {doc->number, stream};
}

// --- any object ---------------------------------------------------------------------------------

i32 objGetType(CosObj obj) { return static_cast<i32>(Target(obj).object().value.index()); }
_t_CosDoc* objGetDoc(CosObj obj) {
  const Target target(obj);
  return target.isNull() ? nullptr : target.doc;
}
HostBool objIsIndirect(CosObj obj) {
  const Target target(obj);
  // Object number 0 marks a direct object.
  return !target.isNull() && target.object().number != 0;
}
u16 objGetGeneration(CosObj obj) {
  const Target target(obj);
  return target.isNull() ? 0 : target.object().generation;
}
// Compares the handles, not the contents: two integers of value 5 in different slots are not
// equal.
HostBool objEqual(CosObj a, CosObj b) { return a == b; }
// Orders handles by document and then by slot, whatever the objects hold. That is enough for
// sorting and searching, and it gives 0 just for two handles of the same slot and document.
i32 objCompare(CosObj a, CosObj b) {
  if (a.document != b.document) return a.document < b.document ? -1 : 1;
  return a.slot == b.slot ? 0 : a.slot < b.slot ? -1 : 1;
}

CosObj objCopy(CosObj obj, _t_CosDoc* destination, HostBool deep) {
  requireOpen(destination);
  return copyObject(obj, *destination, deep != 0);
}

void objDestroy(CosObj obj) {
  const Target target(obj);
  if (target.slot) target.doc->destroy(target.slot);
}

// The object that stands for a key in enumerations.
CosObj keyName(_t_CosDoc& doc, NameId key) {
  // One name object for each key and document, made at first use and kept in keyNames. Later
  // enumerations hand out the same handle again instead of adding an object each time.
  auto [known, isNew] = doc.keyNames.try_emplace(key);
  if (isNew) {
    known->second = doc.add(key, false);
    doc.objects.unread(known->second).isKeyName = true;
  }
  return {doc.number, known->second};
}

// Dictionaries hand over key and value, arrays the item and a null object. The procedure ends it
// by returning 0, which is also the result; other types have nothing to enumerate and give 1.
HostBool objEnum(CosObj container, Callback<HostBool(CosObj, CosObj, void*)> procedure, void* data) {
  Target target(container);
  if (const Stream* stream = target.as<Stream>()) target.slot = stream->dict;
  // The whole container is charged for before the first call, even if the procedure stops early.
  work.spend(target.object().size());
  if (const Dict* dict = target.as<Dict>()) {
    // A copy, because the procedure may put or remove entries, which would upset a loop over the
    // dictionary itself. Entries added meanwhile are not visited.
    const auto entries = dict->entries;
    for (const auto& [key, slot] : entries) {
      // The procedure may have closed the document in the previous round, so it is looked up again
      // before target.doc is touched.
      if (!documentOf(container)) return 0;
      const CosObj value = target.doc->handle(slot);
      // Entries whose value reads as null are left out, as PDF treats them like missing ones.
      if (value != CosObj{} && !procedure(keyName(*target.doc, key), value, data)) return 0;
    }
  } else if (const Array* array = target.as<Array>()) {
    const auto items = array->items;
    for (const Slot slot : items) {
      if (!documentOf(container)) return 0;
      // Null items are handed over, unlike null entries of a dictionary, so that the procedure can
      // count positions.
      if (!procedure(target.doc->handle(slot), {}, data)) return 0;
    }
  }
  return 1;
}

// --- scalars and strings -----------------------------------------------------------------------------

double numberValue(CosObj number) {
  const Target target(number);
  // Integers and reals are both numbers to the caller; any other type raises an error, and so does
  // the null object.
  if (const i32* integer = target.as<i32>()) return *integer;
  const Real* real = target.as<Real>();
  if (!real) raiseWrongType();
  return real->value;
}

// Casting a double that doesn't fit into an i32 is undefined in C++, so it is clamped first: 3e9
// gives 2147483647.
i32 saturate(double value) {
  return static_cast<i32>(
      std::clamp<double>(value, std::numeric_limits<i32>::min(), std::numeric_limits<i32>::max()));
}

// Cuts towards zero: 2.7 gives 2 and -2.7 gives -2.
i32 integerValue(CosObj number) { return saturate(std::trunc(numberValue(number))); }
// Rounds to the nearest step: 0.45 gives 29491. From 32768 upwards the product no longer fits, and
// the largest fixed value comes out.
QSFixed fixedValue(CosObj number) { return saturate(std::round(numberValue(number) * kFixedOne)); }
float floatValue(CosObj number) { return static_cast<float>(numberValue(number)); }

HostBool booleanValue(CosObj boolean) {
  const bool* value = Target(boolean).as<bool>();
  if (!value) raiseWrongType();
  return *value;
}

Atom nameValue(CosObj name) {
  const Target target(name);
  // A null object gives kNoAtom rather than an error, while any other type but a name raises one.
  if (target.isNull()) return kNoAtom;
  const NameId* value = target.as<NameId>();
  if (!value) raiseWrongType(kErrNotName);
  return target.doc->names.atom(*value);
}

// The view points at the bytes of the stored string, not at a copy, so it is good only as long as
// that object keeps its value. The length is optional and counts all bytes, zero bytes included.
std::string_view bytesOf(CosObj string, i32* length) {
  const String* value = Target(string).as<String>();
  if (!value) raiseWrongType(kErrNotString);
  work.spend(std::ssize(value->bytes()));
  if (length) *length = static_cast<i32>(value->bytes().size());
  return value->bytes();
}

const char* stringValue(CosObj string, i32* length) { return bytesOf(string, length).data(); }

char* stringValueCopy(CosObj string, i32* length) {
  const std::string_view bytes = bytesOf(string, length);
  // Reaches two bytes past the view, so it relies on String keeping two zero bytes behind its
  // contents. "A" becomes a block of three bytes while length says 1; two zeros end a UTF-16 text
  // as well.
  return newBlock({bytes.data(), bytes.size() + 2});  // with the zero bytes behind it
}

// The length tells the full size even when less is copied: 10 bytes into a buffer of 4 copy 4 and
// report 10. No zero byte is added. With a size of 0 or less the buffer isn't touched and may be
// null.
void stringCopyToBuffer(CosObj string, char* buffer, i32 bufferSize, i32* length) {
  const std::string_view bytes = bytesOf(string, length);
  const size_t count = std::min(bytes.size(), static_cast<size_t>(std::max(0, bufferSize)));
  if (count > 0) std::memcpy(buffer, bytes.data(), count);
}

void stringSetHexForm(CosObj string, HostBool hex) {
  // Called only for its test of the type, so that the flag is never set on anything but a string.
  bytesOf(string, nullptr);
  const Target target(string);
  target.doc->objects[target.slot].isHex = hex != 0;
}

// --- dictionaries --------------------------------------------------------------------------------------

CosObj dictGet(CosObj dict, Atom key) {
  const Target target = dictionary(dict);
  // Keys are kept as ids of the document's own name table, so the atom is translated first.
  return target.slot ? target.doc->handle(target.as<Dict>()->get(target.doc->names.id(key))) : CosObj{};
}

HostBool dictKnown(CosObj dict, Atom key) {
  const Target target(dict);
  // The type is tested here because dictGet raises an error for a wrong one, while this question
  // is simply answered with 0. A key whose value reads as null counts as unknown.
  return (target.as<Dict>() || target.as<Stream>()) && dictGet(dict, key) != CosObj{};
}

void dictPut(CosObj dict, Atom key, CosObj value) {
  const Target target = changeable(dictionary(dict));
  // A value that reads as null arrives as 0, which is what dictRemove passes: putting null removes
  // the key.
  target.doc->put(target.slot, target.doc->names.id(key), valueFor(target.doc, value));
}

void dictRemove(CosObj dict, Atom key) {
  const Target target = dictionary(dict);
  // Removing from the null object does nothing, whereas putting into it raises an error.
  if (target.slot) target.doc->put(target.slot, target.doc->names.id(key), 0);
}

// --- arrays ----------------------------------------------------------------------------------------------

i32 arrayLength(CosObj obj) {
  const Target target = array(obj);
  return target.slot ? static_cast<i32>(target.as<Array>()->items.size()) : 0;
}

CosObj arrayGet(CosObj obj, i32 index) {
  const Target target = array(obj);
  // An index outside the array, negative ones included, gives the null object and no error.
  return index >= 0 && index < arrayLength(obj) ? target.doc->handle(target.as<Array>()->items[size_t(index)])
                                                : CosObj{};
}

void arrayInsert(CosObj obj, i32 index, CosObj value) {
  const Target target = changeable(array(obj));
  if (index < 0) throw HostError{kErrBadParameter, "array index"};
  // An index behind the end appends: 9 in an array of 3 items inserts at 3. No gap is filled here,
  // unlike in arrayPut.
  target.doc->insertItem(target.slot, size_t(std::min(index, arrayLength(obj))), valueFor(target.doc, value));
}

void arrayPut(CosObj obj, i32 index, CosObj value) {
  const Target target = changeable(array(obj));
  if (index < 0 || index >= kLongestArray) throw HostError{kErrBadParameter, "array index"};
  // Checked before the array grows, so that a value of another document is refused without leaving
  // the array longer.
  const Slot slot = valueFor(target.doc, value);
  // Fills up to and including the index with nulls, so that there is an item to replace. With 2
  // items and index 4 it inserts at 2, 3 and 4, and the value then replaces the null at 4.
  for (i32 end = arrayLength(obj); end <= index; ++end) target.doc->insertItem(target.slot, size_t(end), 0);
  target.doc->replaceItem(target.slot, size_t(index), slot);
}

void arrayRemoveNth(CosObj obj, i32 index) {
  const Target target = changeable(array(obj));
  // An index outside the array is ignored, but the null object has already raised an error above.
  if (index >= 0 && index < arrayLength(obj)) target.doc->removeItem(target.slot, size_t(index));
}

void arrayRemove(CosObj obj, CosObj element) {
  changeable(array(obj));
  // Relies on arrayRemoveNth to ignore an index that lies outside the array.
  arrayRemoveNth(obj, indexIn(obj, element));
}

// --- streams -----------------------------------------------------------------------------------------------

// Reads encoded data piece by piece.
class EncodedStream : public _t_QSStmRec {
 public:
  // Takes a share in the data rather than a pointer to the stream object.
  explicit EncodedStream(std::shared_ptr<const StreamData> data) : reader_(std::move(data)) {}
  // Hands out at most the rest of the current piece, so a short read doesn't mean the end: with a
  // piece of 100 bytes and a buffer of 64 the reads give 64 and 36. An empty piece from the reader
  // gives 0, the end.
  size_t read(char* buffer, size_t size) override {
    if (done_ == piece_.size()) {
      // Both are 0 at first, so the first read fetches a piece. Later a new one is fetched only
      // when the old one is used up.
      piece_ = reader_.next();
      done_ = 0;
    }
    const size_t count = piece_.copy(buffer, size, done_);
    done_ += count;
    return count;
  }

 private:
  StreamDataReader reader_;
  std::string piece_;
  size_t done_ = 0;
};

CosObj streamDict(CosObj obj) {
  const Target target(obj);
  const Stream* stream = target.as<Stream>();
  // What is no stream gives the null object here, while streamLength raises an error for it.
  return stream ? target.doc->handle(stream->dict) : CosObj{};
}

i32 streamLength(CosObj obj) {
  const Stream* stream = Target(obj).as<Stream>();
  if (!stream) raiseWrongType();
  // The length of the data as stored, that is, still encoded. Longer data is reported as the
  // largest i32.
  return static_cast<i32>(std::min<i64>(stream->data->length(), INT32_MAX));
}

// The mode sets how strict the reading is. 2 decodes and takes whatever comes out, 3 gives null
// for damaged data or filters that are left over, 4 raises an error for damage or a wrong length,
// and 5 also demands a sound JPEG 2000 image. Any other mode hands out the encoded bytes.
_t_QSStmRec* streamOpen(CosObj obj, i32 mode) {
  const Target target(obj);
  const Stream* stream = target.as<Stream>();
  if (!stream) raiseWrongType();
  if (mode < 2 || mode > 5) return new EncodedStream(stream->data);
  const std::vector<Filter> filters = filtersOf(target.doc->objects, stream->dict);
  // Everything is decoded before the stream is handed out, since the verdict on damage must be
  // known first. Only the encoded mode reads piece by piece.
  Decoded decoded = decodeAndJudge(stream->data->bytes(), filters);
  if (mode == 3 && (decoded.isDamaged || decoded.hasFiltersLeft)) return nullptr;
  // A wrong length counts in modes 4 and 5 only; 2 and 3 pass over it.
  const bool isSound = !decoded.isDamaged && !stream->hasWrongLength;
  if ((mode >= 4 && !isSound) || (mode == 5 && !isSoundJpeg2000(decoded.bytes)))
    throw HostError{kErrFailed, "damaged stream"};
  return newByteStream(std::move(decoded.bytes));
}

const Provided provided{
    {hostCos_NewNull, newNull},
    {hostCos_NewInteger, newInteger},
    {hostCos_NewFixed, newFixed},
    {hostCos_NewBoolean, newBoolean},
    {hostCos_NewName, newName},
    {hostCos_NewString, newString},
    {hostCos_NewArray, newArray},
    {hostCos_NewDict, newDict},
    {hostCos_NewStream, newStream},
    {hostCos_ObjGetType, objGetType},
    {hostCos_ObjGetDoc, objGetDoc},
    {hostCos_ObjIsIndirect, objIsIndirect},
    {hostCos_ObjGetGeneration, objGetGeneration},
    {hostCos_ObjEqual, objEqual},
    {hostCos_ObjCompare, objCompare},
    {hostCos_ObjCopy, objCopy},
    {hostCos_ObjDestroy, objDestroy},
    {hostCos_ObjEnum, objEnum},
    {hostCos_IntegerValue, integerValue},
    {hostCos_FixedValue, fixedValue},
    {hostCos_FloatValue, floatValue},
    {hostCos_DoubleValue, numberValue},
    {hostCos_BooleanValue, booleanValue},
    {hostCos_NameValue, nameValue},
    {hostCos_StringValue, stringValue},
    {hostCos_StringValueCopy, stringValueCopy},
    {hostCos_StringCopyToBuffer, stringCopyToBuffer},
    {hostCos_StringSetHexForm, stringSetHexForm},
    {hostCos_DictGet, dictGet},
    {hostCos_DictKnown, dictKnown},
    {hostCos_DictPut, dictPut},
    {hostCos_DictRemove, dictRemove},
    {hostCos_ArrayLength, arrayLength},
    {hostCos_ArrayGet, arrayGet},
    {hostCos_ArrayPut, arrayPut},
    {hostCos_ArrayInsert, arrayInsert},
    {hostCos_ArrayRemove, arrayRemove},
    {hostCos_ArrayRemoveNth, arrayRemoveNth},
    {hostCos_StreamDict, streamDict},
    {hostCos_StreamLength, streamLength},
    {hostCos_StreamOpen, streamOpen},
};

}  // namespace

}  // namespace host::cos
