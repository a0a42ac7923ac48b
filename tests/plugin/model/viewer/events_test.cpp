// What becomes of a document's signatures when something happens to it.
#include <functional>

#include "host/api/forms.h"
#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/api/xfa.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/model/workflow/verify_workflow.h"
#include "tests/plugin/model/viewer/certified.h"

namespace {

using Events = certified::Document;

// Opens the certified document, lets something happen to it through the host's calls and
// notifications, and then looks at the signature's status. The status is read from the signature
// or straight from certified::known, which the handler sets to the verdict on validation and back
// to not validated when it is told to forget. Events that concern the signature must end in the
// second state, the others must leave the first. Further tests cover a document that arrives in
// parts, changes reported by XFA, and comments redrawn before they are shown.
CPDField* field(_t_PDDoc* document, const char* name) {
  return hostQuenForm_DocGetFieldByName(document, name);
}

// Changes only the first annotation of the subtype on the first page, and fails the test if there
// is none. The change is announced before and after the put, as those announcements are what tells
// others of it.
void changeContents(_t_PDDoc* document, Atom subtype) {
  const CSmartPDPage page(hostPDModel_DocAcquirePage(document, 0));
  for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page); ++i) {
    const CCosDict annotation = hostPDModel_PageGetAnnot(page, i);
    if (hostPDModel_AnnotGetSubtype(annotation) != subtype) continue;
    hostPDModel_AnnotAnnounceWillChange(annotation, Contents_K);
    annotation.put(Contents_K, CCosDoc(annotation).newString("other"));
    hostPDModel_AnnotAnnounceDidChange(annotation, Contents_K, 0);
    return;
  }
  ADD_FAILURE() << "no such annotation";
}

}  // namespace

TEST_F(Events, MakeTheStatusUnknownWhereTheyConcernIt) {
  CVeraneDocument* document = open();
  ASSERT_TRUE(document);
  CVeraneSignature* signature = document->GetDocAuthSig(true);
  ASSERT_TRUE(signature);
  EXPECT_EQ(signature->GetStatus(), kSigValid) << "verified when it was opened";

  const struct {
    const char* what;
    bool isConcerned;
    std::function<void(_t_PDDoc*)> happen;
  } events[] = {
      {"a text field filled in", true,
       [](_t_PDDoc* changed) {
         const CCosDoc objects(hostPDModel_DocGetCosDoc(changed));
         hostQuenForm_FieldSetValue(field(changed, "Town"), objects.newString("Paris"));
       }},
      {"a text field locked", true,
       [](_t_PDDoc* changed) { hostQuenForm_FieldSetFlags(field(changed, "Town"), 1, 1); }},
      {"the signature field's value", false,
       [](_t_PDDoc* changed) { hostQuenForm_FieldAnnounceValueChanged(changed, field(changed, "Author")); }},
      {"a comment", true, [](_t_PDDoc* changed) { changeContents(changed, Text_K); }},
      {"a pop-up", false, [](_t_PDDoc* changed) { changeContents(changed, Popup_K); }},
      {"a widget", false, [](_t_PDDoc* changed) { changeContents(changed, Widget_K); }},
      {"pages", true,
       [](_t_PDDoc* changed) { hostTest_Notify<_t_PDDoc*, u8>(kNotifyPagesChanged, changed, 1); }},
      {"pages, but no contents", false,
       [](_t_PDDoc* changed) { hostTest_Notify<_t_PDDoc*, u8>(kNotifyPagesChanged, changed, 4); }},
  };
  for (const auto& event : events) {
    // The event before may have left the status unknown, so each one starts from a verified
    // signature.
    certified::known = kSigValid;
    CVeraneBasicVerifyWorkflow(document, signature).BeginVerify();
    event.happen(*document);
    EXPECT_EQ(signature->GetStatus(), event.isConcerned ? kSigNotValidated : kSigValid) << event.what;
  }

  // While pages are printed nothing may change on them.
  CVeraneBasicVerifyWorkflow(document, signature).BeginVerify();
  // The same text field event that made the status unknown in the loop has no effect here until
  // kNotifyDidPrint arrives; then the status turns unknown without any further event.
  hostTest_Notify<_t_PDDoc*>(kNotifyWillPrint, *document);
  events[0].happen(*document);
  EXPECT_EQ(signature->GetStatus(), kSigValid);
  hostTest_Notify<_t_PDDoc*>(kNotifyDidPrint, *document);
  EXPECT_EQ(signature->GetStatus(), kSigNotValidated);
}

TEST_F(Events, FetchTheRestOfACertifiedDocumentIfTheUserAgrees) {
  constexpr i32 kDownloadWithoutAsking = 64;
  constexpr i32 kYes = 1, kNo = 2;
  hostQuenView_SetPref(kDownloadWithoutAsking, 0);
  for (const i32 answer : {kNo, kYes}) {
    // Queued before the document opens, so that the answer is waiting whenever the question comes.
    hostTest_QueueAlert(answer);
    openIncomplete();
    EXPECT_EQ(certified::known, kSigNotValidated);
    // Until the rest is delivered nothing has been validated, whatever the answer. Afterwards kYes
    // leads to a valid status, while kNo leaves it not validated.
    hostTest_Deliver(viewer, 1, 1);
    EXPECT_EQ(certified::known, answer == kYes ? kSigValid : kSigNotValidated);
    hostQuenView_DocClose(viewer, 1);
  }
}

TEST_F(Events, OfXFAFormsConcernTheStatusToo) {
  constexpr i32 kDownloadWithoutAsking = 64;
  hostQuenView_SetPref(kDownloadWithoutAsking, 1);
  // The table is supplied before it is looked up, so that gXFAHFT has something to point to.
  hostTest_SetTable(kXFATable.name, 2, 1);
  gXFAHFT = hostCore_GetFunctionTable(XFA_K, 2);
  hostTest_Replace(hostXFA_DocHasXFA, [](_t_PDDoc*) -> HostBool { return 1; });
  using Changed = Callback<void(_t_PDDoc*, HostBool)>;
  // Static, because the replacement captures nothing and can still reach it. It keeps the callback
  // that the plug-in hands to XFA, for the test to call in the host's place.
  static Changed changed;
  hostTest_Replace(hostXFA_DocSetContentChangedProc, [](_t_PDDoc*, Changed heard) { changed = heard; });
  for (const bool isArriving : {false, true}) {
    // Cleared in each round, so that the assertion below proves a registration for this document
    // and not for the previous one.
    changed = {};
    CVeraneDocument* const document = isArriving ? openIncomplete() : open();
    if (isArriving) hostTest_Deliver(viewer, 1, 1);
    EXPECT_EQ(certified::known, kSigValid);
    ASSERT_TRUE(changed) << isArriving;
    // Passing 1 drops the status, and passing 0 has the signature verified again, so known goes
    // from valid to not validated and back.
    changed(*document, 1);
    EXPECT_EQ(certified::known, kSigNotValidated);
    changed(*document, 0);
    EXPECT_EQ(certified::known, kSigValid) << "verified again";
  }
}

TEST_F(Events, DrawCommentsAnewBeforeTheyAreFirstSeen) {
  static _t_AnnotHandlerRec handler;
  static i32 drawn;
  // Counts the calls but leaves the output object alone, so the plug-in gets no new appearance and
  // has to keep the old one.
  handler.newAppearance = [](_t_AnnotHandlerRec*, CosObj, u32*, _t_QVPageView*, CosObj*) { ++drawn; };
  // Only text comments get a handler. The page holds one of them beside two widgets and a pop-up,
  // hence the single drawing expected below.
  hostTest_Replace(hostQuenView_GetAnnotHandlerByName,
                   [](Atom subtype) { return subtype == Text_K ? &handler : nullptr; });
  CVeraneDocument* document = open();
  hostTest_DrawPage(hostQuenView_DocGetPageView(viewer));
  EXPECT_EQ(drawn, 1);
  const CSmartPDPage page(hostPDModel_DocAcquirePage(*document, 0));
  for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page); ++i)
    if (const CCosDict annotation = hostPDModel_PageGetAnnot(page, i);
        hostPDModel_AnnotGetSubtype(annotation) == Text_K) {
      EXPECT_TRUE(annotation.known(AP_K)) << "the old one, since the handler drew none";
    }
  // Redrawing for display must not make the host ask the user to save.
  EXPECT_FALSE(hostPDModel_DocGetFlags(*document) & kDocNeedsSave);
}
