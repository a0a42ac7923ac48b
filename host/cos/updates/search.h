// Readers that repair the file search it for its objects, each in its own way. In what was appended they must
// find those that were written there, no more and no fewer.
#pragma once

#include <string>
#include <vector>

#include "host/cos/updates/stored_objects.h"

namespace host::cos {

class Search {
 public:
  // The data of streams are read so many bytes at a time.
  static constexpr i64 kPiece = 1 << 18;

  Search(const StoredObjects& objects, i64 from);

  // The next object of the file. Both raise kErrFailed when a reader overlooks something, takes it for
  // something else, or finds what isn't there.
  void pass(const StoredObject& object, bool beginsLine);
  void end(i64 to);

 private:
  std::string read(i64 from, i64 to) const { return file_.read(from, static_cast<size_t>(to - from)); }
  void passStream(const StoredObject& stream, const std::string& head, bool beginsLine);

  const FileBytes& file_;
  const bool isEncrypted_;
  const i64 from_;
  std::vector<i64> objects_, streamEnds_;  // that poppler must find, in their order
};

}  // namespace host::cos
