// What a handler lives through while a real document is signed, and what may be done with the field then.
#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/workflow/field_signing.h"
#include "plugin/model/workflow/signing_workflow.h"

namespace {

// The calls so far, joined by single spaces, so that a test can compare a whole sequence with one
// string.
std::string calls;
bool finishes = true, isSigner = false;
std::string lastCall;  // upon which the handler unregisters

Atom filter() { return hostCore_AtomFromString("Test.Order"); }

// Notes the call first and may then unregister the handler from inside its own callback, while the
// plug-in is still in the middle of signing.
void called(const char* name) {
  calls += std::string(calls.empty() ? "" : " ") + name;
  if (name != lastCall) return;
  _t_VeraneHandlerRec handler;
  // The key is enough to name the handler that goes.
  handler.filterKey = filter();
  hostVerane_UnregisterFilter(&handler);
}

// Signs without a place in the file: only the calls matter.
HostBool commit(_t_PDDoc*, void*, CosObj field, CosObj, _t_VeraneOffsetRec**, i32*) {
  called("CommitSign");
  const CCosDoc objects{CCosObj(field)};
  // The field must already have a value dictionary when the commit comes. It is filled in place
  // and not replaced, which is why a default value that shared it would be changed too.
  const CCosDict value = CCosDict(field).get(V_K);
  value.put(Filter_K, objects.newName(filter()));
  value.put(Contents_K, objects.newString("signed"));
  return 1;
}

_t_VeraneHandlerRec record() {
  _t_VeraneHandlerRec handler;
  handler.filterKey = filter();
  handler.DocOpen = [](_t_PDDoc*) { called("DocOpen"); };
  handler.DocClose = [](_t_PDDoc*) { called("DocClose"); };
  // The data is a text made here and deleted in FreeSigData. In between it carries the reason of a
  // failure from FinishSign to SigDataGetErrorText.
  handler.NewSigDataWithParams = [](_t_VeraneNewSigDataParamsRec*, void** data) {
    called("NewSigData");
    *data = new CQSText;
    return 1;
  };
  handler.CommitSign = commit;
  handler.FinishSign = [](_t_PDDoc*, void* data, CosObj, CosObj, _t_VeraneOffsetRec*, i32) -> HostBool {
    called("FinishSign");
    if (!finishes) static_cast<CQSText*>(data)->set("The pen is empty.");
    return finishes;
  };
  // Asked for after a success as well, when the text is still empty. What it returns belongs to
  // the data, so it has to be read before FreeSigData.
  handler.SigDataGetErrorText = [](void* data) -> _t_QSTextRec* {
    called("SigDataGetErrorText");
    return *static_cast<CQSText*>(data);
  };
  handler.FreeSigData = [](void* data) {
    called("FreeSigData");
    delete static_cast<CQSText*>(data);
  };
  handler.ValidateSig = [](_t_PDDoc*, CosObj, CosObj) -> i32 {
    called("ValidateSig");
    return kSigValid;
  };
  // One callback serves two cases: a flag other than 0 means that a failed signing is taken back,
  // 0 that a signature is cleared.
  handler.ClearSig = [](_t_PDDoc*, CosObj, CosObj, u16 flag) { called(flag ? "BackOut" : "ClearSig"); };
  // Reads the variable at each call, so a test can change the answer after the handler has been
  // registered.
  handler.IsSigner = [](Atom, _t_PDDoc*, CosObj) -> HostBool { return isSigner; };
  return handler;
}

class SigningDocument : public testing::Test {
 protected:
  // The order matters: the handler is registered before the document opens, or it would not hear
  // DocOpen.
  SigningDocument() {
    std::filesystem::copy_file(TEST_FILES "/two_pages.pdf", path_,
                               std::filesystem::copy_options::overwrite_existing);
    EXPECT_TRUE(hostTest_Start({""}));
    const _t_VeraneHandlerRec handler = record();
    hostVerane_RegisterFilter(0, &handler);
    window_ = hostTest_OpenDoc(path_.c_str());
    document_ = gpMain->GetDoc(window_);
  }
  ~SigningDocument() override {
    // The host ends before the file that it had open is removed.
    hostTest_End();
    std::filesystem::remove(path_);
  }

  // Signs in a new field on the first page, a square of 90 points in the corner at 0, 0.
  // Coordinates are fixed-point numbers with 16 bits after the point.
  bool sign() {
    const CSmartPDPage page(hostPDModel_DocAcquirePage(*document_, 0));
    CVeraneSigningWorkflow workflow(document_);
    constexpr QSFixed kPoint = 1 << 16;
    return document_->SignPage(workflow, nullptr, page, {0, 90 * kPoint, 90 * kPoint, 0}, false);
  }
  // Finds the newest field by its place, the last in the form's array. It needs a form with at
  // least one field, so call it after a signing that worked.
  CVeraneSignature* lastField() const {
    const CCosDict form = CCosDict(CCosDoc(CPDDoc(*document_).getCosDoc()).getRoot()).get(QuenForm_K);
    const CCosArray fields = form.get(Fields_K);
    return document_->FindSigField(fields.get(fields.size() - 1));
  }

  // The process number keeps tests that run at the same time from sharing a file.
  const std::string path_ = testing::TempDir() + "signing-" + std::to_string(getpid()) + ".pdf";
  _t_QVDoc* window_ = nullptr;
  CVeraneDocument* document_ = nullptr;
};

}  // namespace

TEST_F(SigningDocument, CallsItsHandlerInOrder) {
  EXPECT_TRUE(sign());
  // Closing adds the last call, DocClose. The others come from the signing itself, with the
  // validation after the data has been freed.
  hostQuenView_DocClose(window_, 1);
  EXPECT_EQ(calls,
            "DocOpen NewSigData CommitSign FinishSign SigDataGetErrorText FreeSigData ValidateSig DocClose");
}

TEST_F(SigningDocument, EndsWithAHandlerThatGoesMeanwhile) {
  for (const char* step : {"NewSigData", "CommitSign", "FinishSign", "ValidateSig"}) {
    // Also drops what opening the document or registering the handler again has noted, so each
    // round starts with NewSigData.
    calls.clear();
    lastCall = step;
    EXPECT_TRUE(sign()) << step;
    // All six calls still arrive, whichever of them the handler unregistered in: the signing has
    // to hold on to it until the end.
    EXPECT_EQ(calls, "NewSigData CommitSign FinishSign SigDataGetErrorText FreeSigData ValidateSig") << step;
    EXPECT_EQ(gpMain->GetNumHandlers(), 0);
    // The next round needs a handler again.
    const _t_VeraneHandlerRec handler = record();
    hostVerane_RegisterFilter(0, &handler);
  }
}

TEST_F(SigningDocument, ReportsWhyItsHandlerFailed) {
  finishes = false;
  EXPECT_FALSE(sign());
  // A failed signing is not validated. The text is fetched before the data is freed, and the field
  // is backed out last.
  EXPECT_EQ(calls, "DocOpen NewSigData CommitSign FinishSign SigDataGetErrorText FreeSigData BackOut");
  const CQSText log = gpMain->GetErrorHandler()->GetLogText(true);
  EXPECT_NE(std::string(log.getString()).find("The pen is empty."), std::string::npos) << log.getString();
}

// The handler fills in the dictionary that it finds there.
TEST_F(SigningDocument, LeavesTheDefaultValueOfItsFieldAlone) {
  ASSERT_TRUE(sign());
  CVeraneSignature* const signature = lastField();
  const CCosDict field = signature->GetField();
  const CosObj signedValue = field.get(V_K), unsignedValue = CCosDoc(field).newDict(1, true);
  // The default is first an empty dictionary and then the very object that holds the signature. In
  // neither case may the handler be given the default itself to fill in.
  for (const CosObj defaultValue : {unsignedValue, signedValue}) {
    field.put(DV_K, defaultValue);
    // The failure in the middle shows that a signing can be undone between two that work, and that
    // clearing accepts a field left unsigned.
    for (const bool works : {true, false, true}) {
      ASSERT_TRUE(signature->Clear(0));
      EXPECT_FALSE(signature->IsSigned());
      const CosObj before = field.get(V_K);
      finishes = works;
      signExistingField(signature);
      EXPECT_EQ(signature->IsSigned(), works);
      // After a failure the value must be the one from before, and after a success another one.
      // With works false, both sides are true.
      EXPECT_EQ(field.get(V_K) == before, !works);
    }
  }
}

TEST_F(SigningDocument, MayBeChangedByWhomItAllows) {
  constexpr u32 kField = 8, kDelete = 3, kSignOrClear = 12;
  const auto mayDo = [&](u32 operation, const CVeraneSignature* signature) {
    return gpMain->IsOperationAllowed(document_, signature, kField, operation);
  };
  EXPECT_FALSE(gpMain->IsOperationAllowed(nullptr, nullptr, kField, kSignOrClear));
  EXPECT_TRUE(mayDo(kSignOrClear, nullptr));
  EXPECT_TRUE(gpMain->IsOperationAllowed(document_, nullptr, kField, kSignOrClear, nullptr)) << "the default";
  ASSERT_TRUE(sign());
  CVeraneSignature* signature = lastField();
  ASSERT_TRUE(signature);
  EXPECT_TRUE(mayDo(kSignOrClear, signature));
  EXPECT_FALSE(mayDo(kDelete, signature)) << "it is signed";

  hostTest_RefusePermission(*document_, kField, kSignOrClear);
  EXPECT_FALSE(mayDo(kSignOrClear, nullptr));
  // Drops what the signature remembers, so that the answer is worked out again under the new
  // permission.
  signature->ResetCachedData();
  EXPECT_FALSE(mayDo(kSignOrClear, signature));
  // The document still refuses; being the signer alone turns the answer.
  isSigner = true;
  signature->ResetCachedData();
  EXPECT_TRUE(mayDo(kSignOrClear, signature)) << "whoever signed may take it back";
  signature->ResetCachedData();

  const _t_VeraneHandlerRec handler = record();
  hostVerane_UnregisterFilter(&handler);
  // Static, so that the callback can set it without a capture.
  static bool isAsked = false;
  // The callback would allow the operation, so the refusal has to come from the lack of a handler,
  // before the callback is asked.
  EXPECT_FALSE(gpMain->IsOperationAllowed(document_, nullptr, kField, kSignOrClear,
                                          [](CVeraneDocument*, u32, u32) { return isAsked = true; }));
  EXPECT_FALSE(isAsked) << "nobody could sign";
}
