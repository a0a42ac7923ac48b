// What the plug-in does when something happens to a document. Mostly it is this: the document changed, so
// nobody knows any more whether its signatures hold.
#include <algorithm>

#include "host/api/forms.h"
#include "host/api/notifications.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/api/xfa.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/core/guard.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/model/document/annotation_appearances.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/viewer/selection_server.h"
#include "plugin/model/viewer/signature_tool.h"
#include "plugin/model/workflow/verify_workflow.h"

namespace {

// Things happen in the middle of what the user began, and just as well while he does nothing. What goes wrong
// in hearing of them concerns neither him nor the error log of his command.
template <auto procedure>
constexpr std::nullptr_t unreported = nullptr;
template <class Result, class... Arguments, Result (*procedure)(Arguments...)>
constexpr auto unreported<procedure> = +[](Arguments... arguments) -> Result {
  const CallFromOutside call;
  const CVeraneErrorHandler::Nested log(gpMain->GetErrorHandler());
  return procedure(arguments...);
};

CVeraneDocument* contextOf(_t_PDDoc* document) { return gpMain->GetDoc(document); }
CVeraneDocument* contextOf(_t_PDPage* page) { return gpMain->GetDoc(hostPDModel_PageGetDoc(page)); }
CVeraneDocument* contextOf(CosObj object) { return gpMain->GetDoc(CCosDoc(object).getPDDoc()); }

template <class Changed>
void markUnknown(Changed* changed) {
  if (CVeraneDocument* document = contextOf(changed)) document->MarkAllSigsAsUknown();
}

// Pages bring their signature fields with them.
void findSignatures(CVeraneDocument* document, _t_PDPage* page) {
  for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page); ++i) {
    if (const CosObj annotation = hostPDModel_PageGetAnnot(page, i); isSignatureField(annotation))
      document->EnsureSig(annotation);
  }
}

// --- documents in windows ---

void verifyCertification(CVeraneDocument* document, CVeraneSignature* certifying) {
  CVeraneBasicVerifyWorkflow(document, certifying).BeginVerify();
}

void xfaContentChanged(_t_PDDoc* changed, HostBool isVerified) {
  CVeraneDocument* document = contextOf(changed);
  if (!document) return;
  document->MarkAllSigsAsUknown();
  CVeraneSignature* certifying = isVerified ? nullptr : document->GetDocAuthSig(true);
  if (certifying) verifyCertification(document, certifying);
}

void verifyOpened(CVeraneDocument* document) {
  CVeraneSignature* certifying = document->GetDocAuthSig(false);
  if (certifying && certifying->GetStatus() == kSigNotValidated) {
    verifyCertification(document, certifying);
    if (certifying->GetStatus() == kSigNotValidated) document->RefreshStatus();
  }
  if (gpMain->GetPrefs()->getBool("Verane:ValidateOnOpen", true)) document->VerifyAllSigs(false);
  document->WatchFormContents();
}

bool mayDownload(_t_QVDoc* viewer) {
  constexpr i32 kDownloadWithoutAsking = 64;
  return hostQuenView_GetPref(kDownloadWithoutAsking) ||
         gpMain->GetErrorHandler()->Confirm(IDS_VERANE_CERTIFIED_DOWNLOADDOC_ASYNC, nullptr, viewer);
}

void docOpened(_t_QVDoc* viewer, i32 error, void*) {
  CVeraneDocument* document = error ? nullptr : gpMain->GetDoc(viewer);
  if (!document) return;
  document->DidOpenAtQVLayer();
  if (document->IsOnDisk()) {
    verifyOpened(document);
  } else if (document->IsCertified() && mayDownload(viewer)) {
    document->StartPollingDownloadStatus();
  }
}

void docWillClose(_t_QVDoc* viewer, void*) {
  CVeraneDocument* document = gpMain->FindDoc(viewer);
  if (!document) return;
  if (CVeraneSelServer* selection = gpMain->GetSelServer()) selection->ClearSelection(document);
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->DocWillCloseAtQVLayer(document);
  if (CVeraneTool* tool = gpMain->GetTool()) tool->DocWillClose(document);
}

void docClosed(_t_QVDoc* viewer, void*) {
  if (CVeraneDocument* document = gpMain->FindDoc(viewer)) document->DidCloseAtQVLayer();
}

// An annotation's appearance is made anew before it is first seen, if the certification forbids others to
// change it.
void pageWillDraw(_t_QVPageView* view, void*) {
  CVeraneDocument* document = gpMain->FindDoc(hostQuenView_PageViewGetQVDoc(view));
  const CosObj page = hostPDModel_PageGetCosObj(hostQuenView_PageViewGetPage(view));
  if (!document || document->GetRedrawnAppearances().IsAnnotAPsRegenerated(page)) return;
  document->GetRedrawnAppearances().AddAnnotAPsRegenerated(page);
  const CosObj certifying = CDocMDPHandler::GetAuthorSig(*document);
  if (certifying == CosObj()) return;
  const VRMDPType level = CDocMDPHandler::GetMDPType(certifying);
  if (level == kMDPNoChanges || level == kMDPFillAndSign)
    ForceAnnotsAPregeneration(view, true, level == kMDPNoChanges);
}

// --- saving, printing, closing ---

void docWillSave(_t_PDDoc* saved, _t_PDDocSaveParams* params, void*) {
  if (CVeraneDocument* document = contextOf(saved)) document->WillSave(params);
}

void docDidSave(_t_PDDoc* saved, i32 error, void*) {
  CVeraneDocument* document = error ? gpMain->FindDoc(saved) : contextOf(saved);
  if (!document) return;
  if (error) {
    document->CancelSave();
  } else {
    document->DidSave();
  }
}

void docWillPrint(_t_PDDoc* printed, void*) {
  if (CVeraneDocument* document = contextOf(printed)) document->WillPrint();
}

void docDidPrint(_t_PDDoc* printed, void*) {
  if (CVeraneDocument* document = contextOf(printed)) document->DidPrint();
}

void pdDocClosed(_t_PDDoc* closed, void*) { gpMain->RemoveDocFromCache(closed); }

// --- pages ---

// Others may still refuse, or have deleted some already. What was signed is cleared when its field really
// goes.
void pagesWillDelete(_t_PDDoc* changed, i32 first, i32 last, void*) {
  CVeraneDocument* document = contextOf(changed);
  if (!document) return;
  for (i32 number = first; number <= std::min(last, document->GetNumPages() - 1); ++number) {
    const CSmartPDPage page(hostPDModel_DocAcquirePage(changed, number));
    document->GetRedrawnAppearances().EraseAnnotAPsRegenerated(hostPDModel_PageGetCosObj(page));
  }
}

void pagesDeleted(_t_PDDoc* changed, i32, i32, i32 error, void*) {
  if (!error) markUnknown(changed);
}

void pagesInserted(_t_PDDoc* changed, i32, _t_PDDoc*, i32 first, i32 last, i32 error, void*) {
  CVeraneDocument* document = error ? nullptr : contextOf(changed);
  if (!document) return;
  for (i32 number = first; number <= last; ++number)
    findSignatures(document, CSmartPDPage(hostPDModel_DocAcquirePage(changed, number)));
  document->MarkAllSigsAsUknown();
}

// What the panel is told. Moved pages call for the same work, but nobody listens for them.
enum PageChange : i32 { kPagesReplaced = 2, kPagesMoved = 4 };

template <PageChange change>
void pagesReplaced(_t_PDDoc* changed, void*) {
  CVeraneDocument* document = contextOf(changed);
  if (!document) return;
  document->MarkAllSigsAsUknown();
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->RefreshPanel(document, change);
}

void pagesChanged(_t_PDDoc* changed, u8 kind, void*) {
  constexpr u8 kNoContents = 4;
  if (kind != kNoContents) markUnknown(changed);
}

void contentsChanged(_t_PDPage* page, void*) {
  CVeraneDocument* document = contextOf(page);
  if (!document) return;
  findSignatures(document, page);
  document->MarkAllSigsAsUknown();
}

void documentChanged(_t_PDDoc* changed, void*) { markUnknown(changed); }

// Only attached files matter here, not the names of destinations or scripts.
void nameTreeChanged(CosObj tree) {
  _t_PDDoc* const document = CCosDoc(tree).getPDDoc();
  if (document && hostPDModel_NameTreeEqual(tree, hostPDModel_DocGetNameTree(document, EmbeddedFiles_K)))
    markUnknown(document);
}
void nameAdded(CosObj tree, CosObj, CosObj, void*) { nameTreeChanged(tree); }
void nameRemoved(CosObj tree, CosObj, void*) { nameTreeChanged(tree); }

// --- annotations ---

void annotAdded(_t_PDPage* page, CosObj, i32, void*) { markUnknown(page); }

void annotRemoved(_t_PDPage* page, i32, i32, void*) {
  CVeraneDocument* document = contextOf(page);
  if (!document) return;
  if (document->NumSigs() < 1) {
    document->FlagHasSigs(false);
  } else {
    document->MarkAllSigsAsUknown();
  }
}

void signatureFieldChanged(CVeraneDocument* document, CosObj annotation, Atom key) {
  if (key == FT_K) {
    document->EnsureSig(annotation);
  } else if (key == Rect_K) {
    if (CVeraneSignature* signature = document->FindSigAnnot(annotation)) signature->UpdateBoundingRect();
  }
}

// What fields hold is announced as an event of the field, and a pop-up only repeats what another annotation
// says.
void annotChanged(CosObj annotation, Atom key, i32 error, void*) {
  const auto hear = [&] {
    CVeraneDocument* document = contextOf(annotation);
    if (!document) return;
    if (isSignatureField(annotation)) return signatureFieldChanged(document, annotation, key);
    const Atom subtype = hostPDModel_AnnotGetSubtype(annotation);
    if (subtype == Popup_K || subtype == Widget_K) return;
    if (key == FT_K || key == Contents_K || key == RC_K) document->MarkAllSigsAsUknown();
  };
  if (!error) guard(hear, swallow);
}

// --- form fields ---

// A container that only hands its type down is no field to sign. One that has a signature was signed.
void fieldAdded(FormsEventRecord* event) {
  const CosObj field = hostQuenForm_FieldGetCosObj(event->field);
  const bool mayBeSigned = hostQuenForm_FieldIsTerminal(event->field) || CCosDict(field).known(V_K);
  if (!mayBeSigned || !isSignatureField(field)) return;
  if (CVeraneDocument* document = contextOf(event->document)) document->EnsureSpawnedSig(field);
}

void fieldWillBeRemoved(FormsEventRecord* event) {
  CVeraneDocument* document = contextOf(event->document);
  if (!document) return;
  document->RemoveSigWidget(hostQuenForm_FieldGetCosObj(event->field), event->widgetAnnot);
  document->MarkAllSigsAsUknown();
  document->GetRedrawnAppearances().EraseFieldAPRegenerated(event->field);
}

// Of its value or its attributes. What happens to signature fields the plug-in does itself.
void fieldChanged(FormsEventRecord* event) {
  if (!isSignatureField(hostQuenForm_FieldGetCosObj(event->field))) markUnknown(event->document);
}

template <auto procedure>
void hear(Notification notification) {
  hostQuenView_RegisterNotification(notification, gExtensionID, unreported<procedure>, nullptr);
}
template <auto procedure>
void hearOfFields(FormsEvent event) {
  hostQuenForm_RegisterFieldEvent(event, unreported<procedure>, nullptr, nullptr);
}

}  // namespace

void CVeraneDocument::WatchFormContents() {
  if (gXFAHFT && hostXFA_DocHasXFA(*this))
    hostXFA_DocSetContentChangedProc(*this, unreported<xfaContentChanged>);
}

void CVerane::RegisterNotifications() {
  if (!IsHeadless()) {
    hear<docOpened>(kNotifyDocOpened);
    hear<docClosed>(kNotifyDocDidClose);
    hear<docWillClose>(kNotifyDocWillClose);
  }
  hear<docWillSave>(kNotifyWillSave);
  hear<docDidSave>(kNotifyDidSave);
  hear<pdDocClosed>(kNotifyPDDocDidClose);
  hear<annotChanged>(kNotifyAnnotDidChange);
  hear<annotRemoved>(kNotifyAnnotDidRemove);
  hear<pagesWillDelete>(kNotifyPagesWillDelete);
  hear<pagesDeleted>(kNotifyPagesDidDelete);
  hear<pagesInserted>(kNotifyPagesInserted);
  hear<pagesReplaced<kPagesReplaced>>(kNotifyPagesReplaced);
  hear<pagesChanged>(kNotifyPagesChanged);
  hear<contentsChanged>(kNotifyContentsChanged);
  hear<annotAdded>(kNotifyAnnotAdded);
  hear<documentChanged>(kNotifyPageLabelChanged);
  hear<documentChanged>(kNotifyAnnotsImported);
  hearOfFields<fieldWillBeRemoved>(kFieldWillBeRemoved);
  hearOfFields<fieldAdded>(kFieldAdded);
  hearOfFields<fieldChanged>(kFieldValueChanged);
  hearOfFields<fieldChanged>(kFieldAttributeChanged);
  hear<pageWillDraw>(kNotifyPageWillDraw);
  hear<nameAdded>(kNotifyNameTreeAdded);
  hear<nameRemoved>(kNotifyNameTreeRemoved);
  hear<docWillPrint>(kNotifyWillPrint);
  hear<docDidPrint>(kNotifyDidPrint);
}
