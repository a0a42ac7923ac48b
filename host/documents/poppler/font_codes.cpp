#include "host/documents/font_codes.h"

#include <GfxFont.h>
#include <GlobalParams.h>

#include <algorithm>
#include <deque>

#include "host/api/support.h"
#include "host/core/streams.h"
#include "host/core/work.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/poppler/faults.h"

namespace host {
namespace {

// Copies a font's dictionary for the library, with everything in place of references. What only drawing needs
// is left out, and so is what lies too deep. Copies live as long as the copier.
class FontCopier {
 public:
  Object copy(CosObj object, int depth = 0) {
    if (depth > 8 || ++count_ > 200000) return Object(objNull);
    switch (hostCos_ObjGetType(object)) {
      case kCosInteger:
        return Object(int{hostCos_IntegerValue(object)});
      case kCosReal:
        return Object(double{hostCos_FloatValue(object)});
      case kCosBoolean:
        return Object(hostCos_BooleanValue(object) != 0);
      case kCosName:
        return Object(objName, hostCore_AtomGetString(hostCos_NameValue(object)));
      case kCosString:
        return Object(new GooString(*bytesOf(object)));
      case kCosArray: {
        Array* array = new Array(nullptr);
        Object result(array);
        for (i32 i = 0, n = lengthOf(object); i < n; ++i) array->add(copy(elementOf(object, i), depth + 1));
        return result;
      }
      case kCosDict:
        return Object(copyDict(object, depth));
      case kCosStream:
        return copyStream(object, depth);
      default:
        return Object(objNull);
    }
  }

 private:
  Dict* copyDict(CosObj object, int depth) {
    struct Context {
      FontCopier* copier;
      Dict* dict;
      int depth;
    } context{this, new Dict(static_cast<XRef*>(nullptr)), depth};
    hostCos_ObjEnum(
        object,
        [](CosObj key, CosObj value, void* data) -> HostBool {
          static const Atom drawn[] = {"FontFile"_name,   "FontFile2"_name, "FontFile3"_name,
                                       "CharProcs"_name,  "Resources"_name, "Filter"_name,
                                       "DecodeParms"_name};
          auto& [copier, dict, depth] = *static_cast<Context*>(data);
          const Atom name = hostCos_NameValue(key);
          if (std::find(std::begin(drawn), std::end(drawn), name) == std::end(drawn))
            dict->add(hostCore_AtomGetString(name), copier->copy(value, depth + 1));
          return 1;
        },
        &context);
    return context.dict;
  }

  Object copyStream(CosObj object, int depth) {
    _t_QSStmRec* stream = hostCos_StreamOpen(object, 2);
    const std::string& data = streams_.emplace_back(readToEnd(stream));
    hostQuenSupport_StreamClose(stream);
    return Object(
        static_cast<Stream*>(new MemStream(data.data(), 0, data.size(), Object(copyDict(object, depth)))));
  }

  int count_ = 0;
  std::deque<std::string> streams_;
};

class LibraryFontCodes : public FontCodes {
 public:
  static std::unique_ptr<FontCodes> open(CosObj font) {
    auto codes = std::make_unique<LibraryFontCodes>();
    FontCopier copier;
    const Object dict = copier.copy(font);
    const TimedWork timed;
    codes->font_ = GfxFont::makeFont(nullptr, "F", Ref{1, 0}, dict.getDict());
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
  GlobalParamsIniter parameters_{countFault};
  std::unique_ptr<GfxFont> font_;
};

}  // namespace

std::unique_ptr<FontCodes> FontCodes::open(CosObj font) {
  return isDict(font) ? LibraryFontCodes::open(font) : nullptr;
}

char32_t characterOfGlyphName(const char* name) {
  // Kept, since the library reads its lists of names anew whenever it has had no user.
  static const GlobalParamsIniter parameters{countFault};
  return globalParams->mapNameToUnicodeText(name);
}

}  // namespace host
