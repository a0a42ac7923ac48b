#include "host/core/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <memory>
#include <utility>

#include "host/core/descriptor.h"
#include "host/core/journal.h"
#include "host/core/leftovers.h"
#include "host/core/paths.h"
#include "host/core/provide.h"
#include "host/core/shortage.h"
#include "host/core/streams.h"
#include "host/core/work.h"

namespace host {
namespace {

i32 writesUntilFailure = 0;
void (*endAtFailure)() = nullptr;

// From errno, for a file that is made or written in this folder.
[[noreturn]] void raiseWriteError(const std::string& folder, const char* what) {
  const i32 code = fileErrorCode(errno);
  if (folder == temporaryFolder()) noteShortage(code);
  throw HostError{code, what};
}

}  // namespace

// Never destroyed: files may be closed while the program ends.
std::vector<_t_QSFileRec*>& openFiles() {
  static auto& all = *new std::vector<_t_QSFileRec*>;
  return all;
}

Descriptor openDescriptor(const std::string& path, u16 mode) {
  int flags = O_CLOEXEC | O_NONBLOCK | (mode & kFileWrite ? O_RDWR : O_RDONLY);
  if (mode & kFileCreate) flags |= O_CREAT;
  Descriptor descriptor(::open(path.c_str(), flags, 0666));
  struct stat status;
  if (descriptor.get() < 0 || fstat(descriptor.get(), &status) != 0) raiseFileError("open");
  if (!S_ISREG(status.st_mode)) throw HostError{kErrFileKind, "open"};
  return descriptor;
}

bool mayWrite(const std::string& path) { return access(path.c_str(), W_OK) == 0; }

i32 fileErrorCode(int error) {
  switch (error) {
    case ENOENT:
      return kErrFileNotFound;
    case EACCES:
    case EPERM:
    case EROFS:
    case ETXTBSY:
      return kErrFileAccess;
    case EEXIST:
      return kErrFileExists;
    case EISDIR:
    case ENOTDIR:
    case ENXIO:
      return kErrFileKind;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
      return kErrDiskFull;
    case ENOTEMPTY:
      return kErrFolderNotEmpty;
    case ENAMETOOLONG:
    case ELOOP:
      return kErrImpossiblePath;
    default:
      return kErrFileIO;
  }
}

void raiseFileError(const char* what) { throw HostError{fileErrorCode(errno), what}; }

i32 failFileWrite(i32 number, void (*end)()) {
  endAtFailure = end;
  return std::exchange(writesUntilFailure, number);
}

std::string temporaryFolder() {
  const char* chosen = std::getenv("TMPDIR");
  return absolutePath(chosen && *chosen ? chosen : "/tmp");
}

std::string makeTemporaryFile(const std::string& folder, const std::string& ending) {
  std::string path = absolutePath(folder + "/.temporary-XXXXXX" + ending);
  const NewTemporaryFile making;
  const Descriptor descriptor(mkostemps(path.data(), static_cast<int>(ending.size()), O_CLOEXEC));
  if (descriptor.get() < 0) raiseWriteError(folder, "temporary file");
  making.note(path);
  return path;
}

}  // namespace host

using namespace host;

_t_QSFileRec::_t_QSFileRec(const std::string& path, u16 mode, _t_QSFileSysRec* fileSys)
    : path_(path),
      fileSys_(fileSys ? fileSys : hostQuenSupport_GetDefaultFileSys()),
      writable_(mode & kFileWrite) {
  Descriptor descriptor = openDescriptor(path, mode);
  openFiles().push_back(this);
  descriptor_ = descriptor.release();
}

_t_QSFileRec::~_t_QSFileRec() {
  fileCodeOf([&] { close(); });
  std::erase(openFiles(), this);
  for (const std::string& path : temporaryFiles) unlink(path.c_str());
}

void _t_QSFileRec::close() {
  const int descriptor = std::exchange(descriptor_, -1);
  if (descriptor >= 0 && ::close(descriptor) != 0) raiseFileError("close");
}

size_t _t_QSFileRec::readAt(i64 offset, void* buffer, size_t size) const {
  size_t done = 0;
  while (done < size) {
    const ssize_t count =
        pread(descriptor_, static_cast<char*>(buffer) + done, size - done, offset + i64(done));
    if (count == 0) break;
    if (count > 0) {
      done += size_t(count);
    } else if (errno != EINTR) {
      raiseFileError("read");
    }
  }
  return done;
}

void _t_QSFileRec::writeAt(i64 offset, const void* bytes, size_t size) {
  if (!writable_) throw HostError{kErrFileAccess, "open for reading only"};
  if (writesUntilFailure > 0 && --writesUntilFailure == 0) {
    writeAt(offset, bytes, size / 2);
    if (endAtFailure) endAtFailure();
    throw HostError{kErrDiskFull, "as a test asked"};
  }
  for (size_t done = 0; done < size;) {
    const ssize_t count =
        pwrite(descriptor_, static_cast<const char*>(bytes) + done, size - done, offset + i64(done));
    if (count >= 0) {
      done += size_t(count);
    } else if (errno != EINTR) {
      raiseWriteError(parentPath(path_), "write");
    }
  }
}

i64 _t_QSFileRec::length() const {
  struct stat status;
  if (fstat(descriptor_, &status) != 0) raiseFileError("length");
  return status.st_size;
}

void _t_QSFileRec::setLength(i64 length) {
  if (length < 0) throw HostError{kErrBadParameter, "file length"};
  if (!writable_) throw HostError{kErrFileAccess, "open for reading only"};
  if (ftruncate(descriptor_, length) != 0) raiseFileError("length");
}

void _t_QSFileRec::flush() {
  if (writable_ && fdatasync(descriptor_) != 0) raiseFileError("flush");
}

// What goes wrong is told by the flush.
void _t_QSFileRec::beginFlush(i64 offset, size_t size) {
  sync_file_range(descriptor_, offset, i64(size), SYNC_FILE_RANGE_WRITE);
}

// Through the descriptor, for the path may lead to another file by now.
void _t_QSFileRec::reopen(u16 mode) {
  if (mode & kFileWrite) requireAtPath();
  const Descriptor changed = openDescriptor(pathOfDescriptor(descriptor_), mode & ~kFileCreate);
  if (dup3(changed.get(), descriptor_, O_CLOEXEC) < 0) raiseFileError("reopen");
  writable_ = mode & kFileWrite;
}

void _t_QSFileRec::requireAtPath() const {
  struct stat there, open;
  if (stat(path_.c_str(), &there) != 0 || fstat(descriptor_, &open) != 0) raiseFileError("path");
  if (there.st_dev != open.st_dev || there.st_ino != open.st_ino) throw HostError{kErrFileChanged, "path"};
}

namespace host {
namespace {

// --- streams over files --------------------------------------------------------------------------

size_t readOn(_t_QSFileRec* file, void* buffer, size_t size) {
  if (file->position > file->arrived - i64(size)) throw HostError{kErrDataNotThere, "still being fetched"};
  const size_t count = file->readAt(file->position, buffer, size);
  file->position += i64(count);
  return count;
}

void writeOn(_t_QSFileRec* file, const void* bytes, size_t size) {
  file->writeAt(file->position, bytes, size);
  file->position += i64(size);
}

class FileReadStream : public _t_QSStmRec {
 public:
  explicit FileReadStream(_t_QSFileRec* file) : file_(file) {}
  size_t read(char* buffer, size_t size) override { return readOn(file_, buffer, size); }

 private:
  _t_QSFileRec* file_;
};

class FileWriteStream : public _t_QSStmRec {
 public:
  explicit FileWriteStream(_t_QSFileRec* file) : file_(file), end_(file->position) {}
  size_t write(const char* bytes, size_t size) override {
    if (fileCodeOf([&] { writeOn(file_, bytes, size); }) != 0) return 0;
    end_ = file_->position;
    return size;
  }
  void close() override { file_->setLength(end_); }

 private:
  _t_QSFileRec* file_;
  i64 end_;
};

// --- operations ----------------------------------------------------------------------------------

size_t checkedSize(const void* buffer, i32 count) {
  if (count < 0 || (count > 0 && !buffer)) throw HostError{kErrBadParameter, "byte count"};
  return size_t(count);
}

// What signatures cover is read here, by each of them.
i32 fileRead(_t_QSFileRec* file, void* buffer, i32 count) {
  const size_t size = readOn(file, buffer, checkedSize(buffer, count));
  work.spend(i64(size));
  return i32(size);
}
i32 fileWrite(_t_QSFileRec* file, const void* buffer, i32 count) {
  writeOn(file, buffer, checkedSize(buffer, count));
  return count;
}
i64 fileGetPos(_t_QSFileRec* file) { return file->position; }
void fileSetPos(_t_QSFileRec* file, i64 position) {
  if (position < 0) throw HostError{kErrBadParameter, "file position"};
  file->position = position;
}
i64 fileGetEOF(_t_QSFileRec* file) { return file->length(); }
void fileSetEOF(_t_QSFileRec* file, i64 length) { file->setLength(length); }
i32 fileFlush(_t_QSFileRec* file) {
  return fileCodeOf([&] { file->flush(); });
}
i32 fileClose(_t_QSFileRec* file) {
  const std::unique_ptr<_t_QSFileRec> owned(file);
  return owned ? fileCodeOf([&] { owned->close(); }) : 0;
}
u16 fileGetOpenMode(_t_QSFileRec* file) { return file->writable() ? kFileRead | kFileWrite : kFileRead; }
i32 fileReopen(_t_QSFileRec* file, u16 mode) {
  return fileCodeOf([&] { file->reopen(mode); });
}
u32 fileSetFlags(_t_QSFileRec* file, u32 flags, u32 mask) {
  note("hostQuenSupport_FileSetFlags " + file->path() + " " + std::to_string(flags) + " " +
       std::to_string(mask));
  return std::exchange(file->flags, (file->flags & ~mask) | (flags & mask));
}
_t_QSFileSysRec* fileGetFileSys(_t_QSFileRec* file) { return file->fileSys(); }
_t_QSPathNameRec* fileAcquirePath(_t_QSFileRec* file) { return newPath(file->path()); }
HostBool fileAttachTempPath(_t_QSFileRec* file, _t_QSPathNameRec* path, _t_QSFileSysRec*) {
  if (!file || !path) return 0;
  file->temporaryFiles.emplace_back(pathText(path));
  return 1;
}
_t_QSStmRec* fileStreamReadOpen(_t_QSFileRec* file, u16) { return new FileReadStream(file); }
_t_QSStmRec* fileStreamWriteOpen(_t_QSFileRec* file, u16) { return new FileWriteStream(file); }

const Provided provided{
    {hostQuenSupport_FileRead, fileRead},
    {hostQuenSupport_FileWrite, fileWrite},
    {hostQuenSupport_FileGetPos, fileGetPos},
    {hostQuenSupport_FileSetPos, fileSetPos},
    {hostQuenSupport_FileGetEOF, fileGetEOF},
    {hostQuenSupport_FileSetEOF, fileSetEOF},
    {hostQuenSupport_FileFlush, fileFlush},
    {hostQuenSupport_FileClose, fileClose},
    {hostQuenSupport_FileGetOpenMode, fileGetOpenMode},
    {hostQuenSupport_FileReopen, fileReopen},
    {hostQuenSupport_FileSetFlags, fileSetFlags},
    {hostQuenSupport_FileGetFileSys, fileGetFileSys},
    {hostQuenSupport_FileAcquirePath, fileAcquirePath},
    {hostQuenSupport_FileAttachTempPath, fileAttachTempPath},
    {hostQuenSupport_FileStreamReadOpen, fileStreamReadOpen},
    {hostQuenSupport_FileStreamWriteOpen, fileStreamWriteOpen},
};

}  // namespace
}  // namespace host
