// What poppler makes of a file whose last section is a table, once it looks up an object that nobody lists:
// it drops the cross-references, and goes through the file line by line.
#pragma once

#include <unordered_map>

#include "host/cos/rebuild_marks.h"
#include "host/cos/updates/reach.h"

namespace host::cos {

// Whether it does that with the file as it was when this section was the newest. A long text makes it look up
// all numbers below /Size.
bool isRebuiltByPoppler(StoredObjects& objects, const Reach& reach, size_t section);

class PopplerRebuild {
 public:
  // Of the file up to there.
  PopplerRebuild(StoredObjects& objects, i64 end);

  // Raises kErrFailed unless it finds just what the cross-references lead to. The signed revision has this
  // age, and ends there.
  void requireSame(const Reach& reach, i32 signedAge, i64 signedEnd);

 private:
  struct Head {
    i64 start = 0;       // of the last one
    i64 generation = 0;  // the highest, which wins over later ones
    bool beginsLine = false, followsEndOfObject = false;
  };

  void noteHead(const RebuildMark& mark);
  void requireFound(const Reach::Found& found, i64 signedEnd);

  StoredObjects& objects_;
  std::unordered_map<i64, Head> heads_;  // by number
  std::unordered_set<i64> clearEnds_;    // the starts of streams that were looked at
  i64 lastTrailer_ = 0;
  bool isUnclear_ = false;
};

}  // namespace host::cos
