// How the plug-in calls a handler: what counts as offered, what a handler gets, and what becomes of its
// errors.
#include "plugin/core/handler.h"

#include <gtest/gtest.h>

#include <cstddef>
#include <string>

#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

namespace {

// Names of the procedures called so far, divided by spaces. The procedures are lambdas without
// captures, so they can leave their traces only in globals or statics.
std::string calls;
i32 raised;  // by every procedure that is called, unless 0

// The name is noted before the error is thrown, so a procedure that fails still shows up in
// `calls`.
void call(const char* name) {
  calls += std::string(calls.empty() ? "" : " ") + name;
  if (raised) throw HostError{raised};
}

// A signature of a field that isn't in any list.
class LooseSignature : public CVeraneSignature {
 public:
  // Keeps only a reference, so the document has to outlive the signature.
  explicit LooseSignature(const CPDDoc& document) : document_(document) {}
  _t_PDDoc* GetParentDoc() const override { return document_; }
  // Field and annotation get different numbers, so a test notices when the two are swapped on
  // their way to the procedure.
  CosObj GetField() const override { return {7, 1}; }
  CosObj GetAnnot() const override { return {7, 2}; }
  bool IsSigningDocAuthSig() const override { return isCertifying; }
  VRMDPType GetMDPSetting() const override { return kMDPFillAndSign; }
  bool isCertifying = false;

 private:
  const CPDDoc& document_;
};

// Gives each test a started host, an open document and a signature in it. The procedures in the
// records report through `calls` and fail through `raised`.
class Handlers : public testing::Test {
 protected:
  // The host has to run before the document can be created. Both globals are reset because a test
  // may end with `raised` still set, as the one about finishing would if it stopped halfway.
  Handlers() {
    EXPECT_TRUE(hostTest_Start({""}));
    document_.create();
    calls.clear();
    raised = 0;
  }
  // The document is closed while the host still runs.
  ~Handlers() override {
    document_.close();
    hostTest_End();
  }
  // Its messages since the last time, each with its code on a line.
  std::string log() const {
    // Reading also clears the log, so two checks in one test don't see each other's messages. A
    // null pointer becomes "" because a std::string can't be built from null.
    CVeraneErrorHandler* errors = gpMain->GetErrorHandler();
    const CQSText text = errors->GetLogText(true);
    errors->ClearLog();
    const char* bytes = text.getString();
    return bytes ? bytes : "";
  }

  // Declared before `signature_`, which refers to it: members are built in this order and
  // destroyed in reverse.
  CPDDoc document_;
  LooseSignature signature_{document_};
};

// A record with just the procedures for signing. NewSigData and FinishSign succeed and CommitSign
// refuses with 0. Tests add further members to their copy to see which one the handler prefers.
_t_VeraneHandlerRec signingRecord() {
  _t_VeraneHandlerRec record;
  record.filterKey = hostCore_AtomFromString("Test.Signing");
  record.NewSigData = [](_t_PDDoc*, _t_VeraneBBoxRec*, void**, CosObj, CosObj) -> HostBool {
    call("NewSigData");
    return 1;
  };
  // The count is written before `call` may throw, so 5 is left behind after a refusal and after an
  // error alike.
  record.CommitSign = [](_t_PDDoc*, void*, CosObj, CosObj, _t_VeraneOffsetRec**, i32* count) -> HostBool {
    *count = 5;
    call("CommitSign");
    return 0;
  };
  record.FinishSign = [](_t_PDDoc*, void*, CosObj, CosObj, _t_VeraneOffsetRec*, i32) -> HostBool {
    call("FinishSign");
    return 1;
  };
  record.FreeSigData = [](void*) { call("FreeSigData"); };
  return record;
}

}  // namespace

// A member counts as offered only if it lies wholly inside `record.size`. FreeSigData is a pointer
// of 8 bytes, so a size that ends 7 bytes into it gives no signing and one that ends 8 bytes into
// it does. The alias is an atom of 4 bytes, so 3 of them aren't enough.
TEST_F(Handlers, OfferWhatLiesInsideTheirSize) {
  _t_VeraneHandlerRec record = signingRecord();
  record.uiName = "Caf\xE9";
  record.alias = hostCore_AtomFromString("Alias");
  record.IsSigner = [](Atom, _t_PDDoc*, CosObj) -> HostBool { return 1; };
  record.DataBufferSigSignNew = [](_t_VeraneDataBufferSigNewParamsRec*, void**) -> i32 { return 1; };
  record.DataBufferSigSignFinish = [](void*, _t_VeraneDataParamsRec*) -> i32 { return 1; };
  record.DataBufferSigValidate = [](_t_VeraneDataBufferSigValidateParamsRec*, _t_QSCabinet*) -> i32 {
    return 1;
  };

  using Record = _t_VeraneHandlerRec;
  // The sizes grow from row to row and each capability, once gained, stays. The last row is larger
  // than the record known here and has to give the same as the full one.
  const struct {
    size_t size;
    bool canSign, hasIsSigner, hasAlias, canSignData, canValidateData;
  } cases[] = {
      {0, false, false, false, false, false},
      {offsetof(Record, DocOpen), false, false, false, false, false},
      {offsetof(Record, FreeSigData) + 7, false, false, false, false, false},
      {offsetof(Record, FreeSigData) + 8, true, false, false, false, false},
      {offsetof(Record, alias), true, true, false, false, false},
      {offsetof(Record, alias) + 3, true, true, false, false, false},
      {offsetof(Record, alias) + 4, true, true, true, false, false},
      {offsetof(Record, DataBufferSigValidate), true, true, true, true, false},
      {sizeof(Record), true, true, true, true, true},
      {sizeof(Record) + 100, true, true, true, true, true},
  };
  for (const auto& one : cases) {
    // Only the size changes between the passes. All procedures stay set, so a wrong answer can't
    // come from a null pointer.
    record.size = static_cast<u32>(one.size);
    const CVeraneHandler handler(record);
    // Key and name are expected even for size 0, unlike the alias, which reads as 0 when it lies
    // outside.
    EXPECT_EQ(handler.GetKey(), record.filterKey);
    CQSText name;
    // The record holds the name in single bytes, with E9 for the é, and the handler has to give it
    // back as the same Unicode text.
    name.set(u"Café");
    EXPECT_EQ(name.compare(handler.GetName()), 0);
    EXPECT_EQ(handler.CanSign(), one.canSign) << one.size;
    EXPECT_EQ(handler.IsSignerSupported(), one.hasIsSigner) << one.size;
    EXPECT_EQ(handler.GetAlias(), one.hasAlias ? record.alias : Atom{0}) << one.size;
    EXPECT_EQ(handler.CanSignDataBuffer(), one.canSignData) << one.size;
    EXPECT_EQ(handler.CanValidateDataBuffer(), one.canValidateData) << one.size;
  }
}

// Three procedures can make the data: NewSigDataWithParams goes before NewSigDataEx, and that
// before NewSigData. The record gains them one by one, and a new handler is built from it after
// each change.
TEST_F(Handlers, AreAskedForDataInTheFullestWayTheyKnow) {
  _t_VeraneHandlerRec record = signingRecord();
  _t_VeraneBBoxRec box;
  void* data = nullptr;
  // The plain NewSigData can only say yes or no, so the handler makes the answer itself: 1 if the
  // fourth argument is false, 2 if it is true.
  EXPECT_EQ(CVeraneHandler(record).NewSigData(&signature_, &box, &data, false, true), 1);
  EXPECT_EQ(CVeraneHandler(record).NewSigData(&signature_, &box, &data, true, true), 2);

  record.NewSigDataEx = [](_t_PDDoc*, _t_VeraneBBoxRec*, void**, CosObj, CosObj, Atom, _s_JVObjectRec*,
                           _s_JVObjectRec*) -> i32 {
    call("NewSigDataEx");
    return 2;
  };
  // The fourth argument is false, which would have given 1 above. The 2 shows that the procedure's
  // answer is passed on unchanged.
  EXPECT_EQ(CVeraneHandler(record).NewSigData(&signature_, &box, &data, false, true), 2) << "its own answer";

  // Static, so that the lambda can reach it without a capture. It takes a copy, and the checks
  // below don't depend on how long the handler keeps its parameters.
  static _t_VeraneNewSigDataParamsRec given;
  record.NewSigDataWithParams = [](_t_VeraneNewSigDataParamsRec* params, void**) -> i32 {
    call("NewSigDataWithParams");
    given = *params;
    return 1;
  };
  EXPECT_EQ(CVeraneHandler(record).NewSigData(&signature_, &box, &data, true, true), 1);
  EXPECT_EQ(calls, "NewSigData NewSigData NewSigDataEx NewSigDataWithParams");
  EXPECT_EQ(given.pdDoc, document_);
  EXPECT_EQ(given.field, signature_.GetField());
  EXPECT_EQ(given.annot, signature_.GetAnnot());
  EXPECT_EQ(given.bbox, &box);
  EXPECT_EQ(given.filterKey, record.filterKey);
  EXPECT_EQ(given.uiFlag, 1);
  EXPECT_EQ(given.certifying, 0);
  // The signature reports kMDPFillAndSign here too, but the setting is passed on only for a
  // certifying signature, as the second call below shows.
  EXPECT_EQ(given.mdpSetting, 0);

  signature_.isCertifying = true;
  CVeraneHandler(record).NewSigData(&signature_, &box, &data, true, false);
  EXPECT_EQ(given.uiFlag, 0);
  EXPECT_EQ(given.certifying, 1);
  EXPECT_EQ(given.mdpSetting, kMDPFillAndSign);
}

// A refusal and the abort code raised by the procedure both leave CommitSign as
// kErrSigningSaveAborted. Other errors, such as kErrFileIO, go to the log and the save continues.
TEST_F(Handlers, EndTheSaveOnlyWhenTheyRefuse) {
  const CVeraneHandler handler(signingRecord());
  // Returns the code that CommitSign threw, or 0 if it came back normally. The count starts at 1
  // and the procedure sets it to 5, so the expected 0 can only come from the handler.
  const auto commit = [&] {
    _t_VeraneOffsetRec* offsets = nullptr;
    i32 count = 1, code = 0;
    try {
      handler.CommitSign(&signature_, nullptr, &offsets, &count);
    } catch (const HostError& error) {
      code = error.code;
    }
    EXPECT_EQ(count, 0) << "what it left there can't be relied on";
    return code;
  };
  EXPECT_EQ(commit(), kErrSigningSaveAborted);
  raised = kErrSigningSaveAborted;
  EXPECT_EQ(commit(), kErrSigningSaveAborted);
  // Covers both calls above: neither a refusal nor a raised abort leaves a message.
  EXPECT_EQ(log(), "");
  raised = kErrFileIO;
  EXPECT_EQ(commit(), 0);
  EXPECT_NE(log(), "");
}

// A failed finish returns false, leaves a message and keeps the document's flags. Only a
// successful one clears the two lowest bits.
TEST_F(Handlers, LeaveTheDocumentSavedWhenTheyFinish) {
  const CVeraneHandler handler(signingRecord());
  hostPDModel_DocSetFlags(document_, kDocNeedsSave | kDocSaveAsOnly);
  raised = kErrFileIO;
  EXPECT_FALSE(handler.FinishSign(&signature_, nullptr, nullptr, 0));
  EXPECT_EQ(document_.getFlags() & 3, 3u);
  EXPECT_NE(log(), "");
  raised = 0;
  EXPECT_TRUE(handler.FinishSign(&signature_, nullptr, nullptr, 0));
  EXPECT_EQ(document_.getFlags() & 3, 0u);
  // The record does offer FreeSigData, but with null data the handler doesn't call it, so `calls`
  // holds just the two finishes.
  handler.FreeSigData(nullptr);
  EXPECT_EQ(calls, "FinishSign FinishSign") << "no data, nothing to free";
}

// ValidateSigEx goes before ValidateSig whichever of the two methods is asked, and with neither
// procedure the answer is kSigNotValidated.
TEST_F(Handlers, ValidateInTheFullestWayTheyKnow) {
  _t_VeraneHandlerRec record = signingRecord();
  EXPECT_EQ(CVeraneHandler(record).ValidateSig(&signature_), kSigNotValidated);
  record.ValidateSig = [](_t_PDDoc*, CosObj, CosObj) -> i32 {
    call("ValidateSig");
    return kSigInvalid;
  };
  EXPECT_EQ(CVeraneHandler(record).ValidateSigEx(&signature_, true, nullptr, kNoAtom), kSigInvalid);
  // Having a procedure to validate with isn't enough: without an explicit yes from the handler the
  // answer is false.
  EXPECT_FALSE(CVeraneHandler(record).CanValidateSig(&signature_)) << "it doesn't say so";

  static Atom key;
  static u16 ui;
  record.ValidateSigEx = [](_t_PDDoc*, CosObj, CosObj, Atom givenKey, _s_JVObjectRec*, u16 givenUI) -> i32 {
    call("ValidateSigEx");
    key = givenKey;
    ui = givenUI;
    return kSigValid;
  };
  const CVeraneHandler handler(record);
  // With kNoAtom the procedure gets the handler's own filter key. A key that is given, as in the
  // next call, is passed through.
  EXPECT_EQ(handler.ValidateSigEx(&signature_, true, nullptr, kNoAtom), kSigValid);
  EXPECT_EQ(key, record.filterKey);
  EXPECT_EQ(ui, 1);
  EXPECT_EQ(handler.ValidateSigEx(&signature_, false, nullptr, Verane_K), kSigValid);
  EXPECT_EQ(key, Atom(Verane_K));
  EXPECT_EQ(ui, 0);
  // An error while validating becomes kSigNotValidated and, unlike one from CommitSign, leaves no
  // message in the log.
  raised = kErrFileIO;
  EXPECT_EQ(handler.ValidateSig(&signature_), kSigNotValidated);
  EXPECT_EQ(calls, "ValidateSig ValidateSigEx ValidateSigEx ValidateSigEx");
  EXPECT_EQ(log(), "");
}

// Texts made from 1 and 2 tell the sources apart: 1 comes from StatusText, 2 from the properties.
TEST_F(Handlers, SayWhatTheyThinkOfASignature) {
  _t_VeraneHandlerRec record;
  record.StatusText = [](_t_PDDoc*, CosObj, CosObj, u16) -> _t_QSTextRec* {
    // `release` gives the text up to the caller, so the local object doesn't free it on return.
    return CQSText(u32{1}).release();
  };
  record.GetSigProp = [](_t_PDDoc*, CosObj, CosObj, Atom) -> _t_QSCabinet* {
    call("GetSigProp");
    CQSCab properties;
    properties.putText("SigValTextDetail", CQSText(u32{2}));
    return properties.release();
  };
  const CVeraneHandler handler(record);
  EXPECT_EQ(handler.StatusText(&signature_, CVeraneSignatureValue::kDetailed, 1), CQSText(u32{2}));
  // The properties are asked but hold only the detailed text, so the handler falls back to
  // StatusText. For kind 3 it doesn't ask them at all, which is why `calls` lists two questions
  // for three texts.
  EXPECT_EQ(handler.StatusText(&signature_, CVeraneSignatureValue::kToolTip, 1), CQSText(u32{1}));
  EXPECT_EQ(handler.StatusText(&signature_, 3, 1), CQSText(u32{1}));
  EXPECT_EQ(calls, "GetSigProp GetSigProp");
  // An empty record has neither source, and the result is an empty text, not an error.
  EXPECT_TRUE(CVeraneHandler({}).StatusText(&signature_, 0, 1).isEmpty());
}
