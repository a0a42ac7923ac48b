#include "fuzz/signed_document.h"

#include <algorithm>
#include <tuple>

#include "host/api/core.h"
#include "host/api/cos.h"
#include "host/api/extra.h"
#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/api/signing.h"
#include "host/api/userinterface.h"
#include "host/api/verane.h"
#include "host/api/view.h"
#include "host/core/settings.h"
#include "host/test/driver.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/analysis_context.h"
#include "tests/support/certificates.h"

namespace {

bool start() {
  // Reading the system's authorities anew for each signature would take most of the time.
  setenv("SSL_CERT_FILE", "/dev/null", 1);
  setenv("SSL_CERT_DIR", "/dev/null", 1);
  require(hostTest_Start({"", BUILD_FOLDER "/handler.so"}), "the plug-ins start");
  // As the program does, so that signatures made elsewhere are verified too.
  hostQuenViewUserInterface_PrefSetAtom("Security", "Handlers:Verify",
                                        hostCore_AtomFromString(kCertificateHandler));
  hostQuenViewUserInterface_PrefSetBool("Security", "Handlers:VerifyUseAlways", 1);
  return true;
}

// Verifying ends at the first byte that was changed, and never comes to judge the later revisions.
void judgeChanges(_t_PDDoc* document, CosObj field) {
  const CCosDict signature = CCosDict(field).get(V_K);
  const i64 end = GetSigEOFFromByteRangeArray(signature.get(ByteRange_K));
  const auto isAllowed = [&](VRMDPType level) {
    return CVeraneDocModAnalysisContext(document, end, level, ModAnalysisType::kDocMDP).DoModAnalysis() ==
           ModAnalysisResult::kAllowed;
  };
  require(!isAllowed(kMDPNoChanges) || isAllowed(kMDPComments),
          "a higher level allows what a lower one does");

  miSet<CQSText> locked;
  const auto lock = [](CPDField* field, void* locked) -> HostBool {
    CQSText name;
    name.set(hostQuenForm_FieldGetName(field));
    static_cast<miSet<CQSText>*>(locked)->insert(name);
    return 1;
  };
  hostQuenForm_DocEnumFields(document, 1, 1, lock, &locked);
  CVeraneDocModAnalysisContext(document, end, locked, ModAnalysisType::kFieldMDP).DoModAnalysis();
}

HostBool examine(_t_PDDoc* document, CosObj field, void* best) {
  i32& status = *static_cast<i32*>(best);
  succeeds([&] { status = std::max(status, hostVerane_VerifySig(document, field, 0)); });
  succeeds([&] { hostVerane_DoProperties(hostQuenView_DocFromPDDoc(document), field); });
  succeeds([&] {
    hostVerane_DocModifiedAfterSig(document, field);
    hostVeranePriv_GetSigRev(document, field);
    hostQSExtra_TextDestroy(hostVeranePriv_GetToolTipText(document, field));
  });
  succeeds([&] {
    _t_DetailedModSummary details;
    _t_ModificationSummary counters;
    hostVeranePriv_GetDetailedChangesSummary(document, field, &details, &counters);
  });
  succeeds([&] { judgeChanges(document, field); });
  succeeds([&] {
    _t_QSCabinet* const info = hostQSExtra_CabNew();
    hostVeranePriv_FillSigInfo(hostCos_DictGet(field, hostCore_AtomFromString("V")), info);
    hostQSExtra_CabDestroy(info);
  });
  return 1;
}

}  // namespace

void startPlugins() {
  static const bool isStarted = start();
  std::ignore = isStarted;
  hostTest_Reset();
}

void makeSigner(const Folder& folder) {
  const std::string identity = folder.path("identity.p12");
  const Authority authority("Authority");
  authority.writeIdentity(authority.issue({}), identity, "");
  host::setConfiguration(kSigningIdentity, identity);
}

i32 examineSignatures(_t_QVDoc* window) {
  i32 best = kSigBlank;
  _t_PDDoc* const document = hostQuenView_DocGetPDDoc(window);
  hostTest_Idle(2);
  succeeds([&] { hostTest_DrawPage(hostQuenView_DocGetPageView(window)); });
  hostVerane_EnumSignatures(document, examine, &best);
  succeeds([&] {
    hostVerane_GetDocMDPSetting(document);
    hostVeranePriv_GetNumDocRevs(document);
    hostVeranePriv_DocIsCertified(document);
  });
  succeeds([&] { hostVeranePriv_SelectiveHash(document, nullptr, nullptr); });
  return best;
}

i32 examineSignatures(std::string_view bytes) {
  startPlugins();
  static const Folder folder;
  _t_QVDoc* window = nullptr;
  succeeds([&] { window = hostTest_OpenDoc(folder.write("signed.pdf", bytes).c_str()); });
  if (!window) return kSigBlank;
  const i32 best = examineSignatures(window);
  hostQuenView_DocClose(window, 1);
  return best;
}
