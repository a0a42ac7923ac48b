// The pages of a document: the tree flattened into a list, and the handles that callers hold.
#pragma once

#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "host/api/pdmodel.h"
#include "host/cos/document_files.h"

// A page as callers know it: one handle for each page dictionary. It outlives its page and its document while
// somebody holds a reference; `doc` is then null.
struct _t_PDPage {
  _t_PDDoc* doc = nullptr;
  CosObj dict;
  i32 references = 0;
};

namespace host {

// The leaves of the page tree in order. Read from the objects as far as somebody asks, and again after the
// tree changed.
class PageTree {
 public:
  explicit PageTree(_t_CosDoc* doc) : doc_(doc) {}

  i32 count();
  CosObj page(i32 index);    // the null object outside the document
  i32 indexOf(CosObj page);  // of its first place, if it has several; -1
  // Enters a page dictionary so that it becomes page `index`, at most count().
  void insert(i32 index, CosObj page);
  void remove(i32 index);
  // This dictionary or array has changed. True when the tree did.
  bool noteChange(CosObj container);

 private:
  struct Node {
    CosObj dict;
    i32 parent = -1;
    i32 leaves = 0;
  };
  struct Leaf {
    CosObj dict;
    i32 node = 0;
  };

  // A node whose kids are being read, a portion at a time.
  struct Place {
    i32 node = 0;
    CosObj array;
    std::vector<cos::Kid> kids = {};
    size_t next = 0, before = 0;  // in this portion, and how many there were in those before it
  };

  void read();
  template <class Condition>
  void readUntil(Condition isEnough);
  void begin();
  void enter(CosObj dict, i32 parent);
  const cos::Kid* nextKid(Place& place);
  i32 placeInKids(i32 index) const;
  void adjustCounts(i32 node, i32 difference);
  void renumber(i32 from);

  _t_CosDoc* doc_;
  bool isCurrent_ = false;
  std::unordered_set<u64> parts_;  // nodes, their arrays and the catalog
  std::vector<Place> path_;        // to where the reading stopped; empty when it is done
  std::vector<Node> nodes_;
  std::vector<Leaf> leaves_;
  std::unordered_map<u64, i32> indexes_;
};

// The page when the handle is one and its document is open; else raises kErrBadParameter.
_t_PDPage& requirePage(_t_PDPage* page);
// The handle of a page dictionary with one reference more.
_t_PDPage* acquirePage(_t_PDDoc* doc, CosObj dict);
struct ReleasePage {
  void operator()(_t_PDPage* page) const { hostPDModel_PageRelease(page); }
};
using OwnedPage = std::unique_ptr<_t_PDPage, ReleasePage>;

// The document is closing: the handles that are still held lose it.
void orphanPages(_t_PDDoc* doc);

// The page's own entry or the one that it inherits.
CosObj inheritedEntry(CosObj page, Atom key);
_t_QSFixedRect mediaBoxOf(CosObj page);
_t_QSFixedRect cropBoxOf(CosObj page);  // the part of it that lies on the media box
// Whether the page reaches farther than positions can say. What lies there can be neither drawn nor read.
bool isCutOff(CosObj page);
i32 rotationOf(CosObj page);  // 0, 90, 180 or 270

// The page's resources as a dictionary of its own, made or copied when it isn't one yet.
CosObj ownResources(CosObj page);

}  // namespace host
