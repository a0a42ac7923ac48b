/*
 * Arrays of pointers are filled, sorted, searched and emptied, first in large numbers and then
 * with a procedure that decides where each new item goes.
 */
#include "plugin/foundation/values/pointer_array.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

struct Delete {
  void operator()(PointerArray* array) const { ArrayDelete(array); }
};
using Array = std::unique_ptr<PointerArray, Delete>;

// Numbers travel as pointer values and are never dereferenced.
void* number(size_t value) { return reinterpret_cast<void*>(value); }

}  // namespace

TEST(PointerArrays, GrowSortAndShrink) {
  const Array array(ArrayNew());
  constexpr i32 count = 40000;
  // 7919 shares no factor with 40000, so each number from 0 to 39999 is added exactly once, in
  // scattered order. After sorting, item i must therefore be i.
  for (i32 i = 0; i < count; ++i) ArrayAddItem(array.get(), number(size_t(i) * 7919 % count));
  ArraySort(array.get(), ArrayCompareUnsignedLongs, nullptr);
  for (i32 i = 0; i < count; ++i) ASSERT_EQ(ArrayGetItem(array.get(), i), number(size_t(i)));
  EXPECT_EQ(ArrayGetItemIndex(array.get(), number(count)), -1);
  while (ArrayGetCount(array.get()) > 2) ArrayDeleteItem(array.get(), ArrayGetCount(array.get()) - 1);
  ArrayDeleteItem(array.get(), 0);
  EXPECT_EQ(ArrayGetItem(array.get(), 0), number(1));
  // Capacity shrinks with the content, down to 8 for the single item left.
  EXPECT_EQ(array->capacity, 8);
}

TEST(PointerArrays, LetAProcedureChooseThePlace) {
  // Answering 0 puts each item in front, so a, c, b ends up as b, c, a until it is sorted.
  const Array array(ArrayNew([](PointerArray*, void*) -> i32 { return 0; }));
  char a[] = "a", b[] = "b", c[] = "c";
  for (char* item : {a, c, b}) ArrayAddItem(array.get(), item);
  EXPECT_EQ(ArrayGetItemIndex(array.get(), b), 0);
  EXPECT_EQ(ArrayGetItemIndex(array.get(), a), 2);
  ArraySort(array.get(), ArrayCompareStrings, nullptr);
  EXPECT_EQ(ArrayGetItem(array.get(), 1), b);
}
