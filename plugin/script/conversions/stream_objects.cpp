/*
 * Joins host streams and script objects in both directions. A host stream becomes a "Stream"
 * object whose private data has the bare stream and a CAgg that holds the object's share of it;
 * the two are set and cleared together. A script object becomes a host stream whose procedures
 * call its `read` or `write` and which keeps a reference to it. An object that already has a host
 * stream gives back that one, so nothing is wrapped twice. Bytes cross as pairs of hexadecimal
 * digits.
 */
#include "plugin/script/conversions/stream_objects.h"

#include <algorithm>
#include <charconv>
#include <string>
#include <string_view>

#include "plugin/script/engine/member_call.h"
#include "plugin/script/engine/safe_call.h"
#include "plugin/script/engine/script_event.h"

namespace {

// --- bytes as digits ---

std::string digitsOf(std::string_view bytes) {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string digits;
  digits.reserve(2 * bytes.size());
  // Taken as unsigned, since a negative char from 0x80 on would give a negative index. The high
  // half comes first: 0x4F becomes "4f".
  for (const u8 byte : bytes) {
    digits += kDigits[byte >> 4];
    digits += kDigits[byte & 15];
  }
  return digits;
}

// Other characters are passed over, and a last digit without a partner is dropped.
std::string bytesOfDigits(std::string_view digits) {
  std::string bytes;
  // The first digit of a pair that is still open, or -1. In "4 fz1" the 4 waits over the blank, f
  // completes 0x4F, z is passed over, and the 1 is left without a partner.
  int high = -1;
  for (const char& character : digits) {
    int value = 0;
    // Given one character at a time, from_chars takes digits and letters a to f in either case,
    // and fails on a sign, a blank or an x.
    if (std::from_chars(&character, &character + 1, value, 16).ec != std::errc()) continue;
    if (high < 0)
      high = value;
    else
      bytes += static_cast<char>(std::exchange(high, -1) << 4 | value);
  }
  return bytes;
}

// --- "Stream" objects ---

// The stream itself, as other plug-ins look for it, and the value by which the object has its share of it.
constexpr char kStream[] = "QSStm", kShare[] = "QSStmShare";

_t_QSStmRec* streamOf(_s_JVObjectRec* object) {
  return static_cast<_t_QSStmRec*>(hostJV_ObjectGetPrivateData(object, kStream));
}

CAgg* shareOf(_s_JVObjectRec* object) {
  return static_cast<CAgg*>(hostJV_ObjectGetPrivateData(object, kShare));
}

void readStream(MemberCall& call) {
  i32 count = 4096;
  call.parse({{"nBytes", kArgNumber, 1, 1, &count}});
  // A negative count would become a huge size below.
  if (count < 0) refuse(kScriptBadArgument, "nBytes must be 0 or more");
  std::string bytes;
  // An object that has given up its stream answers an empty string.
  if (_t_QSStmRec* const stream = streamOf(call.object)) {
    count = std::min(count, kMaxScriptRead);
    bytes.resize(static_cast<size_t>(count));
    // The first resize makes room for all that was asked, this one cuts it to what came: 10 bytes
    // asked with 3 left give 6 digits.
    bytes.resize(static_cast<size_t>(hostQuenSupport_StreamRead(bytes.data(), 1, count, stream)));
  }
  call.result = digitsOf(bytes);
}

void writeStream(MemberCall& call) {
  const char* digits = "";
  call.parse({{"cHex", kArgString, 0, 0, &digits}});
  _t_QSStmRec* const stream = streamOf(call.object);
  // Without a stream there are no bytes, so the loop doesn't touch the null pointer and the answer
  // is 0.
  const std::string bytes = stream ? bytesOfDigits(digits) : "";
  const i32 count = static_cast<i32>(bytes.size());
  // The stream may take fewer bytes than it is offered, so the rest is offered again. A call that
  // takes none ends in an error, as the loop would otherwise not end.
  for (i32 done = 0; done < count;) {
    const i32 written = hostQuenSupport_StreamWrite(bytes.data() + done, 1, count - done, stream);
    if (written < 1) refuse(kScriptFailed);
    done += written;
  }
  // Counts bytes, not digits: "4f0a" answers 2.
  call.result = count;
}

// --- script objects as streams; each holds a reference to its object ---

// The answer of the method; undefined when it fails or throws.
CJV::Val ask(const CJV::Object& object, const char* method, const CJV::Val& argument) {
  const CJV::Context context = object.context();
  const EngineBracket bracket(context);
  // Keeps what the method throws away from the host code that happens to read or write the stream.
  const CJV::ExceptionHandler ignored(context);
  _s_JVValRec* arguments[] = {argument};
  CJV::Val answer(context);
  if (!JVObjectSafeCall(object, method, hostJV_ObjectCreateArrayFromVals(context, arguments, 1, 1), answer))
    answer.setUndefined();
  return answer;
}

i32 readFromScript(char* buffer, i32 count, void* data) {
  const CJV::ObjectRef object = static_cast<_s_JVObjectRec*>(data);
  const CJV::Val digits = ask(object, "read", CJV::Val(count, object.context()));
  // A failed call leaves undefined, which comes out as -1 and so differs from an empty string,
  // which gives 0 bytes.
  if (digits.type() != kJVString) return -1;
  // Copies at most `count` bytes; whatever the script answers beyond that is lost and can't
  // overrun the buffer.
  return static_cast<i32>(bytesOfDigits(std::string(digits)).copy(buffer, static_cast<size_t>(count)));
}

i32 writeToScript(const char* buffer, i32 count, void* data) {
  const CJV::ObjectRef object = static_cast<_s_JVObjectRec*>(data);
  const std::string digits = digitsOf({buffer, static_cast<size_t>(count)});
  const i32 written = static_cast<i32>(ask(object, "write", CJV::Val(digits, object.context())));
  // The script's answer may be any number; one that can't be a count of these bytes is taken as
  // nothing written.
  return written < 0 || written > count ? 0 : written;
}

// Gives back the reference that ownOrNewStream acquired, when the host closes the stream.
void letGo(void* object) { hostJV_ObjectDestroy(static_cast<_s_JVObjectRec*>(object)); }

template <class Open>
_t_QSStmRec* ownOrNewStream(_s_JVObjectRec* object, bool* close, Open open) {
  _t_QSStmRec* stream = streamOf(object);
  // True for a new stream, which the caller has to close; the object's own must be left open.
  if (close) *close = !stream;
  if (stream) return stream;
  stream = open();
  // Acquired after the stream is open: if opening raises, there is no reference left over that
  // letGo would have to give back.
  hostJV_ObjectAcquire(object);
  return stream;
}

}  // namespace

// --- to scripts ---

_s_JVObjectRec* QSStmToJVObject(_s_JVContextRec* context, u16 own, _t_QSStmRec* stream, bool finalise) {
  return QSStmToJVObject(context, own, CAgg(stream, finalise));
}

_s_JVObjectRec* QSStmToJVObject(_s_JVContextRec* context, u16 own, CAgg stream) {
  const CJV::ObjectRef object = CJV::callForResult(hostJV_ObjectCreate, context, own, "Stream", nullptr);
  object.setPreciseCallProc("read", method<readStream>);
  object.setPreciseCallProc("write", method<writeStream>);
  object.setDestructProc(QSStmJVObjectFinalizeProc);
  // Must come before the next line, which moves the value away.
  object.setPrivateData(kStream, stream.toQSStm());
  // This CAgg belongs to the object; QSStmJVObjectFinalizeProc deletes it, be it as destructor or
  // by an earlier call.
  object.setPrivateData(kShare, new CAgg(std::move(stream)));
  return object;
}

HostBool QSStmJVObjectFinalizeProc(_s_JVObjectRec* object) {
  // Deleted at the end of the function, when both entries are cleared, so nothing that runs while
  // the stream closes finds an old pointer. A second call gets null and changes nothing.
  const std::unique_ptr<CAgg> share(shareOf(object));
  hostJV_ObjectSetPrivateData(object, kShare, nullptr);
  hostJV_ObjectSetPrivateData(object, kStream, nullptr);
  return 1;
}

void JVObjectQSStmGotClosed(_s_JVObjectRec* object) {
  // Tells the share not to close the stream, which the caller has done already, before the share
  // is dropped.
  if (CAgg* const share = shareOf(object)) share->toQSStm(false);
  QSStmJVObjectFinalizeProc(object);
}

// --- from scripts ---

bool JVObjectIsStream(_s_JVObjectRec* candidate) {
  const CJV::ObjectRef object = candidate;
  // Looking up a property can run a getter of the script; what that throws is dropped.
  const CJV::ExceptionHandler ignored(object.context());
  const auto hasMethod = [&](const char* name) {
    const CJV::Val value(object.context());
    return hostJV_ObjectGet(object, CJV::Val(name, object.context()), value) && hostJV_ValIsFunction(value);
  };
  return object.isNamed("Stream") || hasMethod("read") || hasMethod("write");
}

_t_QSStmRec* JVObjectToRdQSStm(_s_JVObjectRec* object, bool* close) {
  static constexpr _t_QSStmProcsRec kProcedures{.read = readFromScript, .destroy = letGo};
  return ownOrNewStream(object, close,
                        [&] { return hostQuenSupport_HandlerStreamOpen(&kProcedures, object); });
}

_t_QSStmRec* JVObjectToWrQSStm(_s_JVObjectRec* object, bool* close) {
  return ownOrNewStream(object, close,
                        [&] { return hostQuenSupport_ProcWriteStreamOpen(writeToScript, letGo, object); });
}

// Tells beforehand what *close would be. It is also true for a "Stream" object that has given up
// its stream, which getCosObj uses to answer just once.
bool JVObjectStreamShouldClose(_s_JVObjectRec* object) { return !streamOf(object); }

CAgg JVObjectToStreamAgg(_s_JVObjectRec* object) {
  // A copy of the share, so the stream stays open while either the object or the value still holds
  // it.
  if (const CAgg* const share = shareOf(object)) return *share;
  bool close = false;
  _t_QSStmRec* const stream = JVObjectToRdQSStm(object, &close);
  // A new stream is closed by the value; one found in the object without a share is left to its
  // owner.
  return CAgg(stream, close);
}
