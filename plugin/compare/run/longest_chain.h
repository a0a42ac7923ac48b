// Of pairs of positions in two documents, those that keep their order in both.
#pragma once

#include <algorithm>
#include <vector>

// As many as there can be. The pairs, with members a and b, come in the order of a.
template <class Pair>
std::vector<Pair> longestChain(const std::vector<Pair>& pairs) {
  std::vector<size_t> ends;  // of the lowest chain of each length
  std::vector<size_t> before(pairs.size());
  for (size_t i = 0; i < pairs.size(); ++i) {
    const auto place =
        std::ranges::lower_bound(ends, pairs[i].b, {}, [&](size_t end) { return pairs[end].b; });
    if (place != ends.begin()) before[i] = place[-1];
    if (place == ends.end()) {
      ends.push_back(i);
    } else {
      *place = i;
    }
  }
  std::vector<Pair> chain(ends.size());
  for (size_t i = chain.size(), pair = i ? ends.back() : 0; i-- > 0; pair = before[pair])
    chain[i] = pairs[pair];
  return chain;
}
