#include "plugin/model/signature/signature.h"

#include "host/api/forms.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/core/guard.h"
#include "plugin/core/handler.h"
#include "plugin/core/notification_server.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/localised.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/model/document/changes.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature_clone.h"
#include "plugin/model/signature/signature_value.h"

namespace {

_t_QSTextRec* lend(const std::optional<CQSText>& text) {
  return text ? static_cast<_t_QSTextRec*>(*text) : nullptr;
}

CQSText nameOf(CosObj field) {
  CQSText name;
  name.set(hostQuenForm_FieldGetName(hostQuenForm_FieldFromCosObj(field)));
  return name;
}

}  // namespace

CVeraneSignature::CVeraneSignature() : CSignatureField(true) {}

CVeraneSignature::CVeraneSignature(CVeraneDocument* document, _t_PDPage* page, const _t_QSFixedRect& rect)
    : CSignatureField(true), m_parent(document), m_page(hostPDModel_PageGetCosObj(page)), m_rect(rect) {
  PDPageMapRectToBB(page, m_rect, &m_box);
}

CVeraneSignature::CVeraneSignature(CVeraneDocument* document, CosObj field)
    : CVeraneSignature(document, field, FieldToAnnot(field)) {}

// What the author asks of signatures is read when somebody signs: a field that says it badly is a field too.
CVeraneSignature::CVeraneSignature(CVeraneDocument* document, CosObj field, CosObj widget)
    : CSignatureField(true), m_parent(document), m_field(field), m_widget(widget) {
  CVeraneSignature::UpdateBoundingRect();
}

// A clone has no document, and its item is the panel's to take off. Without an item a signature may have
// outlived its document, or share its field with the object that the document keeps.
CVeraneSignature::~CVeraneSignature() {
  if (!m_parent || !m_panelItem) return;
  guard(
      [&] {
        if (SignaturesPanel* panel = gpMain->GetPanel()) panel->DeleteSig(this);  // and out of the selection
      },
      swallow);
}

void CVeraneSignature::broadcast(VRNotificationType type) const {
  gpMain->GetNotificationServer()->NotificationServerBroadcast(type, *m_parent, m_field);
}

// --- the field ---

_t_PDDoc* CVeraneSignature::GetParentDoc() const { return *m_parent; }
CVeraneDocument* CVeraneSignature::GetParentVeraneDoc() const { return m_parent; }
CosObj CVeraneSignature::GetField() const { return m_field; }
CosObj CVeraneSignature::GetAnnot() const { return m_widget; }
_t_QSFixedRect CVeraneSignature::GetBoundingRect() const { return m_rect; }

bool CVeraneSignature::IsInvisible() const {
  return m_rect.top == m_rect.bottom && m_rect.left == m_rect.right;
}

bool CVeraneSignature::IsEditable() const {
  constexpr u32 kReadOnly = 1;
  CPDField* const field = hostQuenForm_FieldFromCosObj(m_field);
  return !field || !(hostQuenForm_FieldGetFlags(field, 1) & kReadOnly);
}

_t_QSTextRec* CVeraneSignature::GetFieldTitle() const {
  if (!m_title && m_field != CosObj()) m_title = nameOf(m_field);
  return lend(m_title);
}

_t_QSTextRec* CVeraneSignature::GetSigName() {
  if (!m_name && GetField() != CosObj()) m_name = nameOf(GetField());
  return lend(m_name);
}

void CVeraneSignature::SetSigName(const char* name) { m_name.emplace().set(name); }

// --- what was signed ---

CVeraneSignatureFieldValue* CVeraneSignature::GetSignatureValue() const {
  if (!m_valueKnown) {
    m_valueKnown = true;
    m_value = gpMain->GenerateSigValue(const_cast<CVeraneSignature*>(this));
  }
  return m_value.get();
}

void CVeraneSignature::ResetCachedData() {
  m_valueKnown = false;
  CallFromOutside::Drop(std::move(m_value));
  m_lowestByte = -1;
  forgetTexts();
}

// The signer's name is only a claim until somebody has validated it.
void CVeraneSignature::forgetTexts() const {
  m_stringRep.reset();
  m_summary.reset();
}

bool CVeraneSignature::IsSigned() const { return GetSignatureValue(); }

bool CVeraneSignature::IsDocAuthSig() const {
  const CVeraneSignatureValue* value = GetSignatureValue();
  return value && value->GetSigType() == CVeraneSignatureValue::kCertifiedFieldValue;
}

VRMDPType CVeraneSignature::GetMDPSetting() const {
  if (!IsDocAuthSig()) return kMDPNotCertified;
  return static_cast<CVeraneCertifiedSigFieldValue*>(GetSignatureValue())->GetMDPSetting();
}

bool CVeraneSignature::HasHandler(bool allowUI) const {
  CVeraneSignatureFieldValue* value = GetSignatureValue();
  return value && value->GetHandler(allowUI, nullptr);
}

bool CVeraneSignature::CanRevalidate() const {
  CVeraneSignatureFieldValue* value = GetSignatureValue();
  const CVeraneHandler* handler = value ? value->GetHandler(false, nullptr) : nullptr;
  return handler && handler->CanReValidate();
}

VRSigStatus CVeraneSignature::GetStatus() const {
  CVeraneSignatureFieldValue* value = GetSignatureValue();
  if (!value) return kSigBlank;
  const VRSigStatus status = value->GetStatus();
  return status == kSigBlank ? kSigNotValidated : status;
}

i32 CVeraneSignature::GetRevisionNum() const {
  CVeraneSignatureFieldValue* value = GetSignatureValue();
  return value ? value->GetRevisionNum() : -1;
}

i32 CVeraneSignature::GetDisplayedRevisionNum() const { return m_parent->GetDisplayedRevisionNum(this); }

bool CVeraneSignature::ModifiedAfter() const { return m_parent->ModifiedAfterSig(this); }

i32 CVeraneSignature::GetLowestByte() const {
  if (m_lowestByte < 0) m_lowestByte = GetByteRange().getInt32("0", -1);
  return m_lowestByte;
}

CQSCab CVeraneSignature::GetByteRange() const {
  CVeraneSignatureFieldValue* value = GetSignatureValue();
  return value ? value->GetByteRange() : CQSCab();
}

// --- texts ---

// What can't be read is left out.
_t_QSTextRec* CVeraneSignature::GetStringRep() const {
  if (m_stringRep) return *m_stringRep;
  CQSText& text = m_stringRep.emplace();
  guard(
      [&] {
        CVeraneSignatureFieldValue* value = GetSignatureValue();
        const CQSText comma = localised(IDS_DELIMIT_COMMA);
        if (const _t_QSTextRec* title = GetFieldTitle()) {
          text += title;
          text += comma;
        }
        const _t_QSTextRec* signer = value ? value->GetSignerName() : nullptr;
        CQSText signedBy = localised(IDS_VERANEFRAG_SIGNED);
        signedBy.replace("%s", signer ? CQSText(signer) : localised(IDS_UKNOWN));
        text += signedBy;
        const _t_QSDateRec* time = value ? value->GetTimeObject() : nullptr;
        const HostBlock<char> date(time ? hostQSExtra_DateGetTimeString(time, 2) : nullptr);
        if (date) {
          text += comma;
          CQSText dateText;
          dateText.set(date.get());
          text += dateText;
        }
      },
      swallow);
  return text;
}

_t_QSTextRec* CVeraneSignature::GetSummaryText() const {
  if (m_summary) return *m_summary;
  CVeraneSignatureFieldValue* value = GetSignatureValue();
  CQSText& summary = m_summary.emplace(value ? GetStringRep() : GetFieldTitle());
  if (value) {
    const _t_QSTextRec* status = value->GetSigPropText("SigValTextTop", -1);
    summary += localised(IDS_DELIMIT_COMMA);
    summary += status ? status : value->GetStatusText(CVeraneSignatureValue::kOneLine);
    if (IsInvisible()) {
      summary += localised(IDS_DELIMIT_COMMA);
      summary += localised(IDS_VERANEPANEL_INVISIBLE);
    }
  }
  return summary;
}

std::unique_ptr<CVeraneSignature> CVeraneSignature::Clone() {
  return std::make_unique<CVeraneSignatureClone>(this);
}
