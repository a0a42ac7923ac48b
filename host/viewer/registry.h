// What extensions registered by address, each entry with a procedure that tells whose it is.
#pragma once

#include <algorithm>
#include <vector>

#include "host/api/callback.h"
#include "host/core/extensions.h"

namespace host {

inline bool owns(const Extension& extension, AnyCallback procedure) {
  return procedure && extension.owns(reinterpret_cast<const void*>(procedure.get()));
}

template <class Record>
class Registry {
 public:
  // Nothing for null and for what is there already.
  void add(Record* record, AnyCallback procedure) {
    if (record && std::find(records_.begin(), records_.end(), record) == records_.end()) {
      records_.push_back(record);
      owners_.push_back(procedure);
    }
  }
  void remove(Record* record) {
    removeIf([&](size_t i) { return records_[i] == record; });
  }
  // The records may be gone already: only the procedures' addresses are looked at.
  void forget(const Extension& extension) {
    removeIf([&](size_t i) { return owns(extension, owners_[i]); });
  }
  const std::vector<Record*>& all() const { return records_; }

 private:
  template <class Test>
  void removeIf(Test test) {
    for (size_t i = records_.size(); i-- > 0;) {
      if (!test(i)) continue;
      records_.erase(records_.begin() + i);
      owners_.erase(owners_.begin() + i);
    }
  }
  std::vector<Record*> records_;
  std::vector<AnyCallback> owners_;
};

}  // namespace host
