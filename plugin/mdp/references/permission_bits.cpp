// What the permission bits of a protected document allow, in the host's numbers of objects and operations.
#include <algorithm>

#include "plugin/mdp/references/document_handler.h"

namespace {

constexpr u32 kLastObject = 8, kAsksForAny = 22, kOwner = 0x8000;
// Stands for each operation but kAsksForAny.
constexpr u32 kEvery = ~0u;

// An operation is allowed when one of its rules has all its bits set; without a rule it never is.
constexpr struct {
  u32 object, operation, bits;
} kRules[] = {
    // clang-format off
    {0, kEvery, kOwner},
    {1, kAsksForAny, 0}, {1, 1, kOwner}, {1, 4, 0x8}, {1, 20, 0x8}, {1, 5, 0x10}, {1, 21, 0x10},
    {1, 6, 0x200}, {1, 7, 0}, {1, 8, 0x1}, {1, 9, 0x2}, {1, 10, 0x804}, {1, 19, 0x40},
    {2, kAsksForAny, 0x400}, {2, kAsksForAny, 0x8}, {2, kEvery, 0x8},
    {2, 2, 0x400}, {2, 3, 0x400}, {2, 13, 0x400}, {2, 16, 0x400},
    {3, kAsksForAny, 0x8}, {3, kEvery, 0x8},
    {4, kAsksForAny, 0x400}, {4, kAsksForAny, 0x8}, {4, kEvery, 0x8}, {4, 2, 0x400},
    {5, kAsksForAny, 0x400}, {5, kAsksForAny, 0x8}, {5, kEvery, 0x8}, {5, 2, 0x400},
    {6, kAsksForAny, 0x20}, {6, kEvery, 0x20},
    {7, kAsksForAny, 0x8}, {7, kAsksForAny, 0x20}, {7, kAsksForAny, 0x100}, {7, 21, 0},
    {7, 2, 0x28}, {7, 3, 0x28}, {7, 4, 0x100}, {7, 12, 0x100}, {7, 24, 0x10000}, {7, 25, 0x20000},
    {8, kAsksForAny, 0x8}, {8, kAsksForAny, 0x20}, {8, kAsksForAny, 0x100},
    {8, 2, 0x28}, {8, 3, 0x28}, {8, 4, 0x100}, {8, 12, 0x100},
    // clang-format on
};

}  // namespace

bool CPDSigRefHandler::IsPermitted(u32 object, u32 operation, u32 bits) {
  const u32 row = object > kLastObject ? 0 : object;
  return std::ranges::any_of(kRules, [&](const auto& rule) {
    const bool applies = rule.operation == kEvery ? operation != kAsksForAny : rule.operation == operation;
    return rule.object == row && applies && (bits & rule.bits) == rule.bits;
  });
}
