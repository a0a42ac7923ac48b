// How other plug-ins have signature references made: the answers are those of the method's handler, and the
// report says what went wrong.
#include <gtest/gtest.h>

#include "host/api/core.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/mdp/references/signature_reference.h"

namespace {

// Registers a handler whose answers are fixed and calls it through the host's functions, to see
// what callers get back. The method's name leads each call to that handler; its result is passed
// on, and its error code and text go into the report if one was given. An exception from the
// handler comes back as a result too.
Atom method() { return hostCore_AtomFromString("Test.Method"); }

// Refuses new references, commits them, and fails with an error of the host after the save.
class Method : public CSigRefHandler {
 public:
  Atom getKey() const override { return method(); }
  i32 New(_t_CosDoc*, CosObj, CosObj, CosObj, bool) override {
    m_errorCode = 3;
    m_errorText = CQSText(u32{42});
    return -2;
  }
  // A recognisable value, so the test can tell that the caller's reference was filled in by this
  // call.
  i32 Commit(CosObj, CosObj* refDict) override {
    *refDict = {1, 2};
    return 1;
  }
  i32 Finish(CosObj, CosObj) override { throw HostError{kErrDiskFull}; }
  i32 Verify(CosObj, CosObj) override { return 0; }
  i32 Clear(CosObj, CosObj) override { throw HostError{kErrFailed}; }
};

}  // namespace

TEST(References, AnswerAsTheirMethodDoes) {
  ASSERT_TRUE(hostTest_Start({""}));
  gpMain->SigRefRegisterHandler(std::make_unique<Method>());
  CQSText text;
  _t_VRSigRefDictErrParamsRec report;
  // The report writes to the text it was handed, so the results are read from the local variable.
  report.text = text;

  _t_VRSigRefDictParamsRec params;
  params.method = hostCore_AtomFromString("Unknown");
  // An unknown method and missing parameters both answer 0 and leave the code at 0.
  EXPECT_EQ(hostVerane_NewSigRefDict(&params, &report), 0);
  EXPECT_EQ(hostVerane_NewSigRefDict(nullptr, &report), 0);
  EXPECT_EQ(report.code, 0);
  params.method = method();
  // The report may be left out.
  EXPECT_EQ(hostVerane_NewSigRefDict(&params, nullptr), -2);
  EXPECT_EQ(hostVerane_NewSigRefDict(&params, &report), -2);
  EXPECT_EQ(report.code, 3);
  EXPECT_EQ(text, CQSText(u32{42}));

  CosObj reference;
  EXPECT_EQ(hostVerane_CommitSigRefDict(method(), {}, &reference), 1);
  EXPECT_EQ(reference, (CosObj{1, 2}));
  // The thrown error becomes -2 and its message replaces the text, while the code is still the 3
  // that New set.
  EXPECT_EQ(hostVerane_FinishSigRefDict(method(), {}, reference, &report), -2);
  EXPECT_EQ(report.code, 3) << "of the handler only";
  char message[255];
  CQSText expected;
  // The message is asked of the host, so the test does not depend on its wording.
  expected.set(hostQuenSupport_GetErrorString(kErrDiskFull, message, sizeof message), CQSText::kPlatform);
  EXPECT_EQ(text, expected);
  EXPECT_EQ(hostVerane_VerifySigRefDict(method(), {}, reference, &report), 0);
  EXPECT_EQ(hostVerane_ClearSigRefDict(method(), {}, reference), -2);
  hostTest_End();
}
