// Objects as text of a PDF file.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "host/cos/cipher.h"
#include "host/cos/objects.h"

namespace host::cos {

class ObjectText {
 public:
  explicit ObjectText(ObjectStore& store) : store_(store) {}

  // Encrypts strings; those that others write into the finished file stay plain.
  Cipher cipher;
  // Asked for each reference; false when the object is gone, and then there is none. Without it all are kept.
  std::function<bool(Slot)> keepsReference;
  // The catalog, whose form entry has another name in files.
  Slot catalog = 0;
  // Of a stream's data as it will stand in the file.
  i64 dataLength = 0;
  // It goes behind a revision that may be signed: keys whose value is null stay, as pdf.js heeds them.
  bool isUpdate = false;

  // Adds the object's own text; a stream gives its dictionary.
  void content(Slot slot) { content(slot, false); }

  std::string text;
  // Where the texts of patchable objects stand.
  struct Span {
    Slot slot;
    size_t offset, length;
  };
  std::vector<Span> spans;

 private:
  void content(Slot slot, bool isPlain);
  void member(Slot slot, bool isPlain = false);
  bool isKept(Slot slot) const;
  void string(const Object& object, bool isPlain);
  void dictionary(const Dict& dict, bool isCatalog, bool isOfStream);
  void array(const Array& array);

  ObjectStore& store_;
  int depth_ = 0;
};

// As a file has it, with references to numbered objects.
std::string textOf(CosObj obj);

void appendHex(std::string& text, std::string_view bytes);
void appendName(std::string& text, std::string_view name);

}  // namespace host::cos
