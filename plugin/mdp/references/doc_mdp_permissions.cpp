// The host asks before it does anything to a certified document; the level of the certification answers.
#include <utility>

#include "host/api/coretool.h"
#include "host/api/optional.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/values/cabinet.h"
#include "plugin/mdp/references/dispatcher.h"
#include "plugin/mdp/references/doc_mdp.h"

namespace {

constexpr i16 kAllowed = 0, kRefused = -1;
constexpr i16 kMatrixVersion = 3;

bool fbPermEnforcement = true;

bool isEnforced() { return fbPermEnforcement || !gFeatHFT || !hostFeat_TestFeaturesEnabled(); }

// Null once the method is unregistered: the host has no way to stop asking.
CDocMDPHandler* handlerOf(_t_PDDoc* document) {
  auto* const dispatcher = gpMain ? dynamic_cast<CDispatcher*>(gpMain->SigRefGetHandler(DocMDP_K)) : nullptr;
  return dispatcher ? dynamic_cast<CDocMDPHandler*>(dispatcher->GetHandler4Doc(document, true)) : nullptr;
}

i16 AuthorizeProcWrapper(_t_PDDoc* document, u32 object, u32 operation, CosObj sigDict, void*) {
  CDocMDPHandler* const handler = handlerOf(document);
  return handler ? handler->AuthorizeProc(object, operation, sigDict) : kAllowed;
}

void GetPermInfoProcWrapper(_t_PDDoc* document, u16 (*matrix)[PermissionMatrix::kOperations], i16* version,
                            CosObj sigDict, void*) {
  if (CDocMDPHandler* const handler = handlerOf(document)) handler->GetPermInfoProc(matrix, version, sigDict);
}

HostBool PermStatusReadyProcWrapper(_t_PDDoc* document, void*) { return handlerOf(document) != nullptr; }

void reportInternalError(const HostError& error) {
  char reason[1024];
  CQSText message, detail;
  message.set(IDS_VERANEERR_INTERNAL);
  detail.set(hostQuenSupport_GetErrorString(error.code, reason, sizeof reason), CQSText::kPlatform);
  gpMain->GetErrorHandler()->ReportError(message + CQSText(' ') + detail, 0, nullptr);
}

}  // namespace

void CDocMDPHandler::registerPermHandler() {
  static _t_PermHandlerRec permHandler;
  permHandler.auth = AuthorizeProcWrapper;
  permHandler.permInfo = GetPermInfoProcWrapper;
  permHandler.statusReady = PermStatusReadyProcWrapper;
  permHandler.setTestPerms = SetTestPermsProc;
  hostCoreTool_RegisterPermHandler(&permHandler, hostCore_AtomGetString(DocMDP_K), 0);
}

void CDocMDPHandler::PermEnforcement(bool on) { fbPermEnforcement = on; }

i16 CDocMDPHandler::AuthorizeProc(u32 object, u32 operation, CosObj sigDict) {
  if (!isEnforced()) return kAllowed;
  if (m_permissionsOf != sigDict) guard([&] { GetDocPermsFromMDPSetting(sigDict); }, swallow);
  return m_permissions.allows(object, operation) ? kAllowed : kRefused;
}

void CDocMDPHandler::GetPermInfoProc(u16 (*matrix)[PermissionMatrix::kOperations], i16* version,
                                     CosObj sigDict) {
  *version = kMatrixVersion;
  guard([&] { GetDocPermsFromMDPSetting(sigDict); }, reportInternalError);
  m_permissions.copyTo(matrix);
}

void CDocMDPHandler::forgetPermissions() { m_permissionsOf.reset(); }

void CDocMDPHandler::GetDocPermsFromMDPSetting(CosObj sigDict) {
  // The host may ask again from inside.
  if (!std::exchange(m_isRefreshing, true)) {
    guard([&] { hostCoreTool_DocRefreshPermHandler(m_document, DocMDP_K); }, swallow);
    m_isRefreshing = false;
  }
  m_permissionsOf = sigDict;
  m_permissions = PermissionMatrix();
  const std::optional<Reference> reference = parseCommon(GetRefDict(sigDict, DocMDP_K));
  if (!reference) return;
  // Only what SetTestPermsProc makes has its level in the reference itself.
  const bool hasParams = reference->transformParams != CosObj();
  m_permissions = PermissionMatrix(levelOf(hasParams ? reference->transformParams : reference->dict));
}

CosObj CDocMDPHandler::SetTestPermsProc(_t_PDDoc* document, _t_QSCabinet* permissions) {
  const CQSCabRef cabinet = permissions;
  if (!cabinet.known("P")) return {};
  const CCosDoc objects = hostPDModel_DocGetCosDoc(document);
  const CCosDict reference = objects.newDict(2, true);
  reference.put(P_K, objects.newInteger(cabinet.getInt32("P", 0), true));
  reference.put(TransformMethod_K, objects.newName(DocMDP_K));
  reference.put(Type_K, objects.newName(SigRef_K));
  const CCosArray references = objects.newArray(1, true);
  references.put(0, reference);
  const CCosDict signature = objects.newDict(1, true);
  signature.put(Reference_K, references);
  return signature;
}
