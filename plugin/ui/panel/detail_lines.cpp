#include "plugin/ui/panel/detail_lines.h"

#include "plugin/foundation/text/strings.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "plugin/ui/panel/panel_texts.h"

void CVeranePanelSigSubItem::SetText(const _t_QSTextRec* text) {
  char line[258] = {};
  const HostBlock<char> bytes = CQSText(text).getStringCopy(nullptr);
  if (bytes && !miStrncpySAFE(line, bytes.get(), sizeof line) && isUCS(line)) {
    char* const last = line + miStrlen(line) - 2;
    const bool isHalfOfPair = (ucsUnit(last) & 0xFC00) == 0xD800;
    if (isHalfOfPair) putUCSUnit(last, 0);
  }
  CQSText cut;
  cut.set(line);
  CVeranePanelItem::SetText(cut);
}

CVeranePanelStaticSubItem::CVeranePanelStaticSubItem(CVeranePanelItem* parent, const _t_QSTextRec* text,
                                                     i32 offset)
    : CVeranePanelSigSubItem(parent, offset) {
  SetText(text);
}

// While a field is being cleared its lines are still there, and it has no value any more.

// --- status ---

CVeranePanelSigStatusItem::CVeranePanelSigStatusItem(CVeranePanelItem* parent, CVeraneSignature* signature)
    : CVeranePanelSigSubItem(parent, 0), m_signature(signature) {
  addDetails();
}

void CVeranePanelSigStatusItem::addDetails() {
  constexpr i32 kMostDetails = 10;
  for (i32 i = 0; i < kMostDetails && m_signature->IsSigned(); ++i) {
    const _t_QSTextRec* const detail =
        m_signature->GetSignatureValue()->GetSigPropText("SigValTextDetails", i);
    if (!detail) return;
    AddChild<CVeranePanelStaticSubItem>(detail, kIndent);
  }
}

const char* CVeranePanelSigStatusItem::GetString() {
  if (CVeraneSignatureFieldValue* value = m_signature->GetSignatureValue()) {
    const _t_QSTextRec* text = value->GetSigPropText("SigValTextDetail", -1);
    if (!text) text = value->GetStatusText(CVeraneSignatureValue::kDetailed);
    if (text) SetText(text);
  }
  return CVeranePanelItem::GetString();
}

void CVeranePanelSigStatusItem::UpdateStatus(_t_QVPanelRec* panel, void* item) {
  DestroyChildren(panel, item);
  addDetails();
  CreateChildren(panel, item);
}

// --- time ---

static CQSText universalTimeText(const _t_QSDateRec* time) {
  return guard(
      [&] {
        const _t_QSTimeRec universal = hostQSExtra_DateGetUTCTime(time);
        return panelTimeText(CQSDate(&universal));
      },
      fail(CQSText(nullptr)));
}

CVeranePanelSigDateItem::CVeranePanelSigDateItem(CVeranePanelItem* parent, CVeraneSignature* signature)
    : CVeranePanelSigSubItem(parent, 0), m_signature(signature) {
  ExtractDateFromSig();
}

void CVeranePanelSigDateItem::ExtractDateFromSig() {
  CVeraneSignatureFieldValue* const value = m_signature->GetSignatureValue();
  if (!value) return;
  const _t_QSDateRec* const time = value->GetTimeObject();
  SetText(panelText(IDS_VERANEPANEL_SIGDATEITEM, panelTimeText(time)));
  const CQSText universal = time ? universalTimeText(time) : CQSText(nullptr);
  if (value->GetSigPropTrustedDate(false))
    AddChild<CVeranePanelStaticSubItem>(localised(IDS_VERANEPANEL_TIMESTAMPITEM), kIndent);
  if (universal) AddChild<CVeranePanelStaticSubItem>(panelText(IDS_VERANEPANEL_GMTDATE, universal), kIndent);
}

void CVeranePanelSigDateItem::UpdateStatus(_t_QVPanelRec* panel, void* item) {
  DestroyChildren(panel, item);
  ExtractDateFromSig();
  CreateChildren(panel, item);
}

// --- field and revision ---

const char* CVeranePanelSigFieldItem::GetString() {
  SetText(panelText(IDS_VERANEPANEL_FIELDNAME, panelFieldText(m_signature)));
  return CVeranePanelItem::GetString();
}

const char* CVeranePanelSigRevNumItem::GetString() {
  const auto number = [](i32 value) { return CQSText(static_cast<u32>(value)); };
  CQSText text = localised(IDS_VERANEPANEL_REVN);
  text.replace("%dNum", number(m_signature->GetDisplayedRevisionNum()));
  text.replace("%dTot", number(m_signature->GetParentVeraneDoc()->GetDisplayedNumRevisions()));
  SetText(text);
  return CVeranePanelItem::GetString();
}

// --- all of them ---

void addSignatureDetails(CVeranePanelItem* parent, CVeraneSignature* signature, i32 locationOffset) {
  const auto addLine = [&](StrIDS id, const _t_QSTextRec* filling, i32 offset = 0) {
    parent->AddChild<CVeranePanelStaticSubItem>(panelText(id, filling), offset);
  };
  parent->AddChild<CVeranePanelSigStatusItem>(signature);
  parent->AddChild<CVeranePanelSigDateItem>(signature);
  CVeraneSignatureFieldValue* const value = signature->GetSignatureValue();
  addLine(IDS_VERANEPANEL_REAS, value->GetReason());
  if (const _t_QSTextRec* location = value->GetLocation())
    addLine(IDS_VERANEPANEL_LOCA, location, locationOffset);
  parent->AddChild<CVeranePanelSigFieldItem>(signature);
}
