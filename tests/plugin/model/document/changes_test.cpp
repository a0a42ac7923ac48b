// How much of a document changed since its last signature.
#include "plugin/model/document/changes.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/workflow/signing_workflow.h"
#include "tests/support/one_page.h"
#include "tests/support/test_handler.h"

namespace {

// The constructor builds the signed starting point: two pages, one text field with a value and two
// without, and the first signature. What a test does next counts as a change since then.
class Changes : public OnePage {
 protected:
  Changes() {
    hostPDModel_PageRelease(document.createPage(-2, rectOf(0, 0, 612, 792)));
    for (const char* name : {"empty", "filled", "untouched"})
      addField(name, Tx_K, rectOf(100, 100, 200, 120));
    setValue("filled", "before");
    for (const char* name : {"first", "second"}) addField(name, Sig_K, rectOf(100, 200, 200, 240));
    reopen();
    sign("first");
  }

  void setValue(const char* name, const char* value) const {
    hostQuenForm_FieldSetValue(hostQuenForm_DocGetFieldByName(document, name), objects().newString(value));
  }
  CVeraneDocument* context() const { return gpMain->GetDoc(document); }
  CVeraneSignature* signature(const char* name) const { return context()->FindSigField(field(name)); }
  void sign(const char* name) const {
    CVeraneSigningWorkflow workflow(context());
    workflow.PrepareSign(signature(name), nullptr, nullptr, nullptr, nullptr, nullptr, false);
    EXPECT_TRUE(workflow.BeginSign());
  }
  // Pages altered, fields altered, fields filled.
  std::string counted() const {
    // Built anew at each call, so it counts what differs at that moment.
    const CVeraneChanges changes(context(), field("second"));
    return std::to_string(changes.PagesAltered()) + " " + std::to_string(changes.FieldsAltered()) + " " +
           std::to_string(changes.FieldsFilled());
  }

  // Members are made before the constructor's body runs, so the handler exists when the body
  // signs.
  TestHandler handler;
};

}  // namespace

TEST_F(Changes, AreRecordedByTheNextSignature) {
  EXPECT_EQ(counted(), "0 0 0");
  setValue("empty", "now");
  EXPECT_EQ(counted(), "0 0 1");
  // This field had a value when "first" was signed, so replacing it counts as altered, whereas
  // "empty" above counts as filled.
  setValue("filled", "after");
  EXPECT_EQ(counted(), "0 1 1");
  {
    // The block lets go of the page before the signature is asked for changes.
    const CSmartPDPage page(document.acquirePage(1));
    hostPDModel_PageAddContentStream(page, objects().newStream(CQSStm(std::string_view("0 0 9 9 re f"))));
  }
  EXPECT_TRUE(signature("second")->GetChanges()->HasChanges());
  sign("second");
  // Opened from its path again, so the counts have to come from what is in the file: one page
  // altered, one field altered, one filled.
  document.close();
  document.open(CQSPathName(path().c_str()), false);
  EXPECT_EQ(counted(), "1 1 1");
  EXPECT_TRUE(CCosDict(field("second").get(V_K)).known(Changes_K));
}
