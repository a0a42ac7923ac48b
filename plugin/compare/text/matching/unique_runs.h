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

// The beginnings of as many such runs as keep their order in both texts.
std::vector<DiffPoint> uniqueRunsInOrder(WordSpan a, WordSpan b);
