// The plug-in's part in every save of a document, the host's own ones included: a signature is put into the
// document just before it is written, and the document's context hears how the save ended.
#include <optional>

#include "host/api/pdmodel.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/files/path_name.h"
#include "plugin/model/document/document.h"

namespace {

// A save that drops revisions behind a signature wants to be told where the file is, also when it stays
// there.
class OwnPath {
 public:
  OwnPath(_t_PDDoc* document, _t_PDDocSaveParams* params) : m_params(*params) {
    if (!m_params.revisionsToCompact || !(m_params.flags & CVeraneDocument::kSaveAppended) ||
        m_params.newPath)
      return;
    m_path = CQSPathName(hostPDModel_DocGetFile(document));
    if (!m_path) return;
    m_params.newPath = m_path;
    m_params.newFileSys = m_path.fileSys();
  }
  OwnPath(const OwnPath&) = delete;
  // Callers use their parameters again.
  ~OwnPath() {
    if (!m_path) return;
    m_params.newPath = nullptr;
    m_params.newFileSys = nullptr;
  }

 private:
  _t_PDDocSaveParams& m_params;
  CQSPathName m_path;
};

void saveWithParams(_t_PDDoc* document, _t_PDDocSaveParams* params) {
  const CallFromOutside call;
  CVeraneDocument* context = gpMain ? gpMain->GetDoc(document) : nullptr;
  std::optional<RedrawnAppearances::Undone> asSigned;
  if (context) asSigned.emplace(context->GetRedrawnAppearances(), document);
  if (context) context->Save(params);
  const auto write = [&] {
    const OwnPath path(document, params);
    hostQuenSupport_GetPreviousEntry(gPDModelHFT, hostPDModel_DocSaveWithParams.slot(), saveWithParams)
        .as<void(_t_PDDoc*, _t_PDDocSaveParams*)>()(document, params);
    // Usually the host's notification has ended the save already, but somebody in front of the host may have
    // saved in another way.
    if (context && context->IsDoingSave()) context->DidSave();
  };
  guard(write, [&](const HostError& error) {
    if (context && context->IsDoingSave()) context->CancelSave();
    throw error;
  });
}

}  // namespace

void CVerane::ReplaceFunctions() {
  hostQuenSupport_ReplaceEntry(gPDModelHFT, hostPDModel_DocSaveWithParams.slot(), saveWithParams,
                               kReplaceInFront);
}
