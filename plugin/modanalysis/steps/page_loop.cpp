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
    ObjectIDs staying;
    for (const CosObj page : analysis.current.pages) staying.emplace(page);
    i32 index = 0, rank = 0;
    for (const TreePage& page : analysis.revision.tree.pages()) {
      m_signedPages.emplace(CPDFObjID(page.dict), SignedPage{&page, index++, rank});
      rank += staying.contains(CPDFObjID(page.dict)) || templateNameOf(page.dict) == kNoAtom;
    }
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
    for (const auto& [id, page] : m_signedPages)
      if (m_analysis.isRunning()) judgeDeleted(page);
  }

 private:
  struct SignedPage {
    const TreePage* page;
    i32 index;
    i32 rank;  // the same without the spawned pages that are gone, as they may be
  };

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
    const auto [before, end] = m_signedPages.equal_range(CPDFObjID(page.dict));
    if (before != end)
      judgeSigned(page, index, m_signedPages.extract(before).mapped());
    else if (templateNameOf(page.dict) != kNoAtom)
      judgeSpawned(page, index);
    else
      judgeNew(page, index);
  }

  // When the order is another one, some page has moved towards the front.
  void judgeSigned(const TreePage& page, i32 index, const SignedPage& before) {
    const bool hasMoved = m_nextRank++ < before.rank;
    if (m_judgesPages) {
      const bool isSame =
          ComparePages(m_analysis, page, *before.page) && !hasMoved && !isBelowChangedNode(page);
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
  std::multimap<CPDFObjID, SignedPage> m_signedPages;  // until they are paired
  Objects m_changedNodes;
  i32 m_nextRank = 0;
};

}  // namespace

void runPageLoop(Analysis& analysis) { PageLoop(analysis).run(); }

}  // namespace modanalysis
