/*
 * Reads the page tree from the catalog down, handing inheritable entries from each node to its
 * kids, and gathers pages and nodes in the order of the walk. On the way it records the shape of
 * the tree and whether it is sound, by which two trees are later judged comparable.
 */
#include "plugin/modanalysis/objects/page_tree.h"

#include <algorithm>
#include <cmath>

#include "plugin/modanalysis/objects/scalars.h"

namespace modanalysis {
namespace {

constexpr int kDeepestTree = 256;

}  // namespace

CCosObj TreePage::inherited(Atom key) const {
  for (size_t i = 0; i < entries.size(); ++i)
    if (key == kInheritedPageKeys[i] && !isNull(entries[i])) return entries[i];
  // A page without a crop box has its media box for one; this goes one step further at most.
  return key == CropBox_K ? inherited(MediaBox_K) : CCosObj();
}

PageTree::PageTree(CosObj catalog) { read({entryOf(catalog, Pages_K), {}, {}}, 0); }

bool PageTree::hasTinyPage() const {
  constexpr double kTiny = 10;
  return std::ranges::any_of(m_pages, [](const TreePage& page) {
    const std::vector<double> box = numbersIn(page.inherited(CropBox_K));
    // A box [0 0 612 8] is tiny for its height of 8. The negated test also counts a side that is
    // not a number as tiny.
    return box.size() == 4 && !(std::abs(box[2] - box[0]) >= kTiny && std::abs(box[3] - box[1]) >= kTiny);
  });
}

void PageTree::read(TreePage place, int depth) {
  // This bounds the recursion for long chains of distinct nodes, which the check for repeated ones
  // doesn't stop.
  if (depth > kDeepestTree) hostCore_Raise(kErrFailed);
  const CCosObj dict = place.dict, kids = entryOf(dict, Kids_K), count = entryOf(dict, Count_K);
  Member member{.id = CPDFObjID(dict), .type = nameOf(entryOf(dict, Type_K)), .count = {}, .kids = {}};
  if (isNumber(count)) member.count = CCosInteger(count).value();
  if (isArray(kids)) member.kids = CCosArray(kids).size();
  m_shape.push_back(member);
  // `place` is a copy, so what one kid overrides doesn't reach its siblings.
  for (size_t i = 0; i < place.entries.size(); ++i)
    if (has(dict, kInheritedPageKeys[i])) place.entries[i] = entryOf(dict, kInheritedPageKeys[i]);

  // The top is a node whatever its type. Below it /Type decides, and where that is neither Page
  // nor Pages, an array of kids makes a node.
  const bool isNode = depth == 0 || (member.type != Page_K && (member.type == Pages_K || member.kids));
  if (isNode && !m_nodes.contains(dict)) m_nodesFromTheTop.push_back(place);
  if (!isDict(dict)) {
    m_isSound = false;
  } else if (!isNode) {
    m_isSound &= member.type == Page_K && isNull(kids);
    m_pages.push_back(place);
  } else if (m_nodes.insert(dict).second && member.kids && m_lists.insert(kids).second) {
    const size_t before = m_pages.size();
    for (const CCosObj kid : elementsOf(kids)) read({kid, dict, place.entries}, depth + 1);
    // The count is of pages, not of kids: two pages beside a node with three make 5.
    m_isSound &= member.type == Pages_K && member.count == static_cast<i32>(m_pages.size() - before);
  } else {
    // A node without kids, or one whose dictionary or list was read before, ends here, so a tree
    // that leads back into itself can't loop.
    m_isSound = false;
  }
}

}  // namespace modanalysis
