#include "plugin/modanalysis/steps/page_loop.h"

#include <algorithm>
#include <map>

#include "plugin/modanalysis/steps/annotation_matching.h"
#include "plugin/modanalysis/steps/pages.h"

namespace modanalysis {
namespace {

class PageLoop {
 public:
  explicit PageLoop(Analysis& analysis) : m_analysis(analysis) {
    i32 index = 0;
    for (const TreePage& page : analysis.revision.tree.pages())
      m_deletedPages.emplace(CPDFObjID(page.dict), SignedPage{&page, index++});
    for (const TreePage& page : analysis.current.tree.pages()) {
      const auto [before, end] = m_deletedPages.equal_range(CPDFObjID(page.dict));
      m_counterparts.push_back(before == end ? SignedPage() : m_deletedPages.extract(before).mapped());
    }
    findMovedPages();
  }

  void run() {
    if (!m_judgesPages || judgeNodes()) {
      for (const CosObj node : m_analysis.current.tree.nodes()) m_analysis.sets.examine(node);
    } else {
      m_analysis.disallow(refused::kPages);
      m_analysis.records.AddDocumentChange(DocumentChange::kPageTree);
    }
    i32 index = 0;
    for (const TreePage& page : m_analysis.current.tree.pages())
      if (m_analysis.isRunning()) judge(page, index++);
    for (const auto& [id, page] : m_deletedPages)
      if (m_analysis.isRunning()) judgeDeleted(page);
  }

 private:
  struct SignedPage {
    const TreePage* page = nullptr;
    i32 index = 0;
    bool hasMoved = false;
    SignedPage* previous = nullptr;  // in the longest row that ends here
  };

  // As few as can be, so that all others stand in their signed order: the longest row of these stays.
  void findMovedPages() {
    std::vector<SignedPage*> ends;  // of rows of each length, the one that is followed most easily
    for (SignedPage& page : m_counterparts) {
      if (!page.page) continue;
      const auto end = std::ranges::lower_bound(ends, page.index, {}, &SignedPage::index);
      page.hasMoved = true;
      page.previous = end == ends.begin() ? nullptr : end[-1];
      end == ends.end() ? ends.push_back(&page) : void(*end = &page);
    }
    for (SignedPage* page = ends.empty() ? nullptr : ends.back(); page; page = page->previous)
      page->hasMoved = false;
  }

  // A node that is new or changed is a change of the pages below it. False for what no page tells.
  bool judgeNodes() {
    const PageTree &tree = m_analysis.current.tree, &signedTree = m_analysis.revision.tree;
    std::multimap<CPDFObjID, const TreePage*> signedNodes;
    for (const TreePage& node : signedTree.nodesFromTheTop())
      signedNodes.emplace(CPDFObjID(node.dict), &node);
    for (const TreePage& node : tree.nodesFromTheTop()) {
      const auto [before, end] = signedNodes.equal_range(CPDFObjID(node.dict));
      if (before == end || !compareNodes(m_analysis, node, *signedNodes.extract(before).mapped()) ||
          isBelowChangedNode(node))
        m_changedNodes.insert(node.dict);
    }
    const auto tellsIt = [&](const TreePage& page) { return isBelowChangedNode(page); };
    return tree.canBeComparedWith(signedTree) &&
           (m_changedNodes.empty() || std::ranges::any_of(tree.pages(), tellsIt));
  }

  bool isBelowChangedNode(const TreePage& page) const { return m_changedNodes.contains(page.holder); }

  void judge(const TreePage& page, i32 index) {
    if (const SignedPage& before = m_counterparts[static_cast<size_t>(index)]; before.page)
      judgeSigned(page, index, before);
    else if (templateNameOf(page.dict) != kNoAtom)
      judgeSpawned(page, index);
    else
      judgeNew(page, index);
  }

  void judgeSigned(const TreePage& page, i32 index, const SignedPage& before) {
    if (m_judgesPages) {
      const bool isSame =
          ComparePages(m_analysis, page, *before.page) && !before.hasMoved && !isBelowChangedNode(page);
      if (!isSame)
        m_analysis.records.AddPageModDetails(page.dict, kModModified, templateNameOf(before.page->dict));
      conclude(page, isSame);
    }
    matchAnnotations(m_analysis, {page.dict, index}, {before.page->dict, before.index});
  }

  void judgeSpawned(const TreePage& page, i32 index) {
    const Atom name = templateNameOf(page.dict);
    if (m_judgesPages) {
      m_analysis.records.AddPageModDetails(page.dict, kModCreated, name);
      const bool isAllowed = m_analysis.permissions.allowSpawnPages && !isBelowChangedNode(page) &&
                             m_templates.CompareSpawnedPgWithTemplate(page);
      if (!isAllowed) m_analysis.records.AddPageModDetails(page.dict, kModModified, name);
      conclude(page, isAllowed);
      m_analysis.sets.examine(page.dict);
    }
    matchAnnotationsWithTemplate(m_analysis, {page.dict, index}, m_templates.find(name));
  }

  void judgeNew(const TreePage& page, i32 index) {
    if (!m_judgesPages) return matchAnnotations(m_analysis, {page.dict, index}, {});
    m_analysis.records.AddPageModDetails(page.dict, kModCreated);
    conclude(page, false);
    // Else a signed page is shown twice.
    if (m_analysis.sets.newObjects.contains(CPDFObjID(page.dict)))
      recordNewAnnotations(m_analysis, {page.dict, index});
  }

  void judgeDeleted(const SignedPage& before) {
    const CosObj page = before.page->dict;
    if (!m_judgesPages) return matchAnnotations(m_analysis, {}, {page, before.index});
    const Atom name = templateNameOf(page);
    if (name == kNoAtom || m_analysis.isListing())
      m_analysis.records.AddPageModDetails(page, kModDeleted, name);
    if (name == kNoAtom || !m_analysis.permissions.allowSpawnPages)
      m_analysis.disallow(refused::kPages);
    else
      m_analysis.sets.settleDeletedBelow(page);
  }

  void conclude(const TreePage& page, bool isAllowed) {
    m_analysis.records.pageChanges[RecordKey(page.dict)].judge(isAllowed);
    if (!isAllowed) m_analysis.disallow(refused::kPages);
  }

  Analysis& m_analysis;
  const bool m_judgesPages = !m_analysis.permissions.fieldLevelOnly;
  Templates m_templates{m_analysis};
  std::vector<SignedPage> m_counterparts;  // of the current pages; those of new ones have no page
  std::multimap<CPDFObjID, SignedPage> m_deletedPages;
  Objects m_changedNodes;
};

}  // namespace

void runPageLoop(Analysis& analysis) { PageLoop(analysis).run(); }

}  // namespace modanalysis
