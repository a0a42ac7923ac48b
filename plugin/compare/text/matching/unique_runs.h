// Where two long texts surely correspond: runs of words that occur exactly once in each.
#pragma once

#include <span>
#include <vector>

#include "host/api/types.h"

// Equal words have equal numbers.
using WordSpan = std::span<const u32>;

// A position in each of two texts.
struct DiffPoint {
  i32 a = 0, b = 0;
};

// As many words as are hardly ever the same by chance.
constexpr i32 kRunLength = 8;
struct HashedRun {
  u64 hash = 0;
  i32 start = 0;
};
// All runs of this length, also those that overlap, by their hashes and then by their places.
std::vector<HashedRun> hashedRuns(WordSpan words);

// The beginnings of as many such runs as keep their order in both texts.
std::vector<DiffPoint> uniqueRunsInOrder(WordSpan a, WordSpan b);
