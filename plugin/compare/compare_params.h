// What a comparison is asked to do: which documents, page by page or word by word, and how closely.
#pragma once

#include "host/api/verane.h"
#include "plugin/core/verane_base.h"

class CVeraneDocument;

class CVeraneCompareParams : public CVeraneBase {
 public:
  enum VeraneCompareType : i32 { kPages = 0, kWords = 1, kWordsAndFonts = 2 };
  static constexpr i32 kAsItIs = -1;

  // Compares pages at 72 dots per inch, and makes a report.
  CVeraneCompareParams();
  ~CVeraneCompareParams() override;

  // The older and the newer document, as they are now or as they were at a revision that people count. Texts
  // are copied, and may be null.
  void SetDocA(CVeraneDocument* document, i32 revision, const _t_QSTextRec* title,
               const _t_QSTextRec* revisionText);
  void SetDocB(CVeraneDocument* document, i32 revision, const _t_QSTextRec* title,
               const _t_QSTextRec* revisionText);
  void SetCompareType(VeraneCompareType type);
  // 0, 1 or 2: 72, 36 or 18 dots per inch.
  void SetSensitivity(i32 sensitivity);
  // Off for those who only ask which words match.
  void SetCreateReport(bool on);
};
