// On which page of a document each annotation stands, for those that don't name their page.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "host/documents/pages.h"

namespace host {

// Pages are read once, as far as somebody asks, and again after their lists changed.
class AnnotationPages {
 public:
  explicit AnnotationPages(PageTree& pages) : pages_(pages) {}

  // The first page that lists the annotation, -1 when none does.
  i32 indexOf(CosObj annot);
  // This dictionary or array has changed.
  void noteChange(CosObj container);
  // Takes one annotation out of a page's list. All others stay where they are, and nothing is read again.
  void remove(CosObj annots, i32 at);
  void forget();

 private:
  void read(CosObj page, i32 index);

  PageTree& pages_;
  bool isCurrent_ = true;
  bool hasRepeated_ = false;  // an annotation that is listed again, maybe elsewhere
  i32 next_ = 0;
  std::unordered_map<u64, i32> indexes_;
  std::unordered_set<u64> parts_;  // pages and their lists
};

}  // namespace host
