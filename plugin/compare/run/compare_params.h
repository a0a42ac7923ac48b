// What a comparison is asked to do: which documents, page by page or word by word, how closely, and how the
// result is shown. It holds both documents open; a comparison works on a copy of its own.
#pragma once

#include <memory>

#include "host/api/verane.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/text/text.h"

class CVeraneDocument;
class CVeraneLongOp;

// A modal dialog that stays open while a comparison runs in idle time. When it closes of its own accord it
// calls CancelCompareOperation first, and hears no more.
class CompareProgressDialog {
 public:
  // Reports to the dialog's items.
  virtual std::unique_ptr<CVeraneLongOp> NewProgress() = 0;
  // The comparison has succeeded or failed: the dialog ends its modal loop.
  virtual void ComparisonDidEnd() = 0;

 protected:
  ~CompareProgressDialog() = default;
};

class CVeraneCompareParams : public CVeraneBase {
 public:
  enum VeraneCompareType : i32 { kPages = 0, kWords = 1, kWordsAndFonts = 2 };
  // A new document with facing pages, or comments in the newer document itself.
  enum VeraneCompareReportType : i32 { kSideBySide = 0, kConsolidated = 1 };
  static constexpr i32 kAsItIs = -1;

  // Compares pages at 72 dots per inch, and makes a report side by side, marked in magenta.
  CVeraneCompareParams();

  // The older and the newer document, as they are now or as they were at a revision that people count. The
  // copy of a revision goes with the last parameters that name it, unless it has got a window. Texts are
  // copied, and may be null. Without a document, or a copy, the comparison fails.
  void SetDocA(CVeraneDocument* document, i32 revision, const _t_QSTextRec* title,
               const _t_QSTextRec* revisionText) {
    m_a.set(document, revision, title, revisionText);
  }
  void SetDocB(CVeraneDocument* document, i32 revision, const _t_QSTextRec* title,
               const _t_QSTextRec* revisionText) {
    m_b.set(document, revision, title, revisionText);
  }
  // Any other value changes nothing.
  void SetCompareType(VeraneCompareType type);
  void SetCompareReportType(VeraneCompareReportType type) { m_reportType = type; }
  // 0, 1 or 2: 72, 36 or 18 dots per inch. Any other is 0.
  void SetSensitivity(i32 sensitivity);
  void SetMarkupColor(const _t_PDColorValueRec& colour) { m_markupColour = colour; }
  // With a dialog the comparison runs in idle time.
  void SetModalDialog(CompareProgressDialog* dialog) { m_dialog = dialog; }
  // Off for those who only ask which words match.
  void SetCreateReport(bool on) { m_createReport = on; }

  CVeraneDocument* GetDocA() const { return m_a.document.get(); }
  CVeraneDocument* GetDocB() const { return m_b.document.get(); }
  // Whether a document is missing because it has no such revision any more, or none that can be copied.
  bool LacksRevision() const { return m_a.lacksRevision || m_b.lacksRevision; }
  const CQSText& GetDocATitle() const { return m_a.title; }
  const CQSText& GetDocARevText() const { return m_a.revisionText; }
  const CQSText& GetDocBTitle() const { return m_b.title; }
  const CQSText& GetDocBRevText() const { return m_b.revisionText; }
  bool IsTextCompare() const { return m_type != kPages; }
  bool IsFontCompare() const { return m_type == kWordsAndFonts; }
  bool IsTwoUpReport() const { return m_reportType == kSideBySide; }
  i32 GetResolution() const { return m_resolution; }
  const _t_PDColorValueRec& GetMarkupColor() const { return m_markupColour; }
  CompareProgressDialog* GetModalDialog() const { return m_dialog; }
  bool IsIdleProc() const { return m_dialog; }
  bool CreatesReport() const { return m_createReport; }
  // "A (its revision)"
  CQSText GetDocAName() const { return m_a.name(); }
  CQSText GetDocBName() const { return m_b.name(); }
  // "Compare Pages - A (its revision) : B (its revision)"
  CQSText GetReportTitle() const;

 private:
  struct Side {
    void set(CVeraneDocument* from, i32 revision, const _t_QSTextRec* newTitle,
             const _t_QSTextRec* newRevisionText);
    CQSText name() const;

    std::shared_ptr<CVeraneDocument> document;  // stands for one reference to the host's document
    bool lacksRevision = false;
    CQSText title{nullptr}, revisionText{nullptr};
  };

  Side m_a, m_b;
  VeraneCompareType m_type = kPages;
  VeraneCompareReportType m_reportType = kSideBySide;
  i32 m_resolution = 72;
  _t_PDColorValueRec m_markupColour;
  CompareProgressDialog* m_dialog = nullptr;
  bool m_createReport = true;
};
