// Signing, verifying and clearing for other plug-ins, and what the forms layer asks for when somebody uses a
// signature widget on a page.
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/core/error_context.h"
#include "plugin/core/exported_tables.h"
#include "plugin/core/guard.h"
#include "plugin/core/user_interface.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/model/selectors/named_signature.h"
#include "plugin/model/viewer/selection_server.h"
#include "plugin/model/workflow/field_signing.h"
#include "plugin/model/workflow/signing_workflow.h"
#include "plugin/model/workflow/verify_workflow.h"

namespace {

// Without a signature a new field is meant.
bool maySignOrClear(CVeraneDocument* document, const CVeraneSignature* signature) {
  return gpMain->IsOperationAllowed(document, signature, kPermSignatureField, kPermSignOrClear);
}

// --- for other plug-ins, which may call in the middle of something else that we do ---

void VeraneSignDocImpl(_t_PDDoc* pdDocument, CosObj field, Atom key) {
  CVeraneDocument* document = gpMain->GetDoc(pdDocument);
  CVeraneHandler* handler = gpMain->GetHandler(key);
  if (!document || !handler) return;

  const bool isNewField = hostCos_ObjGetType(field) == kCosNull;
  CVeraneSignature* signature = isNewField ? nullptr : document->FindSigField(field);
  if (!isNewField && !signature) return;
  if ((signature && signature->IsSigned()) || !maySignOrClear(document, signature))
    hostCore_Raise(kErrSigningNotPermitted);

  const auto sign = [&] {
    if (signature) return signExistingField(signature, handler);
    CVeraneSigningWorkflow workflow(document);
    const CSmartPDPage page(hostPDModel_DocAcquirePage(pdDocument, 0));
    document->SignPage(workflow, handler, page, {}, true);
  };
  runAndReport(sign, IDS_VERANEERR_SIGN);
}

i32 VeraneVerifySigImpl(_t_PDDoc* document, CosObj field, u16 flag) {
  CVeraneSignature* signature = signatureOfField(document, field);
  if (!signature) return kSigNotValidated;
  if (!signature->IsSigned()) return kSigBlank;
  const CVeraneErrorHandler::Nested log(gpMain->GetErrorHandler());
  const bool didRun =
      CVeraneBasicVerifyWorkflow(signature->GetParentVeraneDoc(), signature, flag).BeginVerify();
  return didRun ? signature->GetStatus() : kSigNotValidated;
}

void VeraneClearSigImpl(_t_PDDoc* document, CosObj field) {
  const CVeraneErrorHandler::Nested log(gpMain->GetErrorHandler());
  CVeraneSignature* signature = signatureOfField(document, field);
  if (signature && signature->IsSigned() && maySignOrClear(signature->GetParentVeraneDoc(), signature))
    signature->Clear(1);
}

void VeraneDoPropertiesImpl(_t_QVDoc* document, CosObj field) {
  const CVeraneErrorHandler::Nested log(gpMain->GetErrorHandler());
  CVeraneSignature* signature = signatureOfField(document, field);
  if (signature && signature->IsSigned()) signature->Properties(nullptr);
}

// --- widgets on pages ---

CVeraneSignature* signatureOn(_t_QVPageView* view, CosObj widget) {
  return signatureOfWidget(hostQuenView_PageViewGetQVDoc(view), widget);
}

void VeraneDrawImpl(CosObj widget, _t_QVPageView* view, u16) {
  constexpr u32 kDrawingIcons = 0x60000;
  if (gQuenViewUserInterfaceVersion < kDrawingIcons) return;
  if (gpMain->GetPrefs()->getBool("Verane:SigAPStatusIconDisable", false)) return;
  CVeraneSignature* signature = signatureOn(view, widget);
  _t_QVIconBundleRec6* icon = signature ? signature->GetLargeStatusIcon() : nullptr;
  if (!icon) return;
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(widget, &rect);
  QVRect place;
  hostQuenView_PageViewRectToDevice(view, &rect, &place);
  hostQuenViewUserInterface_PageViewDrawIcon(view, icon, place.left, place.top, 1);
}

void VeraneClickImpl(CosObj widget, _t_QVPageView* view, u16, u16, u16, u16) {
  const auto signOrVerify = [&] {
    CVeraneSignature* signature = signatureOn(view, widget);
    if (!signature) return;
    CVeraneDocument* document = signature->GetParentVeraneDoc();
    if (signature->IsSigned()) {
      CVeraneBasicVerifyWorkflow(document, signature, true).BeginVerify();
    } else {
      signOrCertify(signature);
    }
  };
  runAndReport(signOrVerify, IDS_VERANEERR_HFT);
}

// Any key does what a click does.
void VeraneKeyDownImpl(CosObj widget, _t_QVPageView* view, u16, u16) {
  guard([&] { VeraneClickImpl(widget, view, 0, 0, 0, 1); }, swallow);
}

// The commands of the menu act on what is selected.
void VeraneRightClickImpl(CosObj widget, _t_QVPageView* view, i16 x, i16 y, u16, u16) {
  guard(
      [&] {
        CVeraneSignature* signature = signatureOn(view, widget);
        SignatureMenus* menus = gpMain->GetMenu();
        CVeraneSelServer* selection = gpMain->GetSelServer();
        if (!signature || !menus || !selection) return;
        CVeraneDocument* document = signature->GetParentVeraneDoc();
        selection->Select(signature);
        hostQuenView_PageViewDoPopupMenu(view, menus->GetContextMenu(), x, y, 1, 0);
        selection->ClearSelection(document);
      },
      swallow);
}

const Selectors selectors{selector<hostVerane_SignDoc, VeraneSignDocImpl>(),
                          selector<hostVerane_VerifySig, VeraneVerifySigImpl>(),
                          selector<hostVerane_ClearSig, VeraneClearSigImpl>(),
                          selector<hostVerane_DoProperties, VeraneDoPropertiesImpl>(),
                          selector<hostVerane_Draw, VeraneDrawImpl>(),
                          selector<hostVerane_Click, VeraneClickImpl>(),
                          selector<hostVerane_KeyDown, VeraneKeyDownImpl>(),
                          selector<hostVerane_RightClick, VeraneRightClickImpl>()};

}  // namespace
