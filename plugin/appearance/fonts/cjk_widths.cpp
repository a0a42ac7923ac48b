/*
 * Builds the table of character widths for a face out of two sources, the face's own ranges and
 * one of two Latin tables shared between faces. The own ranges win: cidWidthsOf walks the Latin
 * table, leaves out each CID that covers finds in them, folds neighbours of equal width together,
 * then adds the own ranges and sorts the whole by first CID. The tables are constants, so calls
 * share no state that changes.
 */
#include "plugin/appearance/fonts/cjk_widths.h"

#include <algorithm>
#include <array>
#include <span>

namespace {

// CIDs 1 to 95 are the characters from the blank to the tilde in every collection. Where a face says nothing
// of its own they are as wide as in Helvetica or Times.
using LatinWidths = std::array<i16, 95>;
// The place in the table is the CID less 1. "A" comes 33 characters after the blank, so it is CID
// 34 at index 33, with 667 here and 722 in kSerif.
constexpr LatinWidths kSansSerif = {
    278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333,  278, 278, 556, 556, 556,
    556, 556, 556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667, 722, 722, 667,
    611, 778, 722, 278, 500, 667, 556, 833, 722, 778, 667, 778, 722, 667,  611, 722, 667, 944, 667,
    667, 611, 278, 278, 278, 469, 556, 333, 556, 556, 500, 556, 556, 278,  556, 556, 222, 222, 500,
    222, 833, 556, 556, 556, 556, 333, 500, 278, 556, 500, 722, 500, 500,  500, 334, 260, 334, 584};
constexpr LatinWidths kSerif = {
    250, 333, 408, 500, 500, 833, 778, 180, 333, 333, 500, 564, 250, 333, 250, 278, 500, 500, 500,
    500, 500, 500, 500, 500, 500, 500, 278, 278, 564, 564, 564, 444, 921, 722, 667, 667, 722, 611,
    556, 722, 722, 333, 389, 722, 611, 889, 722, 722, 556, 722, 667, 556, 611, 722, 722, 944, 722,
    722, 611, 333, 278, 333, 469, 500, 333, 444, 500, 444, 500, 444, 333, 500, 500, 278, 278, 500,
    278, 778, 500, 500, 500, 500, 333, 389, 278, 500, 500, 722, 500, 500, 444, 480, 200, 480, 541};

constexpr CIDWidthRange s_nGothicWidths[] = {{1, 2, 278}, {3, 3, 355},     {4, 5, 556},
                                             {6, 6, 889}, {231, 632, 500}, {8718, 8719, 500}};
constexpr CIDWidthRange s_nMinchoWidths[] = {{1, 1, 250}, {2, 2, 333},     {3, 3, 408},
                                             {4, 5, 500}, {230, 632, 500}, {8718, 8719, 500}};
constexpr CIDWidthRange s_nMHeiWidths[] = {{1, 2, 278}, {3, 3, 355},    {4, 5, 556},
                                           {6, 6, 889}, {97, 98, 1000}, {13648, 13742, 500}};
constexpr CIDWidthRange s_nMSungWidths[] = {{1, 2, 250},    {3, 3, 408},        {4, 4, 668},
                                            {5, 5, 490},    {85, 85, 292},      {85, 86, 521},
                                            {98, 98, 1000}, {13648, 13742, 500}};
constexpr CIDWidthRange s_nSTSongWidths[] = {{1, 1, 207}, {2, 2, 270},        {3, 3, 342},
                                             {4, 4, 467}, {7715, 7715, 1000}, {7716, 7716, 500}};
constexpr CIDWidthRange s_nHYSMyeongJoWidths[] = {{1, 1, 333}, {2, 3, 416},     {4, 4, 833},
                                                  {5, 5, 625}, {98, 100, 1000}, {8094, 8190, 500}};
constexpr CIDWidthRange s_nHYGoThicWidths[] = {{1, 1, 333}, {2, 3, 416},      {4, 4, 833},
                                               {5, 5, 666}, {100, 100, 1000}, {8094, 8190, 500}};

// Both members only refer to the constant tables above, so a row copies nothing.
struct FaceWidths {
  std::span<const CIDWidthRange> own;
  const LatinWidths& latin;
};
// In the order of CJKFace.
constexpr FaceWidths kFaces[] = {
    {s_nGothicWidths, kSansSerif},   {s_nMinchoWidths, kSerif}, {s_nMHeiWidths, kSansSerif},
    {s_nMSungWidths, kSerif},        {s_nSTSongWidths, kSerif}, {s_nHYSMyeongJoWidths, kSerif},
    {s_nHYGoThicWidths, kSansSerif},
};

bool covers(std::span<const CIDWidthRange> ranges, i32 cid) {
  return std::ranges::any_of(
      ranges, [cid](const CIDWidthRange& range) { return range.first <= cid && cid <= range.last; });
}

}  // namespace

std::vector<CIDWidthRange> cidWidthsOf(CJKFace face) {
  // The enumerator is used as the index, so a new face needs its row at the same place in kFaces.
  const auto& [own, latin] = kFaces[static_cast<size_t>(face)];
  std::vector<CIDWidthRange> ranges;
  i32 cid = 0;
  for (const i32 width : latin) {
    // The CID is counted up inside the test, so it also advances for characters that are skipped
    // and stays in step with the table.
    if (covers(own, ++cid)) continue;
    // A run grows only while CIDs follow one another: the digits, CIDs 17 to 26 at 556 each,
    // become the one range {17, 26, 556}. The check of the last CID keeps a run from stretching
    // across CIDs that the face covers itself.
    if (!ranges.empty() && ranges.back().last == cid - 1 && ranges.back().width == width)
      ranges.back().last = cid;
    else
      ranges.push_back({cid, cid, width});
  }
  // These may begin at CID 1 but land behind the Latin ranges, which is why the sort has to
  // follow.
  ranges.insert(ranges.end(), own.begin(), own.end());
  std::ranges::stable_sort(ranges, {}, &CIDWidthRange::first);
  return ranges;
}
