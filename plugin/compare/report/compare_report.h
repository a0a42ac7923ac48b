// Comparisons, and the document in which each shows what it found: a new one whose pages face each other, or
// the newer document itself with comments. The kinds of comparison say what goes into it.
#pragma once

#include <optional>
#include <span>

#include "plugin/compare/report/report_comments.h"
#include "plugin/compare/run/comparison.h"
#include "plugin/model/document/document.h"

class CVeraneCompareReport : public CVeraneDocument, public Comparison {
 public:
  // Runs a comparison and opens its result in a window; without a user interface the document closes with the
  // report. Null, and the reason shown, when it was refused, failed or was cancelled.
  //
  // With a dialog in the parameters it only begins, and goes on in idle time: the report then serves to
  // cancel it. The dialog hears of the end unless the answer is null.
  static std::shared_ptr<CVeraneCompareReport> Generate(const CVeraneCompareParams& params);
  // Shows nothing but a failure, and asks for no permission. False for parameters with a dialog.
  static bool CheckIfIdentical(const CVeraneCompareParams& params);

  // Closes a document that nobody was given.
  ~CVeraneCompareReport() override;
  void CloseReportDocument();

  // --- pages; positions are in page space ---

  static constexpr i32 kInFront = -1, kAtTheEnd = -2;
  // Without a size it is US Letter.
  void AddBlankPage(i32 after, const _t_QSFixedRect* box);
  // Append a copy of a page with its annotations drawn into it, or a picture of it. The markup is a content
  // stream of the report, or null. False, and no page more, when that fails.
  bool AddPage(CVeraneDocument* document, i32 page, CosObj markup);
  bool AddRecoveryPage(CVeraneDocument* document, i32 page, CosObj markup);
  void AddPageHeader(i32 page, const _t_QSTextRec* text);

  enum class Side { kA, kB };
  static constexpr i32 kNoPage = -1;
  // Appends exactly one page, so that the columns stay in step: a copy with its header, else a picture, else
  // a blank one. For kNoPage a blank one without header.
  void AppendComparedPage(Side side, i32 page, CosObj markup);

  // A heading and smaller lines below it, as many as fit.
  static void PopulateReportPage(_t_PDPage* page, QSFixed left, QSFixed top, std::span<const CQSText> texts);
  void AddReportPage(QSFixed left, QSFixed top, std::span<const CQSText> texts);
  void AddScrollMessagePage();

  // Gives the page resources, and the font of this name from the document's store unless it is kNoAtom.
  static void AddPageResourcesDict(_t_PDPage* page, Atom font);
  // The name in the store of a font that has these characters; kNoAtom when there is none.
  static Atom GetFontForString(const _t_QSTextRec* text);

  _t_CosDoc* GetCosDoc() const { return hostPDModel_DocGetCosDoc(*this); }

 protected:
  CVeraneCompareReport(const CVeraneCompareParams& params, std::unique_ptr<CVeraneLongOp> progress);

  CVeraneDocument* documentOf(Side side) const;
  // Before a failure ends the run: so the user hears which page it was.
  void LogPageFailure(Side side, i32 page, const CQSText& reason) const;
  // What the host says of it.
  static CQSText reasonOf(const HostError& error);
  // The marks of a consolidated report. They come last, when nothing is left to be drawn or read: the host
  // reads a document anew after each change.
  ReportComments& comments();

  struct Count {
    StrIDS text;
    i32 number;
    bool isAlwaysTold = false;
  };
  // Those that are above 0; without any the text that says so.
  static std::vector<CQSText> resultLines(std::initializer_list<Count> counts, StrIDS whenNone);
  // The heading, the documents and the results: as the first page, or as a note in the newer document.
  void AddSummary(StrIDS heading, std::span<const CQSText> results);
  void InsertSummaryPage(i32 after, StrIDS heading, std::span<const CQSText> results);

  _t_PDDoc* GetResultDoc() const override;
  void ShowResult() override;
  void Discard() override;

 private:
  template <class Add>
  bool addOrLeaveOut(Add add);
  void addSummaryNote(StrIDS heading, std::span<const CQSText> results);

  bool m_ownsDocument = true;
  std::optional<ReportComments> m_comments;
};
