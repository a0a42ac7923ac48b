// Certifying from a script: what the file then says, and what is left when it fails.
#include "plugin/model/workflow/certifying_workflow.h"
#include "tests/plugin/model/workflow/fixture.h"

namespace {

// Certifies documents with the script workflow and checks the saved file, the logged errors and
// what remains in the catalog. certify() first prepares the document and signs the page only if
// that succeeds, so a refusal at either step comes back as false. The document's open action is a
// piece of JavaScript, which counts as risky contents and calls for a warning and the author's
// attestation. The failure tests watch the catalog's Legal and Perms entries, which must appear
// only with a signature that was completed.
class Certifying : public Workflows {
 protected:
  static constexpr const char* kScript = "/OpenAction<</S/JavaScript/JS(var sum = 1;)>>";

  static bool certify(CVeraneDocument* document, VRMDPType level, const char* attestation = nullptr) {
    CVeraneJSCertifyWorkflow workflow(document, level, true, attestation);
    return workflow.PrepareDoc(nullptr, kMDPNotCertified) && signPage(document, workflow);
  }
  static CCosDict catalog(CVeraneDocument* document) {
    return CCosDoc(hostPDModel_DocGetCosDoc(*document)).getRoot();
  }
};

}  // namespace

TEST_F(Certifying, WritesTheLevelAndTheAuthorsWordOnRiskyContents) {
  const std::string path = write("page.pdf", kScript);
  ASSERT_TRUE(certify(open(path), kMDPFillAndSign, "It only adds.")) << errors();
  EXPECT_EQ(told, "2 5 6 3 ");
  EXPECT_EQ(bytesOf(path).substr(0, 8), "%PDF-1.6");
  EXPECT_TRUE(handler->params.certifying);

  // Opened again, so that the checks below read what was written to the file and not what signing
  // left in memory.
  CVeraneDocument* document = open(path);
  ASSERT_TRUE(document->IsCertified());
  EXPECT_EQ(document->GetMDPSetting(), kMDPFillAndSign);
  CVeraneSignature* signature = document->GetDocAuthSig(true);
  EXPECT_TRUE(document->VerifyAllSigs(true));
  EXPECT_EQ(signature->GetStatus(), kSigValid);
  const std::optional<CVeraneSignature::FieldLock> lock = signature->GetLock(nullptr);
  ASSERT_TRUE(lock);
  EXPECT_STREQ(lock->action, "Include");
  EXPECT_EQ(utf8(lock->fields.getText(0)), "Signature1");

  // The cast is unchecked and relies on the signature being the certifying one, as asserted above.
  auto* value = static_cast<CVeraneCertifiedSigFieldValue*>(signature->GetSignatureValue());
  EXPECT_EQ(utf8(value->GetAuthorAttestation()), "It only adds.");
  // The open action is the only risky thing in the page, so there is exactly one warning, the one
  // about JavaScript.
  ASSERT_EQ(value->GetBrisvaleWarnings().size(), 1u);
  EXPECT_EQ(utf8(value->GetBrisvaleWarnings()[0]), text(IDS_VERANE_CERTDOCWARNING_JS));

  // A document that is already signed can't be certified again, and the refusal must not leave a
  // second field.
  EXPECT_FALSE(certify(document, kMDPFillAndSign));
  EXPECT_TRUE(isLogged(IDS_VERANEERR_NO_QRT_SIGNED_DOC)) << errors();
  EXPECT_EQ(document->NumSigs(), 1);
}

TEST_F(Certifying, LeavesNothingBehindWhenItFails) {
  CVeraneDocument* document = open(write("page.pdf", kScript));
  CVeraneSignature* field = addField(document);
  // Saving clears the mark that the new field left, so the flag checked below can only come from
  // PrepareDoc.
  hostPDModel_DocSave(*document, 0, nullptr, nullptr, nullptr, nullptr);
  CVeraneJSCertifyWorkflow workflow(document, kMDPFillAndSign, true, "It only adds.");
  ASSERT_TRUE(workflow.PrepareDoc(nullptr, kMDPNotCertified));
  EXPECT_FALSE(hostPDModel_DocGetFlags(*document) & kDocNeedsSave) << "looking changes nothing";
  // The handler gives up at a different stage in each round, and both must undo the catalog
  // entries and the field that signPage draws.
  for (const TestHandler::Reach reach : {TestHandler::kNewData, TestHandler::kCommit}) {
    handler->reach = reach;
    EXPECT_FALSE(signPage(document, workflow));
    EXPECT_FALSE(catalog(document).known(Legal_K)) << reach;
    EXPECT_FALSE(catalog(document).known(Perms_K)) << reach;
    EXPECT_FALSE(document->IsCertified());
    // The one left is the field added at the start.
    EXPECT_EQ(document->NumSigs(), 1);

    // What somebody said before stays.
    const CosObj words = CCosDoc(catalog(document)).newDict(1);
    // The catalog already has a Legal entry here, and after the failure it must hold that same
    // object, neither removed nor replaced. Signing goes straight to the existing field this time,
    // which must be left without a lock.
    catalog(document).put(Legal_K, words);
    workflow.PrepareSign(field, nullptr, nullptr, nullptr, nullptr, nullptr, false);
    EXPECT_FALSE(workflow.BeginSign());
    EXPECT_EQ(catalog(document).get(Legal_K), words);
    EXPECT_FALSE(field->GetLock(nullptr));
    catalog(document).remove(Legal_K);
  }
  // The same workflow object, after all its failures, can still complete a signature.
  handler->reach = TestHandler::kEverything;
  EXPECT_TRUE(signPage(document, workflow)) << errors();
  EXPECT_TRUE(catalog(document).known(Legal_K));
}

TEST_F(Certifying, NeedsALevelAndPermissionForRiskyContents) {
  CVeraneDocument* document = open(write("page.pdf", kScript));
  EXPECT_FALSE(certify(document, static_cast<VRMDPType>(7)));
  EXPECT_TRUE(isLogged(IDS_VERANEERR_INVALIDMDP_CERTDOC)) << errors();
  // With the preference off, risky contents rule out a level that allows comments. The refused
  // attempts leave the document unsigned, so the last one can still certify it with no changes
  // allowed, and writes no Legal entry.
  gpMain->GetPrefs()->setBool("Verane:AllowCertNonGreen", false);
  EXPECT_FALSE(certify(document, kMDPComments));
  EXPECT_TRUE(certify(document, kMDPNoChanges)) << "nothing of it can change then";
  EXPECT_FALSE(catalog(document).known(Legal_K));
}
