// What a certifying signature writes, and how it is judged.
#include "host/api/verane.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "tests/support/one_page.h"

namespace {

// Makes a certifying signature in a one-page document and checks what can be found and verified
// afterwards. certify goes through the steps in the order the host needs: New, Commit, the
// reference put into the signature, then Finish. The signature hangs on the field "author", and
// the accessors look it up afresh on each call, so they still work after reopen, when objects held
// from before no longer belong to the open document.
class Certification : public OnePage {
 protected:
  // As a signature handler does it while it signs.
  i32 certify(i32 level) {
    const CCosDict signature = objects().newDict(2);
    addField("author", Sig_K, {}).put(V_K, signature);
    _t_VRSigRefDictParamsRec params;
    params.doc = objects();
    params.sigDict = signature;
    params.method = DocMDP_K;
    params.params = objects().newInteger(level);
    EXPECT_EQ(hostVerane_NewSigRefDict(&params, nullptr), 1);
    CosObj reference;
    // A failed Commit ends here, before any reference is attached to the signature.
    if (const i32 result = hostVerane_CommitSigRefDict(DocMDP_K, signature, &reference); result != 1)
      return result;
    CCosArray(PICosArrayEnsure(signature, Reference_K, false)).put(0, reference);
    return hostVerane_FinishSigRefDict(DocMDP_K, signature, reference, nullptr);
  }
  CCosDict signature() const { return field("author").get(V_K); }
  CosObj reference() const { return CSigRefHandler::GetRefDict(signature(), DocMDP_K); }
};

}  // namespace

TEST_F(Certification, IsFoundInTheFile) {
  EXPECT_EQ(CDocMDPHandler::GetAuthorSig(document), CosObj());
  EXPECT_EQ(certify(kMDPFillAndSign), 1);
  reopen();
  EXPECT_EQ(CDocMDPHandler::GetAuthorSig(document), signature());
  EXPECT_EQ(CDocMDPHandler::GetMDPType(signature()), kMDPFillAndSign);
  EXPECT_EQ(CCosName(CCosDict(CCosDict(reference()).get(TransformParams_K)).get(V_K)).value(),
            hostCore_AtomFromString("1.2"));

  // Looked for again after reopening, so that the clearing is seen in the file and not just in
  // memory.
  EXPECT_EQ(hostVerane_ClearSigRefDict(DocMDP_K, signature(), reference()), 1);
  reopen();
  EXPECT_EQ(CDocMDPHandler::GetAuthorSig(document), CosObj());
}

TEST_F(Certification, OfNoUseRestrictsNothing) {
  // New takes any of these levels, as certify expects 1 from it; it is Commit that turns 5 down.
  EXPECT_EQ(certify(5), 0);
  EXPECT_EQ(certify(kMDPAllChanges), 1);
  // The signature was made, but one that allows all changes does not count as the author's.
  EXPECT_EQ(CDocMDPHandler::GetAuthorSig(document), CosObj());
}

TEST_F(Certification, GoesStepByStep) {
  const CCosDict signature = objects().newDict(2);
  addField("author", Sig_K, {}).put(V_K, signature);
  CosObj reference;
  // Without New there is nothing under way, so both later steps answer 0.
  EXPECT_EQ(hostVerane_CommitSigRefDict(DocMDP_K, signature, &reference), 0);
  EXPECT_EQ(hostVerane_FinishSigRefDict(DocMDP_K, signature, reference, nullptr), 0);

  const auto begin = [&](i32 level) {
    const _t_VRSigRefDictParamsRec params{.doc = objects(),
                                          .data = {},
                                          .sigDict = signature,
                                          .method = DocMDP_K,
                                          .params = objects().newInteger(level)};
    return hostVerane_NewSigRefDict(&params, nullptr);
  };
  ASSERT_EQ(begin(kMDPAllChanges), 1);
  // Finish out of turn is refused but does not end the work: Commit still succeeds next.
  EXPECT_EQ(hostVerane_FinishSigRefDict(DocMDP_K, signature, reference, nullptr), 0) << "before Commit";
  ASSERT_EQ(hostVerane_CommitSigRefDict(DocMDP_K, signature, &reference), 1);
  EXPECT_FALSE(CCosDict(reference).known(DigestValue_K)) << "no save has a place for it";
  EXPECT_EQ(hostVerane_VerifySigRefDict(DocMDP_K, signature, reference, nullptr), 0) << "under way";
  EXPECT_EQ(hostVerane_FinishSigRefDict(DocMDP_K, signature, reference, nullptr), 1);

  CosObj failed;
  ASSERT_EQ(begin(5), 1);
  EXPECT_EQ(hostVerane_CommitSigRefDict(DocMDP_K, signature, &failed), 0);
  // The same reference gave 0 while work was under way. The answer 1 shows that the failed Commit
  // left nothing pending.
  EXPECT_EQ(hostVerane_VerifySigRefDict(DocMDP_K, signature, reference, nullptr), 1)
      << "the failure ended it";
}
