#include "host/documents/annotation_pages.h"

#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {

i32 AnnotationPages::indexOf(CosObj annot) {
  if (!isCurrent_) forget();
  const u64 key = keyOf(annot);
  while (!indexes_.contains(key)) {
    const CosObj page = pages_.page(next_);
    if (isNull(page)) return -1;
    read(page, next_++);
  }
  return indexes_[key];
}

// Pages may share a list, which then counts for the first of them.
void AnnotationPages::read(CosObj page, i32 index) {
  const CosObj annots = entryOf(page, "Annots"_name);
  parts_.insert(keyOf(page));
  if (!parts_.insert(keyOf(annots)).second) return;
  for (i32 i = 0, count = lengthOf(annots); i < count; ++i)
    if (const CosObj annot = elementOf(annots, i); !isNull(annot))
      hasRepeated_ |= !indexes_.emplace(keyOf(annot), index).second;
}

void AnnotationPages::noteChange(CosObj container) {
  if (parts_.contains(keyOf(container))) isCurrent_ = false;
}

void AnnotationPages::remove(CosObj annots, i32 at) {
  const bool wasCurrent = isCurrent_;
  const u64 annot = keyOf(elementOf(annots, at));
  hostCos_ArrayRemoveNth(annots, at);
  indexes_.erase(annot);
  isCurrent_ = wasCurrent && !hasRepeated_;
}

void AnnotationPages::forget() {
  isCurrent_ = true;
  hasRepeated_ = false;
  next_ = 0;
  indexes_.clear();
  parts_.clear();
}

}  // namespace host
