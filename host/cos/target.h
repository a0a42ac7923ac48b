// What a handle leads to. A dead handle leads to the null object.
#pragma once

#include "host/core/work.h"
#include "host/cos/document_state.h"

namespace host::cos {

inline const Object kNullObject;

struct Target {
  explicit Target(CosObj obj) : doc(documentOf(obj)), slot(doc && doc->objects.has(obj.slot) ? obj.slot : 0) {
    work.spend(kReached);
  }
  const Object& object() const { return slot ? doc->objects[slot] : kNullObject; }
  template <class T>
  const T* as() const {
    return object().as<T>();
  }
  bool isNull() const { return object().isNull(); }

  _t_CosDoc* doc;
  Slot slot;
};

}  // namespace host::cos
