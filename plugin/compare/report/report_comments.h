// The comments with which a consolidated report marks the newer document. Unless they are kept they are
// taken back, and the document is as it was.
#pragma once

#include <map>

#include "plugin/foundation/cos/smart_page.h"
#include "plugin/foundation/geometry/quads.h"
#include "plugin/foundation/text/text.h"

class CAgg;

// They are made by the document's script method addAnnot, whose errors pass through.
class ReportComments {
 public:
  // The document must stay open as long.
  explicit ReportComments(_t_PDDoc* document);
  ReportComments(const ReportComments&) = delete;
  ~ReportComments();

  // At the top of what the page shows; the second beside the first.
  void addSummary(i32 page, const CQSText& text) { addNoteAtTop(page, 0, text, nullptr); }
  void addNote(i32 page, const CQSText& text);
  // Seen as a small mark that fills the rectangle.
  void addDeletion(i32 page, const _t_QSFixedRect& rect, const CQSText& text);
  void addUnderline(i32 page, const FixedQuadVector& quads);
  void addCloud(i32 page, const _t_QSFixedRect& rect, const _t_PDColorValueRec& colour);
  // Seen only while the pointer is over it. The appearance is a form of the document.
  void addStamp(i32 page, const _t_QSFixedRect& rect, CosObj appearance);

  // Later comparisons overlook them.
  void keep();

 private:
  struct PageBefore {
    CSmartPDPage page;  // others may move it meanwhile
    i32 annotations = 0;
    bool hadList = false;
  };

  void addNoteAtTop(i32 page, QSFixed indent, const CQSText& text, const char* icon);
  void add(const char* type, i32 page, CAgg& properties);
  static void takeBack(const PageBefore& before);

  _t_PDDoc* m_document;
  bool m_wasSaved;
  bool m_isKept = false;
  CosObj m_deletionMark;  // made for the first deletion
  std::map<i32, PageBefore> m_pages;
};
