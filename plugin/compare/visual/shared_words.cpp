#include "plugin/compare/visual/shared_words.h"

#include <glib.h>

#include <string_view>

#include "host/api/blanks.h"

namespace {

// So much of the longer page any two pages of a document may have in common.
constexpr double kAnyTwoPages = 0.5;

}  // namespace

SharedWords::Text SharedWords::textOn(Reader& reader, i32 page, const Picture& picture) {
  // Of 2,000 pages. Those behind are paired in order, and so they follow the last that found its like.
  constexpr i64 kMostWords = 1 << 20;
  Text text;
  if (reader.wordsRead > kMostWords) return text;
  std::string all, letters;
  const auto add = [&](const std::string& word) {
    // Without blanks each letter is a word, and any two pages share most of them. So it counts with the one
    // before.
    const bool isLetter = isWrittenWithoutBlanks(g_utf8_get_char(word.c_str()));
    ++text.words;
    ++text.counts[std::hash<std::string>()(isLetter ? letters + word : word)];
    letters = isLetter ? word : "";
    all.append(word) += '\0';
  };
  const auto read = [&] {
    const WordList words(reader.finder.get(), page);
    for (i32 i = 0; i < words.size(); ++i) {
      char word[258];
      hostPDModel_WordGetString(words[i], word, sizeof word);
      add(word);
    }
    if (words.size() == 0) add(std::to_string(picture()));
    text.all = sha256Of(all);
  };
  guard(read, swallow);
  reader.wordsRead += text.words;
  return text;
}

Look SharedWords::AddPageOfB(i32 page, const Picture& picture) {
  Text text = textOn(m_b, page, picture);
  for (const auto& [word, count] : text.counts) m_occurrences[word].push_back({m_textsOfB.size(), count});
  text.counts.clear();
  m_textsOfB.push_back(text);
  return text.all;
}

Look SharedWords::AddPageOfA(i32 page, const Picture& picture) {
  constexpr i64 kMostSteps = i64{1} << 31;
  if (!m_alignment) m_alignment.emplace(m_textsOfB.size());
  const Text text = textOn(m_a, page, picture);
  if (m_steps > kMostSteps) return text.all;
  std::vector<i32> scores(m_textsOfB.size());
  m_steps += std::ssize(scores);
  for (const auto& [word, count] : text.counts) {
    const auto found = m_occurrences.find(word);
    if (found == m_occurrences.end()) continue;
    for (const Occurrence& other : found->second) scores[other.page] += std::min(count, other.count);
    m_steps += std::ssize(found->second);
  }
  for (size_t b = 0; b < scores.size(); ++b)
    if (!areAlike(text.all, m_textsOfB[b].all))
      scores[b] = scoreOfWords(scores[b], text.words, m_textsOfB[b].words, kAnyTwoPages);
  m_alignment->AddPageOfA(scores);
  return text.all;
}
