// Texts in dialogs: those of items and entries, and titles. A null text is an empty one.
#pragma once

#include "plugin/foundation/text/estring.h"
#include "plugin/foundation/text/localised.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/ui/framework/suite_calls.h"

namespace KDMUtils {

// Whether the host has a dialog manager to offer at all.
bool IsKDMAvailable();

// Without blanks at its ends, as what a user has typed is taken.
inline CQSText Stripped(CQSText text) {
  text.stripSpaces(false);
  return text;
}

// The target is an item, an entry of either kind of list, or a dialog for its title.
template <class Target>
concept HasText = std::is_base_of_v<KDMTexts<Target>, SuiteOf<Target>>;

template <HasText Target>
void SetQSText(Target target, const _t_QSTextRec* text);
// Empty when it can't be read.
template <HasText Target>
CQSText GetQSText(Target target);
template <HasText Target>
void GetQSText(Target target, _t_QSTextRec* text) {
  hostQSExtra_TextMakeEmpty(text);
  hostQSExtra_TextCat(text, GetQSText(target));
}

template <HasText Target>
void SetEStrText(Target target, const _EStrRec* text) {
  SetQSText(target, QSTextFromEStr(text));
}
template <HasText Target>
CEStr GetEStrText(Target target) {
  return EStrNewFromQSText(GetQSText(target));
}

inline void SetItemText(IKDMItem item, StrIDS id) { SetQSText(item, localised(id)); }
inline void SetDialogText(IKDMDialog dialog, StrIDS id) { SetQSText(dialog, localised(id)); }

}  // namespace KDMUtils
