#include "host/forms/counted.h"

#include "host/api/pdfedit.h"
#include "host/core/provide.h"

namespace host {

void acquire(CountedObject* object) {
  if (object) ++object->references;
}

void release(CountedObject* object) {
  if (object && --object->references == 0) delete object;
}

namespace {

void objectAcquire(void* object) { acquire(static_cast<CountedObject*>(object)); }
void objectRelease(void* object) { release(static_cast<CountedObject*>(object)); }
i32 objectGetType(void* element) { return element ? static_cast<CountedObject*>(element)->type() : 0; }

const Provided provided{
    {hostPDFEditRead_ObjectAcquire, objectAcquire},
    {hostPDFEditRead_ObjectRelease, objectRelease},
    {hostPDFEditRead_ObjectGetType, objectGetType},
};

}  // namespace
}  // namespace host
