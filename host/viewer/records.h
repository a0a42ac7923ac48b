// Records that others filled in, read whole whatever their size.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <type_traits>

#include "host/api/types.h"

namespace host {

// A copy in which every member that lies beyond the record's own size is empty.
template <class Record>
Record readRecord(const Record* record) {
  static_assert(std::is_trivially_copyable_v<Record>);
  Record copy;
  std::memset(static_cast<void*>(&copy), 0, sizeof copy);
  // Shorter forms end at a member that is as wide as a pointer.
  const std::size_t size =
      std::min<std::size_t>(record->size, sizeof copy) / alignof(Record) * alignof(Record);
  std::memcpy(static_cast<void*>(&copy), record, size);
  return copy;
}

}  // namespace host
