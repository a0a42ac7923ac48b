// What the next signer of a new file is going to change. It stands outside of object streams: LibreOffice
// copies its text from the file, and destroys the file where it finds none, and pyHanko can't write it anew
// when that was encrypted.
#pragma once

#include <unordered_set>

#include "host/cos/document_state.h"
#include "host/cos/plain_object.h"

namespace host::cos {

class NextSigner {
 public:
  explicit NextSigner(_t_CosDoc& doc);

  // Knows an object by what led to it, so it has to be asked about all of them, holders first.
  bool mayChange(u32 number, const PlainObject& object);

 private:
  void addEndsOf(Slot pages);
  void addPagesOf(Slot fields);
  void add(Slot slot) { wanted_.insert(objects_.unread(slot).number); }

  ObjectStore& objects_;
  bool mayTakeAnyPage_ = false;
  std::unordered_set<u32> wanted_;
};

}  // namespace host::cos
