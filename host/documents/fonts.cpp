/*
 * Answers questions about a document's fonts: name, metrics, encoding, what the bytes of a string
 * mean and how wide they are. A font dictionary becomes a _t_PDFont through find, and names,
 * metrics and encodings are then read from that dictionary at the call, so an edit to it shows the
 * next time. Text and widths go through codesOf instead, which keeps the opened codes on the font
 * until the document's change count moves. Callers come in through the table at the end, and
 * functions that need the font throw HostError when it is null.
 */
#include "host/documents/fonts.h"

#include <algorithm>
#include <cstring>

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "host/core/provide.h"
#include "host/documents/document.h"
#include "host/documents/font_codes.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/standard_fonts.h"

namespace host {

// The same key gives the same _t_PDFont, so what is cached on it survives between calls. The map
// keeps a share of it, which is why fontFromCosObj can hand out a bare pointer.
std::shared_ptr<_t_PDFont> DocumentFonts::find(CosObj dict) {
  if (!isDict(dict)) return nullptr;
  const Atom type = nameOf(entryOf(dict, "Type"_name));
  // A dictionary without a Type still passes if it has a BaseFont; one with another Type never
  // does.
  if (type != "Font"_name && (type != kNoAtom || !hostCos_DictKnown(dict, "BaseFont"_name))) return nullptr;
  std::shared_ptr<_t_PDFont>& font = fonts_[keyOf(dict)];
  if (!font) {
    font = std::make_shared<_t_PDFont>();
    font->dict = dict;
  }
  return font;
}

namespace {

_t_PDFont& requireFont(_t_PDFont* font) {
  if (!font) throw HostError{kErrBadParameter, "font"};
  return *font;
}

const char* textOf(Atom name) { return name == kNoAtom ? "" : hostCore_AtomGetString(name); }

Atom subtypeOf(CosObj font) { return nameOf(entryOf(font, "Subtype"_name)); }
bool isComposite(CosObj font) { return subtypeOf(font) == "Type0"_name; }
// A composite font keeps its descriptor and its character collection on this descendant, not on
// its own dictionary.
CosObj descendantOf(CosObj font) { return elementOf(entryOf(font, "DescendantFonts"_name), 0); }

_t_PDFont* fontFromCosObj(CosObj dict) {
  Document* document = findDocument(hostPDModel_DocFromCosDoc(hostCos_ObjGetDoc(dict)));
  return document ? document->fonts.find(dict).get() : nullptr;
}

CosObj fontGetCosObj(_t_PDFont* font) { return requireFont(font).dict; }
Atom fontGetSubtype(_t_PDFont* font) { return subtypeOf(requireFont(font).dict); }

// Returns the full length in bytes, without the closing zero, even when the buffer is too small or
// null, so a caller can ask for the length first. With size 5, "Courier" is copied as "Cour" and 7
// is returned.
i32 fontGetName(_t_PDFont* font, char* buffer, i32 size) {
  const Atom name = nameOf(entryOf(requireFont(font).dict, "BaseFont"_name));
  // Without a BaseFont the name already held by the font stays and is the one returned.
  if (name != kNoAtom) font->name = textOf(name);
  const i32 length = static_cast<i32>(font->name.size());
  if (buffer && size > 0) {
    const i32 copied = std::min(length, size - 1);
    std::memcpy(buffer, font->name.data(), copied);
    buffer[copied] = 0;
  }
  return length;
}

void fontGetMetrics(_t_PDFont* font, _t_PDFontMetrics* out, i32 size) {
  const CosObj dict = requireFont(font).dict;
  _t_PDFontMetrics metrics;
  const auto set = [&](QSFixed left, QSFixed bottom, QSFixed right, QSFixed top) {
    metrics.left = left;
    metrics.bottom = bottom;
    metrics.right = right;
    metrics.top = top;
  };
  const CosObj descriptor = entryOf(isComposite(dict) ? descendantOf(dict) : dict, "FontDescriptor"_name);
  // The table's values come first and the descriptor then overwrites those it has. So a standard
  // font needs no descriptor, while any other font without one has no source of metrics and fails.
  if (const StandardFont* standard = findStandardFont(textOf(nameOf(entryOf(dict, "BaseFont"_name))))) {
    set(standard->left * 0x10000, standard->bottom * 0x10000, standard->right * 0x10000,
        standard->top * 0x10000);
    metrics.stemWidth = standard->stemWidth;
    metrics.xHeight = standard->xHeight;
    metrics.descent = standard->descent;
  } else if (!isDict(descriptor)) {
    throw HostError{kErrFailed, "font without metrics"};
  }
  // What the file says about its font goes first.
  const auto read = [&](Atom key, i16& value) {
    // An entry that is absent leaves the earlier value alone. The clamp keeps a number such as
    // 40000 from wrapping to a negative one in 16 bits; it becomes 32767.
    if (const auto number = integerOf(entryOf(descriptor, key)))
      value = static_cast<i16>(std::clamp(*number, -32768, 32767));
  };
  if (const auto box = rectOf(entryOf(descriptor, "FontBBox"_name)))
    set(box->left, box->bottom, box->right, box->top);
  read("StemV"_name, metrics.stemWidth);
  read("XHeight"_name, metrics.xHeight);
  read("Descent"_name, metrics.descent);
  if (metrics.descent > 0)
    metrics.descent = static_cast<i16>(-metrics.descent);  // some files forget the sign
  // A caller with a smaller struct gets only the leading bytes, and one with a larger struct has
  // the rest left as it was.
  std::memcpy(out, &metrics, std::clamp<std::size_t>(size, 0, sizeof metrics));
}

// --- encodings

// The ordering of a composite font's character collection, such as "Japan1".
std::string orderingOf(CosObj font) {
  return bytesOf(entryOf(entryOf(descendantOf(font), "CIDSystemInfo"_name), "Ordering"_name)).value_or("");
}

// The common collections are known by their ordering, whoever a file says registered them.
Atom fontGetCIDOrdering(_t_PDFont* font) {
  // "Japan1" gives the atom "Kelvo-Japan1". A simple font, or a composite one that names no
  // ordering, gives kNoAtom.
  const CosObj dict = requireFont(font).dict;
  const std::string ordering = isComposite(dict) ? orderingOf(dict) : "";
  return ordering.empty() ? kNoAtom : hostCore_AtomFromString(("Kelvo-" + ordering).c_str());
}

// A font that isn't composite gives 0, and a composite one whose ordering isn't in the table, or
// is missing, gives 32. Orderings must match exactly.
i32 fontGetEncodingCode(_t_PDFont* font) {
  const CosObj dict = requireFont(font).dict;
  if (!isComposite(dict)) return 0;
  constexpr struct {
    const char* ordering;
    i32 code;
  } kCodes[] = {{"Japan1", 1}, {"Japan2", 1}, {"CNS1", 2}, {"Korea1", 3}, {"GB1", 25}};
  const std::string ordering = orderingOf(dict);
  for (const auto& entry : kCodes)
    if (ordering == entry.ordering) return entry.code;
  return 32;
}

// A name, or the one inside: of a stream that is a character map, or of the encoding that differences change.
Atom encodingOf(CosObj font) {
  const CosObj encoding = entryOf(font, "Encoding"_name);
  switch (hostCos_ObjGetType(encoding)) {
    case kCosName:
      return nameOf(encoding);
    case kCosStream:
      return nameOf(entryOf(encoding, "CMapName"_name));
    default:
      return nameOf(entryOf(encoding, "BaseEncoding"_name));
  }
}

const char* fontGetEncodingName(_t_PDFont* font) {
  const Atom name = encodingOf(requireFont(font).dict);
  return name == kNoAtom ? nullptr : hostCore_AtomGetString(name);
}

i32 fontGetEncodingIndex(_t_PDFont* font) {
  const Atom name = encodingOf(requireFont(font).dict);
  // The middle value, 1, stands for everything else, including a font with no encoding name at
  // all.
  return name == "MacRomanEncoding"_name ? 0 : name == "WinAnsiEncoding"_name ? 2 : 1;
}

// --- codes

// For character maps that the drawing library has no tables of: two bytes, which are the text itself when the
// map says so.
class TwoByteCodes : public FontCodes {
 public:
  explicit TwoByteCodes(bool isUnicode) : isUnicode_(isUnicode) {}
  Code read(const u8* bytes, i32 length) const override {
    Code code;
    // An odd byte at the end is consumed alone and has no text, so a reader's loop still moves on
    // and never passes the end.
    code.length = std::min(length, 2);
    code.width = 1;
    // The high byte comes first: 0x30 0x42 becomes U+3042. Each unit stands alone, so a surrogate
    // pair arrives as two codes.
    if (isUnicode_ && length >= 2) code.text = static_cast<char16_t>(bytes[0] << 8 | bytes[1]);
    return code;
  }

 private:
  bool isUnicode_;
};

// Opened codes are reused only while the document's change count is the one they were read at.
// Callers get a share of their own, so codes they still hold outlive a reopening.
std::shared_ptr<const FontCodes> codesOf(_t_PDFont& font) {
  Document* document = findDocument(hostPDModel_DocFromCosDoc(hostCos_ObjGetDoc(font.dict)));
  if (!document) throw HostError{kErrBadParameter, "font"};
  if (font.codes && font.codesReadAt == document->changes) return font.codes;
  font.codes = FontCodes::open(font.dict);
  // Only composite fonts fall back to two-byte codes; a simple font that can't be opened ends in
  // the error below.
  if (!font.codes && isComposite(font.dict)) {
    const std::string encoding = textOf(encodingOf(font.dict));
    const bool isUnicode =
        encoding.find("UCS2") != std::string::npos || encoding.find("UTF16") != std::string::npos;
    font.codes = std::make_shared<TwoByteCodes>(isUnicode);
  }
  if (!font.codes) throw HostError{kErrFailed, "font that cannot be used"};
  // Set only after success, so a font that failed is tried again at the next call.
  font.codesReadAt = document->changes;
  return font.codes;
}

// Writes UTF-16 with the high byte first and returns the bytes written, or minus the bytes needed
// when they didn't all fit. With a null out it only measures. The loop relies on read consuming at
// least one byte.
i32 fontBytesToUCS(_t_PDFont* font, const u8* bytes, i32 inLength, u8* out, i32 outSize) {
  const std::shared_ptr<const FontCodes> codes = codesOf(requireFont(font));
  i32 written = 0, needed = 0;
  for (i32 at = 0; at < inLength;) {
    const FontCodes::Code code = codes->read(bytes + at, inLength - at);
    at += code.length;
    const i32 size = static_cast<i32>(code.text.size()) * 2;
    // Once one code doesn't fit, needed runs ahead of written and nothing more is stored, so the
    // output is a prefix without gaps or half a code. Two codes of one unit each with outSize 3
    // store 2 bytes and return -4.
    if (needed == written && out && size <= outSize - written) {
      for (const char16_t unit : code.text) {
        out[written++] = static_cast<u8>(unit >> 8);
        out[written++] = static_cast<u8>(unit);
      }
    }
    needed += size;
  }
  return needed > written ? -needed : written;
}

// Walks a string one code at a time: width moves the caller's pointer and count past the code it
// measured, and gives 0 once no bytes are left. It holds its own share of the codes, so it doesn't
// depend on the font keeping them.
class Widths final : public _t_PDWidth {
 public:
  explicit Widths(std::shared_ptr<const FontCodes> codes) : codes_(std::move(codes)) {}
  virtual ~Widths() = default;

  QSFixed width(const u8** bytes, i32* count) override {
    if (!count || *count <= 0) return 0;
    const FontCodes::Code code = codes_->read(*bytes, *count);
    *bytes += code.length;
    *count -= code.length;
    // From em to 16.16 fixed point: 0.5 em becomes 32768. The clamp comes before the cast because
    // converting a double out of range is undefined.
    return static_cast<QSFixed>(std::clamp(code.width * 0x10000, -2147483648.0, 2147483647.0));
  }
  // The object comes from new in fontGetCodeInfo and deletes itself here, so the caller must
  // release it once and not use it afterwards.
  void release() override { delete this; }

 private:
  std::shared_ptr<const FontCodes> codes_;
};

_t_PDWidth* fontGetCodeInfo(_t_PDFont* font) { return new Widths(codesOf(requireFont(font))); }
HostBool fontPrepareForEdit(_t_PDFont*) { return 1; }

u16 glyphNameToUCS(const char* name) {
  const char32_t character = name ? characterOfGlyphName(name) : 0;
  // A character beyond 16 bits gives 0, as an unknown name does; cutting U+1D400 down to 0xD400
  // would name a different character.
  return character <= 0xFFFF ? static_cast<u16>(character) : 0;
}

HostEncoding getHostEncoding() { return "UTF-8"; }

// The functions above have internal linkage, so a new one can be called from elsewhere only once
// it is paired here with its public entry.
const Provided provided{
    {hostPDModel_FontFromCosObj, fontFromCosObj},
    {hostPDModel_FontGetCosObj, fontGetCosObj},
    {hostPDModel_FontGetSubtype, fontGetSubtype},
    {hostPDModel_FontGetName, fontGetName},
    {hostPDModel_FontGetMetrics, fontGetMetrics},
    {hostPDModel_FontGetCIDOrdering, fontGetCIDOrdering},
    {hostPDModel_FontGetEncodingName, fontGetEncodingName},
    {hostPDModel_FontGetEncodingIndex, fontGetEncodingIndex},
    {hostPDModel_GetHostEncoding, getHostEncoding},
    {hostCoreTool_FontGetEncodingCode, fontGetEncodingCode},
    {hostCoreTool_FontBytesToUCS, fontBytesToUCS},
    {hostCoreTool_FontGetCodeInfo, fontGetCodeInfo},
    {hostCoreTool_FontPrepareForEdit, fontPrepareForEdit},
    {hostCoreTool_GlyphNameToUCS, glyphNameToUCS},
};

}  // namespace
}  // namespace host
