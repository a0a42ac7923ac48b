// Which copy of each object a reader finds once it repairs a file that has grown. What it finds of an old
// draft counts as it was signed.
#pragma once

#include <optional>
#include <unordered_map>

#include "host/cos/updates/histories.h"
#include "host/cos/updates/known_repairs.h"
#include "host/cos/updates/readers.h"

namespace host::cos {

class FoundCopies {
 public:
  // The reaches are those of the file as it is, and as it was when this section was the newest.
  FoundCopies(StoredObjects& objects, size_t signedSection, const Reach& now, const Reach& then);

  struct Found {
    bool isLike(const Entry& other) const { return !value && entry.saysTheSame(other); }
    Entry entry;                   // a free one when there is none
    const Entry* value = nullptr;  // whose dictionary stands in place of its own
  };
  Found find(const Reader& reader, u32 number);
  const std::vector<Reference>& referencesOf(const Found& found);

  // Whether the file is known to make the reader repair it as it is.
  bool isCertain(const Reader& reader) const;
  // The numbers of objects that may have other copies than the cross-references name.
  const std::vector<u32>& doubtful() const { return doubtful_; }
  History historyOf(u32 number) const;

 private:
  struct Repairs {
    bool now = false, then = false;
    bool onlySince() const { return now && !then; }
  };

  Repairs repairsBy(const Reader& reader) const;
  void findUnlisted(i64 signedEnd);
  bool isMetBy(const Reader& reader, const Entry& entry) const;
  bool isNoticedBy(const Reader& reader, const Entry& entry) const;
  bool isKnownWithoutRepair(const Entry& entry) const;
  bool wasMetThen(const Reader& reader, const History& history, const Entry& draft);
  const Entry* firstStream(const History& history) const;
  const Section& sectionOf(const Entry& entry) const;

  StoredObjects& objects_;
  const CrossReferences& references_;
  const i32 signedAge_;
  const Reach& then_;
  Repairs byPoppler_, byMuPdf_, byNewMuPdf_;
  std::optional<LostByPoppler> lost_;
  i64 knownToPdfium_ = 0;
  std::unordered_map<u32, Entry> unlisted_;
  std::vector<i64> hidden_;  // by section, the place of a first object that begins no line; else -1
  std::vector<u32> doubtful_;
};

}  // namespace host::cos
