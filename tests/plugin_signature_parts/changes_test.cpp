// How much of a document changed since its last signature.
#include "plugin/model/changes.h"
#include "plugin/model/document.h"
#include "plugin/model/signature.h"
#include "tests/plugin_signature_parts/fixture.h"

namespace {

// Counts what was altered or filled in after a signature and checks that the counts can be stored
// in another one. The constructor builds a page, three text fields and two signature fields, puts
// a signature into "first" and reopens the document as signed. Tests then edit it step by step,
// and changes() compares it anew at each call, on behalf of "second".
class Changes : public SignatureParts {
 protected:
  Changes() {
    hostPDModel_PageRelease(document.createPage(-2, rectOf(0, 0, 612, 792)));
    for (const char* name : {"empty", "filled", "untouched"})
      addField(name, Tx_K, rectOf(100, 100, 200, 120));
    setValue("filled", "before");
    addField("first", Sig_K, {});
    addField("second", Sig_K, {});
    // Created before the value is put into the field, because reopenSigned() needs the same
    // dictionary again.
    const CCosDict signature = objects().newDict(2, true);
    field("first").put(V_K, signature);
    reopenSigned(signature);
  }

  void setValue(const char* name, const char* value) const {
    hostQuenForm_FieldSetValue(hostQuenForm_DocGetFieldByName(document, name), objects().newString(value));
  }
  CVeraneChanges changes() const { return {gpMain->GetDoc(document), field("second")}; }
};

// Pages altered, fields altered, fields filled: "0 1 1" means that "filled" got another value and
// "empty" its first one.
std::string told(const CVeraneChanges& changes) {
  return std::to_string(changes.PagesAltered()) + " " + std::to_string(changes.FieldsAltered()) + " " +
         std::to_string(changes.FieldsFilled());
}

}  // namespace

TEST_F(Changes, AreCountedAgainstTheSignedRevision) {
  EXPECT_EQ(told(changes()), "0 0 0");
  setValue("empty", "now");
  EXPECT_EQ(told(changes()), "0 0 1");
  setValue("filled", "after");
  EXPECT_EQ(told(changes()), "0 1 1");
  {
    const CSmartPDPage page(document.acquirePage(1));
    hostPDModel_PageAddContentStream(page, objects().newStream(CQSStm(std::string_view("0 0 9 9 re f"))));
  }
  const CVeraneChanges all = changes();
  EXPECT_EQ(told(all), "1 1 1");

  field("second").put(V_K, objects().newDict(1));
  EXPECT_FALSE(changes().HasChanges()) << "a signature that says nothing of them";
  // `all` still holds the counts taken before "second" got its bare dictionary. Once they are
  // written there, a new comparison reports them again.
  all.CommitChanges(field("second"));
  EXPECT_EQ(told(changes()), "1 1 1");
}
