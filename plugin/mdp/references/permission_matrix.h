// What each level of certification lets people do, in the host's numbers of objects and operations.
#pragma once

#include "host/api/verane.h"

class PermissionMatrix {
 public:
  static constexpr u32 kObjects = 10, kOperations = 29;

  // A level that doesn't exist allows only what all do.
  explicit PermissionMatrix(i32 level = kMDPNoChanges);

  // False outside the matrix.
  bool allows(u32 object, u32 operation) const {
    return object < kObjects && operation < kOperations && m_entries[object][operation] > 0;
  }
  void copyTo(u16 (*matrix)[kOperations]) const;

 private:
  u16 m_entries[kObjects][kOperations] = {};
};
