// The data signatures of a form that another extension manages: listed in its order, as it reports them.
#include "tests/support/data_signatures.h"
#include "plugin/model/document/document.h"
#include "tests/support/one_page.h"

namespace {

class DataSignatures : protected FormsExtension, public OnePage {
 protected:
  DataSignatures() {
    keepDataSignatures();
    list = &gpMain->GetDoc(document)->GetDataSignatures();
    list->PopulateDataSigList();
  }

  // Names in the plug-in's order with their places in the extension's.
  std::string listed() const {
    // An entry is a letter and the index that the signature carries: "a1c2d0" lists d last here,
    // though the extension has it first.
    std::string names;
    for (i32 i = 0; i < list->GetNumDataSigs(); ++i)
      for (const char* name : {"a", "b", "c", "d"})
        if (list->GetDataSig(i)->scriptObject() == object(name))
          names += name + std::to_string(list->GetDataSig(i)->index());
    return names;
  }

  DataSignatureList* list = nullptr;
};

}  // namespace

TEST_F(DataSignatures, FollowWhatTheExtensionReports) {
  hostJV_ContextEnter(hostJV_ContextGetPrimary());
  EXPECT_EQ(listed(), "a0b1c2");
  // The list holds three, so 3 is one past the end. Both bad indices give null.
  EXPECT_EQ(list->GetDataSig(3), nullptr);
  EXPECT_EQ(list->GetDataSig(-1), nullptr);

  run("items = [a, c]");
  report(document, kRemoved, object("b"), nullptr);
  EXPECT_EQ(listed(), "a0c1");
  run("d = {}; items = [d, a, c]");
  // Reported twice, d must still be listed once. It joins at the end, while a and c take the
  // higher indices that the extension now gives them.
  for (int i = 0; i < 2; ++i) report(document, kAdded, object("d"), nullptr);
  EXPECT_EQ(listed(), "a1c2d0");

  CQSCab status;
  status.setInt32("status", kSigIdentityUnknown);
  reportStatus(document, "c", status);
  // The reference outlives the next report too, so a status has to be written into the entry that
  // is already there.
  const CVeraneDataSignature& changed = *list->GetDataSig(1);
  EXPECT_EQ(changed.GetStatus(), kSigIdentityUnknown);
  EXPECT_EQ(changed.GetInfoCab(), status);
  EXPECT_TRUE(changed.GetSmallStatusIcon());
  // Without the key the old status must not linger.
  status.remove("status");
  reportStatus(document, "c", status);
  EXPECT_EQ(changed.GetStatus(), kSigNotValidated);

  // Reading the list anew also takes over the extension's order.
  list->PopulateDataSigList();
  EXPECT_EQ(listed(), "d0a1c2");
  hostJV_ContextLeave(hostJV_ContextGetPrimary());
}
