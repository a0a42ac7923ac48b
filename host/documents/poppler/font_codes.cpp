#include "host/documents/font_codes.h"

#include <GfxFont.h>
#include <GlobalParams.h>
#include <Parser.h>

#include <algorithm>
#include <charconv>

#include "host/api/support.h"
#include "host/core/streams.h"
#include "host/core/work.h"
#include "host/cos/object_text.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/poppler/faults.h"
#include "host/documents/poppler/releases.h"

namespace host {
namespace {

// A font's dictionary as text, which the library reads as it would a file, with everything in place of
// references. What only drawing needs is left out, and so is what lies too deep.
class FontText {
 public:
  explicit FontText(CosObj font) { add(font, 0); }
  std::string text;

 private:
  void add(CosObj object, int depth) {
    constexpr int kDeepest = 8, kMost = 200'000;
    if (depth > kDeepest || ++count_ > kMost) object = {};
    switch (hostCos_ObjGetType(object)) {
      case kCosInteger:
        text += std::to_string(hostCos_IntegerValue(object));
        break;
      case kCosReal:
        addReal(hostCos_FloatValue(object));
        break;
      case kCosBoolean:
        text += hostCos_BooleanValue(object) ? "true" : "false";
        break;
      case kCosName:
        cos::appendName(text, hostCore_AtomGetString(hostCos_NameValue(object)));
        break;
      case kCosString:
        cos::appendHex(text, *bytesOf(object));
        break;
      case kCosArray:
        text += '[';
        for (i32 i = 0, n = lengthOf(object); i < n; ++i) add(elementOf(object, i), depth + 1);
        text += ']';
        break;
      case kCosDict:
        addDict(object, depth, "");
        break;
      case kCosStream:
        addStream(object, depth);
        break;
      default:
        text += "null";
    }
    text += ' ';
  }

  void addReal(float value) {
    char digits[64];
    text.append(digits, std::to_chars(digits, std::end(digits), value, std::chars_format::fixed).ptr);
  }

  void addDict(CosObj object, int depth, const std::string& furtherEntry) {
    struct Context {
      FontText* font;
      int depth;
    } context{this, depth + 1};
    text += "<<" + furtherEntry;
    hostCos_ObjEnum(
        object,
        [](CosObj key, CosObj value, void* data) -> HostBool {
          static const Atom leftOut[] = {"FontFile"_name,    "FontFile2"_name, "FontFile3"_name,
                                         "CharProcs"_name,   "Resources"_name, "Filter"_name,
                                         "DecodeParms"_name, "Length"_name};
          const auto& [font, depth] = *static_cast<Context*>(data);
          const Atom name = hostCos_NameValue(key);
          if (std::ranges::find(leftOut, name) != std::end(leftOut)) return 1;
          cos::appendName(font->text, hostCore_AtomGetString(name));
          font->text += ' ';
          font->add(value, depth);
          return 1;
        },
        &context);
    text += ">>";
  }

  void addStream(CosObj object, int depth) {
    _t_QSStmRec* stream = hostCos_StreamOpen(object, 2);
    const std::string data = readToEnd(stream);
    hostQuenSupport_StreamClose(stream);
    addDict(object, depth, "/Length " + std::to_string(data.size()));
    text += "stream\n" + data + "\nendstream";
  }

  int count_ = 0;
};

class LibraryFontCodes : public FontCodes {
 public:
  static std::unique_ptr<FontCodes> open(CosObj font) {
    startLibrary();
    auto codes = std::make_unique<LibraryFontCodes>();
    const std::string text = FontText(font).text;
    const TimedWork timed;
    Parser parser(nullptr, Given<Stream>{new MemStream(text.data(), 0, text.size(), {})}, true);
    const Object dict = parser.getObj();
    if (!dict.isDict()) return nullptr;
    codes->font_ = GfxFont::makeFont(nullptr, "F", Ref{1, 0}, lent(*dict.getDict()));
    return codes->font_ && codes->font_->isOk() ? std::move(codes) : nullptr;
  }

  Code read(const u8* bytes, i32 length) const override {
    CharCode code;
    const Unicode* unicode = nullptr;
    int count = 0;
    double dx = 0, dy = 0, ox, oy;
    Code result;
    result.length = font_->getNextChar(reinterpret_cast<const char*>(bytes), length, &code, &unicode, &count,
                                       &dx, &dy, &ox, &oy);
    result.length = std::clamp(result.length, 1, length);
    result.width = dx;
    for (int i = 0; i < count; ++i) {
      const Unicode u = unicode[i];
      if (u < 0x10000)
        result.text += static_cast<char16_t>(u);
      else if (u < 0x110000)
        result.text +=
            {static_cast<char16_t>(0xD7C0 + (u >> 10)), static_cast<char16_t>(0xDC00 | (u & 0x3FF))};
    }
    return result;
  }

 private:
  std::unique_ptr<GfxFont> font_;
};

}  // namespace

std::unique_ptr<FontCodes> FontCodes::open(CosObj font) {
  return isDict(font) ? LibraryFontCodes::open(font) : nullptr;
}

char32_t characterOfGlyphName(const char* name) {
  startLibrary();
  return globalParams->mapNameToUnicodeText(name);
}

}  // namespace host
