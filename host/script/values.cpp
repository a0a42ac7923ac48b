// Values of the script table. Only objects live in the engine.
#include "host/api/extra.h"
#include "host/core/provide.h"
#include "host/script/context.h"
#include "host/script/strings.h"

namespace host::script {
namespace {

// The deleter casts back to the record's type because deleting through void* would not run the
// destructor, and the content's string and object reference would not be released.
_s_JVValRec* newValue(u16 own, Value content) {
  return owned(own, new _s_JVValRec{std::move(content)},
               [](void* item) { delete static_cast<_s_JVValRec*>(item); });
}

// The context argument goes unused here and in the other create functions; the new value starts as
// undefined, the default of Value.
_s_JVValRec* create(_s_JVContextRec*, u16 own) { return newValue(own, {}); }
_s_JVValRec* createBoolean(_s_JVContextRec*, u16 own, HostBool value) {
  return newValue(own, Value::ofBoolean(value));
}
template <class Number>
_s_JVValRec* createNumber(_s_JVContextRec*, u16 own, Number value) {
  return newValue(own, Value::ofNumber(value));
}
_s_JVValRec* createString(_s_JVContextRec*, u16 own, const char* string) {
  return newValue(own, Value::ofString(engineString(string)));
}
// Sets the type kJVText directly, but keeps the string in the engine's form, so reading it back
// takes the same path as for createString.
Value ofText(const _t_QSTextRec* text) { return {kJVText, 0, engineString(text), {}}; }
_s_JVValRec* createText(_s_JVContextRec*, u16 own, const _t_QSTextRec* text) {
  return newValue(own, ofText(text));
}
_s_JVValRec* createObject(_s_JVContextRec*, u16 own, _s_JVObjectRec* object) {
  return newValue(own, Value::ofObject(ObjectRef(object)));
}
// The content is copied into a record of its own, so later writes to the source do not show in the
// copy. A null source gives null here, whereas setVal turns it into undefined.
_s_JVValRec* createVal(_s_JVContextRec*, u16 own, _s_JVValRec* source) {
  return source ? newValue(own, source->content) : nullptr;
}

// The call is declared first so that it is still open during the delete and ends after it. Null is
// allowed, as deleting null does nothing.
void destroy(_s_JVValRec* value) {
  const Context::Call call;  // an object that goes with it is finalised at the end
  delete value;
}

// Values do not record a context: whichever value is asked, the answer is the one that context()
// gives.
_s_JVContextRec* getContext(_s_JVValRec* value) { return value ? &context() : nullptr; }

// --- Reading

i32 getType(_s_JVValRec* value) { return value ? value->content.type : kJVUndefined; }
// The type is tested first, so isCallable is asked about objects alone; null is no function.
HostBool isFunction(_s_JVValRec* value) {
  return value && value->content.type == kJVObject && isCallable(value->content);
}
HostBool getBool(_s_JVValRec* value) { return value && toBoolean(value->content); }
// Converting can throw ScriptException, as for an object whose conversion is itself a script;
// hence the attempt. A null value reads as 0.
double getDouble(_s_JVValRec* value) {
  return value ? attempt([&] { return toNumber(value->content); }) : 0;
}
// Both integer readings go through getDouble and so share its conversion and its 0 for null. A
// double holds every i32 and u32 exactly, so the detour loses no digits.
i32 getInt32(_s_JVValRec* value) { return saturated<i32>(getDouble(value)); }
u32 getUns32(_s_JVValRec* value) { return saturated<u32>(getDouble(value)); }

// Keeps "no string" apart from an empty string: a null value gives an empty optional, for which
// the three getters below answer null, while "" is a string like others and is converted.
std::optional<std::string> stringOf(_s_JVValRec* value) {
  if (!value) return {};
  return attempt([&] { return std::optional(toString(value->content)); });
}

// The stored bytes can't be handed out as they are: a character beyond U+FFFF is kept as two
// surrogates of three bytes, which utf8Of joins into one of four.
char* getString(_s_JVValRec* value, u16 own) {
  const auto string = stringOf(value);
  return string ? newString(own, utf8Of(*string)) : nullptr;
}
// The same string with two bytes a unit behind a mark: "A" comes out as FE FF 00 41.
char* getUCString(_s_JVValRec* value, u16 own) {
  const auto string = stringOf(value);
  return string ? newString(own, bigEndianOf(*string)) : nullptr;
}
_t_QSTextRec* getText(_s_JVValRec* value) {
  const auto string = stringOf(value);
  if (!string) return nullptr;
  const std::u16string units = unitsOf(*string);
  // The length is in bytes, not units: three units are passed as 6.
  return hostQSExtra_TextFromSizedUnicode(units.data(), static_cast<i32>(units.size() * 2), kTextUtf16);
}

// A string has no object to hand out, so one is made for it at this call. Writing properties to
// that object leaves the value itself as it was.
_s_JVObjectRec* getObject(_s_JVValRec* value, u16 own) {
  if (!value) return nullptr;
  const Value& content = value->content;
  return owned(own, content.isString() ? newStringObject(content.string) : content.object);
}

// --- Writing

void set(_s_JVValRec* value, Value content) {
  // The call has to be open before the assignment drops the old content. The content comes by
  // value, so setting a value to itself through setVal works: the copy exists before anything is
  // replaced. The record must not be null.
  const Context::Call call;  // an object that is replaced is finalised at the end
  value->content = std::move(content);
}
void setBoolean(_s_JVValRec* value, HostBool content) { set(value, Value::ofBoolean(content)); }
template <class Number>
void setNumber(_s_JVValRec* value, Number content) {
  set(value, Value::ofNumber(content));
}
void setString(_s_JVValRec* value, const char* content) {
  set(value, Value::ofString(engineString(content)));
}
void setText(_s_JVValRec* value, const _t_QSTextRec* content) { set(value, ofText(content)); }
void setObject(_s_JVValRec* value, _s_JVObjectRec* content) {
  set(value, Value::ofObject(ObjectRef(content)));
}
void setNull(_s_JVValRec* value) { set(value, Value::null()); }
void setUndefined(_s_JVValRec* value) { set(value, {}); }
void setVal(_s_JVValRec* destination, _s_JVValRec* source) {
  set(destination, source ? source->content : Value{});
}

// Pairs the operations of the table with the functions above when this constant is constructed,
// during static initialisation. The number templates are named with their type, since one body
// serves three operations.
const Provided provided{{hostJV_ValCreate, create},
                        {hostJV_ValCreateBoolean, createBoolean},
                        {hostJV_ValCreateInt32, createNumber<i32>},
                        {hostJV_ValCreateUns32, createNumber<u32>},
                        {hostJV_ValCreateDouble, createNumber<double>},
                        {hostJV_ValCreateString, createString},
                        {hostJV_ValCreateText, createText},
                        {hostJV_ValCreateObject, createObject},
                        {hostJV_ValCreateVal, createVal},
                        {hostJV_ValDestroy, destroy},
                        {hostJV_ValGetContext, getContext},
                        {hostJV_ValGetType, getType},
                        {hostJV_ValIsFunction, isFunction},
                        {hostJV_ValGetBool, getBool},
                        {hostJV_ValGetDouble, getDouble},
                        {hostJV_ValGetInt32, getInt32},
                        {hostJV_ValGetUns32, getUns32},
                        {hostJV_ValGetString, getString},
                        {hostJV_ValGetUCString, getUCString},
                        {hostJV_ValGetText, getText},
                        {hostJV_ValGetObject, getObject},
                        {hostJV_ValSetBoolean, setBoolean},
                        {hostJV_ValSetInt32, setNumber<i32>},
                        {hostJV_ValSetUns32, setNumber<u32>},
                        {hostJV_ValSetDouble, setNumber<double>},
                        {hostJV_ValSetString, setString},
                        {hostJV_ValSetText, setText},
                        {hostJV_ValSetObject, setObject},
                        {hostJV_ValSetNull, setNull},
                        {hostJV_ValSetUndefined, setUndefined},
                        {hostJV_ValSetVal, setVal}};

}  // namespace
}  // namespace host::script
