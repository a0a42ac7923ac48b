// Lists of annotations that several pages of a document have in common, or a page and the form. What changes
// on one page is no matter of the others.
#pragma once

#include <unordered_map>

#include "host/documents/pages.h"

namespace host {

// Reads all pages, once, when a list changes that may be such a one.
class SharedAnnotations {
 public:
  explicit SharedAnnotations(PageTree& pages) : pages_(pages) {}

  // The list under this key of a page or the form, for changing it: a copy while others have the same one.
  CosObj ownList(CosObj holder, Atom key);
  // Whether the annotation on this page still stands on another that had the same list.
  bool isOnOthers(CosObj page, CosObj annot);
  // It leaves one of its pages.
  void leavePage(CosObj annot);

 private:
  void findHolders(CosObj list);

  PageTree& pages_;
  bool areFound_ = false;
  std::unordered_map<u64, i32> holders_;  // of each list: pages, and the form
  std::unordered_map<u64, i32> places_;   // the pages of each annotation in a list of several
};

}  // namespace host
