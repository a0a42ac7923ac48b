#include "host/script/object.h"

#include "host/script/context.h"
#include "host/script/engine.h"

namespace host::script {
namespace {

std::list<_s_JVObjectRec>& living() {
  static auto* const records = new std::list<_s_JVObjectRec>;  // handles may be released at the very end
  return *records;
}

// Waiting for their finalisers.
std::list<_s_JVObjectRec>& unreachable() {
  static auto* const records = new std::list<_s_JVObjectRec>;
  return *records;
}

void finalise(_s_JVObjectRec& record) noexcept {
  if (const auto destruct = std::exchange(record.destruct, nullptr)) {
    const MemberScope scope;  // takes the errors that nobody is there to hear
    try {
      destruct(&record);
    } catch (...) {
    }
  }
  record.isFinalised = true;
  living().splice(living().end(), unreachable(), record.self);
  if (record.references == 0) removeRecord(record);
}

}  // namespace

void acquire(_s_JVObjectRec* object) {
  if (!object) return;
  if (object->references == 0 && object->engineObject) hold(*object);
  ++object->references;
}

void release(_s_JVObjectRec* object) noexcept {
  if (!object || object->references == 0 || --object->references > 0) return;
  if (object->engineObject)
    letGo(*object);
  else if (object->isFinalised)
    removeRecord(*object);
}

_s_JVObjectRec& addRecord(void* engineObject) {
  _s_JVObjectRec& record = living().emplace_back();
  record.engineObject = engineObject;
  record.self = std::prev(living().end());
  return record;
}

void removeRecord(_s_JVObjectRec& record) { living().erase(record.self); }

void becameUnreachable(_s_JVObjectRec& record) noexcept {
  record.engineObject = nullptr;
  unreachable().splice(unreachable().end(), living(), record.self);
}

void everythingBecameUnreachable() noexcept {
  for (auto at = living().begin(); at != living().end();) {
    _s_JVObjectRec& record = *at++;
    if (record.engineObject) becameUnreachable(record);
  }
}

void runFinalisers() noexcept {
  static bool running = false;
  if (running) return;
  running = true;
  while (!unreachable().empty()) finalise(unreachable().front());
  running = false;
}

void markIfDead(_s_JVObjectRec& object) {
  if (!object.isThere || object.isThere(object)) return;
  object.isThere = nullptr;
  for (const char* key : {"PDDoc", "Field", "CosDoc"}) object.privateData.erase(key);
  object.privateData["Dead"] = reinterpret_cast<void*>(1);
}

std::vector<ObjectRef> livingObjects() {
  collectGarbage();  // an object that waits for the collector must not come back
  std::vector<ObjectRef> objects;
  for (_s_JVObjectRec& record : living())
    if (record.engineObject) objects.emplace_back(&record);
  return objects;
}

}  // namespace host::script
