// The standard containers on host memory. An allocation that fails raises error 2 and leaves the container as
// the standard says.
#pragma once

#include <functional>
#include <list>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "plugin/foundation/base/memory.h"

// A standard container that itself lives in host memory too when made with `new`.
template <class Standard>
class miContainer : public Standard, public CmiAlloc {
 public:
  using Standard::Standard;
  miContainer() = default;
  miContainer(Standard contents) : Standard(std::move(contents)) {}
};

template <class T>
using miVector = miContainer<std::vector<T, CmiAllocator<T>>>;
template <class Key, class Value, class Less = std::less<Key>>
using miMap = miContainer<std::map<Key, Value, Less, CmiAllocator<std::pair<const Key, Value>>>>;
template <class T, class Less = std::less<T>>
using miSet = miContainer<std::set<T, Less, CmiAllocator<T>>>;
template <class T, class Less = std::less<T>>
using miMultiset = miContainer<std::multiset<T, Less, CmiAllocator<T>>>;
template <class T>
using miList = miContainer<std::list<T, CmiAllocator<T>>>;
using miBasicString = miContainer<std::basic_string<char, std::char_traits<char>, CmiAllocator<char>>>;
