// The plug-in's part in every save of a document, the host's own ones included: a signature is put into the
// document just before it is written, and the document's context hears how the save ended.
#include <optional>

#include "host/api/pdmodel.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/files/path_name.h"
#include "plugin/model/document/document.h"

namespace {

// A save that drops revisions behind a signature wants to be told where the file is, also when it stays
// there.
class OwnPath {
 public:
  OwnPath(_t_PDDoc* document, _t_PDDocSaveParams* params) : params_(*params) {
    if (!params_.revisionsToCompact || !(params_.flags & CVeraneDocument::kSaveAppended) || params_.newPath)
      return;
    path_ = CQSPathName(hostPDModel_DocGetFile(document));
    if (!path_) return;
    params_.newPath = path_;
    params_.newFileSys = path_.fileSys();
  }
  OwnPath(const OwnPath&) = delete;
  // Callers use their parameters again.
  ~OwnPath() {
    if (!path_) return;
    params_.newPath = nullptr;
    params_.newFileSys = nullptr;
  }

 private:
  _t_PDDocSaveParams& params_;
  CQSPathName path_;
};

// Whoever hears of a save may close the document, and its context would go with it.
class KeptOpen {
 public:
  explicit KeptOpen(_t_PDDoc* document) : document_(document) { hostPDModel_DocAcquire(document_); }
  KeptOpen(const KeptOpen&) = delete;
  ~KeptOpen() {
    guard([&] { hostPDModel_DocRelease(document_); }, swallow);
  }

 private:
  _t_PDDoc* const document_;
};

void saveWithParams(_t_PDDoc* document, _t_PDDocSaveParams* params) {
  const KeptOpen open(document);
  CVeraneDocument* context = gpMain ? gpMain->GetDoc(document) : nullptr;
  const auto save = [&] {
    std::optional<RedrawnAppearances::Undone> asSigned;
    if (context) asSigned.emplace(context->GetRedrawnAppearances(), document);
    if (context) context->Save(params);
    const OwnPath path(document, params);
    hostQuenSupport_GetPreviousEntry(gPDModelHFT, hostPDModel_DocSaveWithParams.slot(), saveWithParams)
        .as<void(_t_PDDoc*, _t_PDDocSaveParams*)>()(document, params);
    // Usually the host's notification has ended the save already, but somebody in front of the host may have
    // saved in another way.
    if (context && context->IsDoingSave()) context->DidSave();
  };
  guard(save, [&](const HostError& error) {
    if (context && context->IsDoingSave()) context->CancelSave();
    throw error;
  });
}

}  // namespace

void CVerane::ReplaceFunctions() {
  hostQuenSupport_ReplaceEntry(gPDModelHFT, hostPDModel_DocSaveWithParams.slot(), saveWithParams,
                               kReplaceInFront);
}
