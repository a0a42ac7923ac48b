// Where the objects of a file stand, revision by revision. A file is a chain of sections, each of which lists
// what one save wrote; a newer section hides what older ones say about the same object.
#pragma once

#include <deque>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "host/cos/file_bytes.h"

namespace host::cos {

// More objects than this are no document.
inline constexpr size_t kMostObjects = 8'388'607;

struct Entry {
  enum class Kind : u8 { kFree, kPlain, kCompressed };
  u32 number = 0;
  u16 generation = 0;  // 0 where a table calls it free: readers don't heed what it says then
  Kind kind = Kind::kFree;
  bool isOfStream = false;  // which may stand beside the table of its section
  i32 age = 0;              // of its section, the newest is lowest
  u32 index = 0;            // compressed: which object of its container
  i64 place = 0;            // plain: file position; compressed: the container's number

  bool isInUse() const { return kind != Kind::kFree; }
  bool isPlain() const { return kind == Kind::kPlain; }
  bool isPacked() const { return kind == Kind::kCompressed; }
  bool isSamePlace(const Entry& other) const {
    return kind == other.kind && generation == other.generation && place == other.place &&
           index == other.index;
  }
  // Of the same object, which may be free in both.
  bool saysTheSame(const Entry& other) const { return isInUse() ? isSamePlace(other) : !other.isInUse(); }
};

struct Section {
  i64 start = 0;  // file position
  i64 end = 0;    // just behind its end-of-file mark
  bool isStream = false;
  std::string trailer;  // the text of its dictionary
};

class CrossReferences {
 public:
  CrossReferences() = default;
  // One section with everything. Older ones only tell where revisions end.
  CrossReferences(Section section, std::vector<Entry> entries, std::deque<Section> older = {});

  // Follows the chain from the end of the file; nullopt when it is damaged. Positions in the file count from
  // base, where its header stands.
  static std::optional<CrossReferences> read(const FileBytes& file, i64 base);

  // What the file says now; null when it says nothing.
  const Entry* find(u32 number) const;
  // What it said when the section of this age was the newest.
  const Entry* find(u32 number, i32 age) const;
  // All that its sections say, the newest first.
  std::span<const Entry> entriesOf(u32 number) const;
  // Whether its section calls the object both free and in use. MuPDF and pdf.js take the word of a table,
  // poppler that of the stream beside it.
  bool isDisputed(const Entry& entry) const;
  i32 ageOf(size_t section) const { return newest_ + static_cast<i32>(section); }

  // Newest first.
  const std::deque<Section>& sections() const { return sections_; }
  // By number, for each the newest first.
  const std::vector<Entry>& entries() const { return entries_; }
  u32 largestNumber() const { return entries_.empty() ? 0 : entries_.back().number; }

  // A new revision was appended.
  void add(Section section, std::vector<Entry> entries);
  // The sections stay.
  void replaceEntries(std::vector<Entry> entries);

 private:
  void sort(std::vector<Entry>& entries);

  std::deque<Section> sections_;
  std::vector<Entry> entries_;
  i32 newest_ = 0;  // age of the first section
};

}  // namespace host::cos
