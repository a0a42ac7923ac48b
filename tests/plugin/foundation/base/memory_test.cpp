/*
 * Checks what becomes of errors, above all those from memory running out, when they cross the
 * plug-in's containers and guarded regions. A replaced allocator fails while `exhausted` is set,
 * and `codeOf` turns whatever leaves a region into a number. A counter of living objects shows
 * whether everything was destroyed on the way out. The switch has to be turned off again before
 * anything else needs memory from the host.
 */
#include <gtest/gtest.h>

#include "host/test/driver.h"
#include "plugin/core/guard.h"
#include "plugin/foundation/base/containers.h"

namespace {

bool exhausted = false;
Callback<void*(size_t)> hostMalloc;

// Passes requests on to the host's own allocator until the switch is set, so a test can choose the
// very allocation that fails.
void makeMemoryExhaustible() {
  hostMalloc = hostTest_Replace(hostQuenSupport_Malloc,
                                [](size_t size) -> void* { return exhausted ? nullptr : hostMalloc(size); });
}

// Returns 0 if the region ends normally, otherwise the code of its error. It takes a plain
// function pointer, so regions can't capture.
i32 codeOf(void (*region)()) {
  return guard(
      [&] {
        region();
        return 0;
      },
      answerCode);
}

int alive = 0;
struct Counted {
  Counted() { ++alive; }
  Counted(const Counted&) { ++alive; }
  ~Counted() { --alive; }
};

}  // namespace

TEST(Memory, AnErrorInsideAMapReachesTheInnerRegionAndLeavesNothingBehind) {
  makeMemoryExhaustible();
  miMap<int, Counted> map;
  map[1];
  i32 inner = 0;
  const i32 outer = guard(
      [&] {
        Counted before;
        inner = guard(
            [&] {
              Counted within;
              exhausted = true;
              // The allocation for the new entry fails. The inner guard answers with the code,
              // `within` is destroyed and the map is left as it was.
              map.emplace(2, within);
              return 0;
            },
            answerCode);
        exhausted = false;
        // These two are the map's entry 1 and `before`.
        EXPECT_EQ(alive, 2);
        // The outer region goes on as usual, and the map still takes new entries.
        map.emplace(3, before);
        return 0;
      },
      answerCode);
  EXPECT_EQ(inner, kErrOutOfMemory);
  EXPECT_EQ(outer, 0);
  EXPECT_EQ(map.size(), 2u);
  EXPECT_TRUE(map.count(1) && map.count(3));
  map.clear();
  EXPECT_EQ(alive, 0);
}

TEST(Memory, ABlockIsWholeOrAnError) {
  makeMemoryExhaustible();
  EXPECT_EQ(codeOf([] { QSSureCalloc(SIZE_MAX / 2, 4); }), kErrOutOfMemory) << "the product wraps";
  // The plain call answers with null where the Sure variant raises an error.
  EXPECT_EQ(QScalloc(SIZE_MAX / 2, 4), nullptr);
  exhausted = true;
  EXPECT_EQ(codeOf([] { miCopyMem("x", 1); }), kErrOutOfMemory);
  EXPECT_EQ(codeOf([] { new miVector<int>; }), kErrOutOfMemory);
  exhausted = false;

  // With null as the old block this is a new allocation, and its 3 bytes are expected to be zero.
  HostBlock<char> block(static_cast<char*>(QSSureRealloc(nullptr, 3)));
  EXPECT_EQ(std::string(block.get(), 3), std::string(3, '\0'));
}

TEST(Guard, KnowsEveryKindOfError) {
  EXPECT_EQ(codeOf([] { hostCore_Raise(kErrKeyMissing); }), kErrKeyMissing);
  EXPECT_EQ(codeOf([] { hostCore_Raise(0); }), kErrGeneral) << "0 would read as success";
  EXPECT_EQ(codeOf([] { throw std::bad_alloc(); }), kErrOutOfMemory);
  EXPECT_EQ(codeOf([] { throw 7; }), kErrGeneral);
  // A guard without a second argument raises the error again after catching it, so the outer one
  // still finds the right code.
  EXPECT_EQ(codeOf([] { guard([] { throw std::bad_alloc(); }); }), kErrOutOfMemory) << "raised again";
}
