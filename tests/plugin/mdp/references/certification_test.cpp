// What a certifying signature writes, and how it is judged.
#include <fstream>
#include <iomanip>
#include <iterator>

#include "host/api/verane.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/mdp/references/field_mdp.h"
#include "tests/support/one_page.h"

namespace {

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
    if (const i32 result = hostVerane_CommitSigRefDict(DocMDP_K, signature, &reference); result != 1)
      return result;
    CCosArray(PICosArrayEnsure(signature, Reference_K, false)).put(0, reference);
    return hostVerane_FinishSigRefDict(DocMDP_K, signature, reference, nullptr);
  }
  // Saves and reads the document anew, with a signature whose range ends with the file.
  void reopenSigned(CCosDict signature) {
    signature.put(Contents_K, objects().newString("signed"));
    const CCosArray range = PICosArrayEnsure(signature, ByteRange_K, false);
    for (const i32 number : {0, 1, 2, 9999}) range.put(range.size(), objects().newInteger(number));
    reopen();
    document.close();
    std::fstream file(path(), std::ios::in | std::ios::out | std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    file.seekp(static_cast<i64>(bytes.find("9999]")));
    file << std::setw(4) << std::setfill('0') << bytes.size() - 2;
    file.close();
    document.open(CQSPathName(path().c_str()), false);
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

  EXPECT_EQ(hostVerane_ClearSigRefDict(DocMDP_K, signature(), reference()), 1);
  reopen();
  EXPECT_EQ(CDocMDPHandler::GetAuthorSig(document), CosObj());
}

TEST_F(Certification, OfNoUseRestrictsNothing) {
  EXPECT_EQ(certify(5), 0);
  EXPECT_EQ(certify(kMDPAllChanges), 1);
  EXPECT_EQ(CDocMDPHandler::GetAuthorSig(document), CosObj());
}

TEST_F(Certification, HoldsWhileNothingHasChanged) {
  const auto verify = [&] {
    _t_VRSigRefDictErrParamsRec error;
    return hostVerane_VerifySigRefDict(DocMDP_K, signature(), reference(), &error);
  };
  constexpr i32 kNobodyCanTell = -2;
  const auto append = [&] {
    document.setInfo("Title", text("changed"));
    document.save(0);
  };
  EXPECT_EQ(certify(kMDPFillAndSign), 1);
  reopenSigned(signature());
  EXPECT_EQ(verify(), 1);
  document.setInfo("Title", text("changing"));
  EXPECT_EQ(verify(), kNobodyCanTell);
  append();
  EXPECT_EQ(verify(), kNobodyCanTell);
  {
    const CSmartPDPage page(document.acquirePage(0));
    const CosObj fonts =
        PICosDictEnsure(PICosDictEnsure(hostPDModel_PageGetCosObj(page), Resources_K), Font_K);
    CCosDict(fonts).put(hostCore_AtomFromString("Added"), objects().newDict(1));
  }
  EXPECT_EQ(verify(), kNobodyCanTell) << "a form may have its fonts there";
  {
    const CSmartPDPage page(document.acquirePage(0));
    hostPDModel_PageAddContentStream(page, objects().newStream(CQSStm("0 0 9 9 re f")));
  }
  EXPECT_EQ(verify(), 0) << "nobody may draw on the page";
  append();
  EXPECT_EQ(verify(), 0);

  CCosDict(CCosDict(reference()).get(TransformParams_K)).put(P_K, objects().newInteger(kMDPNoChanges));
  EXPECT_EQ(verify(), 0) << "whatever it is that was added";
  CCosDict(CCosDict(reference()).get(TransformParams_K)).put(P_K, objects().newInteger(kMDPAllChanges));
  EXPECT_EQ(verify(), 1);
}

TEST_F(Certification, GoesStepByStep) {
  const CCosDict signature = objects().newDict(2);
  addField("author", Sig_K, {}).put(V_K, signature);
  CosObj reference;
  EXPECT_EQ(hostVerane_CommitSigRefDict(DocMDP_K, signature, &reference), 0);
  EXPECT_EQ(hostVerane_FinishSigRefDict(DocMDP_K, signature, reference, nullptr), 0);
}

TEST_F(Certification, LocksFields) {
  addField("a", Tx_K, {});
  addField("b", Tx_K, {});
  const CCosDict lock = objects().newDict(2);
  const auto locked = [&](const char* name) {
    return CFieldMDPHandler::WillFieldBeLocked(document, lock, text(name));
  };
  lock.put(Action_K, objects().newName(All_K));
  EXPECT_TRUE(locked("a"));
  EXPECT_FALSE(locked("c"));
  CCosArray(PICosArrayEnsure(lock, Fields_K, false)).put(0, objects().newString("a"));
  lock.put(Action_K, objects().newName(Include_K));
  EXPECT_TRUE(locked("a") && !locked("b"));
  lock.put(Action_K, objects().newName(Exclude_K));
  EXPECT_TRUE(!locked("a") && locked("b") && !locked("c"));
}
