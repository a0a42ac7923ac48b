// The pages of one document that a report side by side shows with marks.
#pragma once

#include <map>
#include <string>

#include "plugin/compare/text/compared_words.h"
#include "plugin/compare/text/word_marks.h"

// Where a moved block stands, and the number of the page with its partner.
struct MarkupToolTip {
  _t_QSFixedQuad quad;
  i32 otherPage = 0;
};

// What is drawn over one page.
struct PageMarkup {
  std::string operators;
  std::vector<MarkupToolTip> toolTips;
};

class CVeranePageList {
 public:
  // How added or deleted words are marked in this document. The words must live as long.
  CVeranePageList(const ComparedWords& words, MarkStyle changed) : m_words(words), m_changed(changed) {}

  void AddPage(i32 page) { m_pages.try_emplace(page); }
  // Those on which the list has something to show.
  void RegisterPagesToMarkup(const CVeraneMarkupList& list);
  bool HasPage(i32 page) const { return m_pages.contains(page); }

  // Adds the page, and keeps marks for it.
  void AddGlommedMarkup(i32 page, const FixedQuadVector& quads, MarkColour colour, MarkStyle style);
  // Those, and nothing for a page that has none.
  PageMarkup GetGlommedMarkup(i32 page) const;

  // Adds what this document's list has on the page; `other` is the list of its partners. With `fonts` words
  // are outlined, and have no tool tips.
  void CreateMarkupForPage(PageMarkup& markup, const CVeraneMarkupList& list, const CVeraneMarkupList& other,
                           i32 page, bool fonts) const;

 private:
  const ComparedWords& m_words;
  const MarkStyle m_changed;
  std::map<i32, std::string> m_pages;
};

// What the markup needs on the page that it was drawn on: its graphics state, and its tool tips.
void completeMarkup(_t_PDPage* page, const PageMarkup& markup);
