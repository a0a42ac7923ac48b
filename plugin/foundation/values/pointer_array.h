// An array of pointers that grows and shrinks by itself. It never owns what they point to.
#pragma once

#include "host/api/callback.h"
#include "host/api/types.h"

struct PointerArray {
  // Chooses where a new item goes, from 0 to count.
  using Place = Callback<i32(PointerArray* array, void* item)>;
  // -1 when a belongs behind b, 1 when before it, 0 when they are equal.
  using Compare = Callback<i32(void* data, void* a, void* b)>;

  i32 count = 0;
  i32 capacity = 0;
  Place place;  // null appends
  void** items = nullptr;
};

// Empty, released with ArrayDelete.
PointerArray* ArrayNew(PointerArray::Place place = nullptr);
void ArrayDelete(PointerArray* array);

inline i32 ArrayGetCount(const PointerArray* array) { return array->count; }
// The index is below the count, here and in ArrayDeleteItem.
inline void* ArrayGetItem(const PointerArray* array, i32 index) { return array->items[index]; }
// The first place of this pointer, or -1.
i32 ArrayGetItemIndex(const PointerArray* array, const void* item);

// Answers the index at which the item was put.
i32 ArrayAddItem(PointerArray* array, void* item);
void ArrayDeleteItem(PointerArray* array, i32 index);
// Makes room for a count of items, and gives room back when half of it isn't used.
void ArrayCheck(PointerArray* array, i32 needed);

// Equal items may change places.
void ArraySort(PointerArray* array, PointerArray::Compare compare, void* data);
// Ascending: items that are strings, and items that are 32-bit numbers themselves.
i32 ArrayCompareStrings(void* data, void* a, void* b);
i32 ArrayCompareUnsignedLongs(void* data, void* a, void* b);
