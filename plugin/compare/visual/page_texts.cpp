#include "plugin/compare/visual/page_texts.h"

#include <algorithm>
#include <string>

namespace {

// Any two pages in a language share a third of their words, but hardly any two in a row.
std::vector<PageTexts::Word> countedWords(std::vector<size_t> hashes) {
  std::ranges::sort(hashes);
  std::vector<PageTexts::Word> words;
  for (const size_t hash : hashes) {
    if (words.empty() || words.back().hash != hash) words.push_back({hash});
    ++words.back().count;
  }
  return words;
}

}  // namespace

const PageTexts::Text& PageTexts::of(i32 page) {
  const auto known = m_texts.find(page);
  return known == m_texts.end() ? m_texts[page] = read(page) : known->second;
}

PageTexts::Text PageTexts::take(i32 page) {
  of(page);
  return std::move(m_texts.extract(page).mapped());
}

PageTexts::Text PageTexts::read(i32 page) {
  // Of 2,000 pages. Those behind are paired in order, and so they follow the last that found its like.
  constexpr i64 kMostWords = 1 << 20;
  Text text;
  if (m_wordsRead > kMostWords) return text;
  std::string all, before;
  std::vector<size_t> hashes;
  const auto readWords = [&] {
    if (!m_finder) m_finder = newWordFinder(m_document);
    const WordList words(m_finder.get(), page);
    for (i32 i = 0; i < words.size(); ++i) {
      char word[258];
      hostPDModel_WordGetString(words[i], word, sizeof word);
      hashes.push_back(std::hash<std::string>()(before + ' ' + word));
      before = word;
      all.append(word) += '\0';
    }
    text.all = sha256Of(all);
  };
  guard(readWords, swallow);
  text.length = static_cast<i32>(hashes.size());
  text.words = countedWords(std::move(hashes));
  m_wordsRead += text.length;
  return text;
}
