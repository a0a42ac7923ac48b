// Operations that are being written. Whoever writes one removes it here, and the last one the file.
#include "host/api/core.h"
#include "plugin/appearance/appearance.h"
#include "plugin/appearance/icon_bundles.h"
#include "plugin/mdp/doc_mdp.h"
#include "plugin/mdp/field_mdp.h"
#include "plugin/mdp/object_digest.h"
#include "plugin/mdp/signature_reference.h"
#include "plugin/modanalysis/analysis_context.h"
#include "plugin/model/certifying_workflow.h"
#include "plugin/model/changes.h"
#include "plugin/model/data_signature.h"
#include "plugin/model/document.h"
#include "plugin/model/document_cache.h"
#include "plugin/model/long_operation.h"
#include "plugin/model/page.h"
#include "plugin/model/permission_elevation.h"
#include "plugin/model/signature.h"
#include "plugin/model/signature_clone.h"
#include "plugin/model/signature_list.h"
#include "plugin/model/signature_tool.h"
#include "plugin/model/signature_value.h"
#include "plugin/model/signing_workflow.h"
#include "plugin/model/temporary_file.h"
#include "plugin/model/user_interface.h"
#include "plugin/model/verify_workflow.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace {
[[noreturn]] void notBuilt() { hostCore_Raise(kErrNotAvailable); }
}  // namespace

CVeraneChanges::CVeraneChanges(CVeraneDocument* document, CosObj field) : CVeraneBase(false) { notBuilt(); }
void CVeraneChanges::CommitChanges(CosObj field) const { notBuilt(); }
void CVeraneChanges::CalculateModificationList(CVeraneDocument* current, CVeraneDocument* signedCopy) {
  notBuilt();
}

CVeraneChanges* CVeraneSignature::GetChanges() const { notBuilt(); }
CVeraneHandler* CVeraneSignature::GetSignHandler(bool allowUI, _t_QSTextRec* error) { notBuilt(); }
bool CVeraneSignature::CanSignUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) { notBuilt(); }
bool CVeraneSignature::CanVerifyUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) const {
  notBuilt();
}
_t_QSCabinet* CVeraneSignature::GetSigSeedValue() { notBuilt(); }
bool CVeraneSignature::SetSigSeedValue(_t_QSCabinet* seedValue) { notBuilt(); }
CVeraneSignature::SeedValueFilter CVeraneSignature::GetSeedValueFilter() { notBuilt(); }
CVeraneSignature::SeedValueSigType CVeraneSignature::GetSeedValueSigType() { notBuilt(); }
CVeraneSignature::LegalAttestations CVeraneSignature::GetLegalAttestation() { notBuilt(); }
bool CVeraneSignature::CanSpecifyLegalAttestation(const CQSText& attestation, _t_QSTextRec* message) {
  notBuilt();
}
bool CVeraneSignature::SetLock(const char* action, _t_QSCabinet* fields) { notBuilt(); }
std::optional<CVeraneSignature::FieldLock> CVeraneSignature::GetLock(_t_QSTextRec* message) { notBuilt(); }
_t_ModificationSummary CVeraneSignature::GetSigModifications() { notBuilt(); }
Atom CVeraneSignature::FigureOutHandler(bool allowUI) { notBuilt(); }
void CVeraneSignature::readSeedValue() { notBuilt(); }
