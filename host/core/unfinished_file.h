// Files that are written under another name, and get to their place whole or not at all.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "host/core/descriptor.h"
#include "host/core/files.h"

namespace host {

// Which file it is, and when and how long it was last written. Any write changes that.
struct FileState {
  u64 device = 0, number = 0;
  i64 size = 0, written = 0;
  i64 changed = 0;  // when it, or only its rights, links or attributes, did
  bool operator==(const FileState&) const = default;
};
// Of the file that the path leads to; none when there is none.
std::optional<FileState> stateOf(const std::string& path);

// A place for a file, and what stood there when this was made. That may be replaced, but nothing that
// somebody has written since.
class Place {
 public:
  // A link stays one, and what it leads to is the place, also while nothing stands there. A file that may not
  // be replaced raises kErrFileExists, and isn't even opened.
  Place(const std::string& path, bool mayReplace = true);

  const std::string& path() const { return path_; }
  bool isTaken() const { return state_.has_value(); }
  // The file that stood there passes on its permissions, and every handle that has it open goes on with the
  // new contents. The finished file's old name is gone, also for handles that have it open. `lastly` is
  // called when only the name is missing, and may raise. Raises when anything hinders it, with all as before;
  // kErrFileExists when what stood there was changed, replaced, removed or locked, or something stands there
  // that didn't.
  void fill(std::string finished, const std::function<void()>& lastly = {});
  // Keeps other runs of this program away from what stood there, as long as this lives. False when another
  // program has locked it.
  bool lock() const;

 private:
  void replaceBy(const std::string& finished) const;
  void nameFirst(const std::string& finished) const;

  std::string path_;
  Descriptor file_{-1};
  std::optional<FileState> state_;
};

// A new file beside the place where it will stand, removed again unless it gets there.
class UnfinishedFile {
 public:
  explicit UnfinishedFile(Place place, const std::string& ending = "");
  ~UnfinishedFile();
  UnfinishedFile(const UnfinishedFile&) = delete;
  UnfinishedFile& operator=(const UnfinishedFile&) = delete;

  _t_QSFileRec& file() { return file_; }
  const Place& place() const { return place_; }
  // What stands there now may be replaced, too.
  void lookAgain() { place_ = Place(place_.path()); }
  // As Place::fill. Where there was no file, this one gets the permissions of a new one.
  void finish(const std::function<void()>& lastly = {});

 private:
  Place place_;
  std::string path_;
  _t_QSFileRec file_;
};

}  // namespace host
