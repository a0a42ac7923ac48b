#include "plugin/ui/dialogs/author_warnings.h"

#include "plugin/core/verane.h"
#include "plugin/foundation/platform/resource_module.h"
#include "plugin/foundation/platform/strings_resource.h"
#include "plugin/model/signature/signature.h"
#include "plugin/ui/dialogs/explaining_dialog.h"
#include "plugin/ui/framework/items.h"
#include "plugin/ui/framework/kdm_lists.h"

namespace {

using Attestations = CVeraneSignature::LegalAttestations;

constexpr i32 kLongestTypedComment = 256;
constexpr size_t kLongestMeasuredComment = 100;
constexpr i32 kOlderCommentsKept = 15;

Attestations allowedComments(CVeraneSignature* signature) {
  return signature ? signature->GetLegalAttestation() : Attestations{gpMain->GetPrefs()->GetAttestations()};
}

// Comments may come from the document, which is not to make the dialog as large as it likes.
CQSText measuredPart(const CQSText& comment) {
  std::u16string_view line = comment.units().substr(0, kLongestMeasuredComment);
  line = line.substr(0, line.find_first_of(u"\r\n"));
  const bool endsInsidePair = !line.empty() && line.back() >= 0xD800 && line.back() <= 0xDBFF;
  CQSText part;
  part.set(line.substr(0, line.size() - endsInsidePair));
  return part;
}

CQSText widestOf(const miVector<CQSText>& comments) {
  const KDMOffscreenImage image(1000, 100);
  CQSText widest;
  i32 mostWidth = 0;
  for (const CQSText& comment : comments) {
    CQSText part = measuredPart(comment);
    const i32 width = kdmDrawer_GetTextWidthW(image.drawer(), hostQSExtra_TextGetUnicode(part));
    if (width <= mostWidth) continue;
    mostWidth = width;
    widest = std::move(part);
  }
  return widest;
}

// The layout makes the field for the comment as wide as this string.
void defineWidestComment(const miVector<CQSText>& comments) {
  const StKDMResourceContext resources;
  CQSText entry;
  entry.set("$$$/Dialogs/VeraneBrisvaleScrubberResults/WidestAttestText=");
  entry += widestOf(comments);
  miAddZString(miGetZStringAccess(), entry.getString(nullptr, CQSText::kUserInterface));
}

// As the newest of the user's own.
void rememberComment(const CQSText& comment, const CQSCab& older) {
  if (comment.compare(older.getText(0)) == 0) return;
  CQSCab recent;
  recent.setText(0, comment);
  for (i32 i = 0; i < std::min(older.numEntries(), kOlderCommentsKept); ++i)
    if (comment.compare(older.getText(i)) != 0) recent.setText(recent.numEntries(), older.getText(i));
  gpMain->GetPrefs()->putCab("Verane:Attest", std::move(recent));
  gpMain->GetPrefs()->flush(true);
}

class CVeraneBrisvaleResultsDialog : public ExplainingDialog {
 public:
  CVeraneBrisvaleResultsDialog(const miVector<CQSText>& warnings, bool canContinue,
                               const _t_QSTextRec* reason, CVeraneSignature* signature, CQSText& comment)
      : m_warnings(warnings),
        m_canContinue(canContinue),
        m_reason(reason),
        m_signature(signature),
        m_allowed(allowedComments(signature)),
        m_comment(comment) {}

  bool Run() {
    defineWidestComment(m_allowed.texts.getTextList());
    return RunModal("VeraneShowBrisvaleWarnings", 131) == kKDMOK;
  }

 private:
  static constexpr i32 kComment = "atxt"_item, kNote = "aatt"_item;

  void InitSelf() override {
    explain("hdr1"_item, IDS_VERANE_CERTDOCWARNING_HEADER);
    kdmItem_Enable(GetItem(kKDMOK), m_canContinue);
    for (const CQSText& warning : m_warnings) KDMUtils::AddStringToItemList(GetItem("list"_item), warning);
    if (m_canContinue)
      explain(kNote, IDS_VERANE_BRISVALESCRUBBERRESULT_AUTHORATTEST);
    else if (m_reason)
      KDMUtils::SetTextAndResize(GetItem(kNote), m_reason);
    else
      explain(kNote, IDS_VERANE_CANTCERT_BADELEMENT);
    showIcon(kAlertIcon);
    SetContextHelpID("Dlg_ShowCertDocWarningToAuthor");
    offerComments();
  }

  void offerComments() const {
    const IKDMItem field = GetItem(kComment);
    kdmItem_SetMaxTextLength(field, kLongestTypedComment);
    const miVector<CQSText> comments = m_allowed.texts.getTextList();
    for (const CQSText& comment : comments) KDMUtils::AddStringToItemList(field, comment);
    if (comments.empty() && m_allowed.othersAllowed) KDMUtils::AddStringToItemList(field, IDS_BRACKET_NONE);
    KDMUtils::SetSelectedEntryByIndex(field, 0);
  }

  // Without blanks at its ends, unless the field demands it with them.
  CQSText givenComment() const {
    const CQSText comment = KDMUtils::Stripped(KDMUtils::GetQSText(GetItem(kComment)));
    if (m_allowed.othersAllowed) return comment;
    for (const CQSText& demanded : m_allowed.texts.getTextList())
      if (KDMUtils::Stripped(demanded) == comment) return demanded;
    return comment;
  }

  bool Validate() override {
    const CQSText refusal;
    if (m_allowed.othersAllowed || m_signature->CanSpecifyLegalAttestation(givenComment(), refusal))
      return true;
    CAlert::Message(nullptr, refusal, nullptr, CAlert::kNotice, false);
    return false;
  }

  void Save() override { m_comment = ReadReasonItem(); }

  CQSText ReadReasonItem() const {
    const CQSText comment = givenComment();
    if (comment.isEmpty() || comment == localised(IDS_BRACKET_NONE)) return CQSText(nullptr);
    if (m_allowed.source == CVeraneSignature::kFromPreferences) rememberComment(comment, m_allowed.texts);
    return comment;
  }

  const miVector<CQSText>& m_warnings;
  const bool m_canContinue;
  const _t_QSTextRec* const m_reason;
  CVeraneSignature* const m_signature;
  const Attestations m_allowed;
  CQSText& m_comment;
};

}  // namespace

bool VeraneShowBrisvaleWarningsToAuthor(const miVector<CQSText>& warnings, bool canContinue,
                                        const _t_QSTextRec* reason, CVeraneSignature* signature,
                                        CQSText* comment) {
  return CVeraneBrisvaleResultsDialog(warnings, canContinue, reason, signature, *comment).Run();
}
