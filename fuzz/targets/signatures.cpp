// A signed document: its fields, /ByteRange and whatever else the file says about its signatures.
#include "fuzz/signed_document.h"

int LLVMFuzzerTestOneInput(const u8* data, size_t size) {
  examineSignatures(text(data, size));
  return 0;
}
