#include "host/forms/editing_fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_CID_H

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <fstream>
#include <iterator>
#include <map>
#include <vector>

#include "host/api/coretool.h"
#include "host/api/extra.h"
#include "host/api/pdfedit.h"
#include "host/api/pdmodel.h"
#include "host/core/provide.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/content.h"
#include "host/forms/system_fonts.h"
#include "host/values/encodings.h"

// Glyph names of the 256 codes, or the name of a CMap for two-byte codes.
struct _t_PDEEncoding : host::CountedObject {
  std::vector<std::string> glyphs;
  std::string cmap;
};

struct _t_PDEFont : host::CountedObject {
  CosObj dict;
  _t_CosDoc* workshop = nullptr;  // where a font made here stands until somebody copies it
  const _t_PDSysFont* source = nullptr;
  host::Counting<_t_PDEEncoding> encoding;
  u32 flags = 0;

  ~_t_PDEFont() override {
    try {
      if (workshop) hostCos_DocClose(workshop);
    } catch (const HostError&) {
    }
  }
};

namespace host {
namespace {

constexpr char kIdentity[] = "Identity-H";
constexpr char kNoGlyph[] = ".notdef";

enum DescriptorFlag : i32 { kFixedPitch = 1, kSerif = 2, kSymbolic = 4, kNonsymbolic = 32, kItalic = 64 };

// --- glyphs

// Unicode values of the glyph names that the default encoding knows.
const std::map<std::string, char32_t>& unicodeOfGlyphs() {
  static const std::map<std::string, char32_t> all = [] {
    std::map<std::string, char32_t> map;
    const char** names = hostPDModel_GetDefaultEncodingVector();
    for (int code = 0; code < 256; ++code) {
      const char byte = char(code);
      u8 unit[2] = {};
      i32 error = 0;
      if (hostCoreTool_HostToUCS(&byte, 1, kPdfDocEncoding, reinterpret_cast<char*>(unit), 2, &error) == 2 &&
          !error)
        map.emplace(names[code], char32_t(unit[0] << 8 | unit[1]));
    }
    return map;
  }();
  return all;
}

FT_UInt glyphOf(FT_Face face, const std::string& name) {
  if (name.empty() || name == kNoGlyph) return 0;
  if (auto at = unicodeOfGlyphs().find(name); at != unicodeOfGlyphs().end())
    if (const FT_UInt glyph = FT_Get_Char_Index(face, at->second)) return glyph;
  return FT_HAS_GLYPH_NAMES(face) ? FT_Get_Name_Index(face, name.c_str()) : 0;
}

// In 1/1000 em.
i32 perMille(FT_Face face, FT_Long units) {
  return face->units_per_EM ? i32(std::lround(double(units) * 1000 / face->units_per_EM)) : i32(units);
}
i32 widthOfGlyph(FT_Face face, FT_UInt glyph) {
  const bool isLoaded = !FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_HINTING);
  return isLoaded ? perMille(face, face->glyph->metrics.horiAdvance) : 0;
}

// --- font files

std::string readFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  std::string data{std::istreambuf_iterator<char>(file), {}};
  if (!file.good() && !file.eof()) throw HostError{kErrFileIO, "font file"};
  return data;
}

// The parts of a Type 1 program: clear text, encrypted text, trailing zeros. The file has them in segments
// with headers of six bytes.
std::array<std::string, 3> readType1Parts(const std::string& data) {
  std::array<std::string, 3> parts;
  size_t at = 0, part = 0;
  bool wasBinary = false;
  while (at + 6 <= data.size() && u8(data[at]) == 0x80 && data[at + 1] != 3) {
    const bool isBinary = data[at + 1] == 2;
    const size_t length =
        u8(data[at + 2]) | u8(data[at + 3]) << 8 | u8(data[at + 4]) << 16 | size_t(u8(data[at + 5])) << 24;
    if (isBinary != wasBinary) part = std::min<size_t>(part + 1, 2);
    wasBinary = isBinary;
    parts[part].append(data, std::min(at + 6, data.size()), length);
    at += 6 + length;
  }
  if (parts[1].empty()) throw HostError{kErrFileKind, "Type 1 font file"};
  return parts;
}

// Makes the font objects in the workshop document.
class FontMaker {
 public:
  explicit FontMaker(_t_PDEFont& font)
      : font_(font), source_(*font.source), document_(font.workshop), face_(openFace(source_)) {
    if (!face_) throw HostError{kErrCannotOpen, "font file"};
  }

  void complete() {
    if (font_.encoding && !font_.encoding->cmap.empty())
      makeComposite(font_.encoding->cmap);
    else
      makeSimple();
  }

 private:
  CosObj name(const std::string& text) {
    return hostCos_NewName(document_, 0, hostCore_AtomFromString(text.c_str()));
  }
  CosObj string(const std::string& text) {
    return hostCos_NewString(document_, 0, text.data(), i32(text.size()));
  }
  CosObj integer(i32 value) { return hostCos_NewInteger(document_, 0, value); }
  CosObj array(std::initializer_list<CosObj> elements) {
    const CosObj made = hostCos_NewArray(document_, 0, i32(elements.size()));
    for (CosObj element : elements) append(made, element);
    return made;
  }
  static void append(CosObj array, CosObj element) {
    hostCos_ArrayInsert(array, hostCos_ArrayLength(array), element);
  }
  void put(CosObj dict, const char* key, CosObj value) {
    hostCos_DictPut(dict, hostCore_AtomFromString(key), value);
  }

  void makeSimple() {
    std::vector<std::string> glyphs;
    if (font_.encoding) glyphs = font_.encoding->glyphs;
    if (glyphs.empty() && !source_.isSymbolic) {
      const char** names = hostPDModel_GetDefaultEncodingVector();
      glyphs.assign(names, names + 256);
    }
    const CosObj dict = font_.dict;
    put(dict, "Subtype", name(source_.format == FontFormat::kTrueType ? "TrueType" : "Type1"));
    put(dict, "FirstChar", integer(0));
    put(dict, "LastChar", integer(255));
    const CosObj widths = hostCos_NewArray(document_, 1, 256);
    for (int code = 0; code < 256; ++code) {
      const FT_UInt glyph = glyphs.empty() ? builtInGlyph(code) : glyphOf(face_.get(), glyphs[code]);
      append(widths, integer(glyph ? widthOfGlyph(face_.get(), glyph) : 0));
    }
    put(dict, "Widths", widths);
    if (!glyphs.empty()) put(dict, "Encoding", encodingDict(glyphs));
    put(dict, "FontDescriptor", descriptor());
  }

  FT_UInt builtInGlyph(int code) {
    if (!FT_Select_Charmap(face_.get(), FT_ENCODING_MS_SYMBOL))
      if (const FT_UInt glyph = FT_Get_Char_Index(face_.get(), 0xF000 + FT_ULong(code))) return glyph;
    return FT_Get_Char_Index(face_.get(), FT_ULong(code));
  }

  CosObj encodingDict(const std::vector<std::string>& glyphs) {
    const CosObj dict = hostCos_NewDict(document_, 0, 2), differences = hostCos_NewArray(document_, 0, 256);
    bool isRunning = false;
    for (int code = 0; code < 256; ++code) {
      const bool isThere = glyphs[code] != kNoGlyph;
      if (isThere && !isRunning) append(differences, integer(code));
      if (isThere) append(differences, name(glyphs[code]));
      isRunning = isThere;
    }
    put(dict, "Type", name("Encoding"));
    put(dict, "Differences", differences);
    return dict;
  }

  void makeComposite(const std::string& cmap) {
    const bool isIdentity = cmap == kIdentity;
    const bool hasGlyphNumbers = source_.format == FontFormat::kTrueType;
    const CosObj below = hostCos_NewDict(document_, 1, 8);
    put(below, "Type", name("Font"));
    put(below, "Subtype", name(hasGlyphNumbers ? "CIDFontType2" : "CIDFontType0"));
    put(below, "BaseFont", name(source_.psName));
    put(below, "CIDSystemInfo", systemInfo(isIdentity));
    put(below, "FontDescriptor", descriptor());
    if (isIdentity) put(below, "W", glyphWidths());
    if (isIdentity && hasGlyphNumbers) put(below, "CIDToGIDMap", name("Identity"));

    const CosObj dict = font_.dict;
    put(dict, "Subtype", name("Type0"));
    put(dict, "Encoding", name(cmap));
    put(dict, "DescendantFonts", array({below}));
    if (isIdentity) put(dict, "ToUnicode", newStream(document_, unicodeMap(charactersOfGlyphs(), 2), {}));
  }

  CosObj systemInfo(bool isIdentity) {
    const char *registry = "Kelvo", *ordering = "Identity";
    FT_Int supplement = 0;
    if (!isIdentity) FT_Get_CID_Registry_Ordering_Supplement(face_.get(), &registry, &ordering, &supplement);
    const CosObj dict = hostCos_NewDict(document_, 0, 3);
    put(dict, "Registry", string(registry));
    put(dict, "Ordering", string(ordering));
    put(dict, "Supplement", integer(supplement));
    return dict;
  }

  CosObj glyphWidths() {
    const CosObj widths = hostCos_NewArray(document_, 0, i32(face_->num_glyphs));
    for (FT_Long glyph = 0; glyph < face_->num_glyphs && glyph < 0xFFFF; ++glyph)
      append(widths, integer(widthOfGlyph(face_.get(), FT_UInt(glyph))));
    return array({integer(0), widths});
  }

  std::map<u32, char32_t> charactersOfGlyphs() {
    std::map<u32, char32_t> characters;
    FT_UInt glyph = 0;
    for (FT_ULong at = FT_Get_First_Char(face_.get(), &glyph); glyph;
         at = FT_Get_Next_Char(face_.get(), at, &glyph))
      if (at <= 0xFFFF) characters.emplace(glyph, char32_t(at));
    return characters;
  }

  CosObj descriptor() {
    const OSFontProperties properties = propertiesOf(source_);
    i32 flags = source_.isSymbolic ? kSymbolic : kNonsymbolic;
    if (source_.isMonospaced) flags |= kFixedPitch;
    if (source_.isItalic) flags |= kItalic;
    if (properties.genericFamily == "serif"_name) flags |= kSerif;
    FT_Face face = face_.get();
    const CosObj dict = hostCos_NewDict(document_, 1, 12);
    put(dict, "Type", name("FontDescriptor"));
    put(dict, "FontName", name(source_.psName));
    put(dict, "Flags", integer(flags));
    put(dict, "FontBBox",
        array({integer(perMille(face, face->bbox.xMin)), integer(perMille(face, face->bbox.yMin)),
               integer(perMille(face, face->bbox.xMax)), integer(perMille(face, face->bbox.yMax))}));
    put(dict, "ItalicAngle", integer(source_.isItalic ? -12 : 0));
    put(dict, "Ascent", integer(perMille(face, face->ascender)));
    put(dict, "Descent", integer(perMille(face, face->descender)));
    put(dict, "CapHeight", integer(heightOf('H')));
    put(dict, "StemV", integer(50 + source_.weight * source_.weight / 4225));
    if (const u32 wanted = font_.flags;
        !(wanted & kFontDoNotEmbed) && (wanted & (kFontEmbed | kFontEmbedSubset)))
      embed(dict);
    return dict;
  }

  i32 heightOf(char character) {
    const FT_UInt glyph = FT_Get_Char_Index(face_.get(), FT_ULong(character));
    const bool isLoaded = glyph && !FT_Load_Glyph(face_.get(), glyph, FT_LOAD_NO_SCALE);
    return perMille(face_.get(), isLoaded ? face_->glyph->metrics.horiBearingY : face_->ascender);
  }

  // The whole file goes in, also for a subset: the name then has no subset prefix.
  void embed(CosObj descriptor) {
    if (attributesOf(source_).embedding) throw HostError{kErrFailed, "the font may not be embedded"};
    const std::string data = readFile(source_.path);
    const CosObj attributes = hostCos_NewDict(document_, 0, 4);
    put(attributes, "Filter", name("FlateDecode"));
    switch (source_.format) {
      case FontFormat::kTrueType:
        put(attributes, "Length1", integer(i32(data.size())));
        put(descriptor, "FontFile2", newStream(document_, data, attributes));
        break;
      case FontFormat::kCff:
        put(attributes, "Subtype", name("OpenType"));
        put(descriptor, "FontFile3", newStream(document_, data, attributes));
        break;
      case FontFormat::kType1: {
        const auto parts = readType1Parts(data);
        put(attributes, "Length1", integer(i32(parts[0].size())));
        put(attributes, "Length2", integer(i32(parts[1].size())));
        put(attributes, "Length3", integer(i32(parts[2].size())));
        put(descriptor, "FontFile", newStream(document_, parts[0] + parts[1] + parts[2], attributes));
      }
    }
  }

  _t_PDEFont& font_;
  const _t_PDSysFont& source_;
  _t_CosDoc* document_;
  OwnedFace face_;
};

// --- operations

_t_PDEFont& requireFont(_t_PDEFont* font) {
  if (!font) throw HostError{kErrBadParameter, "font"};
  return *font;
}

CosObj descriptorOf(CosObj font) {
  const CosObj below = elementOf(entryOf(font, "DescendantFonts"_name), 0);
  return entryOf(isNull(below) ? font : below, "FontDescriptor"_name);
}

_t_PDEFont* fontCreateFromCosObj(CosObj dict) {
  if (!isDict(dict) || nameOf(entryOf(dict, "Subtype"_name)) == kNoAtom)
    throw HostError{kErrFailed, "no font"};
  auto font = std::make_unique<_t_PDEFont>();
  font->dict = dict;
  return font.release();
}

_t_PDEFont* fontCreateFromSysFontAndEncoding(_t_PDSysFont* source, _t_PDEEncoding* encoding, Atom name,
                                             u32 flags) {
  if (!source) throw HostError{kErrBadParameter, "system font"};
  auto font = std::make_unique<_t_PDEFont>();
  font->source = source;
  font->encoding = Counting<_t_PDEEncoding>::share(encoding);
  font->flags = flags;
  font->workshop = hostCos_DocCreate(0);
  font->dict = hostCos_NewDict(font->workshop, 1, 8);
  const Atom baseFont = name == kNoAtom ? hostCore_AtomFromString(source->psName.c_str()) : name;
  hostCos_DictPut(font->dict, "Type"_name, hostCos_NewName(font->workshop, 0, "Font"_name));
  hostCos_DictPut(font->dict, "BaseFont"_name, hostCos_NewName(font->workshop, 0, baseFont));
  if (!(flags & kFontCompleteLater)) FontMaker(*font).complete();
  return font.release();
}

_t_PDEFont* fontCreateFromSysFont(_t_PDSysFont* source, u32 flags) {
  return fontCreateFromSysFontAndEncoding(source, nullptr, kNoAtom, flags);
}

void fontEmbedNow(_t_PDEFont* font, _t_CosDoc*) {
  if (requireFont(font).source) FontMaker(*font).complete();
}

CosObj fontGetCosObj(_t_PDEFont* font) { return requireFont(font).dict; }

HostBool fontIsEmbedded(_t_PDEFont* font) {
  const CosObj descriptor = descriptorOf(requireFont(font).dict);
  for (Atom key : {"FontFile"_name, "FontFile2"_name, "FontFile3"_name})
    if (hostCos_DictKnown(descriptor, key)) return 1;
  return 0;
}

_t_PDEEncoding* encodingCreate(Atom, const char** glyphs) {
  auto encoding = std::make_unique<_t_PDEEncoding>();
  for (int code = 0; glyphs && code < 256; ++code)
    encoding->glyphs.emplace_back(glyphs[code] ? glyphs[code] : kNoGlyph);
  return encoding.release();
}

_t_PDEEncoding* encodingCreateFromCMap(Atom cmap) {
  auto encoding = std::make_unique<_t_PDEEncoding>();
  if (cmap != kNoAtom) encoding->cmap = hostCore_AtomGetString(cmap);
  return encoding.release();
}

i32 sysFontGetCreateFlags(_t_PDSysFont* source, _t_PDEEncoding* encoding) {
  constexpr i32 kNotWithThisEncoding = -1;
  if (!source || !encoding) return kNotWithThisEncoding;
  const Atom ordering = attributesOf(*source).cidOrdering;
  if (!encoding->glyphs.empty()) return ordering == kNoAtom ? 0 : kNotWithThisEncoding;
  if (encoding->cmap == kIdentity) return source->isCollection ? kNotWithThisEncoding : 0;
  constexpr struct {
    std::string_view cmap, ordering;
  } kCollections[] = {{"UniJIS", "Japan"}, {"UniCNS", "CNS"}, {"UniGB", "GB"}, {"UniKS", "Korea"}};
  const std::string_view own = ordering == kNoAtom ? "" : hostCore_AtomGetString(ordering);
  for (const auto& collection : kCollections)
    if (encoding->cmap.starts_with(collection.cmap) && own.starts_with(collection.ordering)) return 0;
  return kNotWithThisEncoding;
}

// A style stands behind a comma, or behind a hyphen; but a hyphen may also be part of the family's name.
std::string withoutStyle(const std::string& name) {
  constexpr const char* kStyles[] = {"Regular", "Roman", "Book",  "Thin",  "Light",  "Medium", "Demi",
                                     "Semi",    "Bold",  "Heavy", "Black", "Italic", "Oblique"};
  const std::string family = name.substr(0, name.find(','));
  const size_t hyphen = family.rfind('-');
  const auto isBehindHyphen = [&](const char* style) { return family.find(style, hyphen) != family.npos; };
  return std::ranges::any_of(kStyles, isBehindHyphen) ? family.substr(0, hyphen) : family;
}

Atom familyOf(CosObj descriptor, const FontIdentity& identity) {
  const CosObj entry = entryOf(descriptor, "FontFamily"_name);
  if (nameOf(entry) != kNoAtom) return nameOf(entry);
  const auto text = bytesOf(entry);
  const std::string family =
      text ? encode(readPdfString(*text).units, Encoding::Utf8) : withoutStyle(identity.name);
  return family.empty() ? kNoAtom : hostCore_AtomFromString(family.c_str());
}

// What the dictionary tells about a font that isn't installed here.
OSFontProperties propertiesOfDict(CosObj dict, const FontIdentity& identity) {
  const CosObj descriptor = descriptorOf(dict);
  const i32 flags = integerOf(entryOf(descriptor, "Flags"_name)).value_or(0);
  const Atom baseFont = nameOf(entryOf(dict, "BaseFont"_name));
  const std::string_view name = baseFont == kNoAtom ? "" : hostCore_AtomGetString(baseFont);
  const auto says = [&](std::string_view word) { return name.find(word) != name.npos; };
  OSFontProperties properties;
  properties.weight =
      u32(knownWeight(integerOf(entryOf(descriptor, "FontWeight"_name)).value_or(says("Bold") ? 700 : 400)));
  properties.italic = (flags & kItalic) || says("Italic") || says("Oblique");
  properties.script = scriptOfOrdering(identity.cidOrdering);
  if (!properties.script && flags & kSymbolic) properties.script = -1;
  properties.stretch = nameOf(entryOf(descriptor, "FontStretch"_name));
  if (flags & kSymbolic)
    properties.genericFamily = "Symbol"_name;
  else if (flags & kFixedPitch)
    properties.genericFamily = "monospace"_name;
  else if (flags & kSerif)
    properties.genericFamily = "serif"_name;
  properties.familyName = familyOf(descriptor, identity);
  return properties;
}

void fontGetOSProperties(_t_PDEFont* font, OSFontProperties* out, i32) {
  const _t_PDSysFont* installed = requireFont(font).source;
  if (!installed) installed = findSystemFont(identityOf(font).name);
  copyProperties(installed ? propertiesOf(*installed) : propertiesOfDict(font->dict, identityOf(font)), out);
}

const Provided providedToWrite{
    {hostPDFEditWrite_FontCreateFromCosObj, fontCreateFromCosObj},
    {hostPDFEditWrite_FontCreateFromSysFont, fontCreateFromSysFont},
    {hostPDFEditWrite_FontCreateFromSysFontAndEncoding, fontCreateFromSysFontAndEncoding},
    {hostPDFEditWrite_FontEmbedNow, fontEmbedNow},
    {hostPDFEditWrite_EncodingCreate, encodingCreate},
    {hostPDFEditWrite_EncodingCreateFromCMap, encodingCreateFromCMap},
    {hostPDFEditWrite_SysFontGetCreateFlags, sysFontGetCreateFlags},
};
const Provided providedToRead{
    {hostPDFEditRead_FontGetCosObj, fontGetCosObj},
    {hostPDFEditRead_FontIsEmbedded, fontIsEmbedded},
};
const Provided providedTools{{hostCoreTool_FontGetOSProperties, fontGetOSProperties}};

}  // namespace

FontIdentity identityOf(_t_PDEFont* font) {
  const CosObj dict = requireFont(font).dict;
  FontIdentity identity;
  identity.type = nameOf(entryOf(dict, "Subtype"_name));
  if (const Atom baseFont = nameOf(entryOf(dict, "BaseFont"_name)); baseFont != kNoAtom)
    identity.name = hostCore_AtomGetString(baseFont);
  if (identity.name.size() > 7 && identity.name[6] == '+') identity.name.erase(0, 7);
  const CosObj below = elementOf(entryOf(dict, "DescendantFonts"_name), 0);
  if (const auto ordering = bytesOf(entryOf(entryOf(below, "CIDSystemInfo"_name), "Ordering"_name)))
    identity.cidOrdering = hostCore_AtomFromString(ordering->c_str());
  return identity;
}

std::string unicodeMap(const std::map<u32, char32_t>& characters, int codeBytes) {
  const int digits = 2 * codeBytes;
  char line[48];
  std::snprintf(line, sizeof line, "<%0*X> <%0*X>\n", digits, 0u, digits, (1u << 8 * codeBytes) - 1);
  std::string map =
      "/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n/CMapName /Characters def\n"
      "/CMapType 2 def\n1 begincodespacerange\n" +
      std::string(line) + "endcodespacerange\n";
  constexpr size_t kMostInBlock = 100;
  size_t left = characters.size(), inBlock = 0;
  for (const auto& [code, character] : characters) {
    if (inBlock == 0) map += std::to_string(std::min(left, kMostInBlock)) + " beginbfchar\n";
    if (character > 0xFFFF)
      std::snprintf(line, sizeof line, "<%0*X> <%04X%04X>\n", digits, code,
                    unsigned(0xD7C0 + (character >> 10)), unsigned(0xDC00 + (character & 0x3FF)));
    else
      std::snprintf(line, sizeof line, "<%0*X> <%04X>\n", digits, code, unsigned(character));
    map += line;
    --left;
    if (++inBlock < kMostInBlock && left) continue;
    map += "endbfchar\n";
    inBlock = 0;
  }
  return map + "endcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n";
}

void copyProperties(const OSFontProperties& properties, OSFontProperties* out) {
  const u32 size = out->size;
  std::memcpy(static_cast<void*>(out), &properties, std::min<size_t>(size, sizeof properties));
  out->size = size;
}

}  // namespace host
