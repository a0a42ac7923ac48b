// Signatures selected in the plug-in's views.
#include <gtest/gtest.h>

#include "host/api/view.h"
#include "host/forms/fields.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_list.h"
#include "plugin/model/viewer/selection_server.h"

namespace {

// Selects signatures through the plug-in's selection server and checks what each document then
// reports as active. The server holds one selection at a time: adding a signature of another
// document drops the earlier one. Tests get their signatures by field name from documents that
// open() has given two signature fields, "first" and "second". Data signatures are tracked beside
// the ordinary ones, in a list of references.
class Selection : public testing::Test {
 protected:
  Selection() { EXPECT_TRUE(hostTest_Start({""})); }
  ~Selection() override { hostTest_End(); }

  // A document with two signature fields.
  CVeraneDocument* open() {
    CVeraneDocument* document = gpMain->GetDoc(hostTest_OpenDoc(TEST_FILES "/two_pages.pdf"));
    for (const char* name : {"first", "second"}) host::addSignatureField(*document, name, 0, {});
    return document;
  }
  // Goes from the name to the form field, then to its Cos object, by which the document finds the
  // signature.
  CVeraneSignature* signatureOf(CVeraneDocument* document, const char* name) {
    return document->FindSigField(
        hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(*document, name)));
  }
};

}  // namespace

TEST_F(Selection, BelongsToOneDocument) {
  CVeraneSelServer& server = *gpMain->GetSelServer();
  CVeraneDocument *a = open(), *b = open();
  server.AddToSelection(signatureOf(a, "first"));
  server.AddToSelection(signatureOf(a, "second"));
  // Adding the same signature again changes nothing, so three calls leave two entries.
  server.AddToSelection(signatureOf(a, "second"));
  ASSERT_TRUE(a->GetActiveSigs());
  EXPECT_EQ(a->GetActiveSigs()->Size(), 2);
  server.ClearSelection(b);
  EXPECT_TRUE(a->GetActiveSigs()) << "not b's";

  server.AddToSelection(signatureOf(b, "first"));
  EXPECT_FALSE(a->GetActiveSigs());
  ASSERT_TRUE(b->GetActiveSigs());
  EXPECT_EQ(b->GetActiveSigs()->Size(), 1);

  CVeraneSignatureList both;
  for (const char* name : {"first", "second"}) both.Add(signatureOf(b, name)->Clone());
  server.Select(both);
  // Selects the very list that the server would replace, so it must not be emptied before it has
  // been read.
  server.Select(*b->GetActiveSigs());
  EXPECT_EQ(b->GetActiveSigs()->Size(), 2);

  CVeraneDataSignature one(b, 0, nullptr);
  {
    CVeraneDataSignature two(b, 1, nullptr);
    // Adding one a second time moves it to the end instead of listing it twice, hence two before
    // one.
    for (CVeraneDataSignature* added : {&one, &two, &one}) server.AddToSelection(added);
    EXPECT_EQ(*b->GetActiveDataSigs(), (CVeraneDataSignatureRefList{{&two, &one}}));
  }
  // The end of the block destroyed two, and with it went its reference in the selection.
  EXPECT_EQ(*b->GetActiveDataSigs(), CVeraneDataSignatureRefList{{&one}});

  hostQuenView_DocClose(*b, 1);
  EXPECT_FALSE(server.GetSelection(b));
}

TEST_F(Selection, LosesSignaturesThatGo) {
  CVeraneDocument* document = open();
  CVeraneSelServer& server = *gpMain->GetSelServer();
  for (const char* name : {"first", "second"}) server.AddToSelection(signatureOf(document, name));
  // Removing the field takes its signature out of the selection, and the remaining one moves up to
  // index 0.
  host::removeField(*document, "first");
  ASSERT_EQ(document->GetActiveSigs()->Size(), 1);
  EXPECT_EQ(document->GetActiveSigs()->GetSig(0)->GetField(), signatureOf(document, "second")->GetField());
}

TEST_F(Selection, IsEmptyWhileANewSignatureFindsItsPlace) {
  CVeraneSelServer& server = *gpMain->GetSelServer();
  // No document is open yet, so this call has nothing to select in. The same call after the
  // opening makes the selection the plug-in's own.
  server.EmptySelect();
  _t_QVDoc* const viewer = hostTest_OpenDoc(TEST_FILES "/two_pages.pdf");
  server.EmptySelect();
  EXPECT_EQ(hostQuenView_DocGetSelectionType(viewer), Atom{Verane_K});

  const SelectionServerRec* record = hostQuenView_GetSelectionServerByType(Verane_K);
  ASSERT_TRUE(record);
  static i32 shown;
  // Starts at a value that no page has, so a callback that is never called isn't mistaken for the
  // first page. A range of several pages gives -1 as well.
  shown = -1;
  record->enumPageRanges(
      viewer, &server,
      [](_t_QVDoc*, void*, i32 first, i32 last) -> HostBool {
        shown = first == last ? first : -1;
        return 1;
      },
      nullptr);
  EXPECT_EQ(shown, 0);
  EXPECT_FALSE(record->canDoProperties(viewer, &server));
  server.ClearSelection(gpMain->GetDoc(viewer));
  EXPECT_EQ(hostQuenView_DocGetSelectionType(viewer), kNoAtom);
}
