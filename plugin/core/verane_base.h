// Base of the plug-in's long-lived classes: objects in host memory that can tell whether they count.
#pragma once

#include <utility>

#include "plugin/foundation/base/memory.h"

class CVeraneBase : public CmiAlloc {
 public:
  virtual ~CVeraneBase() = default;
  // Whoever hands out an object that isn't valid hands out null instead.
  virtual bool IsValid() const { return m_valid; }

 protected:
  explicit CVeraneBase(bool valid) : m_valid(valid) {}

 private:
  const bool m_valid;
};

// True once a process for each class: only the first object of a class that is meant to exist once is valid.
template <class Single>
bool isFirstInstance() {
  static bool instantiated = false;
  return !std::exchange(instantiated, true);
}
