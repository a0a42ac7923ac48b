// The few reasons to repair a file that are known, and cost readers more than the cross-references. What they
// show then is no mere possibility.
#pragma once

#include <unordered_map>

#include "host/cos/updates/reach.h"

namespace host::cos {

// Each about the file as it was when this section was the newest.
//
// poppler repairs one whose last section is a table once it looks up an object that nobody lists. A long text
// makes it look up all numbers below /Size.
bool isRepairedByPoppler(StoredObjects& objects, const Reach& reach, size_t section);
// Before it knows any older section, it looks for the catalog, the title and the pages. When the first that
// this section doesn't list has a number beyond /Size, it repairs the file: it loses nothing then, but
// prefers copies in the file itself.
bool isRepairedAtOnceByPoppler(StoredObjects& objects, size_t section);
// MuPDF does for an object whose object stream isn't there, and since 1.28 for numbers beyond /Size, too.
bool isRepairedByMuPdf(StoredObjects& objects, size_t section);
bool isRepairedByNewMuPdf(StoredObjects& objects, size_t section);

// What poppler makes of objects then. What it lost when the file was signed counts as it was signed.
class LostByPoppler {
 public:
  LostByPoppler(StoredObjects& objects, i64 signedEnd, i32 signedAge, bool wasRepaired, bool losesPacked);

  // Whether it finds this copy no more: when that stands in an object stream or begins no line, or when
  // something later holds its number, as in "12 0 objects".
  bool has(const Entry& entry) const;
  // Whether it takes what follows for a part of the stream.
  bool goesOn(const Entry& entry) const;

 private:
  StoredObjects& objects_;
  const i64 signedEnd_;
  const i32 signedAge_;
  const bool wasRepaired_, losesPacked_;
  std::unordered_map<i64, i64> mistaken_;  // where such a number stands last
};

}  // namespace host::cos
