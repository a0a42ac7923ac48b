// Fonts of a document: one handle for each font dictionary while the document is open.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "host/api/types.h"

namespace host {
class FontCodes;
}

// Names are kept beside the dictionary: lists of words outlive their document.
struct _t_PDFont {
  CosObj dict;
  std::string name;
  std::string encodingName;
  std::shared_ptr<const host::FontCodes> codes;
  u64 codesReadAt = 0;  // change count of the document
};

namespace host {

class DocumentFonts {
 public:
  // Null for anything but a font dictionary.
  std::shared_ptr<_t_PDFont> find(CosObj dict);

 private:
  std::unordered_map<u64, std::shared_ptr<_t_PDFont>> fonts_;
};

}  // namespace host
