#include "plugin/foundation/files/file_names.h"

#include <cctype>

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/text/strings.h"

// --- buffered input ---

int miFileReadBuffer::getc() {
  if (m_index == m_count && !readBlock()) return -1;
  return static_cast<u8>(m_buffer[m_index++]);
}

bool miFileReadBuffer::readBlock() {
  if (m_ended) return false;
  m_index = 0;
  m_count = guard(
      [&] {
        return static_cast<size_t>(
            hostQuenSupport_FileRead(m_file, m_buffer.data(), static_cast<i32>(m_buffer.size())));
      },
      fail(size_t{0}));
  m_ended = m_count < m_buffer.size();
  return m_count > 0;
}

i64 QSFileGetLine(_t_QSFileRec* file, std::string& line, i64 position) {
  line.clear();
  const bool isThere = guard(
      [&] {
        hostQuenSupport_FileSetPos(file, position);
        return true;
      },
      fail(false));
  if (!isThere) return -1;

  char block[4096];
  miFileReadBuffer input(file, block);
  for (int c; (c = input.getc()) != -1;) {
    ++position;
    if (c != '\r' && c != '\n') {
      line += static_cast<char>(c);
    } else if (!line.empty()) {
      return position;
    }
  }
  return line.empty() ? -1 : position;
}

// --- text between two marks ---

bool miFfind(std::FILE* stream, std::string_view start, std::string_view end, std::string& out, u16 max) {
  out.clear();
  int c;
  for (size_t matched = 0; matched < start.size();) {
    if ((c = std::getc(stream)) == EOF) return false;
    if (static_cast<char>(c) == start[matched]) {
      ++matched;
    } else if (!miIsspace(static_cast<char>(c))) {
      matched = 0;
    }
  }

  size_t matched = 0;    // of the end mark
  size_t markBegin = 0;  // where it began in the output
  for (u32 taken = 1; (c = std::getc(stream)) != EOF; ++taken) {
    if (matched < end.size() && static_cast<char>(c) == end[matched]) {
      if (matched == 0) markBegin = out.size();
      ++matched;
    } else if (!miIsspace(static_cast<char>(c))) {
      matched = 0;
    }
    const bool isComplete = matched > 0 && matched == end.size();
    if (isComplete || taken >= max) {
      if (matched > 0) out.resize(markBegin);
      return true;
    }
    out += static_cast<char>(c);
  }
  return false;
}

// --- names ---

bool miIsValidDOSChar(char c) {
  constexpr std::string_view kSigns = ":\\.$%'-_@{}~`!#()&";
  return std::isalnum(static_cast<u8>(c)) || kSigns.find(c) != kSigns.npos;
}

namespace {

// `room` is what the first item may hold.
bool isValidDOSName(std::string_view path, size_t room) {
  for (const char c : path) {
    if (c == '/') {
      room = 8;
    } else if (c == '.') {
      room = 3;
    } else if (!miIsValidDOSChar(c) || room-- == 0) {
      return false;
    }
  }
  return true;
}

}  // namespace

bool miIsValidDOSPath(std::string_view path) { return isValidDOSName(path, 2); }

bool miIsValidDOSDIPath(std::string_view path) { return !path.starts_with('/') && isValidDOSName(path, 8); }

miFileNameParts miFNBreak(std::string_view name) {
  miFileNameParts parts;
  if (const size_t slash = name.rfind('/'); slash != name.npos) {
    parts.folder = name.substr(0, slash);
    name.remove_prefix(slash + 1);
  }
  const size_t dot = name.rfind('.');
  if (dot != name.npos) parts.extension = name.substr(dot + 1);
  parts.base = name.substr(0, dot);
  return parts;
}

std::string miFNDerive(std::string_view name, std::optional<std::string> folder,
                       std::optional<std::string> base, std::optional<std::string> extension) {
  const miFileNameParts old = miFNBreak(name);
  if (!folder) folder = old.folder;
  if (!extension) extension = old.extension;
  return (folder ? *folder + "/" : "") + base.value_or(old.base) + "." + extension.value_or("");
}
