#include "plugin/foundation/values/pointer_array.h"

#include <algorithm>
#include <new>

#include "plugin/foundation/base/memory.h"
#include "plugin/foundation/text/strings.h"

namespace {

constexpr i32 kStep = 8;

i32 order(bool behind, bool before) { return before - behind; }

}  // namespace

PointerArray* ArrayNew(PointerArray::Place place) {
  auto* array = new (QSSureCalloc(1, sizeof(PointerArray))) PointerArray;
  array->place = place;
  return array;
}

void ArrayDelete(PointerArray* array) {
  QSIfNotNullFree(array->items);
  QSIfNotNullFree(array);
}

i32 ArrayGetItemIndex(const PointerArray* array, const void* item) {
  const i32 index =
      static_cast<i32>(std::find(array->items, array->items + array->count, item) - array->items);
  return index < array->count ? index : -1;
}

i32 ArrayAddItem(PointerArray* array, void* item) {
  const i32 index = array->place ? array->place(array, item) : array->count;
  ArrayCheck(array, array->count + 1);
  void** at = array->items + index;
  std::copy_backward(at, array->items + array->count, array->items + array->count + 1);
  *at = item;
  ++array->count;
  return index;
}

void ArrayDeleteItem(PointerArray* array, i32 index) {
  void** at = array->items + index;
  std::copy(at + 1, array->items + array->count, at);
  ArrayCheck(array, --array->count);
}

void ArrayCheck(PointerArray* array, i32 needed) {
  const i32 wanted = needed / kStep * kStep + kStep;
  if (wanted <= array->capacity && wanted > array->capacity / 2) return;
  array->items =
      static_cast<void**>(QSSureRealloc(array->items, static_cast<size_t>(wanted) * sizeof(void*)));
  array->capacity = wanted;
}

// A Shell sort: it needs no more of `compare` than its answers, so a poor order ends too.
void ArraySort(PointerArray* array, PointerArray::Compare compare, void* data) {
  const i32 count = array->count;
  void** items = array->items;
  for (i32 gap = count; gap > 1;) {
    gap = gap <= 4 ? 1 : static_cast<i32>((5 * i64{gap} - 1) / 11);
    for (i32 i = count - gap - 1; i >= 0; --i) {
      void* item = items[i];
      i32 place = i;
      for (; place + gap < count && compare(data, item, items[place + gap]) == -1; place += gap)
        items[place] = items[place + gap];
      items[place] = item;
    }
  }
}

i32 ArrayCompareStrings(void*, void* a, void* b) {
  const int difference = miStrcmp(static_cast<const char*>(a), static_cast<const char*>(b));
  return order(difference > 0, difference < 0);
}

i32 ArrayCompareUnsignedLongs(void*, void* a, void* b) { return order(a > b, a < b); }
