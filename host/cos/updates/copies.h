// The copies of objects in a file that has grown, as far as some reader may take them in place of the newest.
#pragma once

#include <unordered_set>
#include <vector>

#include "host/cos/updates/histories.h"
#include "host/cos/updates/stored_objects.h"

namespace host::cos {

class Copies {
 public:
  Copies(StoredObjects& objects, size_t signedSection);

  // Those that came since that section was written, the newest first, and then the signed one. A free one is
  // among them where some readers find none. Of those in the file itself every reader takes the last.
  std::vector<Entry> of(u32 number);
  // Whether all readers take the newest, or one that stood there when the file was signed.
  bool isCertain(u32 number);

  i32 signedAge() const { return signedAge_; }
  bool isSigned(const Entry& entry) const { return cos::isSigned(entry, signedAge_); }
  // Some programs write right behind a mark that ends the file. What stands in its line passes for a comment.
  bool isOverlooked(const Entry& entry);
  bool haveOverlooked() const { return !overlooked_.empty(); }
  History historyOf(u32 number) const;

 private:
  StoredObjects& objects_;
  const CrossReferences& references_;
  const i32 signedAge_;
  std::unordered_set<i64> overlooked_;  // places in the file
};

}  // namespace host::cos
