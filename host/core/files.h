// Open files of the local disk. Everything that reads or writes one, documents too, does it here.
#pragma once

#include <limits>
#include <string>
#include <vector>

#include "host/api/support.h"
#include "host/core/descriptor.h"

namespace host {
class Place;
}

// What a file handle of the host is. Operations raise the file error that hindered them.
struct _t_QSFileRec {
  // Mode bits as FileMode; a file opened to write can be read too.
  _t_QSFileRec(const std::string& path, u16 mode, _t_QSFileSysRec* fileSys = nullptr);
  // Closes the file and removes the temporary files that were attached.
  ~_t_QSFileRec();
  _t_QSFileRec(const _t_QSFileRec&) = delete;
  _t_QSFileRec& operator=(const _t_QSFileRec&) = delete;

  // Without moving the position. Fewer bytes than asked for only at the end.
  size_t readAt(i64 offset, void* buffer, size_t size) const;
  // Seen at once by everybody who has the file open.
  void writeAt(i64 offset, const void* bytes, size_t size);
  i64 length() const;
  void setLength(i64 length);
  void flush();
  // Lets the disk begin with these bytes, so that a later flush has less to wait for.
  void beginFlush(i64 offset, size_t size);
  // Ends the use of the file; only the destructor follows.
  void close();
  // Changes the access to the same contents. To read them, also after the file was renamed or removed.
  void reopen(u16 mode);
  // Raises once the path leads to another file, or to none: nobody would find there what is written here.
  void requireAtPath() const;

  const std::string& path() const { return path_; }
  // Leads to these contents, whatever has the name now.
  std::string pathOfContents() const { return host::pathOfDescriptor(descriptor_); }
  _t_QSFileSysRec* fileSys() const { return fileSys_; }
  bool writable() const { return writable_; }

  i64 position = 0;  // of the operations that callers read and write with
  u32 flags = 0;
  // While a file is still being fetched, callers can read this much of it.
  i64 arrived = std::numeric_limits<i64>::max();
  std::vector<std::string> temporaryFiles;  // removed at the close

 private:
  friend class host::Place;  // gives open files other contents

  std::string path_;
  _t_QSFileSysRec* fileSys_;
  int descriptor_ = -1;
  bool writable_ = false;
};

namespace host {

// A new, empty file for the owner only, in this folder; its name ends so. It begins with a dot, so that jobs
// which watch the folder pass it over. Raises when none can be made.
std::string makeTemporaryFile(const std::string& folder, const std::string& ending = "");
std::string temporaryFolder();

// Whether this program may write to the file. It isn't opened for that: whoever watches its folder would take
// it for changed.
bool mayWrite(const std::string& path);

// All that are open.
std::vector<_t_QSFileRec*>& openFiles();

// The error code for an errno.
i32 fileErrorCode(int error);
[[noreturn]] void raiseFileError(const char* what);  // from errno

// Runs the action and answers 0, or the file error that left it.
template <class Action>
i32 fileCodeOf(Action action) {
  try {
    action();
    return 0;
  } catch (const HostError& error) {
    return (error.code & ~0xFFFF) == 0x400A0000 ? error.code : kErrFileIO;
  } catch (...) {
    return kErrFileIO;
  }
}

// For tests: lets one write, the next one for 1, the second one for 2, get only half of its bytes into the
// file. Then it fails as on a full disk, unless `end` ends the process there. Answers how many writes an
// earlier call still waits for.
i32 failFileWrite(i32 number, void (*end)() = nullptr);

}  // namespace host
