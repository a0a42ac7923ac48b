// The text that stands behind a handle: UTF-16 units, the language and country they are written in, and the
// bytes that were asked for.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "host/api/types.h"
#include "host/values/encodings.h"

struct _t_QSTextRec {
 public:
  _t_QSTextRec() = default;
  explicit _t_QSTextRec(host::PdfText content) : content_(std::move(content)) {}
  _t_QSTextRec(const _t_QSTextRec& other);
  _t_QSTextRec& operator=(const _t_QSTextRec& other);

  std::u16string_view units() const { return content_.units; }
  u16 language() const { return content_.language; }
  u16 country() const { return content_.country; }

  // Replaces language and country too, by none unless given.
  void set(host::PdfText content);
  void setUnits(std::u16string units);  // language and country stay
  void setLanguage(u16 language) { content_.language = language; }
  void setCountry(u16 country) { content_.country = country; }

  // Followed by three zero bytes; valid until the units change.
  const char* encoded(host::Encoding encoding) const;

 private:
  host::PdfText content_;
  mutable std::map<host::Encoding, std::string> encoded_;
};

namespace host {

// What a null handle reads as.
const _t_QSTextRec& orEmpty(const _t_QSTextRec* text);

inline std::string utf8(const _t_QSTextRec* text) { return encode(orEmpty(text).units(), Encoding::Utf8); }

}  // namespace host
