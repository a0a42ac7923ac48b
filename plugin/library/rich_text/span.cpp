/*
 * Reads and stores the formatting in a span's map, and compares two such maps. The constructor
 * drops void entries and brings the values to fixed kinds, colours to RGB, so that comparing needs
 * no conversions of its own. The getters put a default in place of a missing key without writing
 * it to the map. The storing methods write to that same map. Two free functions at the end turn a
 * packed number into a colour and join the texts of many spans.
 */
#include "plugin/library/rich_text/span.h"

#include <algorithm>

#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/geometry/geometry.h"

namespace {

constexpr i32 kNormalWeight = 400;
// In the order of their numbers.
constexpr const char* kAlignmentNames[] = {"left", "right", "center"};

struct FormattingKey {
  CLazyAtom& key;
  CAgg::CAggType kind;
};
// Both the constructor and compareFormatting go by this list: a key added here is converted and
// compared, and one left out is neither.
constexpr FormattingKey kFormattingKeys[] = {
    {RichTextSpan::sm_fontFamilyKey, CAgg::kVector},  {RichTextSpan::sm_underlineKey, CAgg::kBool},
    {RichTextSpan::sm_strikeThroughKey, CAgg::kBool}, {RichTextSpan::sm_superScriptKey, CAgg::kBool},
    {RichTextSpan::sm_subScriptKey, CAgg::kBool},     {RichTextSpan::sm_textSizeKey, CAgg::kDouble},
    {RichTextSpan::sm_alignmentKey, CAgg::kAtom},     {RichTextSpan::sm_fontStyleKey, CAgg::kAtom},
    {RichTextSpan::sm_fontWeightKey, CAgg::kInt32},   {RichTextSpan::sm_fontStretchKey, CAgg::kAtom},
    {RichTextSpan::sm_textColorKey, CAgg::kColour},
};

// Makes a key that holds void the same as one that is missing.
void removeVoids(CAgg& span) {
  std::erase_if(span.toQSAtomMap(), [](const auto& entry) { return entry.second.getType() == CAgg::kVoid; });
}

}  // namespace

RichTextSpan::RichTextSpan(CAgg span) : m_span(std::move(span)) {
  // Before the conversions, so that these don't meet a void.
  removeVoids(m_span);
  for (const auto& [key, kind] : kFormattingKeys)
    if (m_span.has(key)) m_span[key].convert(kind);
  // The conversion above settles the list itself; this settles its elements.
  if (m_span.has(sm_fontFamilyKey)) m_span[sm_fontFamilyKey].toVectorOf(CAgg::kAtom);
  // Reads the colour and stores it again, which converts it to RGB. Colours given in different
  // spaces can then be compared.
  if (m_span.has(sm_textColorKey)) storeColor(getColor());
}

// --- reading ---

QSFixed RichTextSpan::getFontSize() const {
  return m_span.has(sm_textSizeKey) ? fixedFromDouble(m_span[sm_textSizeKey].todouble()) : 0;
}

_t_PDColorValueRec RichTextSpan::getColor() const {
  if (m_span.has(sm_textColorKey)) return m_span[sm_textColorKey].toPDColorValueRec();
  _t_PDColorValueRec black;
  QSUns32ToColorValue(0, &black);
  return black;
}

// Looks for right and centre; a missing or unknown name reads as left.
RichTextAlignment RichTextSpan::getAlignment() const {
  const Atom name = atomOr(sm_alignmentKey, kNoAtom);
  for (const RichTextAlignment alignment : {kRichTextRight, kRichTextCentre})
    if (name == hostCore_AtomFromString(kAlignmentNames[alignment])) return alignment;
  return kRichTextLeft;
}

Atom RichTextSpan::getStyle() const { return atomOr(sm_fontStyleKey, hostCore_AtomFromString("normal")); }

i32 RichTextSpan::getWeight() const {
  // A stored 0 counts as missing and reads as 400.
  const i32 weight = m_span.has(sm_fontWeightKey) ? m_span[sm_fontWeightKey].toQSInt32() : 0;
  return weight ? weight : kNormalWeight;
}

miVector<Atom> RichTextSpan::getFontFamily() const {
  miVector<Atom> families;
  if (m_span.has(sm_fontFamilyKey))
    for (CAgg& family : m_span[sm_fontFamilyKey].toVector()) families.push_back(family.toQSAtom());
  return families;
}

// A cleared stretch is treated like a missing one: both give the name that the caller passes.
Atom RichTextSpan::stretchOr(const char* absent) const {
  const Atom stretch = atomOr(sm_fontStretchKey, kNoAtom);
  return stretch == kNoAtom || stretch == kClearedAtom ? hostCore_AtomFromString(absent) : stretch;
}

// --- storing ---

void RichTextSpan::storeFontSize(QSFixed size) { m_span[sm_textSizeKey] = fixedToSingle(size); }

// Takes a copy, because the conversion works in place.
void RichTextSpan::storeColor(_t_PDColorValueRec colour) {
  QFPDColorValueConvert(&colour, kRGB);
  m_span[sm_textColorKey] = colour;
}

void RichTextSpan::storeAlignment(i32 alignment) {
  // The check also keeps the index within the three names. For 3 or -1 the old value stays.
  if (alignment >= kRichTextLeft && alignment <= kRichTextCentre)
    m_span[sm_alignmentKey] = hostCore_AtomFromString(kAlignmentNames[alignment]);
}

// Replaces the whole list. An empty one still leaves the key in the map, which compareFormatting
// tells from a missing key.
void RichTextSpan::storeFontFamily(const miVector<Atom>& families) {
  CAgg list;
  list.toVector().assign(families.begin(), families.end());
  m_span[sm_fontFamilyKey] = std::move(list);
}

// --- comparing ---

bool RichTextSpan::compareFormatting(CAgg* a, CAgg* b) {
  removeVoids(*a);
  removeVoids(*b);
  return std::ranges::all_of(kFormattingKeys,
                             [&](const FormattingKey& entry) { return haveSame(*a, *b, entry.key); });
}

// A key that both lack counts as the same. A stored false and a missing key differ, though both
// read as off.
bool RichTextSpan::haveSame(CAgg& a, CAgg& b, Atom key) {
  return a.has(key) ? b.hasSameValue(key, a[key]) : !b.has(key);
}

void QSUns32ToColorValue(u32 rgb, _t_PDColorValueRec* out) {
  // Must come before the bytes are taken apart, or this value would give white. Otherwise the top
  // byte is ignored.
  if (rgb == 0xFFFFFFFF) rgb = 0;
  const auto component = [rgb](int shift) {
    // Scales a byte to the range from 0 to 1 in fixed point: 0xFF8000 gives 1, 128/255 and 0.
    return hostQuenSupport_FixedDiv(static_cast<QSFixed>(rgb >> shift & 0xFF) * kFixedOne, 255 * kFixedOne);
  };
  QFPDColorValueSet(out, kRGB, component(16), component(8), component(0), 0);
}

// Text that `out` already holds is kept and converted, and the spans follow it. Each piece is
// brought to the same encoding before it is joined.
void FlatTextFromRichText(CEStr& out, CAgg& spans) {
  if (!out) out = EStrNewImpl(nullptr, kESUCS2);
  EStrSetEncoding(out, kESUCS2);
  for (CAgg& span : spans.toVector())
    EStrCatEStr(out, {EStrSetEncoding(span[RichTextSpan::sm_textKey].toEStr(), kESUCS2)});
}
