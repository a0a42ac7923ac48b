// Which references of a document lead somewhere. For a new file also which objects it needs: those that
// others in it refer to.
#pragma once

#include <algorithm>
#include <unordered_set>
#include <vector>

#include "host/cos/document_state.h"

namespace host::cos {

// Numbers of objects. They are mostly low, so that a bit for each is little.
class NumberSet {
 public:
  bool contains(u32 number) const {
    return number < kMostObjects ? number < low_.size() && low_[number] : high_.contains(number);
  }
  // False when it was there.
  bool insert(u32 number) {
    if (contains(number)) return false;
    if (number >= kMostObjects) return high_.insert(number).second;
    if (number >= low_.size()) low_.resize(std::max<size_t>(number + 1, 2 * low_.size()));
    return low_[number] = true;
  }

 private:
  std::vector<bool> low_;
  std::unordered_set<u32> high_;
};

class WantedObjects {
 public:
  explicit WantedObjects(_t_CosDoc& doc) : doc_(doc) {}

  // From now on the object of each reference that is kept will be wanted.
  void beginFile();
  // False when the object is gone.
  bool keeps(const Reference& reference);
  // Calls write(number) once for each wanted object, also for those that are wanted meanwhile.
  template <class Procedure>
  void each(Procedure write);

  // Whether it was wanted at any time.
  bool contains(u32 number) const { return noted_.contains(number); }
  Slot findInMemory(u32 number) const {
    return isFile_ && !inMemory_.contains(number) ? 0 : doc_.objects.find(number);
  }

 private:
  _t_CosDoc& doc_;
  bool isFile_ = false;
  std::vector<u32> waiting_;  // to be written, the last one first
  NumberSet inMemory_;        // most objects of a large file aren't, and this tells faster than the store
  NumberSet noted_;
  bool hasGenerations_ = false;  // then a number alone doesn't tell whether a reference is good
};

template <class Procedure>
void WantedObjects::each(Procedure write) {
  while (!waiting_.empty()) {
    const u32 number = waiting_.back();
    waiting_.pop_back();
    // What an object refers to follows it: mostly that is near it in the old file too, and wanted together.
    const auto before = static_cast<std::ptrdiff_t>(waiting_.size());
    write(number);
    std::reverse(waiting_.begin() + before, waiting_.end());
  }
}

}  // namespace host::cos
