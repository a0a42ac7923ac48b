/*
 * Checks a signature field against the widgets that show it: which widget stands for it, what
 * happens when one is removed, and how they look. Most tests build a field with a widget on each
 * of two pages, save it and open the file again, so that the plug-in meets it as it would any
 * other. They then remove widgets, sign or validate, and compare the field's dictionaries in
 * memory or on disk. The last two tests need no such field: they measure the box that handlers
 * draw into and follow a permission that is lent for a while.
 */
#include "host/api/notifications.h"
#include "plugin/core/permission_elevation.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "tests/plugin/model/signing.h"

namespace {

constexpr i32 kPoint = 1 << 16;

class Widgets : public Signing {
 protected:
  // A signature field whose widgets are dictionaries of their own, one on each page.
  static void addFieldOnBothPages(_t_PDDoc* document) {
    const CCosDoc cos(hostPDModel_DocGetCosDoc(document));
    const CCosDict field = cos.newDict(4, true);
    // The type and the name stand on the field alone. Widgets point to it as their parent and it
    // lists them as kids; both links are needed.
    field.put(FT_K, cos.newName(Sig_K));
    field.put(T_K, cos.newString("Both"));
    const CCosArray kids = cos.newArray(2);
    for (const i32 number : {0, 1}) {
      const CSmartPDPage page(hostPDModel_DocAcquirePage(document, number));
      // Left, top, right and bottom: 200 points wide and 50 high.
      const _t_QSFixedRect rect{100 * kPoint, 150 * kPoint, 300 * kPoint, 100 * kPoint};
      const CCosDict widget = hostPDModel_PageCreateAnnot(page, -2, Widget_K, &rect);
      widget.put(Parent_K, field);
      kids.insert(number, widget);
    }
    field.put(Kids_K, kids);
    const CCosDict form = CCosDict(cos.getRoot()).get(QuenForm_K);
    // Goes in second place, so the form must already have a field.
    CCosArray(form.get(Fields_K)).insert(1, field);
  }
};

}  // namespace

TEST_F(Widgets, StandForTheirFieldUntilTheLastOneGoes) {
  const std::string path = copy("two_pages.pdf");
  _t_PDDoc* document = open(path);
  addFieldOnBothPages(document);
  // Saved once, so that both rounds can start from the same file. What they remove is not written
  // back.
  hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
  hostPDModel_DocClose(document);

  for (const bool namesItsPage : {true, false}) {
    SCOPED_TRACE(namesItsPage);
    document = open(path);
    CVeraneDocument* context = gpMain->GetDoc(document);
    ASSERT_EQ(context->NumSigs(), 2);
    const CCosDict field = hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(document, "Both"));
    CVeraneSignature* signature = context->FindSigField(field);
    ASSERT_TRUE(signature);
    const CCosArray kids = field.get(Kids_K);
    const CCosDict first = kids.get(0), second = kids.get(1);
    // Without this entry the widget no longer says which page it is on, and the page number below
    // becomes -1.
    if (!namesItsPage) second.remove(P_K);
    EXPECT_EQ(signature->GetNumWidgets(), 2);
    EXPECT_EQ(signature->GetAnnot(), first);
    EXPECT_EQ(context->FindSigAnnot(second), signature);

    // Looks the index up on the page just before it is used.
    const auto remove = [&](i32 number, CosObj widget) {
      const CSmartPDPage page(hostPDModel_DocAcquirePage(document, number));
      hostPDModel_PageRemoveAnnot(page, hostPDModel_PageGetAnnotIndex(page, widget));
    };
    remove(0, first);
    // The same object must go on standing for the field, now by its second widget.
    ASSERT_EQ(context->FindSigField(field), signature);
    EXPECT_EQ(signature->GetAnnot(), second);
    EXPECT_EQ(signature->GetPageNumber(), namesItsPage ? 1 : -1);
    remove(1, second);
    // The last widget takes the signature with it; the form's other field remains.
    EXPECT_EQ(context->NumSigs(), 1);
    hostPDModel_DocClose(document);
  }
}

// Those who refuse may hear of it last.
TEST_F(Widgets, KeepTheirSignatureWhenSomebodyRefusesToLetThemGo) {
  openInWindow(copy("form_reportlab.pdf"));
  ASSERT_TRUE(signPage());
  const auto refuseAnnotation = [](_t_PDPage*, i32, void*) { hostCore_Raise(kErrGeneral); };
  const auto refusePages = [](_t_PDDoc*, i32, i32, void*) { hostCore_Raise(kErrGeneral); };
  // Registered after the document was opened and signed. The plus turns the lambda into a plain
  // function pointer.
  hostQuenView_RegisterNotification(kNotifyAnnotWillRemove, 0, +refuseAnnotation, nullptr);
  hostQuenView_RegisterNotification(kNotifyPagesWillDelete, 0, +refusePages, nullptr);
  const CVeraneSignature* const drawn = signature("Signature1");
  const CSmartPDPage page(hostPDModel_DocAcquirePage(*document_, 0));
  const i32 index = hostPDModel_PageGetAnnotIndex(page, drawn->GetAnnot());
  EXPECT_THROW(hostPDModel_PageRemoveAnnot(page, index), HostError);
  EXPECT_THROW(hostPDModel_DocDeletePages(*document_, 0, 0, nullptr, nullptr), HostError);
  // The same object as before, so it was kept and not made again.
  ASSERT_EQ(signature("Signature1"), drawn);
  EXPECT_TRUE(drawn->IsSigned());
  close();
}

// What the author drew into an empty field is still there after a signing that failed.
TEST_F(Widgets, LookAsBeforeWhenSigningFails) {
  // Takes the document as an argument, because it has to look into the open one and into the copy
  // on disk.
  const auto widget = [](_t_PDDoc* document, i32 number) -> CCosDict {
    const CCosDict field = hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(document, "Both"));
    return CCosArray(field.get(Kids_K)).get(number);
  };
  // The texts are 5 and 10 bytes long, so the length of a stream tells whose look it is.
  const std::string path = copy("two_pages.pdf"), looks[] = {"first", "the second"};
  _t_PDDoc* made = open(path);
  addFieldOnBothPages(made);
  const CCosDoc cos(hostPDModel_DocGetCosDoc(made));
  for (const i32 i : {0, 1}) {
    const CCosDict appearances = cos.newDict(1);
    appearances.put(N_K, cos.newStream(CQSStm(looks[i])));
    widget(made, i).put(AP_K, appearances);
  }
  hostPDModel_DocSave(made, 0, nullptr, nullptr, nullptr, nullptr);
  hostPDModel_DocClose(made);

  openInWindow(path);
  for (const TestHandler::Reach reach :
       {TestHandler::kNothing, TestHandler::kNewData, TestHandler::kCommit}) {
    handler->reach = reach;
    CVeraneSigningWorkflow workflow(document_);
    // The field exists already, so the workflow is given it instead of making one on a page.
    workflow.PrepareSign(signature("Both"), nullptr, nullptr, nullptr, nullptr, nullptr, false);
    EXPECT_FALSE(workflow.BeginSign());
    _t_PDDoc* onDisk = open(path);
    // With kCommit the handler fails after the file has been written to, so the old looks have to
    // be back on disk too.
    for (_t_PDDoc* document : {static_cast<_t_PDDoc*>(*document_), onDisk}) {
      for (const i32 i : {0, 1}) {
        const CCosObj look = CCosDict(widget(document, i).get(AP_K)).get(N_K);
        // Checked first, as the length makes sense only for a stream.
        ASSERT_EQ(look.getType(), kCosStream) << reach;
        EXPECT_EQ(hostCos_StreamLength(look), std::ssize(looks[i])) << reach;
      }
    }
    hostPDModel_DocClose(onDisk);
  }
  close();
}

// Such a handler swaps one layer deep inside the appearance, and leaves the rest as it is.
TEST_F(Widgets, AllShowTheStatusThatAHandlerDrawsIntoTheFirst) {
  // Static, so that the callback below can use it without a capture. It goes from the widget
  // through its normal appearance to the resources.
  static const auto layersOf = [](CCosDict widget) -> CCosDict {
    return CCosDict(CCosDict(widget.get(AP_K)).get(N_K)).get(Resources_K);
  };
  _t_VeraneHandlerRec drawing = TestHandler::record("Test.Digest");
  // The key is taken by the usual test handler, which makes way for one that also draws.
  hostVerane_UnregisterFilter(&drawing);
  drawing.UnValidateSig = [](_t_PDDoc*, CosObj, CosObj widget) {
    // Writes to the widget that it is given and to no other.
    layersOf(widget).put(State_K, CCosDoc(widget).newName(Off_K));
  };
  hostVerane_RegisterFilter(0, &drawing);

  openInWindow(copy("two_pages.pdf"));
  addFieldOnBothPages(*document_);
  hostPDModel_DocSave(*document_, 0, nullptr, nullptr, nullptr, nullptr);
  close();
  openInWindow(path_);
  const CCosArray kids = CCosDict(hostQuenForm_FieldGetCosObj(field("Both"))).get(Kids_K);
  // Only the first widget gets an appearance here; the second depends on what the plug-in gives
  // it.
  CCosDict(PICosDictEnsure(kids.get(0), AP_K))
      .put(N_K, PKCreateStreamFromString(kids.getCosDoc(), "", nullptr, nullptr, false));
  CVeraneSigningWorkflow workflow(document_);
  workflow.PrepareSign(signature("Both"), nullptr, nullptr, nullptr, nullptr, nullptr, false);
  ASSERT_TRUE(workflow.BeginSign());
  EXPECT_FALSE(layersOf(kids.get(1)).known(State_K));

  EXPECT_TRUE(signature("Both")->Unvalidate());
  // The handler drew into the first widget, so the mark can be here only if the plug-in passed the
  // new look on.
  EXPECT_TRUE(layersOf(kids.get(1)).known(State_K));
  close();
}

// Handlers draw into a shape 100 units high, as people see it: the second page is turned.
TEST_F(Widgets, HaveTheShapeThatPeopleSee) {
  _t_PDDoc* document = open(copy("two_pages.pdf"));
  // 200 by 50 points is doubled to 400 by 100. On the turned page the same rectangle is seen as 50
  // by 200 and halved to 25 by 100. One without height keeps its width, as there is nothing to
  // divide by. A width beyond the range of the type stops at its largest value.
  const struct {
    i32 page;
    _t_QSFixedRect rect;
    i32 width, height;
  } cases[] = {
      {0, {0, 50 * kPoint, 200 * kPoint, 0}, 400 * kPoint, 100 * kPoint},
      {1, {0, 50 * kPoint, 200 * kPoint, 0}, 25 * kPoint, 100 * kPoint},
      {0, {0, 0, 200 * kPoint, 0}, 200 * kPoint, 0},
      {0, {INT32_MIN, 1, INT32_MAX, 0}, INT32_MAX, 100 * kPoint},
  };
  for (const auto& each : cases) {
    _t_VeraneBBoxRec box;
    CVeraneSignature::PDPageMapRectToBB(CSmartPDPage(hostPDModel_DocAcquirePage(document, each.page)),
                                        each.rect, &box);
    EXPECT_EQ(box.width, each.width);
    EXPECT_EQ(box.height, each.height);
  }
  hostPDModel_DocClose(document);
}

TEST_F(Widgets, GoWithAPermissionThatEndsWithTheOperation) {
  _t_PDDoc* document = open(copy("two_pages.pdf"));
  // The host answers 0 when the operation is allowed.
  const auto isAllowed = [&] { return hostPDModel_DocPermRequest(document, 8, 12, nullptr) == 0; };
  hostTest_RefusePermission(document, 8, 12);
  {
    // With false nothing is lent until Grant is called.
    ElevatePDDocPermissions permission(document, 8, 12, false);
    EXPECT_FALSE(isAllowed());
    permission.Grant();
    EXPECT_TRUE(isAllowed());
    // With true it is lent from the start, inside the other one. Both end at the brace, the inner
    // one first, and the refusal must then hold again.
    const ElevatePDDocPermissions inner(document, 8, 12, true);
  }
  EXPECT_FALSE(isAllowed());
  hostPDModel_DocClose(document);
}
