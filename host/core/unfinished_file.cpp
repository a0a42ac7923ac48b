#include "host/core/unfinished_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <utility>
#include <vector>

#include "host/core/access_rights.h"
#include "host/core/leftovers.h"
#include "host/core/paths.h"

namespace host {
namespace {

namespace fs = std::filesystem;

// The file itself, which need not be there yet. Its folders keep their names: whoever asks for the true ones
// must be allowed to look into every folder above.
std::string withoutLinks(fs::path path) {
  std::error_code error;
  const fs::file_type type = fs::status(path, error).type();
  const bool isThere = type != fs::file_type::not_found;
  if (isThere && error) throw HostError{fileErrorCode(error.value()), "path"};
  if (isThere && type != fs::file_type::regular) throw HostError{kErrFileKind, "path"};
  while (fs::is_symlink(path, error)) path = path.parent_path() / fs::read_symlink(path);
  // An open file that has lost its name is still found in /proc.
  if (isThere && !fs::exists(path, error))
    throw HostError{error ? fileErrorCode(error.value()) : kErrFileNotFound, "path"};
  return path;
}

// To be written, if possible: only then it can be locked.
Descriptor openStanding(const std::string& path, bool mayReplace) {
  if (!stateOf(path)) return Descriptor(-1);
  if (!mayReplace) throw HostError{kErrFileExists, "not to be replaced"};
  return openDescriptor(path, mayWrite(path) ? kFileWrite : kFileRead);
}

[[noreturn]] void raiseChanged() { throw HostError{kErrFileExists, "somebody else has saved the file"}; }

// So that the new name outlasts a power cut. Not every file system can do that, nor may every folder be
// opened.
void syncFolder(const std::string& path) {
  const Descriptor folder(open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
  if (folder.get() >= 0 && fsync(folder.get()) != 0 && errno != EINVAL && errno != EOPNOTSUPP)
    raiseFileError("folder");
}

}  // namespace

std::optional<FileState> stateOf(const std::string& path) {
  struct stat status;
  if (stat(path.c_str(), &status) != 0) return std::nullopt;
  const auto nanoseconds = [](const timespec& time) {
    return time.tv_sec * i64{1'000'000'000} + time.tv_nsec;
  };
  return FileState{status.st_dev, status.st_ino, status.st_size, nanoseconds(status.st_mtim),
                   nanoseconds(status.st_ctim)};
}

Place::Place(const std::string& path, bool mayReplace)
    : path_(withoutLinks(path)),
      file_(openStanding(path_, mayReplace)),
      state_(stateOf(pathOfDescriptor(file_.get()))) {}

void Place::fill(const std::string finished, const std::function<void()>& lastly) {
  const Descriptor contents = openDescriptor(finished, kFileRead);
  std::vector<std::pair<_t_QSFileRec*, Descriptor>> successors;
  if (isTaken()) {
    for (_t_QSFileRec* file : openFiles()) {
      const std::optional<FileState> state = stateOf(pathOfDescriptor(file->descriptor_));
      if (state && state->device == state_->device && state->number == state_->number)
        successors.emplace_back(file, openDescriptor(finished, file->writable_ ? kFileWrite : kFileRead));
    }
    AccessRights::of(pathOfDescriptor(file_.get())).giveTo(finished);
  }
  if (fsync(contents.get()) != 0) raiseFileError("flush");
  if (lastly) lastly();
  isTaken() ? replaceBy(finished) : nameFirst(finished);
  for (const auto& [file, descriptor] : successors) dup3(descriptor.get(), file->descriptor_, O_CLOEXEC);
  for (_t_QSFileRec* file : openFiles())
    if (file->path_ == finished) file->path_ = path_;
  syncFolder(parentPath(path_));
}

bool Place::lock() const {
  struct flock whole {};
  whole.l_type = F_WRLCK;
  return fcntl(file_.get(), F_OFD_SETLK, &whole) == 0 || (errno != EAGAIN && errno != EACCES);
}

// What any other program has put there in the last moment comes out of the exchange, and gets its name back.
void Place::replaceBy(const std::string& finished) const {
  if (!lock() || stateOf(path_) != state_) raiseChanged();

  const char *const from = finished.c_str(), *const to = path_.c_str();
  const WithoutSignals undisturbed;  // they remove what has a temporary name
  if (renameat2(AT_FDCWD, from, AT_FDCWD, to, RENAME_EXCHANGE) != 0) {
    // Not every file system can do that, and none with a file that is gone.
    if (stateOf(path_) != state_) raiseChanged();
    if (rename(from, to) != 0) raiseFileError("replace");
    return;
  }
  std::optional<FileState> replaced = stateOf(finished);
  if (replaced) replaced->changed = state_->changed;  // only its name has
  if (replaced != state_) {
    rename(from, to);
    raiseChanged();
  }
  unlink(from);
}

void Place::nameFirst(const std::string& finished) const {
  const char *const from = finished.c_str(), *const to = path_.c_str();
  if (renameat2(AT_FDCWD, from, AT_FDCWD, to, RENAME_NOREPLACE) == 0) return;
  // Not every file system can do that, and some of these have no links either.
  if (errno != EEXIST && link(from, to) == 0) {
    unlink(from);
    return;
  }
  const auto isReserved = [&] { return Descriptor(open(to, O_CREAT | O_EXCL | O_CLOEXEC, 0600)).get() >= 0; };
  if (errno == EEXIST || !isReserved() || rename(from, to) != 0) raiseFileError("name");
}

UnfinishedFile::UnfinishedFile(Place place, const std::string& ending)
    : place_(std::move(place)),
      path_(makeTemporaryFile(parentPath(place_.path()), ending)),
      file_(path_, kFileRead | kFileWrite) {}

UnfinishedFile::~UnfinishedFile() { unlink(path_.c_str()); }

void UnfinishedFile::finish(const std::function<void()>& lastly) {
  place_.fill(path_, [&] {
    if (lastly) lastly();
    if (!place_.isTaken()) AccessRights::ofNewFile(path_).giveTo(path_);
  });
}

}  // namespace host
