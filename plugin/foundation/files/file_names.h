// Helpers around plain files: bytes and lines read through a buffer, text between two marks, names as DOS
// allows them, names taken apart.
#pragma once

#include <cstdio>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "host/api/support.h"

// Reads a host file byte by byte from where it stands, through the caller's buffer. A failure counts as the
// end.
class miFileReadBuffer {
 public:
  miFileReadBuffer(_t_QSFileRec* file, std::span<char> buffer) : m_file(file), m_buffer(buffer) {}
  // 0 to 255, -1 at the end.
  int getc();

 private:
  bool readBlock();

  _t_QSFileRec* m_file = nullptr;
  std::span<char> m_buffer;
  size_t m_count = 0;  // bytes in the buffer
  size_t m_index = 0;  // the next of them
  bool m_ended = false;
};

// The next line that isn't empty, from the position on. Answers the position behind the byte that ended it,
// -1 when there is none.
i64 QSFileGetLine(_t_QSFileRec* file, std::string& line, i64 position);

// Stores what stands between two marks, fewer than `max` bytes. White space inside a mark doesn't count.
// False when the stream ends before that.
bool miFfind(std::FILE* stream, std::string_view start, std::string_view end, std::string& out, u16 max);

bool miIsValidDOSChar(char c);
// Items of up to 8 characters with extensions of up to 3; "/" stands between them, and a drive may come
// first.
bool miIsValidDOSPath(std::string_view path);
// The same without a drive. It never begins with "/".
bool miIsValidDOSDIPath(std::string_view path);

// "a/b/c.d.txt" has the folder "a/b", the base "c.d" and the extension "txt".
struct miFileNameParts {
  std::optional<std::string> folder;
  std::string base;
  std::optional<std::string> extension;
};
miFileNameParts miFNBreak(std::string_view name);
// The name with the given parts in place of its own. A dot always stands before the extension.
std::string miFNDerive(std::string_view name, std::optional<std::string> folder,
                       std::optional<std::string> base, std::optional<std::string> extension);
