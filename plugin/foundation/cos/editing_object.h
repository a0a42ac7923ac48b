// The objects of the host's tables for editing content are counted: fonts, encodings, contents and the rest.
#pragma once

#include <memory>

#include "host/api/pdfedit.h"
#include "plugin/foundation/base/guard.h"

struct ReleaseEditingObject {
  void operator()(void* object) const {
    guard([&] { hostPDFEditRead_ObjectRelease(object); }, swallow);
  }
};

// Holds one reference, such as a creating operation hands over.
template <class T>
using EditingObject = std::unique_ptr<T, ReleaseEditingObject>;
