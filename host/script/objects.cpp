// Objects of the script table, and the context that they live in.
#include "host/api/support.h"
#include "host/core/journal.h"
#include "host/core/provide.h"
#include "host/script/context.h"
#include "host/script/strings.h"

namespace host::script {
namespace {

// --- The context

_s_JVContextRec* getPrimary() { return &context(); }
_s_JVObjectRec* getGlobalObject(_s_JVContextRec*) { return globalObject().detach(); }
void enter(_s_JVContextRec* context) { context->enter(); }
void leave(_s_JVContextRec* context) { context->leave(); }
void* alloc(_s_JVContextRec*, void* block, u32 size) {
  if (size > 0) return hostQuenSupport_Realloc(block, size);
  hostQuenSupport_Free(block);
  return nullptr;
}
void registerContextProcs(Callback<JVInitProc> init, Callback<JVTermProc> term, void* data) {
  context().addProcedures(init, term, data);
}
HostBool getEnabled() { return context().documentScriptsEnabled; }
void setEnabled(HostBool on) { context().documentScriptsEnabled = on; }

// --- Making objects

// The object that this makes, as one of the class; null when the engine fails.
template <class Make>
_s_JVObjectRec* create(u16 own, const char* className, const Make& make) {
  return owned(own, attempt([&]() -> ObjectRef {
                 ObjectRef object = make();
                 object->objectClass = context().classNamed(className);
                 context().runAdders(object.get());
                 return object;
               }));
}

_s_JVObjectRec* createObject(_s_JVContextRec*, u16 own, const char* className, _s_JVObjectRec*) {
  const bool isArray = className && std::string_view(className) == "Array";
  return create(own, className, [&] { return isArray ? newArray({}) : newObject(); });
}

_s_JVObjectRec* createWithProto(_s_JVContextRec*, u16 own, const char* className, _s_JVObjectRec* prototype) {
  return create(own, className, [&] { return newObject(prototype); });
}

_s_JVObjectRec* createArrayFromVals(_s_JVContextRec*, _s_JVValRec** values, i32 count, u16 own) {
  std::vector<Value> elements;
  for (i32 i = 0; i < count; ++i) elements.push_back(values[i] ? values[i]->content : Value{});
  return owned(own, attempt([&] { return newArray(elements); }));
}

void destroy(_s_JVObjectRec* object) {
  const Context::Call call;  // an object that nobody else holds is finalised at the end
  release(object);
}

_s_JVContextRec* getContext(_s_JVObjectRec*) { return &context(); }

// --- What an object is

JVClass* getClass(_s_JVObjectRec* object) { return object ? context().classOf(object) : nullptr; }
const char* classGetName(JVClass* objectClass) { return objectClass ? objectClass->name.c_str() : nullptr; }
const char* getClassName(_s_JVObjectRec* object) { return classGetName(getClass(object)); }

bool isAlive(_s_JVObjectRec* object) { return object && object->engineObject; }

HostBool isArrayObject(_s_JVObjectRec* object) { return isAlive(object) && isArray(object); }

i32 getLen(_s_JVObjectRec* object) {
  if (!isAlive(object)) return 0;
  return attempt([&] { return saturated<i32>(toNumber(getProperty(object, "length"))); });
}

// --- Properties

HostBool get(_s_JVObjectRec* object, _s_JVValRec* key, _s_JVValRec* result) {
  if (!isAlive(object) || !key) return 0;
  result->content = attempt([&] { return getProperty(object, key->content); });
  return 1;
}

HostBool set(_s_JVObjectRec* object, _s_JVValRec* key, _s_JVValRec* value) {
  if (!isAlive(object) || !key) return 0;
  return attempt([&]() -> HostBool {
    setProperty(object, key->content, value ? value->content : Value{});
    return 1;
  });
}

HostBool deleteProp(_s_JVObjectRec* object, const char* name) {
  if (!isAlive(object)) return 0;
  return attempt([&]() -> HostBool {
    deleteProperty(object, Value::ofString(engineString(name)));
    return 1;
  });
}

// A property that is still there, unless its getter fails.
std::optional<Value> readable(_s_JVObjectRec* object, const Value& key) {
  try {
    if (hasOwnProperty(object, key)) return getProperty(object, key);
  } catch (...) {
  }
  return {};
}

template <std::string (*nameFor)(std::string_view)>
HostBool enumerate(_s_JVObjectRec* object, Callback<JVEnumProc> procedure, void* data) {
  if (!isAlive(object)) return 0;
  const ObjectRef held(object);
  const Context::Call call;
  if (context().classOf(object)->name == "String") return 1;
  for (const std::string& key : propertyNames(object)) {
    std::optional<Value> value = readable(object, Value::ofString(key));
    if (!value) continue;
    const Context::Scope scope;
    _s_JVValRec record{std::move(*value)};
    const std::string name = nameFor(key) + std::string(2, '\0');
    if (!procedure(object, name.c_str(), &record, data)) break;
  }
  return 1;
}

HostBool callMethod(_s_JVObjectRec* object, const char* name, _s_JVObjectRec* args, _s_JVValRec* result) {
  if (!isAlive(object)) return 0;
  return attempt([&]() -> HostBool {
    ObjectRef list(args);
    if (args && !isArray(args)) list = newArray(std::vector{Value::ofObject(list)});
    Value answer = call(getProperty(object, Value::ofString(engineString(name))), object, list.get());
    if (result) result->content = std::move(answer);
    return 1;
  });
}

void prepareResult(_s_JVObjectRec*) { note("hostJV_ObjectPrepareResult"); }
void setTypeName(_s_JVContextRec*, _s_JVObjectRec*, const char* name) {
  note(std::string("hostJV_ObjectSetTypeName ") + (name ? name : ""));
}

template <Attribute attribute>
void setPropertyAttribute(_s_JVObjectRec* object, _s_JVValRec* name, HostBool on) {
  if (isAlive(object) && name) setAttribute(object, name->content, attribute, on);
}

HostBool getPropertyReadOnly(_s_JVObjectRec* object, _s_JVValRec* name) {
  return isAlive(object) && name && isReadOnly(object, name->content);
}

// --- Private data

void setPrivateData(_s_JVObjectRec* object, const char* key, void* data) {
  if (!object || !key) return;
  if (data)
    object->privateData[key] = data;
  else
    object->privateData.erase(key);
}

void* getPrivateData(_s_JVObjectRec* object, const char* key) {
  if (!object || !key) return nullptr;
  markIfDead(*object);
  return object->datum(key);
}

void registerClientObject(Callback<JVAdderProc> adder, const char* className, void*) {
  context().addAdder(adder, className);
}

const Provided provided{{hostJV_ContextGetPrimary, getPrimary},
                        {hostJV_ContextGetGlobalObject, getGlobalObject},
                        {hostJV_ContextEnter, enter},
                        {hostJV_ContextLeave, leave},
                        {hostJV_ContextAlloc, alloc},
                        {hostJV_RegisterContextProcs, registerContextProcs},
                        {hostJV_GetEnabled, getEnabled},
                        {hostJV_SetEnabled, setEnabled},
                        {hostJV_ObjectCreate, createObject},
                        {hostJV_ObjectCreateWithProto, createWithProto},
                        {hostJV_ObjectCreateArrayFromVals, createArrayFromVals},
                        {hostJV_ObjectAcquire, acquire},
                        {hostJV_ObjectDestroy, destroy},
                        {hostJV_ObjectGetContext, getContext},
                        {hostJV_ObjectGetClass, getClass},
                        {hostJV_ClassGetName, classGetName},
                        {hostJV_ObjectGetClassName, getClassName},
                        {hostJV_ObjectIsArrayObject, isArrayObject},
                        {hostJV_ObjectGetLen, getLen},
                        {hostJV_ObjectGet, get},
                        {hostJV_ObjectSet, set},
                        {hostJV_ObjectDeleteProp, deleteProp},
                        {hostJV_ObjectEnum, enumerate<utf8Of>},
                        {hostJV_ObjectEnumUnicode, enumerate<bigEndianOf>},
                        {hostJV_ObjectCallMethod, callMethod},
                        {hostJV_ObjectPrepareResult, prepareResult},
                        {hostJV_ObjectSetTypeName, setTypeName},
                        {hostJV_ObjectSetPropertyReadOnly, setPropertyAttribute<Attribute::ReadOnly>},
                        {hostJV_ObjectSetPropertyPermanent, setPropertyAttribute<Attribute::Permanent>},
                        {hostJV_ObjectSetPropertyEnumerable, setPropertyAttribute<Attribute::Enumerable>},
                        {hostJV_ObjectGetPropertyReadOnly, getPropertyReadOnly},
                        {hostJV_ObjectSetPrivateData, setPrivateData},
                        {hostJV_ObjectGetPrivateData, getPrivateData},
                        {hostJV_RegisterClientObject, registerClientObject}};

}  // namespace
}  // namespace host::script
