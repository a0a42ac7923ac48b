#include "plugin/foundation/files/file.h"

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/text/estring.h"

namespace {

bool isLineEnd(char c) { return c == '\r' || c == '\n'; }

std::string_view contentOf(const CEStr& line) { return line ? EStrGetContent(line) : ""; }

// Opens a list of lines; whatever goes wrong is the list's own error.
CQSFile openList(const CQSPathName& path, CQSFile::openMode mode, HostErrorCode error) {
  CQSFile file;
  guard([&] { file.open(path, mode); }, [error](const HostError&) { hostCore_Raise(error); });
  return file;
}

}  // namespace

void CQSFile::open(const CQSPathName& path, openMode mode) {
  close();
  _t_QSFileRec* file = nullptr;
  const i32 error = hostQuenSupport_FileSysOpenFile(path.fileSys(), path, mode, &file);
  if (!file) hostCore_Raise(error ? error : kErrCannotOpen);
  m_file.reset(file);
}

i32 CQSFile::remove(const CQSPathName& path) {
  close();
  return path.rmFile();
}

void CQSFile::setTypeAndCreator(const CQSPathName& path, u32 type, u32 creator) {
  close();
  path.setMacTypeAndCreator(type, creator);
}

void CQSFile::write(std::string_view bytes) const {
  while (!bytes.empty()) {
    const i32 count = static_cast<i32>(std::min<size_t>(bytes.size(), INT32_MAX));
    const i32 written = hostQuenSupport_FileWrite(m_file.get(), bytes.data(), count);
    if (written <= 0) hostCore_Raise(kErrDiskFull);
    bytes.remove_prefix(static_cast<size_t>(written));
  }
}

void CQSFile::setPos(i64 position) const {
  hostQuenSupport_FileSetPos(m_file.get(), position);
  if (position > getEOF()) hostCore_Raise(kErrPastEnd);
}

bool CQSFile::copyFile(CQSFile& destination) const {
  if (!m_file || !destination.m_file) return false;
  setPos(0);
  destination.setPos(0);
  destination.setEOF(0);
  char block[0x8000];
  while (const i32 count = read(block, sizeof block)) destination.write({block, static_cast<size_t>(count)});
  return getEOF() == destination.getEOF();
}

i32 CQSFile::appendString(std::string_view line) const {
  while (line.size() > 1 && isLineEnd(line.back())) line.remove_suffix(1);
  setPos(getEOF());
  write(std::string(line) + '\n');
  return static_cast<i32>(line.size()) + 1;
}

i32 CQSFile::appendString(const CEStr& line) const { return appendString(contentOf(line)); }

i64 CQSFile::readString(std::string& line, i64 position) const {
  line.clear();
  if (position >= getEOF()) return -1;
  setPos(position);
  char block[1024];
  while (const i32 count = read(block, sizeof block)) {
    const std::string_view bytes(block, static_cast<size_t>(count));
    const size_t end = bytes.find_first_of("\r\n");
    line += bytes.substr(0, end);
    if (end == bytes.npos) {
      position += count;
      continue;
    }
    position += static_cast<i64>(end) + 1;
    // Two different ends belong together, two equal ones have an empty line between them.
    setPos(position);
    char next = bytes[end];
    read(&next, 1);
    return position + (isLineEnd(next) && next != bytes[end]);
  }
  return -1;
}

i64 CQSFile::readString(CEStr& line, i64 position) const {
  std::string bytes;
  position = readString(bytes, position);
  if (!line) line = EStrNewImpl(nullptr, kESHost);
  EStrSetBytesWithSize(line, bytes.data(), EStrGetEncoding(line), static_cast<u32>(bytes.size()));
  return position;
}

miVector<std::string> readStringVector(const CQSPathName& path) {
  const CQSFile file = openList(path, CQSFile::kRead, kErrListUnreadable);
  miVector<std::string> lines;
  for (i64 position = 0; position >= 0;) {
    std::string line;
    position = file.readString(line, position);
    if (position >= 0 || !line.empty()) lines.push_back(std::move(line));
  }
  return lines;
}

void readStringVector(const CQSPathName& path, miVector<CEStr>& lines) {
  lines.clear();
  for (const std::string& bytes : readStringVector(path)) {
    lines.push_back(EStrNewImpl(nullptr, kESHost));
    EStrCatWithSize(lines.back(), bytes.data(), static_cast<u32>(bytes.size()));
  }
}

void writeStringVector(const CQSPathName& path, const miVector<std::string>& lines, bool append) {
  if (!path.isLocalPath()) return;
  const CQSFile file = openList(path, CQSFile::kWrite, kErrListUnwritable);
  if (!append) file.setEOF(0);
  for (const std::string& line : lines) file.appendString(line);
}

void writeStringVector(const CQSPathName& path, const miVector<CEStr>& lines, bool append) {
  miVector<std::string> bytes;
  for (const CEStr& line : lines) bytes.emplace_back(contentOf(line));
  writeStringVector(path, bytes, append);
}
