#include "plugin/compare/visual/shared_words.h"

#include <algorithm>
#include <string_view>

SharedWords::Counts SharedWords::wordsOn(Reader& reader, i32 page) {
  // Of 2,000 pages. Those behind are paired in order, and so they follow the last that found its like.
  constexpr i64 kMostWords = 1 << 20;
  Counts counts;
  if (reader.wordsRead > kMostWords) return counts;
  const auto count = [&] {
    const WordList words(reader.finder.get(), page);
    reader.wordsRead += words.size();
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
  for (const auto& [word, count] : wordsOn(m_readerB, page)) {
    m_occurrences[word].push_back({m_wordsOfB.size(), count});
    words += count;
  }
  m_wordsOfB.push_back(words);
}

void SharedWords::AddPageOfA(i32 page) {
  constexpr i64 kMostSteps = i64{1} << 31;
  if (!m_alignment) m_alignment.emplace(m_wordsOfB);
  if (m_steps > kMostSteps) return;
  std::vector<i32> shared(m_wordsOfB.size());
  m_steps += std::ssize(shared);
  i32 words = 0;
  for (const auto& [word, count] : wordsOn(m_readerA, page)) {
    words += count;
    const auto found = m_occurrences.find(word);
    if (found == m_occurrences.end()) continue;
    for (const Occurrence& other : found->second) shared[other.page] += std::min(count, other.count);
    m_steps += std::ssize(found->second);
  }
  m_alignment->AddPageOfA(words, shared);
}

std::vector<PageAlignment::Pair> SharedWords::GetPairs() const { return m_alignment->GetPairs(); }
