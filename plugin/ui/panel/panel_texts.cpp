#include "plugin/ui/panel/panel_texts.h"

#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

CQSText panelText(StrIDS id, const _t_QSTextRec* filling) {
  CQSText text = localised(id);
  text.replace("%s", filling ? CQSText(filling) : localised(IDS_VERANEPANEL_NOTAVAILABLE));
  return text;
}

CQSText panelTimeText(const _t_QSDateRec* time) {
  constexpr i8 kForPeople = 2;
  const HostBlock<char> words(time ? hostQSExtra_DateGetTimeString(time, kForPeople) : nullptr);
  CQSText text(nullptr);
  if (words) text.set(words.get());
  return text;
}

CQSText panelSignerText(const CVeraneSignature* signature) {
  CVeraneSignatureFieldValue* const value = signature->GetSignatureValue();
  const CQSText name(value ? value->GetSignerName() : nullptr);
  return panelText(IDS_VERANEFRAG_SIGNED, name ? name : localised(IDS_UKNOWN));
}

CQSText panelFieldText(CVeraneSignature* signature) {
  CQSText text(signature->GetFieldTitle());
  if (!text) return text;
  if (signature->IsInvisible()) {
    text += localised(IDS_VERANEPANEL_INVISIBLE);
  } else if (const i32 page = signature->GetPageNumber(); page >= 0) {
    CQSText place = localised(IDS_VERANEPANEL_FIELDPAGENUM);
    place.replace("%d", CQSText(static_cast<u32>(page) + 1));
    text += place;
  }
  return text;
}
