/*
 * Reads a regular file by position through a descriptor of its own, optionally as if the file
 * ended earlier. Both size and read respect that end, so a reader on top of it can't see what was
 * appended.
 */
#include "host/cos/file_bytes.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "host/api/error.h"

namespace host::cos {

// Without O_NONBLOCK, opening a named pipe would wait for a writer before the check for a regular
// file could refuse it.
FileBytes::FileBytes(const char* path) : descriptor_(::open(path, O_RDONLY | O_CLOEXEC | O_NONBLOCK)) {
  struct stat facts = {};
  if (descriptor_ >= 0 && fstat(descriptor_, &facts) == 0 && S_ISREG(facts.st_mode)) return;
  // The destructor doesn't run when a constructor throws, so the descriptor is closed here.
  if (descriptor_ >= 0) ::close(descriptor_);
  throw HostError{kErrCannotOpen, "no readable file"};
}

FileBytes::FileBytes(const FileBytes& whole, i64 end)
    : descriptor_(::fcntl(whole.descriptor_, F_DUPFD_CLOEXEC, 0)), end_(end) {
  if (descriptor_ < 0) throw HostError{kErrFileIO, "no descriptor left"};
}

FileBytes::~FileBytes() { ::close(descriptor_); }

i64 FileBytes::size() const {
  struct stat facts = {};
  if (fstat(descriptor_, &facts) != 0) throw HostError{kErrFileIO, "file size"};
  return std::min<i64>(facts.st_size, end_);
}

size_t FileBytes::read(i64 offset, char* to, size_t count) const {
  if (offset < 0 || offset >= end_) return 0;
  count = std::min(count, static_cast<size_t>(end_ - offset));
  size_t done = 0;
  while (done < count) {
    // A duplicated descriptor shares its file offset with the first; pread doesn't use that
    // offset, so the two can't disturb each other.
    const ssize_t got = ::pread(descriptor_, to + done, count - done, offset + static_cast<i64>(done));
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) throw HostError{kErrFileIO, "reading a document"};
    if (got == 0) break;
    done += static_cast<size_t>(got);
  }
  return done;
}

std::string FileBytes::read(i64 offset, size_t count) const {
  constexpr size_t kSmall = 1 << 16;  // no reason to ask how much there is
  // A large count is first cut to what the file has, so that the string isn't allocated for bytes
  // that don't exist.
  const i64 rest = count <= kSmall ? static_cast<i64>(count) : size() - offset;
  std::string bytes(offset < 0 || rest <= 0 ? 0 : std::min(count, static_cast<size_t>(rest)), '\0');
  bytes.resize(read(offset, bytes.data(), bytes.size()));
  return bytes;
}

}  // namespace host::cos
