// The page tree of a document as it is written. The host reads over faults in it and so do other readers, but
// each in its own way: what one leaves out, another shows.
#pragma once

#include <array>
#include <optional>

#include "plugin/modanalysis/objects/object_sets.h"
#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {

// What pages inherit.
inline constinit CLazyAtom kInheritedPageKeys[] = {
    {.name = "MediaBox"}, {.name = "CropBox"}, {.name = "Resources"}, {.name = "Rotate"}};

struct TreePage {
  // From the page or the nodes above it, which need not be those that its /Parent names.
  CCosObj inherited(Atom key) const;

  CCosObj dict;
  CCosObj holder;  // the node that lists it
  std::array<CCosObj, std::size(kInheritedPageKeys)> entries;
};

class PageTree {
 public:
  explicit PageTree(CosObj catalog);

  // In their order; one that is listed twice stands here twice.
  const std::vector<TreePage>& pages() const { return m_pages; }
  const Objects& nodes() const { return m_nodes; }
  // Each behind its holder.
  const std::vector<TreePage>& nodesFromTheTop() const { return m_nodesFromTheTop; }

  // Whether rounding to hundredths could move something there by a line of text.
  bool hasTinyPage() const;
  // Whether all readers find the same pages in both trees as we do, or at least go wrong in both alike.
  bool canBeComparedWith(const PageTree& other) const {
    return (m_isSound && other.m_isSound) || m_shape == other.m_shape;
  }

 private:
  // What readers go by at one place of the tree.
  struct Member {
    friend bool operator==(const Member&, const Member&) = default;
    CPDFObjID id;
    Atom type = kNoAtom;
    std::optional<i32> count, kids;
  };

  void read(TreePage place, int depth);

  std::vector<TreePage> m_pages, m_nodesFromTheTop;
  Objects m_nodes, m_lists;
  std::vector<Member> m_shape;
  bool m_isSound = true;
};

}  // namespace modanalysis
