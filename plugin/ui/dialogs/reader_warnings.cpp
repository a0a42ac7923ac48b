#include "plugin/ui/dialogs/reader_warnings.h"

#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/ui/dialogs/explaining_dialog.h"
#include "plugin/ui/framework/kdm_lists.h"

namespace {

using Warnings = miVector<CQSText>;

class ReaderWarningsDialog : public ExplainingDialog {
 protected:
  explicit ReaderWarningsDialog(const _t_QSTextRec* comment) : m_comment(comment) {
    SetContextHelpID("Dlg_ShowCertDocWarningToRecipient");
  }

  void list(i32 item, const Warnings& warnings) const {
    for (const CQSText& warning : warnings) KDMUtils::AddStringToItemList(GetItem(item), warning);
  }

  void showComment() const {
    if (m_comment.isEmpty()) return HideAttestation();
    KDMUtils::SetTextAndResize(GetItem(kComment), m_comment, {}, false);
  }

 private:
  static constexpr i32 kComment = "atxt"_item;

  // The buttons take its place.
  void HideAttestation() const {
    const i32 top = kdmItem_GetBoundsRect(GetItem(kComment)).top;
    const i32 saved = kdmItem_GetBoundsRect(GetItem(kKDMOK)).top - top;
    hideItem(kComment);
    hideItem("ahdr"_item);
    for (i32 button : {kKDMOK, kKDMCancel, kKDMHelp})
      kdmItem_Move(GetItem(button), kdmItem_GetBoundsRect(GetItem(button)).left, top);
    const _t_QSRect size = kdmDialog_GetLocalRect(GetDialog());
    kdmDialog_Size(GetDialog(), size.right, size.bottom - saved);
  }

  const CQSText m_comment;
};

class CVeraneUserCertDocWarningsDialog : public ReaderWarningsDialog {
 public:
  CVeraneUserCertDocWarningsDialog(const Warnings& warnings, const _t_QSTextRec* comment)
      : ReaderWarningsDialog(comment), m_warnings(warnings) {}

 private:
  void InitSelf() override {
    explain("dhdr"_item, IDS_VERANE_CERTDOCUSERWARNING_HEADER);
    list("list"_item, m_warnings);
    showIcon(kAlertIcon);
    showComment();
  }

  const Warnings& m_warnings;
};

class CVeraneShowComparedWarningsDialog : public ReaderWarningsDialog {
 public:
  CVeraneShowComparedWarningsDialog(const Warnings& current, const Warnings& recorded,
                                    const _t_QSTextRec* comment)
      : ReaderWarningsDialog(comment), m_current(current), m_recorded(recorded) {}

  void Run() { RunModal("VeraneShowComparedWarnings", 143, DefaultParent(), kOldStyleDialog); }

 private:
  void InitSelf() override {
    list("ulst"_item, m_current);
    list("alst"_item, m_recorded);
    showComment();
  }

  const Warnings& m_current;
  const Warnings& m_recorded;
};

void sayThereAreNone(CVeraneDocument* document) {
  gpMain->GetErrorHandler()->AlertUser(IDS_VERANEPANEL_DOCAUTHSIG_NOBRISVALEWARNING, nullptr, *document);
}

}  // namespace

void VeraneShowBrisvaleWarningsToUser(const Warnings& warnings, const _t_QSTextRec* comment,
                                      CVeraneDocument* document) {
  if (warnings.empty()) return sayThereAreNone(document);
  CVeraneUserCertDocWarningsDialog(warnings, comment).RunModal("VeraneShowBrisvaleWarningsToUser", 137);
}

void ShowComparedWarningsToUser(const Warnings& current, const Warnings& recorded,
                                const _t_QSTextRec* comment, CVeraneDocument* document) {
  if (current.empty() && recorded.empty()) return sayThereAreNone(document);
  CVeraneShowComparedWarningsDialog(current, recorded, comment).Run();
}

HostBool CompareBrisvaleCabProc(_t_QSCabinet*, const char* key, i16, void* data) {
  BrisvaleCabComparison& comparison = *static_cast<BrisvaleCabComparison*>(data);
  comparison.found = hostQSExtra_CabKnown(comparison.other, key);
  return comparison.found != 0;
}
