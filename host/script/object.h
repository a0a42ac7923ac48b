// Script objects as native code holds them: one record for each, made when native code first meets it and
// kept until the engine has given the object up and nobody holds a reference any more.
#pragma once

#include <exception>
#include <list>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "host/api/script.h"

struct JVClass {
  std::string name;
};

namespace host::script {

// A procedure that scripts call by name.
struct Member {
  enum class Kind { Getter, Setter, Method };
  Kind kind;
  std::string name;
  AnyCallback procedure;
};

}  // namespace host::script

struct _s_JVObjectRec {
  void* engineObject = nullptr;  // null once the script object is gone
  u32 references = 0;            // while there are any, the engine keeps the object
  u32 holdingSlot = 0;           // where it does
  JVClass* objectClass = nullptr;
  std::map<std::string, void*, std::less<>> privateData;
  // Of objects that stand for something native: whether that is still there. Null: it always is.
  bool (*isThere)(const _s_JVObjectRec&) = nullptr;
  std::vector<const host::script::Member*> members;
  Callback<JVPropertyProc> genericGetter, genericSetter;
  Callback<JVDestructProc> destruct;
  bool isFinalised = false;
  std::exception_ptr carried;  // the host error that this exception object takes through a script
  std::list<_s_JVObjectRec>::iterator self;

  void* datum(std::string_view key) const {
    const auto at = privateData.find(key);
    return at == privateData.end() ? nullptr : at->second;
  }
};

namespace host::script {

// One more, one less. A null object is ignored.
void acquire(_s_JVObjectRec* object);
void release(_s_JVObjectRec* object) noexcept;

// For the engine: an object that native code meets for the first time, and one that no script can reach any
// more. The latter's finaliser waits until it is called for.
_s_JVObjectRec& addRecord(void* engineObject);
void removeRecord(_s_JVObjectRec& record);
void becameUnreachable(_s_JVObjectRec& record) noexcept;
void everythingBecameUnreachable() noexcept;
void runFinalisers() noexcept;

// One reference to a script object, or none.
class ObjectRef {
 public:
  ObjectRef() = default;
  explicit ObjectRef(_s_JVObjectRec* object) : object_(object) { acquire(object); }
  ObjectRef(const ObjectRef& other) : ObjectRef(other.object_) {}
  ObjectRef(ObjectRef&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  ~ObjectRef() { release(object_); }
  ObjectRef& operator=(ObjectRef other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  _s_JVObjectRec* get() const { return object_; }
  _s_JVObjectRec* operator->() const { return object_; }
  explicit operator bool() const { return object_ != nullptr; }
  // The reference is the caller's now.
  _s_JVObjectRec* detach() { return std::exchange(object_, nullptr); }

 private:
  _s_JVObjectRec* object_ = nullptr;
};

// Takes over the caller's reference.
inline ObjectRef adopt(_s_JVObjectRec* object) {
  ObjectRef reference(object);
  release(object);
  return reference;
}

// What a script value holds; booleans stand in `number`.
struct Value {
  JVValType type = kJVUndefined;
  double number = 0;
  std::string string;  // as the engine keeps it
  ObjectRef object;

  static Value null() { return {kJVNull, 0, {}, {}}; }
  static Value ofBoolean(bool value) { return {kJVBoolean, value ? 1.0 : 0.0, {}, {}}; }
  static Value ofNumber(double value) { return {kJVNumber, value, {}, {}}; }
  static Value ofString(std::string engineString) { return {kJVString, 0, std::move(engineString), {}}; }
  static Value ofObject(ObjectRef object) {
    return object ? Value{kJVObject, 0, {}, std::move(object)} : null();
  }

  bool isString() const { return type == kJVString || type == kJVText; }
  bool isGiven() const { return type != kJVUndefined && type != kJVNull; }
};

}  // namespace host::script

namespace host::script {

// Sets "Dead" and takes the native data away once the native side is gone.
void markIfDead(_s_JVObjectRec& object);

// Those that scripts or native code can still reach, oldest first.
std::vector<ObjectRef> livingObjects();

}  // namespace host::script

struct _s_JVValRec {
  host::script::Value content;
};
