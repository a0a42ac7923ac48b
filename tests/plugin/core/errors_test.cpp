// How failures, questions and notices reach the user, and when they don't.
#include <gtest/gtest.h>

#include "host/api/core.h"
#include "host/api/view.h"
#include "host/core/settings.h"
#include "host/test/driver.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"

namespace {

using Lines = std::vector<std::string>;

// Those shown since the last reset.
Lines alerts() {
  Lines shown;
  for (const std::string& line : hostTest_Log())
    if (line.starts_with("alert ")) shown.push_back(line);
  return shown;
}

struct Errors : testing::Test {
  Errors() {
    EXPECT_TRUE(hostTest_Start({""}));
    errors = gpMain->GetErrorHandler();
    hostTest_Reset();
  }
  ~Errors() override { hostTest_End(); }

  std::string logText(bool all) const {
    const CQSText text = errors->GetLogText(all);
    const char* bytes = text.getString(nullptr, CQSText::kUserInterface);
    return bytes ? bytes : "";
  }

  CVeraneErrorHandler* errors = nullptr;
};

// A save three levels deep that fails, as the ones above it tell it.
void failToSave(CVeraneErrorHandler* errors) {
  errors->ClearLog();
  errors->SetContext(CVeraneErrorHandler::kSigning);
  guard([] { hostCore_Raise(kErrDiskFull); }, logAs(IDS_VERANEERR_INTERNAL));
  CQSText reason;
  reason.set("Not signed.");
  errors->LogError(reason);
  errors->LogError(IDS_VERANEERR_CANCEL, 0, false);
}

const std::string kDiskFull = "The disk is full.";

}  // namespace

TEST_F(Errors, AFailedActionEndsInOneAlert) {
  failToSave(errors);
  EXPECT_EQ(alerts(), Lines()) << "nothing is shown on the way";
  EXPECT_TRUE(errors->ErrorLogged());
  const std::string all = "Not signed.\n\nVerane Internal error.\n\n" + kDiskFull + "\n\n";
  EXPECT_EQ(logText(true), all);
  EXPECT_EQ(logText(false), "") << "the newest one is not to be shown";
  errors->ReportLog();
  EXPECT_EQ(alerts(), Lines{"alert 1: " + all + " <*&OK>"});

  errors->ClearLog();
  EXPECT_FALSE(errors->ErrorLogged());
  EXPECT_EQ(errors->GetContext(), CVeraneErrorHandler::kNone);
  EXPECT_FALSE(std::make_unique<CVeraneErrorHandler>()->IsValid()) << "only the first one counts";
}

TEST_F(Errors, TheUsersOwnCancellingIsAFailureWithoutAnAlert) {
  errors->LogError({});
  EXPECT_FALSE(errors->ErrorLogged());
  errors->LogError(IDS_VERANEERR_CANCEL, 0, false);
  EXPECT_TRUE(errors->ErrorLogged());
  errors->ReportLog();
  EXPECT_EQ(alerts(), Lines());
}

TEST_F(Errors, OneMessageIsShownAtOnce) {
  errors->ReportError(IDS_VERANEERR_INTERNAL, kErrDiskFull, nullptr);
  errors->ReportError({}, 0, nullptr);
  errors->ReportWarning(IDS_VERANEERR_CANCEL, nullptr);
  EXPECT_EQ(alerts(), (Lines{"alert 1: Verane Internal error.\n" + kDiskFull + " <*&OK>",
                             "alert 1: Unknown failure. <*&OK>", "alert 3: Cancelled. <*&OK>"}));
  EXPECT_FALSE(errors->ErrorLogged());
}

TEST_F(Errors, AQuestionIsRememberedOnlyWhenConfirmed) {
  struct Case {
    i32 button;
    bool ticksBox;
    bool isConfirmed;
  };
  const char key[] = "VERANE:confirmDelete";
  for (const Case& each : {Case{2, true, false}, {1, false, true}, {1, true, true}}) {
    EXPECT_EQ(hostQuenView_AlertGetSavedReturnValue(key), 0);
    hostTest_QueueAlert(each.button, each.ticksBox);
    EXPECT_EQ(errors->Confirm(IDS_VERANEERR_CANCEL, IDS_BUTTON_OKAY, {}, key, nullptr), each.isConfirmed);
  }
  EXPECT_EQ(alerts().back(), "alert 3: Cancelled. [x] Do not show this message again <*&OK> <&Cancel>");
  hostTest_Reset();
  EXPECT_TRUE(errors->Confirm(IDS_VERANEERR_CANCEL, key, nullptr));
  EXPECT_TRUE(CAlert::Confirm(nullptr, IDS_VERANEERR_CANCEL, key, CAlert::kNotice, false));
  errors->AlertUser(IDS_VERANEERR_CANCEL, key, nullptr);
  EXPECT_EQ(alerts(), Lines());

  EXPECT_FALSE(errors->Confirm(IDS_VERANEERR_CANCEL, nullptr, nullptr)) << "the last button is pressed";
  errors->AlertUser(IDS_VERANEERR_CANCEL, nullptr, nullptr);
  EXPECT_EQ(alerts(), (Lines{"alert 3: Cancelled. <&OK> <*&Cancel>", "alert 3: Cancelled. <*&OK>"}));
}

TEST_F(Errors, AnAlertCanBeUsedAgain) {
  CAlert alert;
  alert.setMessage(IDS_VERANEERR_CANCEL);
  alert.setTitle(CQSText(7u));
  alert.setButton(7, IDS_VERANEERR_UNKNOWN);  // there is no such button: the first one
  alert.setButton(3);
  alert.setCheckBox(true);
  EXPECT_TRUE(alert.getCheckBox());
  EXPECT_EQ(alert.execute(static_cast<_t_QVDoc*>(nullptr)), 3);
  alert.clear();
  alert.setMessage(EStrNewFromIDImpl(IDS_VERANEERR_CANCEL));
  EXPECT_EQ(alert.execute(static_cast<_t_PDDoc*>(nullptr)), 1);
  EXPECT_EQ(alerts(), (Lines{"alert 0: 7: Cancelled. [ ] Do not show this message again "
                             "<Unknown failure.> <*&Cancel>",
                             "alert 0: Cancelled. <*&OK>"}));
  hostTest_QueueAlert(2);
  EXPECT_EQ(alert.execute(static_cast<_t_QVDoc*>(nullptr)), 0) << "the host raised an error";
}

TEST(HeadlessErrors, AreOnlyLogged) {
  host::setConfiguration("Product", "Sollenar");
  ASSERT_TRUE(hostTest_Start({""}));
  hostTest_Reset();
  CVeraneErrorHandler* errors = gpMain->GetErrorHandler();
  failToSave(errors);
  errors->ReportLog();
  errors->ReportError(IDS_VERANEERR_INTERNAL, 0, nullptr);
  errors->ReportWarning(IDS_VERANEERR_INTERNAL, nullptr);
  errors->AlertUser(IDS_VERANEERR_INTERNAL, nullptr, nullptr);
  EXPECT_TRUE(errors->Confirm(IDS_VERANEERR_INTERNAL, nullptr, nullptr));
  EXPECT_EQ(alerts(), Lines());
  EXPECT_FALSE(errors->GetLogText(true).isEmpty());
  hostTest_End();
}
