#include "plugin/compare/text/compared_words.h"

#include "plugin/compare/report/markup_stream.h"
#include "plugin/compare/text/word_marks.h"
#include "plugin/mdp/digest/word_hash.h"

namespace {

using Word = CVeraneHash::CPDWord;

class WordList {
 public:
  WordList(_t_PDWordFinder* finder, i32 page) : m_finder(finder), m_page(page) {
    hostPDModel_WordFinderAcquireWordList(finder, page, nullptr, nullptr, nullptr, &m_size);
  }
  WordList(const WordList&) = delete;
  ~WordList() {
    guard([this] { hostPDModel_WordFinderReleaseWordList(m_finder, m_page); }, swallow);
  }
  i32 size() const { return m_size; }

 private:
  _t_PDWordFinder* m_finder;
  i32 m_page, m_size = 0;
};

std::string stylesOf(_t_PDWordFinder* finder, _t_PDWord* word) {
  std::string styles;
  const auto add = [&](const auto& plain) {
    styles.append(reinterpret_cast<const char*>(&plain), sizeof plain);
  };
  for (i32 n = 0; _t_PDStyle* const style = hostPDModel_WordGetNthStyle(finder, word, n); ++n) {
    _t_PDColorValueRec colour;
    hostPDModel_StyleGetColor(style, &colour);
    add(colour);
    add(hostPDModel_StyleGetFontSize(style));
    Word::Buffer buffer;
    styles.append(Word::FontName(style, buffer)) += '\0';
  }
  return styles;
}

}  // namespace

u32 StringNumbers::numberOf(std::string_view bytes) {
  if (const auto known = m_numbers.find(bytes); known != m_numbers.end()) return known->second;
  const u32 number = static_cast<u32>(m_strings.size());
  return m_numbers[m_strings.emplace_back(bytes)] = number;
}

void ComparedWords::DestroyFinder::operator()(_t_PDWordFinder* finder) const {
  guard([&] { hostPDModel_WordFinderDestroy(finder); }, swallow);
}

ComparedWords::ComparedWords(_t_PDDoc* document, _t_PDWordFinder* finder, StringNumbers& numbers,
                             Wanted wanted)
    : m_document(document), m_finder(finder), m_numbers(numbers), m_wanted(wanted) {
  if (finder) return;
  m_ownFinder.reset(
      hostPDModel_DocCreateWordFinder(document, nullptr, nullptr, nullptr, nullptr, 2, nullptr));
  m_finder = m_ownFinder.get();
}

void ComparedWords::BuildWordList(i32 page) {
  const WordList list(m_finder, page);
  if (!m_incompletePage && !hostPDModel_WordFinderListIsComplete(m_finder)) m_incompletePage = page;
  for (i32 i = 0; i < list.size(); ++i) add(hostPDModel_WordFinderGetNthWord(m_finder, i));
  m_numbered.pages.add(page, list.size());
}

void ComparedWords::add(_t_PDWord* word) {
  Word::Buffer buffer;
  m_numbered.texts.push_back(m_numbers.numberOf(Word::Spelling(word, buffer)));
  if (m_wanted.styles) m_numbered.styles.push_back(m_numbers.numberOf(stylesOf(m_finder, word)));
  if (!m_wanted.quads) return;
  _t_QSFixedQuad quad;
  for (i32 i = 0, count = hostPDModel_WordGetQuadCount(word); i < count; ++i)
    if (hostPDModel_WordGetQuad(word, i, &quad)) m_quads.push_back(quad);
  m_firstQuads.push_back(static_cast<u32>(m_quads.size()));
}

FixedQuadVector ComparedWords::GetWordQuads(i32 first, i32 count) const {
  const auto quadOf = [this](i32 word) { return m_quads.begin() + m_firstQuads[static_cast<size_t>(word)]; };
  return {quadOf(first), quadOf(first + count)};
}

_t_QSFixedRect ComparedWords::GetChunkBoundingRect(i32 first, i32 count) const {
  std::optional<_t_QSFixedRect> all;
  for (const _t_QSFixedQuad& quad : GetWordQuads(first, count)) {
    const _t_QSFixedRect rect = NormalizeQuad(quad);
    all = all ? rectAround(*all, rect) : rect;
  }
  return all.value_or(_t_QSFixedRect());
}

CQSText ComparedWords::GetWordsQSText(i32 first, i32 count) const {
  std::string passage;
  for (i32 word = first; word < first + count; ++word) {
    if (word > first) passage += ' ';
    passage += m_numbers.bytesOf(m_numbered.texts[static_cast<size_t>(word)]);
  }
  CQSText text;
  text.set(passage.c_str(), CQSText::kUnicode, kTextUtf8);
  return text;
}
