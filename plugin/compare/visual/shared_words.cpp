#include "plugin/compare/visual/shared_words.h"

#include <numeric>
#include <string_view>

SharedWords::Counts SharedWords::wordsOn(_t_PDWordFinder* finder, i32 page) {
  Counts counts;
  const auto count = [&] {
    const WordList words(finder, page);
    for (i32 i = 0; i < words.size(); ++i) {
      char text[258];
      hostPDModel_WordGetString(words[i], text, sizeof text);
      ++counts[std::hash<std::string_view>()(text)];
    }
  };
  guard(count, swallow);
  return counts;
}

void SharedWords::AddPageOfB(i32 page) {
  i32 words = 0;
  for (const auto& [word, count] : wordsOn(m_finderB.get(), page)) {
    m_occurrences[word].push_back({m_wordsOfB.size(), count});
    words += count;
  }
  m_wordsOfB.push_back(words);
}

void SharedWords::AddPageOfA(i32 page) {
  // Enough for some thousands of pages. Those behind share nothing.
  constexpr i64 kMostSteps = i64{1} << 32;
  if (!m_alignment) m_alignment.emplace(m_wordsOfB);
  std::vector<i32> shared(m_wordsOfB.size());
  i32 words = 0;
  for (const auto& [word, count] : wordsOn(m_finderA.get(), page)) {
    words += count;
    const auto found = m_occurrences.find(word);
    if (found == m_occurrences.end() || m_steps > kMostSteps) continue;
    for (const Occurrence& other : found->second) shared[other.page] += std::min(count, other.count);
    m_steps += std::ssize(found->second);
  }
  m_alignment->AddPageOfA(words, shared);
}

std::vector<PageAlignment::Pair> SharedWords::GetPairs() const {
  return m_alignment ? m_alignment->GetPairs() : std::vector<PageAlignment::Pair>();
}
