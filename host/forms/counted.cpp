#include "host/forms/counted.h"

#include "host/api/pdfedit.h"
#include "host/core/provide.h"

namespace host {

void acquire(Counted* object) {
  if (object) ++object->references;
}

void release(Counted* object) {
  if (object && --object->references == 0) delete object;
}

namespace {

void objectAcquire(void* object) { acquire(static_cast<Counted*>(object)); }
void objectRelease(void* object) { release(static_cast<Counted*>(object)); }
i32 objectGetType(void* element) { return element ? static_cast<Counted*>(element)->type() : 0; }

const Provided provided{
    {hostPDFEditRead_ObjectAcquire, objectAcquire},
    {hostPDFEditRead_ObjectRelease, objectRelease},
    {hostPDFEditRead_ObjectGetType, objectGetType},
};

}  // namespace
}  // namespace host
