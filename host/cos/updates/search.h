// Readers that repair a file search it for its objects, each in its own way. In what was appended they must
// find those that were written there, no more and no fewer.
#pragma once

#include <string>
#include <vector>

#include "host/cos/updates/stored_objects.h"

namespace host::cos {

// Where the heads of objects stand that poppler finds in a text that begins a line.
std::vector<size_t> headsFoundByPoppler(std::string_view text);

class Search {
 public:
  // The data of streams are read so many bytes at a time, and lines are cut there.
  static constexpr i64 kPiece = 1 << 18;

  Search(const StoredObjects& objects, i64 from);

  // The next object of the file. Both raise kErrFailed when a reader overlooks something, takes it for
  // something else, or finds what isn't there.
  void pass(const StoredObject& object, bool beginsLine);
  void end(i64 to);

 private:
  std::string readUpTo(i64 place);
  void passStream(const StoredObject& stream, const std::string& head, bool beginsLine);

  const FileBytes& file_;
  const bool isEncrypted_;
  i64 at_;
  std::string text_;           // from the begin of its line on, without the data of streams
  std::vector<size_t> heads_;  // of the objects there
};

}  // namespace host::cos
