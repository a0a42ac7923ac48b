// Which pages face each other in the report of a text comparison: those with the most matched words in
// common.
#pragma once

#include "plugin/compare/run/page_pairs.h"
#include "plugin/compare/text/matching/markup_list.h"

// Of the pages whose words these are, by their numbers.
std::vector<CPagePairList::Pair> pagesWithMatches(const CVeraneMarkupList& a, const WordPages& pagesOfB);
