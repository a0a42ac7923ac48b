// How wide the characters of the Japanese, Chinese and Korean fonts are, where that isn't a whole em.
#pragma once

#include <vector>

#include "host/api/types.h"

struct CIDWidthRange {
  i32 first, last;
  i32 width;  // in 1/1000 em
};

enum class CJKFace { kGothic, kMincho, kMHei, kMSung, kSTSong, kHYSMyeongJo, kHYGoThic };

// In the order of the CIDs.
std::vector<CIDWidthRange> cidWidthsOf(CJKFace face);
