// Open files: bytes at positions, and lists of lines.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/base/stream.h"
#include "plugin/foundation/files/path_name.h"

class CEStr;

// Holds an open file or none, and closes it at its end. Errors of the host pass through. Reading, writing and
// positions need an open file. Where a _t_QSFileRec* is wanted, a CQSFile fits: it lends its file.
class CQSFile {
 public:
  enum openMode : u16 {
    kRead = kFileRead,
    kWrite = kFileWrite | kFileCreate,  // can be read too; what the file holds is kept
  };

  CQSFile() = default;
  // Raises the file's error when it can't be opened; a file that was open is closed in any case.
  void open(const CQSPathName& path, openMode mode);
  void close() { m_file.reset(); }
  // These close the file first. The first answers 0 or a file error.
  i32 remove(const CQSPathName& path);
  void setTypeAndCreator(const CQSPathName& path, u32 type, u32 creator);
  // The caller closes it.
  _t_QSFileRec* release() { return m_file.release(); }
  operator _t_QSFileRec*() const { return m_file.get(); }
  CQSPathName getPath() const { return CQSPathName(m_file.get()); }

  // Fewer bytes than asked for only at the end.
  i32 read(char* buffer, i32 count) const { return hostQuenSupport_FileRead(m_file.get(), buffer, count); }
  // All of them, or it raises.
  void write(std::string_view bytes) const;
  i32 flush() const { return hostQuenSupport_FileFlush(m_file.get()); }
  i64 getPos() const { return hostQuenSupport_FileGetPos(m_file.get()); }
  // Raises kErrPastEnd behind the end, where the position then is.
  void setPos(i64 position) const;
  i64 getEOF() const { return hostQuenSupport_FileGetEOF(m_file.get()); }
  void setEOF(i64 length) const { hostQuenSupport_FileSetEOF(m_file.get(), length); }
  // Reads from the position on. The stream must end before the file.
  CQSStm streamReadOpen() const { return CQSStm(hostQuenSupport_FileStreamReadOpen(m_file.get(), 0)); }

  // Replaces the content of the other file. False when one of them isn't open or the lengths differ in the
  // end.
  bool copyFile(CQSFile& destination) const;

  // --- lines: bytes that end with CR, LF, CR LF or LF CR ---

  // Adds a line with an LF behind it; line ends that it has itself are dropped, but never its first byte.
  // Answers the bytes written.
  i32 appendString(std::string_view line) const;
  i32 appendString(const CEStr& line) const;
  // Answers where the next line begins; -1 at the end of the file, with what stands there unended.
  i64 readString(std::string& line, i64 position) const;
  // The bytes count as being in the string's encoding; as kESHost where there was no string.
  i64 readString(CEStr& line, i64 position) const;

 private:
  struct Close {
    void operator()(_t_QSFileRec* file) const { hostQuenSupport_FileClose(file); }
  };
  std::unique_ptr<_t_QSFileRec, Close> m_file;
};

// The lines of a file. Raises kErrListUnreadable when it can't be opened.
miVector<std::string> readStringVector(const CQSPathName& path);
void readStringVector(const CQSPathName& path, miVector<CEStr>& lines);
// Replaces the content of the file or appends to it. Nothing for a path that isn't local; raises
// kErrListUnwritable when the file can't be opened.
void writeStringVector(const CQSPathName& path, const miVector<std::string>& lines, bool append);
void writeStringVector(const CQSPathName& path, const miVector<CEStr>& lines, bool append);
