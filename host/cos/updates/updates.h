// The bytes that follow the signed revisions of a file. We forgive sloppy syntax, and other readers forgive
// it in other ways: so what changed can be told only when they hold nothing but what honest programs write.
//
// A document keeps this for as long as its file stays the same, so that bytes are checked once for all of its
// signatures.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "host/cos/updates/appended_revision.h"
#include "host/cos/updates/histories.h"
#include "host/cos/updates/views.h"

namespace host::cos {

class Updates {
 public:
  explicit Updates(FileReader& reader);
  // False once the reader's file was saved.
  bool isCurrent() const { return reader_.file() == file_ && file_->size() == size_; }

  // Raises kErrFailed, with the reason in words for the user. The other reader has the file up to that end.
  void check(i64 signedEnd, const FileReader& signedRevision);
  // What other readers may show of the file. It was checked from that end on.
  const std::vector<ReaderView>& views(i64 signedEnd) const { return verdicts_.at(signedEnd).result.value(); }
  const StoredObjects& objects() const { return objects_; }

 private:
  // Keeps the outcome of a check, which may be a breach.
  template <class Result>
  struct Once {
    template <class Check>
    Result& operator()(Check check);
    std::optional<Result> result;
    const char* breach = nullptr;
  };

  std::vector<ReaderView> checkAnew(i64 signedEnd, const FileReader& signedRevision);
  size_t sectionOf(const FileReader& signedRevision, i64 signedEnd);
  // Answers where the data of streams begin behind which Ghostscript reads on.
  std::vector<i64> checkRevisions(i64 signedEnd, size_t signedSection);
  bool isOfAnotherObject(u32 number, i32 age);
  void checkDisputed(i32 signedAge);
  Reach reachOfTrailer(const std::string& trailer, size_t section);
  Reach reachNow();
  const Reach& now();

  FileReader& reader_;
  const std::shared_ptr<const FileBytes> file_;
  const i64 size_;
  StoredObjects objects_;
  std::map<i64, Once<std::vector<ReaderView>>> verdicts_;               // by the end of what was signed
  std::map<std::pair<i64, size_t>, Once<AppendedRevision>> revisions_;  // by their start and section
  Once<Reach> now_;
  Once<std::set<i64>> inContents_;  // numbers that their content refers to
};

// Whether nothing else stands from there to the end of the file.
bool hasOnlySpaceFrom(const FileBytes& file, i64 from);

}  // namespace host::cos
