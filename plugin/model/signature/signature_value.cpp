#include "plugin/model/signature/signature_value.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "plugin/core/call_from_outside.h"
#include "plugin/core/guard.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/modanalysis/analysis_context.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/workflow/verify_workflow.h"

// --- the signed range ---

// White space behind the mark belongs to the revision.
std::optional<i64> endOfMarkBefore(_t_QSFileRec* file, i64 end) {
  std::array<char, 1024> bytes;
  const i64 from = std::max<i64>(0, end - std::ssize(bytes));
  if (!file || end <= 0 || end > hostQuenSupport_FileGetEOF(file)) return {};
  hostQuenSupport_FileSetPos(file, from);
  const i32 count = hostQuenSupport_FileRead(file, bytes.data(), static_cast<i32>(end - from));
  std::string_view text(bytes.data(), static_cast<size_t>(std::max(count, 0)));
  text = text.substr(0, text.find_last_not_of(std::string_view(" \t\r\n\f\0", 6)) + 1);
  return text.ends_with("%%EOF") ? std::optional(from + std::ssize(text)) : std::nullopt;
}

i32 iGetRevisionNumFromEOF(const CVeraneDocument* document, i64 eof) {
  if (!document || eof < 0) return -1;
  if (eof == 0) return 0;
  const i64 end = endOfMarkBefore(hostPDModel_DocGetFile(*document), eof).value_or(eof);
  return std::max(CCosDoc(hostPDModel_DocGetCosDoc(*document)).countRevs(end), 0);
}

i64 signedEnd(const CVeraneSignature* signature) {
  return signature->IsSigned() ? signature->GetSignatureValue()->GetEOF() : -1;
}

i64 CVeraneSignatureFieldValue::GetEOF() {
  if (m_eof) return *m_eof;
  return guard(
      [&]() -> i64 {
        const CCosDict value = valueDict();
        if (value == CosObj()) return -1;
        return m_eof.emplace(GetSigEOFFromByteRangeArray(value.get(ByteRange_K)));
      },
      [&](const HostError&) { return m_eof.emplace(0); });
}

CQSCab CVeraneSignatureFieldValue::GetByteRange() {
  CQSCab numbers;
  guard(
      [&] {
        const CCosArray range = CCosDict(valueDict()).get(ByteRange_K);
        if (range.size() > kLongestByteRange) return;
        for (i32 i = 0; i < range.size(); ++i) {
          // Offsets from 2 GiB on fit no integer.
          if (const double exact = hostCos_DoubleValue(range.get(i)); exact > INT32_MAX)
            numbers.setDouble(i, exact);
          else
            numbers.setInt32(i, CCosInteger(range.get(i)).value());
        }
      },
      swallow);
  return numbers;
}

// --- what the signature dictionary says ---

CVeraneSignatureFieldValue::CVeraneSignatureFieldValue(CVeraneSignature* signature, CVeraneHandler* handler)
    : CVeraneSignatureFieldValue(kFieldValue, signature, handler) {}

CVeraneSignatureFieldValue::CVeraneSignatureFieldValue(SigValueType type, CVeraneSignature* signature,
                                                       CVeraneHandler* handler)
    : CVeraneSignatureValue(type, signature->GetParentVeraneDoc()),
      m_signature(signature),
      m_handler(handler) {}

CVeraneSignatureFieldValue::~CVeraneSignatureFieldValue() = default;

static CosObj inheritedDict(CosObj field, Atom key) {
  const CCosObj value = GetInheritedValue(field, key);
  return value.getType() == kCosDict ? value : CCosObj();
}

CosObj CVeraneSignatureFieldValue::valueDict() const { return inheritedDict(m_signature->GetField(), V_K); }

// Before a field is signed its default value names the method.
Atom CVeraneSignatureFieldValue::nameEntry(Atom key) const {
  CCosDict value = valueDict();
  if (value == CosObj()) value = inheritedDict(m_signature->GetField(), DV_K);
  const CCosName name = value.get(key);
  return name.getType() == kCosName ? name.value() : kNoAtom;
}

Atom CVeraneSignatureFieldValue::GetFilter() { return nameEntry(Filter_K); }
Atom CVeraneSignatureFieldValue::GetSubFilter() { return nameEntry(SubFilter_K); }

_t_QSTextRec* CVeraneSignatureFieldValue::textEntry(Atom key, CQSText& cache) const {
  if (!cache) cache = CCosString(CCosDict(valueDict()).get(key)).getNewQSText();
  return cache;
}

_t_QSTextRec* CVeraneSignatureFieldValue::GetLocation() { return textEntry(Location_K, m_location); }
_t_QSTextRec* CVeraneSignatureFieldValue::GetReason() { return textEntry(Reason_K, m_reason); }

// The handler has the name from the certificate; the dictionary's own is only what the signer says.
_t_QSTextRec* CVeraneSignatureFieldValue::GetSignerName() {
  if (!m_signerName) m_signerName.set(GetSigPropText("Name", -1));
  return textEntry(Name_K, m_signerName);
}

_t_QSDateRec* CVeraneSignatureFieldValue::GetTimeObject() {
  if (!m_time) GetSigModTime();
  return m_time ? static_cast<_t_QSDateRec*>(*m_time) : nullptr;
}

void CVeraneSignatureFieldValue::GetSigModTime() {
  guard(
      [&] {
        CQSText text(GetSigPropText("M", -1));
        if (text.isEmpty()) text = CCosString(CCosDict(valueDict()).get(M_K)).getNewQSText();
        if (text.isEmpty()) return;
        CQSDate time;
        time.Set(text.getString(), 1);
        m_time = time;
      },
      swallow);
}

// --- the handler ---

CVeraneHandler* CVeraneSignatureFieldValue::heldHandler() const {
  return gpMain->IsRegistered(m_handler) ? m_handler : nullptr;
}

// True when they changed.
bool CVeraneSignatureFieldValue::notePreferences() {
  const CVeranePrefs* prefs = gpMain->GetPrefs();
  const Atom preferred = prefs->GetVerifyHandler();
  const bool useAlways = prefs->getBool("Handlers:VerifyUseAlways", false);
  const bool changed = preferred != m_verifyPreference || useAlways != m_useAlwaysPreference;
  m_verifyPreference = preferred;
  m_useAlwaysPreference = useAlways;
  return changed;
}

CVeraneHandler* CVeraneSignatureFieldValue::GetHandler(bool allowUI, _t_QSTextRec* message) {
  m_handler = notePreferences() ? nullptr : heldHandler();
  if (!m_handler) {
    const Atom key = gpMain->GetVerifyHandlerName(*GetDoc(), allowUI, GetFilter(), message);
    if (key != kNoAtom) m_handler = gpMain->GetHandler(key);
  }
  return m_handler;
}

CQSCab CVeraneSignatureFieldValue::handlerProperties() {
  const CVeraneHandler* handler = GetHandler(false, nullptr);
  return handler ? handler->GetSigPropCab(m_signature) : CQSCab(nullptr);
}

_t_QSTextRec* CVeraneSignatureFieldValue::GetSigPropText(const char* name, i32 index) {
  if (CQSCab now = handlerProperties(); m_properties.empty() || m_properties.front() != now)
    m_properties.push_front(std::move(now));
  const CQSCab& properties = m_properties.front();
  return index < 0 ? properties.getText(name) : properties.getCabRef(name).getText(index);
}

bool CVeraneSignatureFieldValue::GetSigPropTrustedDate(bool fallback) {
  return handlerProperties().getBool("Trusted_M", fallback);
}

i32 CVeraneSignatureFieldValue::GetSigPropIconState() {
  constexpr i32 kLastState = 12;
  const i32 state = handlerProperties().getInt32("KLVO:sigIconState", 0);
  return state >= 0 && state <= kLastState ? state : 0;
}

bool CVeraneSignatureFieldValue::ShouldShowSigAppearanceIcon() {
  enum { kUnlessValid = 1, kNever = 2 };
  const i32 wish = handlerProperties().getInt32("KLVO:sigDisplayOnPageIcon", 0);
  return wish == kUnlessValid ? GetStatus() != kSigValid : wish != kNever;
}

// The first answer is kept until the next verification.
bool CVeraneSignatureFieldValue::IsSigner() {
  if (m_isSigner) return *m_isSigner;
  m_isSigner = false;
  for (const CVeraneHandler* handler : gpMain->GetHandlers()) {
    m_isSigner = handler->IsSigner(handler->GetKey(), *GetDoc(), m_signature->GetField());
    if (*m_isSigner) break;
  }
  return *m_isSigner;
}

// --- the status ---

// Texts and icons exist for these only.
VRSigStatus CVeraneSignatureFieldValue::keepStatus(VRSigStatus answer) {
  const bool isKnown = answer > kSigBlank && answer <= kSigValid;
  return m_status = isKnown ? answer : kSigNotValidated;
}

VRSigStatus CVeraneSignatureFieldValue::GetStatus() {
  const CVeraneHandler* handler = heldHandler();
  return handler && handler->CanGetState() ? keepStatus(handler->GetValidState(m_signature)) : m_status;
}

// What the handler says about a signature depends on how far it has validated it.
void CVeraneSignatureFieldValue::discardStatus() {
  m_properties.clear();
  m_time.reset();
  m_signerName.erase();
  for (CQSText& text : m_statusTexts) text.erase();
}

void CVeraneSignatureFieldValue::Verify(CVeraneVerifyWorkflow* workflow) {
  CVeraneHandler* const handler = workflow->GetVerifyHandler();
  const CVeraneHandler* before = heldHandler();
  if (before && before != handler) before->MarkAsSigUnknown(m_signature);
  keepStatus(workflow->CallValidateSig());
  m_handler = handler;
  notePreferences();
  m_isSigner.reset();
  discardStatus();
}

bool CVeraneSignatureFieldValue::Unvalidate() {
  const CVeraneHandler* handler = heldHandler();
  if (GetStatus() == kSigNotValidated || !handler || !handler->CanUnValidate()) return false;
  handler->UnValidateSig(m_signature);
  m_status = kSigNotValidated;
  DiscardAnalysisContext();
  discardStatus();
  return true;
}

bool CVeraneSignatureFieldValue::Revalidate() {
  const CVeraneHandler* handler = heldHandler();
  if (!handler || !handler->CanReValidate()) return false;
  handler->ReValidateSig(m_signature);
  m_status = kSigNotValidated;
  discardStatus();
  return true;
}

bool CVeraneSignatureFieldValue::MarkSigAsUnknown() {
  DiscardAnalysisContext();
  const CVeraneHandler* handler = heldHandler();
  // One that has left can't take back what it said.
  if (GetStatus() == kSigNotValidated || (handler && !handler->CanNotifySig())) return false;
  if (handler) handler->MarkAsSigUnknown(m_signature);
  m_status = kSigNotValidated;
  discardStatus();
  return true;
}

_t_QSTextRec* CVeraneSignatureFieldValue::GetStatusText(SigStatusText kind) {
  CQSText& text = m_statusTexts[kind];
  if (text) return text;
  if (const CVeraneHandler* handler = GetHandler(false, nullptr))
    text = handler->StatusText(m_signature, kind, 1);
  if (text) return text;

  static constexpr StrIDS kTexts[] = {IDS_STATUS_BLANK, IDS_STATUS_UNKNOWN, IDS_STATUS_INVALID,
                                      IDS_STATUS_IDUNKNOWN, IDS_STATUS_VALID};
  const VRSigStatus status = GetStatus();
  const bool isModified = status >= kSigIdentityUnknown && GetDoc()->ModifiedAfterSigVal(this);
  if (isModified)
    text.set(status == kSigValid ? IDS_STATUS_VALIDMODS : IDS_STATUS_IDUKNOWNMODS);
  else
    text.set(kTexts[status]);
  return text;
}

// --- what changed since ---

// It may be at work: what others change meanwhile makes it worthless.
void CVeraneSignatureFieldValue::DiscardAnalysisContext() { CallFromOutside::Drop(std::move(m_analysis)); }

bool CVeraneSignatureFieldValue::DoModEnumeration() {
  m_analysis = std::make_unique<CVeraneDocModAnalysisContext>(*GetDoc(), GetEOF(), kMDPComments,
                                                              ModAnalysisType::kListing);
  if (m_analysis->DoModAnalysis() == ModAnalysisResult::kFailed) m_analysis.reset();
  return m_analysis != nullptr;
}

bool CVeraneSignatureFieldValue::GetModSummary(_t_ModificationSummary* out) {
  if (!out || (!m_analysis && !DoModEnumeration())) return false;
  const _t_ModificationSummary* summary = m_analysis->GetModSummary();
  if (summary) *out = *summary;
  return summary;
}

bool CVeraneSignatureFieldValue::GetDetailedModSummary(_t_DetailedModSummary* out) {
  if (!out || (!m_analysis && !DoModEnumeration())) return false;
  const _t_DetailedModSummary* summary = m_analysis->GetDetailedModSummary();
  if (summary) *out = *summary;
  return summary;
}
