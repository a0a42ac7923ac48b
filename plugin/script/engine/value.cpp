#include "plugin/script/engine/value.h"

#include <optional>

#include "plugin/script/engine/script_event.h"

namespace CJV {

// --- values ---

Val::Val(_s_JVValRec* value)
    : m_value(callForResult(hostJV_ValCreateVal, Context(value), u16{0}, value), Holder()) {}

Val::Val(const Object& object) : Val(object.context()) { *this = static_cast<_s_JVObjectRec*>(object); }

Val::operator std::string() const {
  const HostBlock<char> string(call(hostJV_ValGetString, m_value.get(), u16{0}));
  return string ? string.get() : "";
}

Val::operator SharedText() const { return SharedText(call(hostJV_ValGetText, m_value.get()), true, true); }

HostBlock<char> Val::getUCBuffer() const {
  return HostBlock<char>(call(hostJV_ValGetUCString, m_value.get(), u16{0}));
}

bool Val::isArray() const { return type() == kJVObject && Object(*this).isArray(); }
i32 Val::len() const { return isArray() ? Object(*this).len() : 0; }

// --- objects ---

Object::Object(const char* className, _s_JVObjectRec* prototype, _s_JVObjectRec* parent,
               const Context& context)
    : m_object(prototype ? callForResult(hostJV_ObjectCreateWithProto, context, u16{0}, className, prototype)
                         : callForResult(hostJV_ObjectCreate, context, u16{0}, className, parent)) {}

Object::Object(_s_JVObjectRec* object) {
  if (object) call(hostJV_ObjectAcquire, object);
  m_object.reset(object);
}

Object::Object(const Val& value) : m_object(callForResult(hostJV_ValGetObject, value, u16{0})) {}

std::string Object::name() const {
  const char* const name = call(hostJV_ObjectGetClassName, m_object.get());
  return name ? name : "";
}

// --- properties ---

Proxy::operator Val() const {
  Val value(m_object.context());
  const ExceptionHandler exceptions(m_object.context());
  if (!call(hostJV_ObjectGet, m_object, m_key, value)) raiseInternalException();
  exceptions.raisePending();
  return value;
}

bool Proxy::Known() const {
  const ExceptionHandler ignored(m_object.context());
  const Val value(m_object.context());
  return call(hostJV_ObjectGet, m_object, m_key, value) && !value.isUndefined();
}

const Proxy& Proxy::operator=(const Val& value) const {
  const ExceptionHandler exceptions(m_object.context());
  const bool isSet = call(hostJV_ObjectSet, m_object, m_key, value);
  exceptions.raisePending();
  if (!isSet) raiseInternalException();
  return *this;
}

// --- methods ---

Val Proxy::operator()(std::initializer_list<Val> arguments, StackHandling stack) const {
  if (arguments.size() == 0) return callWith(nullptr, stack);
  miVector<_s_JVValRec*> list(arguments.begin(), arguments.end());
  return apply(Object::own(callForResult(hostJV_ObjectCreateArrayFromVals, m_object.context(), list.data(),
                                         static_cast<i32>(list.size()), u16{0})),
               stack);
}

Val Proxy::apply(const Object& arguments, StackHandling stack) const {
  if (!arguments) raiseInternalException();
  return callWith(arguments, stack);
}

Val Proxy::callWith(_s_JVObjectRec* arguments, StackHandling stack) const {
  const Context context = m_object.context();
  const ExceptionHandler exceptions(context);
  const Val result(context);
  const std::string method(m_key);
  const bool isDone = guarded([&] {
    std::optional<ScriptEvent> event;
    if (stack == kExternalEvent) event.emplace(context, "External");
    return hostJV_ObjectCallMethod(m_object, method.c_str(), arguments, result) != 0;
  });
  exceptions.raisePending();
  if (isDone) return result;
  // It may have been kept for whoever asks first.
  const Val exception(context);
  if (call(hostJV_GetPendingException, context, exception)) raiseException(exception);
  raiseInternalException();
}

// --- going over elements and properties ---

Val::const_iterator::const_iterator(const Val& container, i32 index)
    : m_container(&container), m_index(index) {
  if (container.isArray()) {
    if (index == -1) m_index = container.len();
    return;
  }
  if (container.type() != kJVObject) return;
  const auto keep = [](_s_JVObjectRec*, const char* name, _s_JVValRec* value, void* keys) -> HostBool {
    static_cast<miVector<SharedText>*>(keys)->push_back(SharedText(Val(name, Context(value))));
    return 1;
  };
  guard([&] { hostJV_ObjectEnum(Object(container), keep, &m_keys); }, swallow);
  if (index == -1) m_index = static_cast<i32>(m_keys.size());
}

std::pair<Val, Val> Val::const_iterator::getPair() const {
  const Context context(static_cast<_s_JVValRec*>(*m_container));
  if (m_container->isArray()) return {Val(m_index, context), (*m_container)[m_index]};
  if (m_index < 0 || m_index >= std::ssize(m_keys)) raiseInternalException();
  const Val key(static_cast<const _t_QSTextRec*>(m_keys[static_cast<size_t>(m_index)]), context);
  return {key, (*m_container)[key]};
}

Val::const_iterator Val::begin() const { return {*this, 0}; }
Val::const_iterator Val::end() const { return {*this, -1}; }

// --- making objects ---

Val docObject(_t_PDDoc* document) {
  return Val(Object::own(callForResult(hostJV_DocObjFromPDDoc, document)));
}

Val newObject(const Context& context, const char* className) { return Val(Object(className, context)); }

Val newObject(const Context& context, const char* className, const Val& parent) {
  return Val(Object(className, nullptr, Object(parent), context));
}

}  // namespace CJV
