/*
 * Tells kinds of fields apart and whether one shows nothing, from the field's own flags and value
 * and from those its widget inherits: a push button needs its bit in either, an empty field needs
 * both values empty.
 */
#include "plugin/modanalysis/objects/field.h"

#include <algorithm>

#include "plugin/foundation/text/text.h"

namespace modanalysis {
namespace {

constexpr u32 kPushButton = 0x10000, kCombo = 0x20000;

bool isEmptyValue(CCosObj value) {
  // A button that is off counts as empty, as do an empty text and an empty array; a number
  // doesn't.
  if (value.getType() == kCosString) return CQSText(value).isEmpty();
  return isNull(value) || isName(value, Off_K) || (isArray(value) && CCosArray(value).size() == 0);
}

}  // namespace

u32 Field::widgetsFlags() const {
  const CCosInteger flags = GetInheritedValue(widget, Ff_K);
  return isNumber(flags) ? static_cast<u32>(flags.value()) : 0;
}

bool Field::isPushButton() const { return isOfType(Btn_K) && ((flags() | widgetsFlags()) & kPushButton); }

bool Field::isList() const { return isOfType(Ch_K) && !(flags() & kCombo); }

// Lists never count as empty, nor do push buttons with a caption, whatever their values.
bool Field::isEmpty() const {
  return !isList() && !hasCaption() && isEmptyValue(value()) && isEmptyValue(GetInheritedValue(widget, V_K));
}

bool Field::hasCaption() const {
  const auto isShown = [](CCosObj entry) {
    return isStream(entry) || (entry.getType() == kCosString && !CQSText(entry).isEmpty());
  };
  return isPushButton() && std::ranges::any_of(membersOf(GetInheritedValue(widget, MK_K)), isShown);
}

}  // namespace modanalysis
