#include "plugin/compare/text/compared_words.h"

#include <glib.h>

#include "host/api/blanks.h"
#include "plugin/compare/report/markup_stream.h"
#include "plugin/compare/text/word_marks.h"
#include "plugin/compare/text/word_text.h"

namespace {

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
    WordBuffer buffer;
    styles.append(fontNameOf(style, buffer)) += '\0';
  }
  return styles;
}

// There is none before the rest of a broken word, which has no text of its own.
bool isBlankBetween(const std::string& passage, const std::string& next) {
  const char* const last = g_utf8_prev_char(passage.data() + passage.size());
  return !next.empty() && !(isWrittenWithoutBlanks(g_utf8_get_char(last)) &&
                            isWrittenWithoutBlanks(g_utf8_get_char(next.data())));
}

}  // namespace

u32 StringNumbers::numberOf(std::string_view bytes) {
  if (const auto known = m_numbers.find(bytes); known != m_numbers.end()) return known->second;
  const u32 number = static_cast<u32>(m_strings.size());
  return m_numbers[m_strings.emplace_back(bytes)] = number;
}

std::optional<u32> StringNumbers::find(std::string_view bytes) const {
  const auto known = m_numbers.find(bytes);
  return known == m_numbers.end() ? std::nullopt : std::optional(known->second);
}

ComparedWords::ComparedWords(_t_PDDoc* document, _t_PDWordFinder* finder, StringNumbers& numbers,
                             Wanted wanted)
    : m_document(document), m_finder(finder), m_numbers(numbers), m_wanted(wanted) {
  if (finder) return;
  m_ownFinder = newWordFinder(document);
  m_finder = m_ownFinder.get();
}

void ComparedWords::BuildWordList(i32 page) {
  const WordList list(m_finder, page);
  if (!m_incompletePage && !hostPDModel_WordFinderListIsComplete(m_finder)) m_incompletePage = page;
  for (i32 i = 0; i < list.size(); ++i) add(list[i]);
  m_numbered.pages.add(page, list.size());
}

i32 ComparedWords::CountWords(i32 page) const {
  return guard([&] { return WordList(m_finder, page).size(); }, fail(0));
}

void ComparedWords::add(_t_PDWord* word) {
  WordBuffer buffer;
  const std::string_view text = textOfWord(word, buffer);
  const i32 index = static_cast<i32>(m_numbered.texts.size());
  const bool isBroken = isHyphenated(word);
  if (isBroken) m_broken.emplace_back(index, text);
  if (!isBroken && text.size() > 1 && text.ends_with('-')) m_beginnings.push_back(index);
  m_numbered.texts.push_back(isBroken ? 0 : m_numbers.numberOf(text));
  if (m_wanted.styles) m_numbered.styles.push_back(m_numbers.numberOf(stylesOf(m_finder, word)));
  if (!m_wanted.quads) return;
  _t_QSFixedQuad quad;
  for (i32 i = 0, count = hostPDModel_WordGetQuadCount(word); i < count; ++i)
    if (hostPDModel_WordGetQuad(word, i, &quad)) m_quads.push_back(quad);
  m_firstQuads.push_back(static_cast<u32>(m_quads.size()));
}

const _t_QSFixedQuad* ComparedWords::GetFirstQuad(i32 word) const {
  const u32 first = m_firstQuads[static_cast<size_t>(word)],
            end = m_firstQuads[static_cast<size_t>(word) + 1];
  return first < end ? &m_quads[first] : nullptr;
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
    if (!passage.empty() && isBlankBetween(passage, textOf(word))) passage += ' ';
    passage += textOf(word);
  }
  CQSText text;
  text.set(passage.c_str(), CQSText::kUnicode, kTextUtf8);
  return text;
}
