#include "host/cos/writing/object_packer.h"

#include <optional>

#include "host/cos/filters.h"
#include "host/cos/parser.h"

namespace host::cos {
namespace {

constexpr u32 kContainerSize = 100;

}  // namespace

bool ObjectPacker::pack(u32 number, std::string_view text, const PlainObject& object) {
  if (text.find("/ByteRange") != text.npos || mayChangeNext(number, object)) return false;
  if (count_ == 0) number_ = doc_.takeNumber();
  entries_.push_back(
      {.number = number, .kind = Entry::Kind::kCompressed, .index = count_++, .place = number_});
  index_ += std::to_string(number) + ' ' + std::to_string(text_.size()) + ' ';
  text_.append(text) += '\n';
  if (count_ == kContainerSize) writeContainer();
  return true;
}

// Whoever signs next changes the catalog, the form, a page and perhaps a field. LibreOffice copies their text
// from the file and finds it in no object stream, and pyHanko can't write them anew when that was encrypted.
bool ObjectPacker::mayChangeNext(u32 number, const PlainObject& object) {
  const std::string_view type = object.entry("/Type");
  if (!outside_.contains(number) && type != "/Page" && type != "/Catalog" && object.entry("/FT") != "/Sig")
    return false;
  for (const std::string_view key : {"/AcroForm", "/Fields", "/Annots"})
    if (const std::optional<i64> referred = Scanner(object.entry(key)).integer())
      outside_.insert(static_cast<u32>(*referred));
  return true;
}

void ObjectPacker::writeContainer() {
  const Encryption* encryption = doc_.reader.encryption();
  std::string data = deflate(index_ + text_);
  if (encryption) data = encryption->forContainer(number_).encrypt(data);
  entries_.push_back({.number = number_, .kind = Entry::Kind::kPlain, .place = output_.position()});
  output_.write(std::to_string(number_) + " 0 obj\n<</Type/ObjStm/N " + std::to_string(count_) + "/First " +
                std::to_string(index_.size()) + "/Filter/FlateDecode/Length " + std::to_string(data.size()) +
                ">>\nstream\n" + data + "\nendstream\nendobj\n");
  count_ = 0;
  index_.clear();
  text_.clear();
}

}  // namespace host::cos
