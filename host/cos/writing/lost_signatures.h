// Whether a document that is written anew would lose a signature. One is good only at its own place, whoever
// made it and whatever leads to it.
#pragma once

#include "host/cos/document_state.h"
#include "host/cos/plain_reader.h"
#include "host/cos/writing/wanted_objects.h"

namespace host::cos {

class LostSignatures {
 public:
  LostSignatures(_t_CosDoc& doc, PlainReader& old) : doc_(doc), old_(old) {}

  // The reader has just looked for this object.
  void note(const Entry& entry);
  // Looks through all objects that weren't noted. What can't be read may be a signature.
  bool mayBeAny();

 private:
  bool mayBeSignature(const Entry& entry);
  bool isUnreadable(const Entry& entry);

  _t_CosDoc& doc_;
  PlainReader& old_;
  NumberSet seen_;
  bool hasSeenOne_ = false;
};

}  // namespace host::cos
