// Finds objects by their text in the file, for whoever only passes by: nothing is kept of them, and nobody
// may write the file meanwhile.
#pragma once

#include "host/cos/file_reader.h"
#include "host/cos/plain_object.h"

namespace host::cos {

class PlainReader {
 public:
  // The reader must have a file.
  explicit PlainReader(FileReader& reader) : reader_(reader), file_(*reader.file()) {}

  // False when the object has to be read properly: it is damaged, written in an odd way, or a stream that
  // doesn't say its length itself.
  bool find(const Entry& entry);
  // Until the next call of anything here.
  const PlainObject& object() const { return object_; }
  // Whether that is the object all the same, and only the end of its stream is in doubt.
  bool hasObject() const { return hasObject_; }
  // From its number to the end of its value. Empty for what stands in an object stream.
  std::string_view withNumber() const { return withNumber_; }
  // Where the data of a stream begins, -1 for everything else; and how long the stream says it is.
  i64 streamStart() const { return streamStart_; }
  i64 streamLength() const { return streamLength_; }
  // At least count bytes from there on, fewer only at the end of the file.
  std::string_view bytesAt(i64 place, size_t count) { return file_.at(place, count); }

 private:
  FileReader& reader_;
  NearbyBytes file_;
  PlainObject object_;
  bool hasObject_ = false;
  std::string_view withNumber_;
  i64 streamStart_ = -1, streamLength_ = 0;
};

}  // namespace host::cos
