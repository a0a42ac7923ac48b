#include "plugin/model/workflow/certifying_workflow.h"

#include "host/api/coretool.h"
#include "host/api/optional.h"
#include "host/api/xfa.h"
#include "plugin/core/guard.h"
#include "plugin/core/handler.h"
#include "plugin/core/legal_warnings.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/document_flags.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/foundation/values/cabinet_cos.h"
#include "plugin/mdp/references/field_mdp.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"

static CCosDoc cosDocument(CVeraneDocument* document) { return hostPDModel_DocGetCosDoc(*document); }

CVeraneCertifySigningWorkflow::CVeraneCertifySigningWorkflow(CVeraneDocument* document)
    : CVeraneSigningWorkflow(document) {}

// --- what the author says before ---

// Looking at the document for that leaves it as it was.
bool CVeraneCertifySigningWorkflow::PrepareDoc(CVeraneSignature* signature, VRMDPType level) {
  const CKeepPDDocFlags flags(static_cast<_t_PDDoc*>(*m_document), kDocNeedsSave);
  m_signature = signature;
  if (level != kMDPNotCertified) m_level = level;
  return PrepareMDPSetting() && PrepareWarnings();
}

bool CVeraneCertifySigningWorkflow::PrepareMDPSetting() {
  if (m_signature) {
    const bool isXFA = gXFAHFT && hostXFA_DocHasXFA(*m_document);
    const CCosDict field = m_signature->GetField();
    const bool hasLock = field.known(Lock_K);
    m_lockChoiceOpen = !hasLock && !isXFA;
    if (hasLock)
      m_lockOwnField = CFieldMDPHandler::WillFieldBeLocked(*m_document, field.get(Lock_K),
                                                           CQSText(m_signature->GetSigName()));
    else if (isXFA)
      m_lockOwnField = 0;
  }
  // A level that is there already is what the field demands.
  const bool hasLevel = m_level != kMDPNotCertified;
  SigningDialogs* dialogs = gpMain->GetDialogs();
  return dialogs ? dialogs->GetMDPSetting(m_document, &m_level, !hasLevel, &m_lockOwnField, m_lockChoiceOpen)
                 : hasLevel;
}

// Where nothing may be changed, nothing is vouched for.
bool CVeraneCertifySigningWorkflow::PrepareWarnings() {
  m_legalDict = {};
  if (m_level == kMDPNoChanges) return true;
  if (!gBrisvalePrivHFT) {
    logError(IDS_VERANEERR_NO_BRISVALE_AGENT, 0);
    return false;
  }
  GenerateBrisvaleDict();
  return !HasWarnings() || acceptWarnings();
}

void CVeraneCertifySigningWorkflow::GenerateBrisvaleDict() {
  const CQSCab findings = CQSCab::own(hostBrisvalePriv_DocGetLegalWarnings(*m_document));
  if (findings.numEntries() > 0)
    m_legalDict = CCabCos::ConvertToCos(findings, cosDocument(m_document), false, true);
}

bool CVeraneCertifySigningWorkflow::HasWarnings() const {
  return hostCos_ObjGetType(m_legalDict) == kCosDict || m_level == kMDPComments;
}

static bool isAllowedWithWarnings() { return gpMain->GetPrefs()->getBool("Verane:AllowCertNonGreen", true); }

bool CVeraneCertifySigningWorkflow::acceptWarnings() {
  const bool isAllowed = isAllowedWithWarnings();
  const miVector<CQSText> warnings = CreateScrubberWarningStrings(*m_document, m_legalDict, m_level);
  SigningDialogs* dialogs = gpMain->GetDialogs();
  if (warnings.empty() || !dialogs) return isAllowed;

  CQSText notice(nullptr), attestation(nullptr);
  if (!isAllowed) notice.set(IDS_VERANE_CANTCERT_BADELEMENT);
  const bool isAccepted =
      dialogs->ShowBrisvaleWarningsToAuthor(warnings, isAllowed, notice, m_signature, &attestation);
  if (!isAccepted || !isAllowed) return false;
  putAttestation(attestation);
  return true;
}

void CVeraneCertifySigningWorkflow::putAttestation(const CQSText& text) {
  if (text.isEmpty()) return;
  const CCosDoc document = cosDocument(m_document);
  if (hostCos_ObjGetType(m_legalDict) != kCosDict) m_legalDict = document.newDict(1, true);
  CCosDict(m_legalDict).put(Attestation_K, document.newString(text));
}

// --- signing ---

bool CVeraneCertifySigningWorkflow::PrepareSign(CVeraneSignature* signature, CVeraneHandler* handler,
                                                _t_QSPathNameRec*, _t_QSFileSysRec*, _s_JVObjectRec*,
                                                _s_JVObjectRec*, bool) {
  return CVeraneSigningWorkflow::PrepareSign(signature, handler, nullptr, nullptr, nullptr, nullptr, true);
}

bool CVeraneCertifySigningWorkflow::BeginSign() {
  const auto refuse = [](StrIDS message) {
    logError(message, 0);
    return false;
  };
  if (m_document->IsCertified() || m_document->HasUserSigs()) return refuse(IDS_VERANEERR_NO_QRT_SIGNED_DOC);
  const CVeraneHandler* handler = GetSigningHandler();
  if (!handler || !handler->GetBoolProperty(kHandlerCanCertify) || !handler->CanSignWithParams())
    return refuse(IDS_VERANEERR_NOHAND_CERTDOC);
  if (m_level < kMDPAllChanges || m_level > kMDPComments) return refuse(IDS_VERANEERR_INVALIDMDP_CERTDOC);
  return m_signature->Sign(this);
}

void CVeraneCertifySigningWorkflow::SetupNewSigDataParams(_t_VeraneNewSigDataParamsRec* out,
                                                          _t_VeraneBBoxRec* box) {
  CVeraneSigningWorkflow::SetupNewSigDataParams(out, box);
  out->certifying = 1;
  out->legalDict = m_legalDict;
  out->mdpSetting = m_level;
}

bool CVeraneCertifySigningWorkflow::InsertSignature(bool fieldCreated) {
  CVeraneSigningWorkflow::InsertSignature(fieldCreated);
  const bool hasLock = CCosDict(m_signature->GetField()).known(Lock_K);
  if (m_lockChoiceOpen && m_lockOwnField > 0 && !hasLock) {
    CQSCab ownName;
    ownName.setText(0, m_signature->GetSigName());
    if (!m_signature->SetLock("Include", ownName)) return false;
    m_lockAdded = true;
  }
  if (hostCos_ObjGetType(m_legalDict) == kCosDict) {
    const CCosDict catalog = cosDocument(m_document).getRoot();
    m_legalBefore = catalog.get(Legal_K);
    catalog.put(Legal_K, m_legalDict);
  }
  return true;
}

// Older readers don't know certifications. The save raises the version too, but not in a web browser.
bool CVeraneCertifySigningWorkflow::DoSave() {
  constexpr i16 kCertifiedMinorVersion = 6;
  i16 major = 0, minor = 0;
  hostCoreTool_CosDocGetVersion(cosDocument(m_document), &major, &minor);
  if (major == 1 && minor < kCertifiedMinorVersion)
    hostCoreTool_CosDocSetMinorVersion(cosDocument(m_document), kCertifiedMinorVersion);
  return CVeraneSigningWorkflow::DoSave();
}

void CVeraneCertifySigningWorkflow::Backout() {
  m_document->RefreshStatus();
  if (const std::optional<CosObj> legal = std::exchange(m_legalBefore, {})) {
    const CCosDict catalog = cosDocument(m_document).getRoot();
    catalog.remove(Legal_K);
    if (*legal != CosObj()) catalog.put(Legal_K, *legal);
  }
  if (std::exchange(m_lockAdded, false)) CCosDict(m_signature->GetField()).remove(Lock_K);
  CVeraneSigningWorkflow::Backout();
}

// --- from a script ---

CVeraneJSCertifyWorkflow::CVeraneJSCertifyWorkflow(CVeraneDocument* document, VRMDPType level,
                                                   bool lockOwnField, const char* attestation)
    : CVeraneCertifySigningWorkflow(document) {
  m_level = level;
  m_lockOwnField = lockOwnField;
  m_attestation.set(attestation);
}

bool CVeraneJSCertifyWorkflow::PrepareSign(CVeraneSignature* signature, CVeraneHandler* handler,
                                           _t_QSPathNameRec* path, _t_QSFileSysRec* fileSys,
                                           _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo,
                                           bool allowUI) {
  return CVeraneSigningWorkflow::PrepareSign(signature, handler, path, fileSys, scriptHandler, scriptInfo,
                                             allowUI);
}

bool CVeraneJSCertifyWorkflow::PrepareMDPSetting() { return m_level != kMDPNotCertified; }

bool CVeraneJSCertifyWorkflow::acceptWarnings() {
  CQSText reason;
  if (!m_attestation.isEmpty() && m_signature &&
      !m_signature->CanSpecifyLegalAttestation(m_attestation, reason)) {
    gpMain->GetErrorHandler()->LogError(std::move(reason));
    return false;
  }
  putAttestation(m_attestation);
  return isAllowedWithWarnings();
}
