#include "host/script/host_objects.h"

#include "host/api/cos.h"
#include "host/script/context.h"

namespace host::script {
namespace {

// A root tells whether its document is still open.
bool fdfIsThere(const _s_JVObjectRec& object) {
  const auto key = reinterpret_cast<u64>(object.datum("Root"));
  return hostCos_ObjGetDoc({static_cast<u32>(key >> 32), static_cast<u32>(key)});
}

}  // namespace

void makeHostObjects() {
  for (const char* name : {"App", "Security", "Feat"})
    setProperty(globalObject().get(), name, Value::ofObject(newClassObject(name)));
}

ObjectRef newFdfObject(_t_CosDoc* fdf) {
  const CosObj root = hostCos_DocGetRoot(fdf);
  const u64 key = u64{root.document} << 32 | root.slot;
  return newClassObject("FDF", {{"CosDoc", fdf}, {"Root", reinterpret_cast<void*>(key)}}, fdfIsThere);
}

ObjectRef newClassObject(const char* className, NativeData data, bool (*isThere)(const _s_JVObjectRec&)) {
  Context& engine = context();  // the first object of all starts it
  ObjectRef object = newObject();
  object->objectClass = engine.classNamed(className);
  object->privateData = std::move(data);
  object->isThere = isThere;
  engine.runAdders(object.get());
  return object;
}

}  // namespace host::script
