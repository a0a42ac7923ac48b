// The traverser's characters, and the breaks between them.
#include "plugin/library/text/string_traverser.h"

#include "host/api/coretool.h"
#include "plugin/appearance/content/fixed_sums.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/geometry/geometry.h"

std::u16string EStrGetUnits(const _EStrRec* s) {
  const CEStr ucs = EStrCopySetEncodingImpl(s, kESUCS2);
  std::u16string units;
  for (i32 i = 0; i < EStrGetCharLen(ucs); ++i) units += EStrCharAt(ucs, i);
  return units;
}

CEStr EStrNewFromUnits(std::u16string_view units) {
  CEStr s = EStrNewImpl(nullptr, kESUCS2);
  // A length of 0 would mean up to a terminator.
  if (!units.empty()) EStrSetHostEndianUCSBytesWithSize(s, units.data(), saturate<u32>(2 * units.size()));
  return s;
}

std::unique_ptr<CStringTraverser> CStringTraverser::CreateStringTraverser(const _EStrRec* text,
                                                                          _t_PDFont* font) {
  if (!text) return nullptr;
  auto traverser = std::make_unique<CStringTraverser>();
  traverser->setText(EStrGetUnits(text));
  if (font) {
    // If the host fails here, the widths stay empty and getWidth answers 1 em throughout. The
    // converter is set regardless, so the character classes still follow the font's encoding code.
    guard([&] { traverser->m_widths.reset(hostCoreTool_FontGetCodeInfo(font)); }, swallow);
    traverser->m_converter.setFont(font);
  }
  return traverser;
}

i32 CStringTraverser::advanceN(i32 position, i32 count) const {
  // Added in 64 bits, so that a huge count ends at a bound instead of overflowing.
  return static_cast<i32>(std::clamp<i64>(i64{std::max(position, 0)} + count, 0, length()));
}

// --- characters ---

CClass CStringTraverser::getCClass(i32 position) const {
  // The position must be inside the text; it isn't checked here.
  return CharClassFromUCS(m_text[static_cast<size_t>(position)],
                          m_converter.getScript() == kJapaneseEncodingCode);
}

QSFixed CStringTraverser::getWidth(i32 position) {
  if (!m_widths) return kFixedOne;
  // A surrogate pair is shown as one character, whose width the first half has.
  if (splitsPair(position)) return 0;
  const char16_t* const unit = &m_text[static_cast<size_t>(position)];
  if (*unit == kSoftHyphen) return 0;
  // A pair goes to the converter whole and without remapping, which takes single units only.
  const auto codes = splitsPair(position + 1) ? m_converter.toFontEncoding(unit[0], unit[1])
                                              : m_converter.toFontEncoding(m_converter.remapCJK(unit[0]));
  // A character without a code in the font still takes room, 1 em.
  if (!codes) return kFixedOne;
  const u8* bytes = reinterpret_cast<const u8*>(codes->data());
  i32 count = static_cast<i32>(codes->size());
  // Each call reads one code and moves both the pointer and the count past it, which is what ends
  // the loop.
  QSFixed width = 0;
  while (count > 0) width = fixedmath::sum(width, m_widths->width(&bytes, &count));
  return width;
}

i32 CStringTraverser::countSpaces(i32 index, i32 step) const {
  i32 count = 0;
  for (; isInside(index) && getCClass(index) == CClass::WS; index += step) ++count;
  return count;
}

// --- breaks ---

CStringTraverser::Gap CStringTraverser::canBreak(i32 lower, i32 upper, i32 position) const {
  // Keeps getCClass from reading outside the text.
  if (!isInside(position)) return {position, position, false};
  lower = std::max(lower, kBeforeText);
  upper = std::min(upper, length());
  Gap gap{position, position < upper ? advance(position) : position};
  while (gap.before > lower && getCClass(gap.before) == CClass::WS) --gap.before;
  while (gap.after < upper && getCClass(gap.after) == CClass::WS) ++gap.after;

  // At a bound there may be no character to ask about, as the bounds can lie just outside the
  // text. So the pair rules are left alone, and only a space at the position itself makes a break.
  if (gap.before <= lower || gap.after >= upper)
    gap.isBreak = getCClass(position) == CClass::WS;
  else
    gap.isBreak = IsBreakOpportunity(getCClass(gap.before), getCClass(gap.after), gap.after - gap.before > 1);
  return gap;
}

// In "ab  cd" from position 3, the gap widens to the characters at 1 and 4, and the answer is 2,
// the first of the two spaces.
i32 CStringTraverser::findFirstBreak(i32 lower, i32 position) const {
  lower = advanceN(lower, 0);
  for (position = std::min(position, length() - 1); position >= lower;) {
    const Gap gap = canBreak(lower, length(), position);
    if (gap.isBreak) return advance(gap.before);
    // Skips the whole gap just examined, so a run of spaces is judged once and each turn goes back
    // by at least one position.
    position = backup(gap.before);
  }
  return lower;
}

i32 CStringTraverser::findFirstBreakReverse(i32 upper, i32 position) const {
  upper = advanceN(upper, 0);
  for (position = std::max(position, 0); position < upper;) {
    const Gap gap = canBreak(kBeforeText, upper, position);
    if (gap.isBreak) return gap.after;
    // Always beyond the position, since that is still below the upper bound, so the loop ends.
    position = gap.after;
  }
  return upper;
}
