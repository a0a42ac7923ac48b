// Script values and objects that C++ code can work with as a script does:
//
//   CJV::Val document = CJV::docObject(pdDoc);
//   CJV::Val field = document["getField"]({CJV::Val("Signature1", context)}, CJV::kExternalEvent);
//   std::string type(CJV::Val(field["type"]));
//
// Each owns its value, or one reference to its object. An engine call that fails raises error 1; an exception
// of a script raises the code that it carries, else 1.
#pragma once

#include <initializer_list>
#include <iterator>
#include <string>

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/base/memory.h"
#include "plugin/script/engine/context.h"
#include "plugin/script/engine/smart_ptr.h"

namespace CJV {

class Object;
class Proxy;

// Whether a method called from here runs under an event of its own, ("External", "Exec"), which has no
// privileges. Without one it has those of the caller.
enum StackHandling { kCallersEvent = 0, kExternalEvent = 1 };

// Ends what a wrapper holds, or leaves it to its owner.
template <const auto& destroy>
struct Owner {
  bool isElsewhere = false;
  template <class Record>
  void operator()(Record* record) const {
    if (!isElsewhere) guard([&] { destroy(record); }, swallow);
  }
};

class Val {
 public:
  // Undefined.
  Val() : Val(Context()) {}
  explicit Val(const Context& context) : Val(callForResult(hostJV_ValCreate, context, u16{0}), Holder()) {}
  // With a content as below.
  template <class Content>
  Val(const Content& content, const Context& context) : Val(context) {
    *this = content;
  }
  // A copy.
  explicit Val(_s_JVValRec* value);
  explicit Val(const Object& object);
  Val(const Val& other) : Val(other.m_value.get()) {}
  Val(Val&&) noexcept = default;
  operator _s_JVValRec*() const { return m_value.get(); }

  // --- reading; any type converts as in a script ---

  JVValType type() const { return static_cast<JVValType>(call(hostJV_ValGetType, m_value.get())); }
  bool isUndefined() const { return type() == kJVUndefined; }
  explicit operator bool() const { return call(hostJV_ValGetBool, m_value.get()); }
  explicit operator i32() const { return call(hostJV_ValGetInt32, m_value.get()); }
  explicit operator u32() const { return call(hostJV_ValGetUns32, m_value.get()); }
  explicit operator double() const { return call(hostJV_ValGetDouble, m_value.get()); }
  // UTF-8.
  explicit operator std::string() const;
  explicit operator SharedText() const;
  // FE FF, UTF-16BE, 00 00.
  HostBlock<char> getUCBuffer() const;

  bool isArray() const;
  // 0 for anything but an array.
  i32 len() const;

  // --- writing, into this very value ---

  Val& operator=(const Val& other) { return set(hostJV_ValSetVal, other.m_value.get()); }
  Val& operator=(bool content) { return set(hostJV_ValSetBoolean, HostBool{content}); }
  Val& operator=(HostBool content) { return set(hostJV_ValSetBoolean, content); }
  Val& operator=(i32 content) { return set(hostJV_ValSetInt32, content); }
  Val& operator=(u32 content) { return set(hostJV_ValSetUns32, content); }
  Val& operator=(double content) { return set(hostJV_ValSetDouble, content); }
  // Null is stored as "".
  Val& operator=(const char* content) { return set(hostJV_ValSetString, content); }
  Val& operator=(const std::string& content) { return *this = content.c_str(); }
  Val& operator=(const _t_QSTextRec* content) { return set(hostJV_ValSetText, content); }
  Val& operator=(_s_JVObjectRec* content) { return set(hostJV_ValSetObject, content); }
  void setUndefined() { call(hostJV_ValSetUndefined, m_value.get()); }
  void setNull() { call(hostJV_ValSetNull, m_value.get()); }

  // --- properties; raises error 1 when the value holds no object ---

  template <class Key>
  Proxy operator[](const Key& key) const;

  // The elements of an array, or the properties of any other object.
  class const_iterator;
  const_iterator begin() const;
  const_iterator end() const;

 protected:
  using Holder = Owner<hostJV_ValDestroy>;
  Val(_s_JVValRec* value, Holder holder) : m_value(value, holder) {}

 private:
  template <class Set, class Content>
  Val& set(const Set& operation, Content content) {
    call(operation, m_value.get(), content);
    return *this;
  }

  std::unique_ptr<_s_JVValRec, Holder> m_value;
};

// Reads and writes a value that stays with its owner, such as the result of a method.
class ValRef : public Val {
 public:
  ValRef(_s_JVValRec* value) : Val(value, {.isElsewhere = true}) {}
  ValRef(const ValRef& other) : ValRef(static_cast<_s_JVValRec*>(other)) {}
  using Val::operator=;
  ValRef& operator=(const ValRef& other) {
    Val::operator=(other);
    return *this;
  }
};

// Holds an object or none.
class Object {
 public:
  // None.
  Object() = default;
  // A new one.
  explicit Object(const char* className, const Context& context = {}, _s_JVObjectRec* prototype = nullptr)
      : Object(className, prototype, nullptr, context) {}
  // The parent counts only where there is no prototype. Both may be null.
  Object(const char* className, _s_JVObjectRec* prototype, _s_JVObjectRec* parent, const Context& context);
  // One more reference; null is none.
  Object(_s_JVObjectRec* object);
  // The one in the value. Raises error 1 when there is none.
  explicit Object(const Val& value);
  Object(const Object& other) : Object(other.m_object.get()) {}
  Object(Object&&) noexcept = default;
  Object& operator=(Object other) {
    m_object.swap(other.m_object);
    return *this;
  }
  // Takes over the caller's reference.
  static Object own(_s_JVObjectRec* object) { return Object(object, Holder()); }
  operator _s_JVObjectRec*() const { return m_object.get(); }
  // The primary one for no object.
  Context context() const { return Context(m_object.get()); }

  template <class Key>
  Proxy operator[](const Key& key) const;
  void DeleteProperty(const char* name) const { call(hostJV_ObjectDeleteProp, m_object.get(), name); }

  // The length of an array.
  i32 len() const { return call(hostJV_ObjectGetLen, m_object.get()); }
  i32 arraySize() const { return len(); }
  bool isArray() const { return call(hostJV_ObjectIsArrayObject, m_object.get()); }
  // Its native side is gone.
  bool isDead() const { return getPrivateData("Dead"); }
  // Of its class.
  std::string name() const;
  bool isNamed(const char* className) const { return className && name() == className; }

  void setPreciseCallProc(const char* name, Callback<JVMethodProc> procedure) const {
    call(hostJV_ObjectSetPreciseCallProc, m_object.get(), name, procedure);
  }
  void setPreciseGetProc(const char* name, Callback<JVPropertyProc> procedure) const {
    call(hostJV_ObjectSetPreciseGetProc, m_object.get(), name, procedure);
  }
  void setPreciseSetProc(const char* name, Callback<JVPropertyProc> procedure) const {
    call(hostJV_ObjectSetPreciseSetProc, m_object.get(), name, procedure);
  }
  void setGenericGetProc(Callback<JVPropertyProc> procedure) const {
    call(hostJV_ObjectSetGetProc, m_object.get(), procedure);
  }
  void setGenericSetProc(Callback<JVPropertyProc> procedure) const {
    call(hostJV_ObjectSetSetProc, m_object.get(), procedure);
  }
  Callback<JVPropertyProc> getGenericSetProc() const { return call(hostJV_ObjectGetSetProc, m_object.get()); }
  void setDestructProc(Callback<JVDestructProc> procedure) const {
    call(hostJV_ObjectSetDestructProc, m_object.get(), procedure);
  }
  Callback<JVDestructProc> getDestructProc() const {
    return call(hostJV_ObjectGetDestructProc, m_object.get());
  }

  void setPrivateData(const char* key, void* data) const {
    call(hostJV_ObjectSetPrivateData, m_object.get(), key, data);
  }
  void* getPrivateData(const char* key) const {
    return call(hostJV_ObjectGetPrivateData, m_object.get(), key);
  }

  void setReadOnly(const char* property, bool on) const {
    setAttribute(hostJV_ObjectSetPropertyReadOnly, property, on);
  }
  void setPermanent(const char* property, bool on) const {
    setAttribute(hostJV_ObjectSetPropertyPermanent, property, on);
  }
  void setEnumerable(const char* property, bool on) const {
    setAttribute(hostJV_ObjectSetPropertyEnumerable, property, on);
  }
  bool isReadOnly(const char* property) const {
    return call(hostJV_ObjectGetPropertyReadOnly, m_object.get(), Val(property, context()));
  }

 protected:
  using Holder = Owner<hostJV_ObjectDestroy>;
  Object(_s_JVObjectRec* object, Holder holder) : m_object(object, holder) {}

 private:
  void setAttribute(const Operation<void(_s_JVObjectRec*, _s_JVValRec*, HostBool)>& operation,
                    const char* property, bool on) const {
    call(operation, m_object.get(), Val(property, context()), HostBool{on});
  }

  std::unique_ptr<_s_JVObjectRec, Holder> m_object;
};

// Looks at an object that somebody else keeps.
class ObjectRef : public Object {
 public:
  ObjectRef(_s_JVObjectRec* object) : Object(object, {.isElsewhere = true}) {}
  ObjectRef(const ObjectRef& other) : ObjectRef(static_cast<_s_JVObjectRec*>(other)) {}
  ObjectRef& operator=(const ObjectRef&) = delete;
};

// A property of an object: read when it is converted, written when it is assigned to.
class Proxy {
 public:
  template <class Key>
  Proxy(const Object& object, const Key& key) : m_object(object), m_key(key, object.context()) {}
  Proxy(const Proxy&) = default;

  operator Val() const;
  explicit operator Object() const { return Object(Val(*this)); }
  // Whether it can be read and is not undefined. What it throws is ignored.
  bool Known() const;

  const Proxy& operator=(const Val& value) const;
  const Proxy& operator=(const Proxy& other) const { return *this = Val(other); }
  template <class Content>
  const Proxy& operator=(const Content& content) const {
    return *this = Val(content, m_object.context());
  }

  template <class Key>
  Proxy operator[](const Key& key) const {
    return Object(*this)[key];
  }

  // Calls the method that the property is.
  Val operator()(std::initializer_list<Val> arguments = {}, StackHandling stack = kCallersEvent) const;
  // The same with a list of arguments that is there already.
  Val apply(const Object& arguments, StackHandling stack = kCallersEvent) const;

 private:
  Val callWith(_s_JVObjectRec* arguments, StackHandling stack) const;

  Object m_object;
  Val m_key;
};

class Val::const_iterator {
 public:
  using iterator_category = std::input_iterator_tag;
  using value_type = Val;
  using difference_type = std::ptrdiff_t;
  using pointer = void;
  using reference = Val;

  // Index -1 is the end. The container must outlive this.
  const_iterator(const Val& container, i32 index);

  Val operator*() const { return getPair().second; }
  // The key, a number for an element or a text for a property, and the value. Raises error 1 behind the last
  // property.
  std::pair<Val, Val> getPair() const;
  const_iterator& operator++() {
    ++m_index;
    return *this;
  }
  bool operator==(const const_iterator& other) const { return m_index == other.m_index; }

 private:
  const Val* m_container;
  i32 m_index;
  miVector<SharedText> m_keys;
};

template <class Key>
Proxy Val::operator[](const Key& key) const {
  return Proxy(Object(*this), key);
}
template <class Key>
Proxy Object::operator[](const Key& key) const {
  return Proxy(*this, key);
}

// The script object of a document.
Val docObject(_t_PDDoc* document);
Val newObject(const Context& context, const char* className);
// Raises error 1 for a parent that is no object.
Val newObject(const Context& context, const char* className, const Val& parent);
inline Val newArray(const Context& context) { return newObject(context, "Array"); }

}  // namespace CJV
