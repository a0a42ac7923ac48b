// Which pages of two documents belong together.
#include "plugin/compare/run/page_pairs.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// A pair holds a page of a and one of b, counted from 0, with -1 for no partner. For "PQRSTU" and
// "TUPQXS", P, Q and S keep their order, T and U have moved, which makes 2 rearranged, and R faces
// X: {2, 4}.
TEST(PagePairs, FaceWhatHasNoPartner) {
  // A letter for each page; "?" can't be read.
  const struct {
    std::string a, b;
    std::vector<CPagePairList::Pair> pairs;
    i32 rearranged = 0;
  } cases[] = {
      {"PQ", "PQ", {}},
      {"PQ", "QP", {}, 1},
      {"PQR", "PXR", {{1, 1}}},
      {"PQ", "P", {{1, -1}}},
      {"P", "PXY", {{-1, 1}, {-1, 2}}},
      {"PPP", "PXPP", {{-1, 1}}},
      {"PPPP", "PPXP", {{2, 2}}},
      {"PQRSTU", "TUPQXS", {{2, 4}}, 2},
      {"PQR", "RXQP", {{-1, 1}}, 2},
      {"", "P", {{-1, 0}}},
      {"P?", "P?", {{1, 1}}},
  };
  for (const auto& [a, b, pairs, rearranged] : cases) {
    // An unreadable page gets an empty look, which matches nothing, not even another unreadable
    // page: "P?" against itself leaves {1, 1}.
    const auto look = [](char page) { return page == '?' ? Look() : Sha256{page}; };
    CPagePairList list;
    for (const char page : b) list.AddPageOfB(look(page));
    for (const char page : a) list.AddPageOfA(look(page));
    list.MatchUniquePages();
    list.FinishUpBuildPairs();
    EXPECT_TRUE(std::ranges::equal(list.GetUnmatchedPairs(), pairs)) << a << " " << b;
    EXPECT_EQ(list.PagesRearranged(), rearranged) << a << " " << b;
  }
}

}  // namespace
