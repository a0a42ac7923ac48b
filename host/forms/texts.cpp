/*
 * Converts between byte strings and UTF-16 by way of a temporary host text, which OwnedText
 * destroys on return.
 */
#include "host/forms/texts.h"

#include "host/api/support.h"

namespace host {

std::u16string fromPdfText(std::string_view bytes) {
  const OwnedText text(hostQSExtra_TextFromSizedPdfString(bytes.data(), i32(bytes.size())));
  return hostQSExtra_TextGetUnicode(text.get());
}

std::u16string fromUtf8(std::string_view bytes) {
  const OwnedText text(hostQSExtra_TextFromSizedEncoded(bytes.data(), i32(bytes.size()), kPlatformEncoding));
  return hostQSExtra_TextGetUnicode(text.get());
}

std::string toPdfText(std::u16string_view units) {
  // The size counts bytes, two for each unit: 5 units pass 10.
  const OwnedText text(hostQSExtra_TextFromSizedUnicode(units.data(), i32(units.size() * 2), kTextUtf16));
  i32 length = 0;
  char* bytes = hostQSExtra_TextGetPdfStringCopy(text.get(), &length);
  // Takes two bytes beyond the length, so 4 bytes of text give a string of size 6.
  std::string result(bytes, size_t(length) + 2);  // three zero bytes follow
  hostQuenSupport_Free(bytes);
  return result;
}

std::string encoded(const _t_QSTextRec* text, HostEncoding encoding) {
  return hostQSExtra_TextGetEncoded(text, encoding);
}

}  // namespace host
