// A comparison ends once, whatever happens, and one that didn't succeed leaves nothing behind.
#include <set>

#include "host/core/settings.h"
#include "tests/plugin/compare/fixture.h"
#include "tests/plugin/model/viewer/certified.h"
#include "tests/support/signing.h"

namespace {

// Lets the n-th call of a host operation raise, from 0.
template <const auto& operation>
struct Failing;
// Deduces the signature from the operation, so that perhapsRaise() has the same one. Each
// operation has its own count and its own kept original.
template <class Result, class... Arguments, const Operation<Result(Arguments...)>& operation>
struct Failing<operation> {
  static void at(int call) {
    // Installed once: a second replacement would make own refer to perhapsRaise() itself, which
    // would then call itself without end.
    if (!own) own = hostTest_Replace(operation, perhapsRaise);
    callsLeft = call;
  }
  // Whether it has raised. It won't any more.
  static bool hasRaised() { return std::exchange(callsLeft, -1) < 0; }

  static Result perhapsRaise(Arguments... arguments) {
    // After at(2) the first two calls go through and the third raises, leaving callsLeft at -1.
    // From then on the first condition fails, so the count stays there and later calls go through.
    // A count of 0 or more means that the chosen call was not reached.
    if (callsLeft >= 0 && callsLeft-- == 0) throw HostError{kErrFailed};
    return own(arguments...);
  }
  static inline Callback<Result(Arguments...)> own;
  static inline int callsLeft = -1;
};

// Runs comparisons of each kind and checks what they leave behind. To see that, it stands between
// the plug-in and three host operations, and notes the idle procedures that are registered and the
// document made last.
class Runs : public Comparing {
 protected:
  // With isIdle the comparison has a dialog and goes on in idle time after Generate() has
  // returned; otherwise it is done within Generate().
  struct Kind {
    Params::VeraneCompareType type;
    Params::VeraneCompareReportType report;
    bool isIdle;
  };

  void SetUp() override {
    Comparing::SetUp();
    // Static, so that each operation is replaced once for all tests. Replacing it again would
    // yield our own function as the original, and that would call itself.
    static const auto registerIdle = hostTest_Replace(hostQuenView_RegisterIdleProc, noteIdle);
    static const auto unregisterIdle = hostTest_Replace(hostQuenView_UnregisterIdleProc, forgetIdle);
    static const auto create = hostTest_Replace(hostPDModel_DocCreate, noteDocument);
    s_register = registerIdle, s_unregister = unregisterIdle, s_create = create;
    reopen();
  }
  // Page 0 of b differs by "too", page 1 by "six". Page 0 has no Annots entry and page 1 an empty
  // one, so that expectNothingLeft() can tell whether comments were taken back in both situations.
  void reopen() {
    openBoth({{linesOfText({"one two three"}), linesOfText({"four five"})}},
             {{linesOfText({"one too three"}), {linesOfText({"four five six"}), "/Annots[]"}}});
  }

  static std::vector<Kind> kinds() {
    std::vector<Kind> all;
    for (const auto type : {Params::kPages, Params::kWords})
      for (const auto report : {Params::kSideBySide, Params::kConsolidated})
        for (const bool isIdle : {false, true}) all.push_back({type, report, isIdle});
    return all;
  }

  // Clears what an earlier run left, so that the checks concern this one. Returns null when the
  // comparison could not begin or, without idle time, did not succeed.
  std::shared_ptr<CVeraneCompareReport> begin(Kind kind) {
    host::lastComparison().reset();
    hostTest_Log().clear();
    dialog.ends = 0;
    Params params = paramsFor(kind.type, kind.report);
    if (kind.isIdle) params.SetModalDialog(&dialog);
    return CVeraneCompareReport::Generate(params);
  }
  static void passTime() {
    // Ends when no idle procedure is registered any more; the limit stops a comparison that never
    // finishes.
    for (int i = 0; i < 1000 && !s_idle.empty(); ++i) hostTest_Idle(1);
  }
  // a and b are opened without windows, so an active one belongs to a report.
  static bool isShown() { return hostQuenView_GetActiveDoc(); }

  // For a comparison that was cancelled or failed: no window, no idle procedure, no busy state, no
  // new document, no open error context. The last three checks look at b, because a consolidated
  // report writes its comments there: it must be unchanged and not ask to be saved.
  void expectNothingLeft() const {
    EXPECT_FALSE(isShown());
    EXPECT_TRUE(s_idle.empty());
    EXPECT_FALSE(hostQuenView_AppIsBusy());
    EXPECT_FALSE(CPDDoc(s_lastMade).isValid());
    EXPECT_EQ(gpMain->GetErrorHandler()->GetContext(), CVeraneErrorHandler::kNone);
    EXPECT_FALSE(gpMain->GetErrorHandler()->ErrorLogged());
    EXPECT_EQ(hostPDModel_DocGetFlags(b) & kDocNeedsSave, 0u);
    EXPECT_FALSE(hostCos_DictKnown(hostPDModel_PageGetCosObj(CVeranePage(b, 0)), Annots_K));
    EXPECT_EQ(commentsOn(b, 1), Lines());
  }

  // Some failures are survived: a page that can't be copied is drawn.
  template <const auto& operation>
  void failEachCall() {
    for (const Kind kind : kinds()) {
      // Lets call 0 raise, then call 1, and so on. If a run makes three calls, the round with
      // number 3 raises nothing, is checked as an ordinary success, and ends the loop. A failed
      // check stops it too, so that one fault isn't reported over and over.
      for (int call = 0; !HasFailure(); ++call) {
        SCOPED_TRACE(testing::Message() << operation.name() << " " << call << ", type " << kind.type
                                        << ", report " << kind.report << ", idle " << kind.isIdle);
        Failing<operation>::at(call);
        const bool hasBegun = begin(kind) != nullptr;
        passTime();
        const bool hasRaised = Failing<operation>::hasRaised();
        // The dialog hears of the end once, also after a failure, but not at all if the comparison
        // never began or has no dialog.
        EXPECT_EQ(dialog.ends, kind.isIdle && hasBegun);
        // Either there is a report or the user is told, exactly once.
        EXPECT_EQ(alerts().size(), isShown() ? 0u : 1u);
        if (isShown()) {
          EXPECT_FALSE(host::lastComparison()->isSame);
          // A consolidated report has put its comments into b, so the next round needs fresh
          // documents. After a failure the same ones are used again, as nothing may have changed
          // in them.
          reopen();
        } else {
          // No window is acceptable only if the call did raise. Without idle time, Generate() must
          // have returned null as well.
          EXPECT_TRUE(hasRaised && (kind.isIdle || !hasBegun));
          expectNothingLeft();
        }
        if (!hasRaised) break;
      }
    }
  }

  WaitingDialog dialog;

 private:
  using IdleProcedure = Callback<void(void*)>;
  // Failing wraps around this function when it is put on the same operation, and raises before
  // calling it. So a registration that failed isn't noted as under way.
  static void noteIdle(IdleProcedure procedure, void* data, u32 period) {
    s_idle.insert(data);
    s_register(procedure, data, period);
  }
  static void forgetIdle(IdleProcedure procedure, void* data) {
    s_idle.erase(data);
    s_unregister(procedure, data);
  }
  // Just the latest document is kept, even after it has been closed, to ask later whether it still
  // exists.
  static _t_PDDoc* noteDocument() { return s_lastMade = s_create(); }

  static inline Callback<void(IdleProcedure, void*, u32)> s_register;
  static inline Callback<void(IdleProcedure, void*)> s_unregister;
  static inline Callback<_t_PDDoc*()> s_create;
  static inline std::set<void*> s_idle;
  static inline _t_PDDoc* s_lastMade = nullptr;
};

class WithoutWindows : public Comparing {
 protected:
  void SetUp() override {
    // Comes before the base class sets up, so that the configuration already holds for everything
    // done there.
    host::setConfiguration("Product", "Sollenar");
    Comparing::SetUp();
    openBoth({{linesOfText({"one two"})}}, {{linesOfText({"one too"})}});
  }
};

TEST_F(Runs, CanBeCancelledBeforeEachStep) {
  for (const Kind kind : kinds()) {
    // Cancels one step later each time until a comparison is done before the cancel. Without idle
    // time the cancel must be arranged beforehand, as begin() doesn't return earlier; in idle time
    // it is called between two passes.
    for (int step = 0; !HasFailure(); ++step) {
      SCOPED_TRACE(testing::Message() << step << ", type " << kind.type << ", report " << kind.report);
      if (!kind.isIdle) hostTest_CancelAfter(step);
      const std::shared_ptr<CVeraneCompareReport> report = begin(kind);
      if (kind.isIdle) {
        hostTest_Idle(step);
        report->CancelCompareOperation();
      }
      EXPECT_EQ(alerts(), Lines());
      if (host::lastComparison()) break;
      // In idle time the report was handed out before the cancel; otherwise begin() returns null.
      EXPECT_EQ(report != nullptr, kind.isIdle);
      // A cancelled comparison doesn't tell the dialog that it ended.
      EXPECT_EQ(dialog.ends, 0);
      expectNothingLeft();
    }
    // The result may be there while its window is still waiting for idle time.
    passTime();
    EXPECT_TRUE(isShown());  // a cancel after the end changes nothing
    hostTest_Reset();
    reopen();
  }
}

TEST_F(Runs, LeaveNothingWhenAPageCannotBeHad) { failEachCall<hostPDModel_DocAcquirePage>(); }

TEST_F(Runs, LeaveNothingWhenReadingOrDrawingFails) {
  failEachCall<hostPDModel_PageDrawToPixels>();
  failEachCall<hostPDModel_WordFinderAcquireWordList>();
  failEachCall<hostCos_StreamOpen>();
}

TEST_F(Runs, LeaveNothingWhenTheReportCannotBeMadeOrShown) {
  failEachCall<hostPDModel_DocCreate>();
  failEachCall<hostPDModel_DocCreatePage>();
  failEachCall<hostQuenView_RegisterIdleProc>();
  failEachCall<hostQuenView_ComparisonDidSucceed>();
  failEachCall<hostQuenView_DocOpenFromPDDocWithParams>();
}

TEST_F(Runs, OpenTheirResultWhenTheHostIsNoLongerBusy) {
  // While the host is busy the comparison still finishes, tells the dialog and has its summary,
  // but no window opens. One idle pass after the busy state is gone is enough to open it.
  hostQuenView_SetBusyState(1, 0);
  begin({Params::kPages, Params::kSideBySide, true});
  hostTest_Idle(100);
  EXPECT_EQ(dialog.ends, 1);
  EXPECT_EQ(resultLines(), Lines{"2 page(s) differ"});
  EXPECT_FALSE(isShown());
  hostQuenView_SetBusyState(0, 0);
  hostTest_Idle(1);
  EXPECT_EQ(hostQuenView_DocGetPDDoc(hostQuenView_GetActiveDoc()), result());
  EXPECT_EQ(utf8(CVeraneDocument::GetDocTitle(hostQuenView_GetActiveDoc())),
            "Compare Pages - Older : Newer (second)");

  // The leak checker sees whether one that is under way goes with the application.
  begin({Params::kWords, Params::kConsolidated, true});
  hostTest_Idle(5);
}

TEST_F(Runs, AreRefusedWhatTheDocumentsForbid) {
  // Which document refuses what, and the comparison that then can't be made: the text of either
  // document, or comments in the newer one.
  const struct {
    bool isOlder;
    u32 object, operation;
    Params::VeraneCompareType type;
    Params::VeraneCompareReportType report;
  } cases[] = {{true, 1, 21, Params::kWords, Params::kSideBySide},
               {false, 1, 21, Params::kWordsAndFonts, Params::kSideBySide},
               {false, 6, 2, Params::kPages, Params::kConsolidated}};
  for (const auto& [isOlder, object, operation, type, report] : cases) {
    reopen();
    hostTest_RefusePermission(isOlder ? a : b, object, operation);
    EXPECT_FALSE(begin({type, report, false}));
    ASSERT_EQ(alerts().size(), 1u);
    EXPECT_HAS(alerts()[0], "they have security restrictions");
    expectNothingLeft();
    // The refusal concerns just that kind: the same documents can still be compared by their
    // pages, side by side.
    EXPECT_EQ(compare(paramsFor(Params::kPages)), Lines{"2 page(s) differ"});
  }
}

TEST_F(Runs, RespectTheSignaturesOfTheDocumentThatGetsTheComments) {
  const std::string older = folder_ + "/a.pdf", certifiedFile = folder_ + "/certified.pdf";
  // The signed file is the newer one, which gets the comments. Its signature must still hold in
  // the saved result, whereas the certified file below doesn't admit comments, so that comparison
  // is refused.
  openFiles(older, copy("signed_nss.pdf"));
  ASSERT_TRUE(begin({Params::kWords, Params::kConsolidated, false}));
  EXPECT_HAS(outputOf("pdfsig " + saveResult("signed.pdf")), "Signature is Valid");

  writePdf(certifiedFile, "1.6", certified::kObjects);
  openFiles(older, certifiedFile);
  EXPECT_FALSE(begin({Params::kWords, Params::kConsolidated, false}));
  EXPECT_HAS(alerts().at(0), "they have security restrictions");
}

TEST_F(Runs, LeaveNothingOfTheOlderDocumentForALaterSave) {
  // Idle time passes until the first comments are on page 1 of b, so the cancel comes when there
  // is something to take back.
  const std::shared_ptr<CVeraneCompareReport> report = begin({Params::kPages, Params::kConsolidated, true});
  while (commentsOn(b, 1).empty()) hostTest_Idle(1);
  report->CancelCompareOperation();
  // The later save adds to the end of the file, so what lies beyond this size is what it wrote.
  // Objects of the cancelled report, though no page refers to them, would show up there.
  const size_t before = bytesOf(folder_ + "/b.pdf").size();
  append(b, "Later");
  const std::string appended = bytesOf(folder_ + "/b.pdf").substr(before);
  for (const char* trace : {"/Stamp", "/Square", "/Form", "/Font"})
    EXPECT_EQ(appended.find(trace), appended.npos) << appended;
}

// Both documents have as many pages as before, when one of them has moved.
TEST_F(Runs, FailWhenPagesComeOrGoMeanwhile) {
  const auto add = [this] { CVeranePage(a, -2, nullptr); };
  const auto remove = [this] { hostPDModel_DocDeletePages(b, 0, 0, nullptr, nullptr); };
  for (const Kind kind : kinds()) {
    if (!kind.isIdle) continue;
    // The two lambdas have different types, so both are wrapped to go into one list.
    for (const auto& change : {std::function<void()>(add), std::function<void()>(remove)}) {
      // The change comes after 1, 4 or 8 passes, to meet the comparison at different stages.
      // Documents are reopened each time because the change stays.
      for (const int steps : {1, 4, 8}) {
        SCOPED_TRACE(testing::Message() << steps << ", type " << kind.type << ", report " << kind.report);
        reopen();
        begin(kind);
        hostTest_Idle(steps);
        change();
        passTime();
        ASSERT_EQ(alerts().size(), 1u);
        EXPECT_HAS(alerts()[0], "The comparison could not be completed.");
        EXPECT_FALSE(isShown() || host::lastComparison());
      }
    }
  }
}

TEST_F(Runs, FailWithoutADocument) {
  Params params = paramsFor(Params::kPages);
  // Takes the place of the document that paramsFor() has set; B remains good.
  params.SetDocA(nullptr, Params::kAsItIs, nullptr, nullptr);
  EXPECT_EQ(compare(params), Lines());
  ASSERT_EQ(alerts().size(), 1u);
  EXPECT_HAS(alerts()[0], "The comparison could not be completed.");
}

TEST_F(Runs, ServeOtherPlugIns) {
  // A sensitivity of 7 doesn't keep the pages from being compared.
  const _t_VRComparePagesParamsRec odd{.sensitivity = 7};
  EXPECT_EQ(hostVerane_ComparePagesEx(a, b, &odd), 1);
  EXPECT_EQ(resultLines(), Lines{"2 page(s) differ"});
  // Added are "too" and "six", deleted is "two"; "one", "three", "four" and "five" match.
  EXPECT_EQ(hostVerane_CompareWords(a, b, 1), 1);
  EXPECT_EQ(resultLines(),
            (Lines{"2 word(s) added", "1 word(s) deleted", "4 word(s) matched", "1 block(s) matched"}));
  EXPECT_EQ(utf8(CVeraneDocument::GetDocTitle(hostQuenView_GetActiveDoc())),
            "Compare Text - document A : document B");
}

TEST_F(WithoutWindows, ReportsStayWithWhomeverAcquiresThem) {
  EXPECT_EQ(hostVerane_ComparePages(a, b, 0), 1);
  // No window holds the report, and nobody acquired it, so it is gone when the call returns.
  EXPECT_FALSE(CPDDoc(result()).isValid());

  // Static, because the replacement captures nothing and must still reach the original.
  static Callback<void(_t_PDDoc*, HostBool, const _t_QSTextRec* const*, i32)> tell;
  tell = hostTest_Replace(hostQuenView_ComparisonDidSucceed,
                          [](_t_PDDoc* report, HostBool isSame, const _t_QSTextRec* const* lines, i32 count) {
                            // The report has to be acquired during this call, as it would be
                            // released afterwards. That hold is given back by DocClose below,
                            // after which the report must be gone.
                            hostPDModel_DocAcquire(report);
                            tell(report, isSame, lines, count);
                          });
  EXPECT_EQ(hostVerane_CompareWords(a, b, 0), 1);
  EXPECT_GT(hostPDModel_DocGetNumPages(result()), 1);
  hostPDModel_DocClose(result());
  EXPECT_FALSE(CPDDoc(result()).isValid());
}

TEST_F(Runs, CompareASignedRevisionWithWhatCameLater) {
  const TestHandler handler;
  // The test needs one document of its own, not a and b.
  closeBoth();
  CVeraneDocument* const document = gpMain->GetDoc(hostTest_OpenDoc(copy("two_pages.pdf").c_str()));
  CVeraneSigningWorkflow workflow(document);
  ASSERT_TRUE(signPage(document, workflow));
  // Added after signing, so revision 1 has two pages and the document as it is three.
  CVeranePage(*document, -2, nullptr);
  hostPDModel_DocSave(*document, 0, nullptr, nullptr, nullptr, nullptr);

  const auto compareRevisions = [&](i32 older, i32 newer, Params::VeraneCompareReportType report) {
    Params params;
    params.SetDocA(document, older, nullptr, nullptr);
    params.SetDocB(document, newer, nullptr, nullptr);
    params.SetCompareReportType(report);
    // The revision is on the side that isn't taken as it is. The pointer is fetched before
    // comparing, and params end with this lambda, so afterwards the revision exists only if
    // something else holds it.
    _t_PDDoc* const revision = *(older == Params::kAsItIs ? params.GetDocB() : params.GetDocA());
    compare(params);
    return revision;
  };
  EXPECT_FALSE(CPDDoc(compareRevisions(1, Params::kAsItIs, Params::kSideBySide)).isValid());
  EXPECT_EQ(resultLines(), Lines{"1 page(s) added"});

  // A revision that has the comments lives as long as its window.
  _t_PDDoc* const shown = compareRevisions(Params::kAsItIs, 1, Params::kConsolidated);
  // The same two states the other way round: the third page is now in the older one, and so counts
  // as deleted.
  EXPECT_EQ(resultLines(), Lines{"1 page(s) deleted"});
  ASSERT_EQ(hostQuenView_DocGetPDDoc(hostQuenView_GetActiveDoc()), shown);
  hostQuenView_DocClose(hostQuenView_GetActiveDoc(), 1);
  EXPECT_FALSE(CPDDoc(shown).isValid());
}

}  // namespace
