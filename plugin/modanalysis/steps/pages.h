// The steps that compare one page, its annotations aside. They record nothing.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

// Whether the page draws the same, on the same paper, and has the same actions.
bool ComparePages(Analysis& analysis, const TreePage& now, const TreePage& before);

// Whether a node of the page tree hands down the same.
bool compareNodes(Analysis& analysis, const TreePage& now, const TreePage& before);

// Of the template that a page says it was spawned from; kNoAtom for other pages.
inline Atom templateNameOf(CosObj page) { return nameOf(entryOf(page, TemplateInstantiated_K)); }

// The page templates of the signed revision.
class Templates {
 public:
  explicit Templates(Analysis& analysis) : m_analysis(analysis) {}

  // The null object when there is none of this name.
  CosObj find(Atom name) const;
  // Whether the page is what spawning its template makes: the template as a form, nothing but the words
  // that draw it, and paper that shows as much of it.
  bool CompareSpawnedPgWithTemplate(const TreePage& page);

 private:
  bool hasPaperOf(CosObj templatePage, const TreePage& page) const;
  bool isFormOf(CosObj templatePage, CosObj form);

  Analysis& m_analysis;
  std::unordered_map<CosObj, CosObj, CosObjHash> m_forms;  // by template
  std::map<std::pair<u32, u32>, bool> m_mayDraw;           // by template and form
};

}  // namespace modanalysis
