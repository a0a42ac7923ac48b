// Memory of the host, from which every block comes that the plug-in keeps or hands on. Whoever gets a block
// releases it with QSIfNotNullFree, or holds it in a HostBlock.
#pragma once

#include <cstring>
#include <memory>
#include <type_traits>

#include "host/api/core.h"
#include "host/api/support.h"

inline void QSIfNotNullFree(void* block) {
  if (block) hostQuenSupport_Free(block);
}

struct HostFree {
  void operator()(void* block) const { QSIfNotNullFree(block); }
};
// Owns a block of plain data, its own or one that the host handed over as a copy.
template <class T>
using HostBlock = std::unique_ptr<T, HostFree>;

// Raises error 2 when memory is exhausted, as all that are "sure". Contents undefined.
inline void* QSSureMalloc(size_t size) {
  void* block = hostQuenSupport_Malloc(size);
  if (!block) hostCore_Raise(kErrOutOfMemory);
  return block;
}

// Zero-filled; null when memory is exhausted or count × size is no size at all.
inline void* QScalloc(size_t count, size_t size) {
  size_t bytes;
  if (__builtin_mul_overflow(count, size, &bytes)) return nullptr;
  void* block = hostQuenSupport_Malloc(bytes);
  if (block) std::memset(block, 0, bytes);
  return block;
}

inline void* QSSureCalloc(size_t count, size_t size) {
  void* block = QScalloc(count, size);
  if (!block) hostCore_Raise(kErrOutOfMemory);
  return block;
}

// The old block stays valid when this raises. A null block is allocated zero-filled; bytes added to an old
// one are undefined.
inline void* QSSureRealloc(void* block, size_t size) {
  if (!block) return QSSureCalloc(1, size);
  void* larger = hostQuenSupport_Realloc(block, size);
  if (!larger) hostCore_Raise(kErrOutOfMemory);
  return larger;
}

// A new block with a copy of the bytes.
inline void* miCopyMem(const void* source, size_t size) {
  void* block = QSSureMalloc(size);
  if (size) std::memcpy(block, source, size);
  return block;
}

// Puts standard containers on host memory.
template <class T>
class CmiAllocator {
 public:
  using value_type = T;
  CmiAllocator() = default;
  template <class Other>
  CmiAllocator(const CmiAllocator<Other>&) {}

  T* allocate(size_t count) { return static_cast<T*>(QSSureCalloc(count, sizeof(T))); }
  void deallocate(T* block, size_t) { QSIfNotNullFree(block); }

  template <class Other>
  bool operator==(const CmiAllocator<Other>&) const {
    return true;
  }
};

// Base of classes whose objects live in host memory: `new` gives them zero-filled storage.
class CmiAlloc {
 public:
  static void* operator new(size_t size) { return QSSureCalloc(size, 1); }
  static void operator delete(void* block) { QSIfNotNullFree(block); }
};
