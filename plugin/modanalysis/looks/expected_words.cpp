#include "plugin/modanalysis/looks/expected_words.h"

#include <algorithm>

namespace modanalysis {
namespace {

constexpr u32 kPassword = 0x2000;

// By their codes in ZapfDingbats, which captions of check boxes and radio buttons are.
constexpr std::pair<std::u16string_view, std::u16string_view> kCheckMarks[] = {
    {u"3", u"\u2713"}, {u"4", u"\u2714"}, {u"8", u"\u2718"}, {u"H", u"\u2605"},
    {u"l", u"\u25CF"}, {u"n", u"\u25A0"}, {u"u", u"\u25C6"}};

std::optional<CQSText> checkMarkOf(CosObj widget) {
  const CQSText caption(entryOf(GetInheritedValue(widget, MK_K), CA_K));
  const auto mark = std::ranges::find(kCheckMarks, caption.units(),
                                      &std::pair<std::u16string_view, std::u16string_view>::first);
  if (mark == std::end(kCheckMarks)) return std::nullopt;
  CQSText text;
  text.set(mark->second);
  return text;
}

// Readers go by the state of the widget, or by whether the field's value is one of its states.
bool isOn(const Field& box) {
  const Atom state = nameOf(entryOf(box.widget, AS_K)), chosen = nameOf(box.value());
  return (state != kNoAtom && state != Off_K) ||
         (chosen != Off_K && has(entryOf(entryOf(box.widget, AP_K), N_K), chosen));
}

}  // namespace

std::optional<CQSText> expectedWordsOf(const Field& field) {
  if (field.isList() || (field.isPushButton() && !field.isEmpty())) return std::nullopt;
  if (field.isBox()) return isOn(field) ? checkMarkOf(field.widget) : CQSText();
  if (field.isEmpty()) return CQSText();
  if (field.flags() & kPassword) return std::nullopt;
  const CQSText text(field.value());
  if (text.units() != CQSText(GetInheritedValue(field.widget, V_K)).units()) return std::nullopt;
  for (const CCosArray option : elementsOf(GetInheritedValue(field.widget, Opt_K)))
    if (isArray(option) && CQSText(option.get(0)).units() == text.units()) return CQSText(option.get(1));
  return text;
}

}  // namespace modanalysis
