// References in what pages and appearances draw, as in an inline image.
#pragma once

#include <set>

#include "host/cos/updates/reach.h"

namespace host::cos {

// The numbers of what they seem to refer to; -1 when readers may not agree on one. This takes long, as it
// unpacks all content.
std::set<i64> referencesInContents(StoredObjects& objects, const Reach& now);

// What was written since the signed revision, which has this age, and would be part of a page if its content
// referred to it.
class PartsOfContent {
 public:
  PartsOfContent(StoredObjects& objects, i32 signedAge)
      : objects_(objects), references_(objects.references()), signedAge_(signedAge) {}

  bool haveChanged();
  // Raises kErrFailed when one of the references leads to such an object.
  void check(const std::set<i64>& references);

 private:
  bool hasChanged(u32 number);
  bool isUsable(const Entry* entry, bool isInArray = false);

  StoredObjects& objects_;
  const CrossReferences& references_;
  const i32 signedAge_;
};

}  // namespace host::cos
