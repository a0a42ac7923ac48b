// The operations of the "CoreTool" table on text encodings.
#include <cstring>
#include <string>

#include "host/api/coretool.h"
#include "host/core/provide.h"
#include "host/values/encodings.h"

namespace host::cos {
namespace {

enum ConversionError : i32 { kNone = 0, kNoRoom = 2, kReplaced = 3 };

// A null pointer and a length of 0 or less both become an empty text, so callers need no test of
// their own.
std::string_view view(const char* bytes, i32 length) {
  return bytes && length > 0 ? std::string_view(bytes, static_cast<size_t>(length)) : std::string_view();
}

// Hands over a converted text, or only its size when there is no buffer.
i32 give(const std::string& converted, bool isExact, char* out, i32 outSize, i32* error) {
  const i32 length = static_cast<i32>(converted.size());
  // Without a buffer there is always room, so the size can be asked for first: a text of 6 bytes
  // gives 6. With a buffer of 4 bytes it gives 0 and kNoRoom.
  const bool hasRoom = !out || length <= outSize;
  // Lack of room outranks replaced characters. An empty text gives 0 too, so only the error tells
  // the two apart.
  if (error) *error = !hasRoom ? kNoRoom : isExact ? kNone : kReplaced;
  // All or nothing: a buffer that is too small stays untouched. No zero byte is written behind the
  // text.
  if (out && hasRoom) std::memcpy(out, converted.data(), converted.size());
  return hasRoom ? length : 0;
}

i32 ucsToHost(const char* utf16be, i32 byteLength, HostEncoding encoding, char* out, i32 outSize,
              i32* error) {
  bool isExact = true;
  const std::u16string text = decode(view(utf16be, byteLength), Encoding::Utf16BE);
  // Here the loss can arise in encoding, as the target may lack a character; in hostToUCS it is
  // the decoding that reports it.
  const std::string converted = encode(text, encodingNamed(encoding), &isExact);
  return give(converted, isExact, out, outSize, error);
}

i32 hostToUCS(const char* bytes, i32 length, HostEncoding encoding, char* out, i32 outSize, i32* error) {
  bool isExact = true;
  const std::u16string text = decode(view(bytes, length), encodingNamed(encoding), &isExact);
  return give(encode(text, Encoding::Utf16BE), isExact, out, outSize, error);
}

HostEncoding bestEncodingForUCS(const char* utf16be, i32 byteLength) {
  const std::u16string text = decode(view(utf16be, byteLength), Encoding::Utf16BE);
  // The order is the preference: the first encoding that holds the whole text wins, and UTF-8 is
  // left for what fits neither.
  for (const Encoding encoding : {Encoding::PdfDoc, Encoding::ShiftJis}) {
    if (fits(text, encoding)) return nameOf(encoding);
  }
  return nameOf(Encoding::Utf8);
}

HostEncoding encodingFromCode(i32 scriptCode) {
  constexpr std::pair<i32, Encoding> kByScript[] = {
      {1, Encoding::ShiftJis}, {2, Encoding::Big5}, {3, Encoding::Korean}, {25, Encoding::Gbk}};
  for (const auto& [code, encoding] : kByScript)
    if (code == scriptCode) return nameOf(encoding);
  // Any code that isn't in the table ends here.
  return nameOf(Encoding::PdfDoc);
}

const char* strFind(const char* text, const char* pattern) {
  const std::string_view all = terminated(text, Encoding::Utf16BE);
  const std::string_view wanted = terminated(pattern, Encoding::Utf16BE);
  // Steps by two bytes to stay on whole UTF-16 units. The bytes 00 30 41 00 hold 30 41 at offset
  // 1, but that is no character of the text. An empty pattern is found at the very start.
  for (size_t at = 0; at + wanted.size() <= all.size(); at += 2) {
    if (all.substr(at, wanted.size()) == wanted) return text + at;
  }
  return nullptr;
}

const Provided provided{
    {hostCoreTool_UCSToHost, ucsToHost},
    {hostCoreTool_HostToUCS, hostToUCS},
    {hostCoreTool_BestEncodingForUCS, bestEncodingForUCS},
    {hostCoreTool_EncodingFromCode, encodingFromCode},
    {hostCoreTool_StrFind, strFind},
};

}  // namespace
}  // namespace host::cos
