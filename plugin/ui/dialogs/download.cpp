#include "plugin/ui/dialogs/download.h"

#include <cstdint>

#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/ui/framework/dialog.h"
#include "plugin/ui/framework/kdm_texts.h"

namespace {

enum : i8 { kComplete = 1, kFailed = 2, kCancelled = 3 };

class CVeraneDownloadFileDialog : public CVeraneDialog {
 public:
  CVeraneDownloadFileDialog(StrIDS question, CVeraneDocument* document)
      : m_question(question), m_document(document) {}

 private:
  static constexpr i32 kBar = "pbar"_item;

  // The host keeps its callbacks after the dialog has gone, and may never call them again. So they hold no
  // more than the number of their download, and find the dialog here for as long as it waits for them.
  struct Download {
    std::uintptr_t number;
    CVeraneDownloadFileDialog* dialog;
  };
  static inline Download s_latest{0, nullptr};

  static CVeraneDownloadFileDialog* waitingFor(void* download) {
    return reinterpret_cast<std::uintptr_t>(download) == s_latest.number ? s_latest.dialog : nullptr;
  }

  void InitSelf() override { KDMUtils::SetItemText(GetItem("expl"_item), m_question); }
  bool Validate() override { return true; }
  void DestroySelf() override { s_latest.dialog = nullptr; }

  // OK doesn't end it.
  void Notify(IKDMNotifier notifier) override {
    const i32 item = notifyingItem(notifier);
    if (item == kKDMOK)
      start();
    else if (item == kKDMCancel)
      finish();
    else
      CVeraneDialog::Notify(notifier);
  }

  void start() {
    kdmItem_Enable(GetItem(kKDMOK), false);
    m_pages = m_document->GetNumPages();
    kdmItem_SetMinIntValue(GetItem(kBar), 0);
    kdmItem_SetMaxIntValue(GetItem(kBar), m_pages);
    kdmItem_SetIntValue(GetItem(kBar), 0);
    s_latest = {s_latest.number + 1, this};
    hostPDModel_DocRequestPagesWithProc(*m_document, 0, m_pages, ProcessPagesCB,
                                        reinterpret_cast<void*>(s_latest.number));
  }

  void finish() {
    s_latest.dialog = nullptr;
    EndModal(kKDMCancel);
  }

  // The dialog that is to hear of this status; null when the download is over.
  static CVeraneDownloadFileDialog* goingOn(void* download, i8 status) {
    CVeraneDownloadFileDialog* const dialog = waitingFor(download);
    if (dialog && (status == kFailed || status == kCancelled)) dialog->finish();
    return waitingFor(download);
  }

  // Both answer whether the host is to stop calling.
  static HostBool ProcessPagesCB(_t_PDDoc* document, i32, i32 count, i8 status, void* download) {
    CVeraneDownloadFileDialog* const dialog = goingOn(download, status);
    if (!dialog) return true;
    dialog->m_arrived += count;
    kdmItem_SetIntValue(dialog->GetItem(kBar), dialog->m_arrived);
    if (status == kComplete && dialog->m_arrived >= dialog->m_pages)
      hostPDModel_DocRequestEntireFile(document, ProcessEntireFileCB, download);
    return false;
  }

  static HostBool ProcessEntireFileCB(_t_PDDoc*, i8 status, void* download) {
    CVeraneDownloadFileDialog* const dialog = goingOn(download, status);
    if (!dialog) return true;
    if (status != kComplete) return false;
    dialog->finish();
    dialog->m_document->FinishedDownloadingDoc();
    return false;
  }

  const StrIDS m_question;
  CVeraneDocument* const m_document;
  i32 m_pages = 0;
  i32 m_arrived = 0;
};

}  // namespace

void VeraneDownloadDocAtIdleProc(CVeraneDocument* document, StrIDS question) {
  if (document->IsOnDisk() || hostQuenView_AppIsBusy()) return;
  CVeraneDownloadFileDialog(question, document).RunModal("VeraneDownloadFile", 142, *document);
}
