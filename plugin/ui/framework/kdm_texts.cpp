#include "plugin/ui/framework/kdm_texts.h"

#include <string>

#include "host/api/tansyrel.h"
#include "plugin/foundation/base/guard.h"

namespace KDMUtils {

bool IsKDMAvailable() {
  return hostCore_GetFunctionTable(hostCore_AtomFromString(kQuenViewTansyrelTable.name),
                                   kQuenViewTansyrelTable.offered);
}

template <HasText Target>
void SetQSText(Target target, const _t_QSTextRec* text) {
  using Suite = SuiteOf<Target>;
  if (!target) return;
  const CQSText shown(text);
  if (!shown.isEmpty()) hostQSExtra_TextPrepareForDisplay(shown);
  callOf<Suite> (&Suite::SetTextW)(target, std::u16string(shown.units()).c_str());
}

template <HasText Target>
CQSText GetQSText(Target target) {
  using Suite = SuiteOf<Target>;
  const auto read = [&] {
    const i32 capacity = callOf<Suite>(&Suite::GetTextLengthW)(target) + 2;
    miVector<char16_t> units(capacity);
    callOf<Suite> (&Suite::GetTextW)(target, units.data(), capacity);
    return CQSText::own(hostQSExtra_TextFromUnicode(units.data(), kTextUtf16));
  };
  return guard(read, [](const HostError&) { return CQSText(); });
}

template void SetQSText(IKDMDialog, const _t_QSTextRec*);
template void SetQSText(IKDMItem, const _t_QSTextRec*);
template void SetQSText(IKDMEntry, const _t_QSTextRec*);
template void SetQSText(IKDMListEntry, const _t_QSTextRec*);
template CQSText GetQSText(IKDMDialog);
template CQSText GetQSText(IKDMItem);
template CQSText GetQSText(IKDMEntry);
template CQSText GetQSText(IKDMListEntry);

}  // namespace KDMUtils
