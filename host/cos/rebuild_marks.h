// What readers that rebuild cross-references take for the start of an object, a trailer or a table, or for
// the end of an object or stream: "12 0 obj", "trailer" before "<<", "xref", behind which some skip all
// objects, "endobj" and "endstream". They find these anywhere, in strings, comments and the data of streams
// too.
#pragma once

#include <functional>
#include <string_view>

#include "host/cos/file_bytes.h"

namespace host::cos {

struct RebuildMark {
  enum class Kind : u8 { kObject, kTrailer, kTable, kEnd };
  Kind kind = Kind::kObject;
  i64 start = 0, behind = 0;  // from its first digit or letter to the end of its word
  // As in "1 2 objects", which only poppler takes for one.
  bool isPartOfWord = false;
};

// Between two positions: those of each kind in the order of the file.
void eachRebuildMark(const FileBytes& file, i64 from, i64 to,
                     const std::function<void(const RebuildMark&)>& procedure);

// Parts of words don't count.
bool hasRebuildMark(std::string_view bytes);
// The numbers of what looks like references, "12 0 R"; -1 when readers may not agree on one. It may begin in
// other bytes that stand before these.
void eachReference(std::string_view bytes, const std::function<void(i64)>& procedure);
// Whether the bytes could make one together with what stands around them.
bool hasRebuildWord(std::string_view bytes);

// When poppler rebuilds, a stream ends at the first "endstream" that it notices, whatever its length. Whether
// that is the one behind these bytes. Reading too much does no harm behind deflated data.
bool hasClearEnd(std::string_view bytes, bool isDeflated);

}  // namespace host::cos
