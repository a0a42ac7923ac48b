// What other plug-ins ask about documents and their signatures, and what the forms layer tells about fields
// that come and go.
#include "host/api/forms.h"
#include "plugin/core/exported_tables.h"
#include "plugin/core/guard.h"
#include "plugin/core/notification_server.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/platform/strings_resource.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/time/host_date.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/model/selectors/named_signature.h"
#include "plugin/model/signature/signature_value.h"

namespace {

// --- fields that come and go ---

const char* VeraneGetUniqueTitleImpl(_t_CosDoc* objects) {
  static char name[256];
  guard(
      [&] {
        _t_PDDoc* const document = hostPDModel_DocFromCosDoc(objects);
        i32 number = 0;
        do {
          miSnprintfSAFE(name, sizeof name, "Signature%d", ++number);
        } while (hostQuenForm_DocGetFieldByName(document, name));
      },
      swallow);
  return name;
}

void VeraneDeletedSigImpl(_t_PDDoc* document) {
  guard(
      [&] {
        if (CVeraneDocument* context = gpMain->GetDoc(document)) context->RemoveNonExistentSigs();
      },
      swallow);
}

// The forms layer knows the tree, however deep or damaged it is. One field that can't be read hides no other.
void VeraneAddedSigImpl(_t_PDDoc* document) {
  const auto ensure = [](CPDField* field, void* context) -> HostBool {
    guard(
        [&] {
          const CosObj dict = hostQuenForm_FieldGetCosObj(field);
          if (isSignatureField(dict)) static_cast<CVeraneDocument*>(context)->EnsureCosSig(dict);
        },
        swallow);
    return 1;
  };
  guard(
      [&] {
        if (CVeraneDocument* context = gpMain->GetDoc(document))
          hostQuenForm_DocEnumFields(document, 1, 1, ensure, context);
      },
      swallow);
}

void VeraneAddedSigExExImpl(_t_PDDoc* document, CosObj field, const char* name) {
  CVeraneDocument* context = gpMain->GetDoc(document);
  if (!context || !isSignatureField(field)) return;
  context->EnsureCosSig(field, name);
  gpMain->GetNotificationServer()->NotificationServerBroadcast(kSigFieldAdded, document, field);
}

void VeraneAddedSigExImpl(_t_PDDoc* document, CosObj field) {
  VeraneAddedSigExExImpl(document, field, nullptr);
}

void VeraneDeletedSigExImpl(_t_PDDoc* document, CosObj field) {
  CVeraneDocument* context = gpMain->GetDoc(document);
  if (!context) return;
  context->RemoveSigField(field);
  gpMain->GetNotificationServer()->NotificationServerBroadcast(kSigFieldDeleted, document, field);
}

void VeraneStartRenderingDynamicDocImpl(_t_PDDoc* document) {
  if (CVeraneDocument* context = gpMain->GetDoc(document)) context->GetDynamicForm().StartDynamicRendering();
}
void VeraneEndRenderingDynamicDocImpl(_t_PDDoc* document) {
  if (CVeraneDocument* context = gpMain->GetDoc(document)) context->GetDynamicForm().EndDynamicRendering();
}

// --- documents ---

void VeraneEnumSignaturesImpl(_t_PDDoc* document, Callback<HostBool(_t_PDDoc*, CosObj, void*)> procedure,
                              void* data) {
  CVeraneDocument* context = procedure ? gpMain->GetDoc(document) : nullptr;
  if (context) context->EnumSignatures(procedure, data);
}

CosObj VeraneGetDocAuthorSignatureImpl(_t_PDDoc* document) {
  CVeraneDocument* context = gpMain->GetDoc(document);
  const CVeraneSignature* signature = context ? context->GetDocAuthSig(true) : nullptr;
  return signature ? signature->GetField() : CosObj();
}

i32 VeraneGetDocMDPSettingImpl(_t_PDDoc* document) {
  CVeraneDocument* context = gpMain->GetDoc(document);
  return context ? context->GetMDPSetting() : kMDPNotCertified;
}

i32 VeraneGetNumDocRevsImpl(_t_PDDoc* document) {
  const CVeraneDocument* context = gpMain->GetDoc(document);
  return context ? context->GetDisplayedNumRevisions() : -1;
}

// By the catalog alone, so also while the plug-in has no context for the document.
HostBool VeraneDocIsCertifiedImpl(_t_PDDoc* document) {
  return CPDDoc(document).isValid() && CDocMDPHandler::GetAuthorSig(document) != CosObj();
}
HostBool VeraneIsDocSignedImpl(_t_PDDoc* document) {
  const CVeraneDocument* context = gpMain->GetDoc(document);
  return context && context->IsSigned();
}
HostBool VeraneIsDocCertifiedImpl(_t_PDDoc* document) {
  CVeraneDocument* context = gpMain->GetDoc(document);
  return context && context->IsCertified();
}
HostBool VeraneDocHasUserSigsImpl(_t_PDDoc* document) {
  CVeraneDocument* context = gpMain->GetDoc(document);
  return context && context->HasUserSigs();
}

// --- signatures ---

HostBool VeraneIsSigSignedImpl(_t_PDDoc* document, CosObj field) {
  const CVeraneSignature* signature = signatureOfField(document, field);
  return signature && signature->IsSigned();
}

HostBool VeraneDocModifiedAfterSigImpl(_t_PDDoc* document, CosObj field) {
  const CVeraneSignature* signature = signatureOfField(document, field);
  return signature && signature->ModifiedAfter();
}

i32 VeraneGetSigRevImpl(_t_PDDoc* document, CosObj field) {
  const CVeraneSignature* signature = signatureOfField(document, field);
  return signature ? signature->GetDisplayedRevisionNum() : -1;
}

// The lists in the details stay the signature's.
HostBool VeraneGetDetailedChangesSummaryImpl(_t_PDDoc* document, CosObj field, _t_DetailedModSummary* details,
                                             _t_ModificationSummary* counters) {
  const CVeraneSignature* signature = signatureOfField(document, field);
  CVeraneSignatureFieldValue* value = signature ? signature->GetSignatureValue() : nullptr;
  if (!value) return 0;
  value->DiscardAnalysisContext();
  return value->GetDetailedModSummary(details) && value->GetModSummary(counters);
}

void VeraneRollbackToSigExImpl(_t_VRSigRollbackParamsRec* params) {
  params->outFile = nullptr;
  params->outDoc = nullptr;
  CVeraneSignature* signature = signatureOfField(params->doc, params->field);
  if (!signature || !signature->IsSigned()) return;
  const CVeraneErrorHandler::Nested log(gpMain->GetErrorHandler());
  if (!params->open) {
    params->outFile = signature->GenerateSignedVersionQSFile();
  } else if (const CVeraneDocument* revision = signature->GenerateSignedDocVersion()) {
    params->outDoc = *revision;
  }
}

void VeraneRollbackToSigImpl(_t_PDDoc* document, CosObj field) {
  _t_VRSigRollbackParamsRec params;
  params.doc = document;
  params.field = field;
  params.open = 1;
  VeraneRollbackToSigExImpl(&params);
}

// --- texts ---

_t_QSTextRec* VeraneGetToolTipTextImpl(_t_PDDoc* document, CosObj widget) {
  const CVeraneSignature* signature = signatureOfWidget(document, widget);
  CVeraneSignatureValue* value = signature ? signature->GetSignatureValue() : nullptr;
  return value ? CQSText(value->GetStatusText(CVeraneSignatureValue::kToolTip)).release() : nullptr;
}

CQSText phrase(StrIDS pattern, const _t_QSTextRec* what) {
  CQSText text;
  text.set(pattern);
  text.replace("%s", CQSText(what));
  return text;
}

// For people who have the page read to them.
void VeraneGetAccessibilityStringImpl(_t_PDDoc* document, CosObj widget, _t_QSTextRec* text) {
  const CVeraneSignature* signature = signatureOfWidget(document, widget);
  if (!signature) return;
  CVeraneSignatureValue* value = signature->GetSignatureValue();
  if (!value) return miGetQSText(IDS_STATUS_BLANK, text);

  CQSText spoken(text);
  if (const _t_QSTextRec* signer = value->GetSignerName()) spoken = phrase(IDS_VERANEFRAG_SIGNED, signer);
  const auto add = [&](StrIDS pattern, const _t_QSTextRec* what) {
    if (!what) return;
    spoken += CQSText(' ');
    spoken += phrase(pattern, what);
  };
  if (const _t_QSDateRec* time = value->GetTimeObject()) {
    CQSText when;
    when.set(HostBlock<char>(hostQSExtra_DateGetTimeString(time, 2)).get());
    add(IDS_VERANEPANEL_SIGDATEITEM, when);
  }
  add(IDS_VERANEPANEL_REAS, value->GetReason());
  add(IDS_VERANEPANEL_LOCA, value->GetLocation());
  hostQSExtra_TextCopy(text, spoken);
}

// --- observers ---

i32 VeraneRegisterObserverImpl(u32 type, Callback<VRNotifyProc> notify, Callback<VRNotifyFailureProc> failure,
                               void* data) {
  return gpMain->GetNotificationServer()->RegisterObserver(type, notify, failure, data);
}

i32 VeraneUnregisterObserverImpl(u32 type, i32 id) {
  gpMain->GetNotificationServer()->UnregisterObserver(type, id);
  return 1;
}

const Selectors selectors{
    selector<hostVerane_GetUniqueTitle, VeraneGetUniqueTitleImpl>(),
    selector<hostVerane_DeletedSig, VeraneDeletedSigImpl>(),
    selector<hostVerane_AddedSig, VeraneAddedSigImpl>(),
    selector<hostVerane_DeletedSigEx, VeraneDeletedSigExImpl>(),
    selector<hostVerane_AddedSigEx, VeraneAddedSigExImpl>(),
    selector<hostVeranePriv_AddedSigExEx, VeraneAddedSigExExImpl>(),
    selector<hostVeranePriv_StartRenderingDynamicDoc, VeraneStartRenderingDynamicDocImpl>(),
    selector<hostVeranePriv_EndRenderingDynamicDoc, VeraneEndRenderingDynamicDocImpl>(),

    selector<hostVerane_EnumSignatures, VeraneEnumSignaturesImpl>(),
    selector<hostVerane_GetDocAuthorSignature, VeraneGetDocAuthorSignatureImpl>(),
    selector<hostVerane_GetDocMDPSetting, VeraneGetDocMDPSettingImpl>(),
    selector<hostVeranePriv_GetNumDocRevs, VeraneGetNumDocRevsImpl>(),
    selector<hostVeranePriv_DocIsCertified, VeraneDocIsCertifiedImpl>(),
    selector<hostVeranePriv_IsDocSigned, VeraneIsDocSignedImpl>(),
    selector<hostVeranePriv_IsDocCertified, VeraneIsDocCertifiedImpl>(),
    selector<hostVeranePriv_DocHasUserSigs, VeraneDocHasUserSigsImpl>(),

    selector<hostVerane_IsSigSigned, VeraneIsSigSignedImpl>(),
    selector<hostVerane_DocModifiedAfterSig, VeraneDocModifiedAfterSigImpl>(),
    selector<hostVeranePriv_GetSigRev, VeraneGetSigRevImpl>(),
    selector<hostVeranePriv_GetDetailedChangesSummary, VeraneGetDetailedChangesSummaryImpl>(),
    selector<hostVerane_RollbackToSig, VeraneRollbackToSigImpl>(),
    selector<hostVeranePriv_RollbackToSigEx, VeraneRollbackToSigExImpl>(),

    selector<hostVeranePriv_GetToolTipText, VeraneGetToolTipTextImpl>(),
    selector<hostVeranePriv_GetAccessibilityString, VeraneGetAccessibilityStringImpl>(),

    selector<hostVerane_RegisterObserver, VeraneRegisterObserverImpl>(),
    selector<hostVerane_UnregisterObserver, VeraneUnregisterObserverImpl>()};

}  // namespace
