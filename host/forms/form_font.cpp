#include "host/forms/form_font.h"

#include <algorithm>
#include <set>

#include "host/documents/font_codes.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/claimed_standards.h"
#include "host/forms/standard_widths.h"
#include "host/forms/system_fonts.h"

namespace host {
namespace {

// Without line ends, for which no font has a sign.
std::set<char32_t> differentLettersOf(std::u16string_view text) {
  std::set<char32_t> letters;
  for (char32_t letter : lettersOf(text))
    if (letter >= ' ') letters.insert(letter);
  return letters;
}

// Encodings of one byte have nothing beyond 16 bits.
std::u16string unitOf(char32_t letter) { return {letter > 0xFFFF ? u'\uFFFD' : char16_t(letter)}; }

// A field in one of these holds codes: its "4" is a tick.
bool isOfSymbols(std::string_view standardName) {
  return standardName == "Symbol" || standardName == "ZapfDingbats";
}

void enter(FormFont& font, CosObj dict, const std::string& resource) {
  _t_CosDoc* const document = hostCos_ObjGetDoc(dict);
  const CosObj fonts = hostCos_NewDict(document, 0, 1);
  hostCos_DictPut(fonts, hostCore_AtomFromString(resource.c_str()), dict);
  font.resources = hostCos_NewDict(document, 0, 1);
  hostCos_DictPut(font.resources, "Font"_name, fonts);
  font.text.resource = resource;
}

void readWidths(const FontCodes& codes, TextFont& out) {
  for (int code = 0; code < 256; ++code) {
    const u8 byte = u8(code);
    out.widths[code] = codes.read(&byte, 1).width;
  }
}

// --- a new font

FormFont standardFont(_t_CosDoc* document, std::string_view name) {
  const CosObj dict = hostCos_NewDict(document, 1, 4);
  const auto put = [&](Atom key, Atom value) {
    hostCos_DictPut(dict, key, hostCos_NewName(document, 0, value));
  };
  put("Type"_name, "Font"_name);
  put("Subtype"_name, "Type1"_name);
  put("BaseFont"_name, hostCore_AtomFromString(std::string(name).c_str()));
  if (!isOfSymbols(name)) put("Encoding"_name, "WinAnsiEncoding"_name);
  FormFont font;
  font.text = standardTextFont(name);
  // Our own widths are by another encoding, which agrees with this one in most letters.
  if (const auto codes = FontCodes::open(dict)) readWidths(*codes, font.text);
  enter(font, dict, std::string(standardFontShortName(name)));
  return font;
}

// --- the form's font

// Of an embedded font only a part may be there, whatever its encoding and its widths say. One that isn't
// embedded has them all, where it may be used.
bool programHas(CosObj font, const std::set<char32_t>& letters) {
  const CosObj descriptor = entryOf(font, "FontDescriptor"_name);
  for (const Atom key : {"FontFile"_name, "FontFile2"_name, "FontFile3"_name}) {
    const CosObj file = entryOf(descriptor, key);
    if (hostCos_ObjGetType(file) != kCosStream) continue;
    const std::string program = readStream(file);
    const OwnedFace face = openFaceInMemory(program);
    // Bar codes and the like have their signs in a private range.
    const bool isSymbolic = face && !face->charmap && !FT_Select_Charmap(face.get(), FT_ENCODING_MS_SYMBOL);
    return face && std::ranges::all_of(letters, [&](char32_t letter) {
             const FT_UInt glyph = FT_Get_Char_Index(face.get(), isSymbolic ? 0xF000 + letter : letter);
             return glyph && !FT_Load_Glyph(face.get(), glyph, FT_LOAD_NO_SCALE) &&
                    (face->glyph->outline.n_points > 0 || letter == ' ');
           });
  }
  return !claimedStandardsOf(hostCos_ObjGetDoc(font)).needEmbeddedFonts();
}

// Its codes are single bytes, and what they read as is what they show.
bool isPlain(CosObj font) {
  const Atom subtype = nameOf(entryOf(font, "Subtype"_name));
  const bool hasDifferences = !isNull(entryOf(entryOf(font, "Encoding"_name), "Differences"_name));
  return (subtype == "Type1"_name || subtype == "TrueType"_name) &&
         (!hasDifferences || isNull(entryOf(font, "ToUnicode"_name)));
}

bool readsBack(const FontCodes& codes, Encoding encoding, const std::set<char32_t>& letters) {
  return std::ranges::all_of(letters, [&](char32_t letter) {
    const u8 byte = u8(encode(unitOf(letter), encoding)[0]);
    const FontCodes::Code code = codes.read(&byte, 1);
    return code.text == unitOf(letter) && code.width > 0;
  });
}

std::optional<FormFont> fontWithLetters(CosObj dict, const char* resource, std::u16string_view shown) {
  const auto codes = isPlain(dict) ? FontCodes::open(dict) : nullptr;
  if (!codes) return std::nullopt;
  const std::set<char32_t> letters = differentLettersOf(shown);
  for (const Encoding encoding : {Encoding::WinAnsi, Encoding::PdfDoc}) {
    if (!readsBack(*codes, encoding, letters) || !programHas(dict, letters)) continue;
    FormFont font;
    font.encoding = encoding;
    readWidths(*codes, font.text);
    // A direct object has one holder only.
    enter(font, hostCos_ObjIsIndirect(dict) ? dict : hostCos_ObjCopy(dict, hostCos_ObjGetDoc(dict), 0),
          resource);
    return font;
  }
  return std::nullopt;
}

}  // namespace

std::string encodeLetters(std::u16string_view text, Encoding encoding) {
  std::u16string units;
  for (char32_t letter : lettersOf(text)) units += unitOf(letter);
  return encode(units, encoding);
}

std::string FormFont::encode(std::u16string_view shown) const {
  return drawn ? drawn->encode(shown) : encodeLetters(shown, encoding);
}

FormFont newFont(DrawnFonts& fonts, std::string_view standardName, std::u16string_view shown) {
  _t_CosDoc* const document = fonts.document();
  const std::set<char32_t> letters = differentLettersOf(shown);
  const bool isEnough =
      std::ranges::all_of(letters, [](char32_t letter) { return fits(unitOf(letter), Encoding::WinAnsi); });
  const bool mustBeEmbedded = claimedStandardsOf(document).needEmbeddedFonts() && !isOfSymbols(standardName);
  FormFont font;
  if (!isEnough || mustBeEmbedded)
    font.drawn = fonts.draw(shown, decode(font.encode(shown), font.encoding), standardName,
                            mustBeEmbedded ? DrawWhen::kHasAsManyToo : DrawWhen::kAddsLetters);
  if (font.drawn) {
    font.text = font.drawn->text;
    font.hasAllLetters =
        std::ranges::all_of(letters, [&](char32_t letter) { return font.drawn->codes.contains(letter); });
    enter(font, font.drawn->dict, "Drawn");
  } else {
    font = standardFont(document, standardName);
    font.hasAllLetters = isEnough;
  }
  return font;
}

FormFont formFont(DrawnFonts& fonts, Atom name, std::u16string_view shown) {
  const char* const resource = name == kNoAtom ? "Helv" : hostCore_AtomGetString(name);
  const CosObj form = entryOf(hostCos_DocGetRoot(fonts.document()), "QuenForm"_name);
  const CosObj dict =
      entryOf(entryOf(entryOf(form, "DR"_name), "Font"_name), hostCore_AtomFromString(resource));
  if (std::optional<FormFont> own = fontWithLetters(dict, resource, shown)) return std::move(*own);

  const Atom baseFont = nameOf(entryOf(dict, "BaseFont"_name));
  const std::string_view standard =
      standardFontName(baseFont == kNoAtom ? resource : hostCore_AtomGetString(baseFont));
  const bool isAscii = std::ranges::all_of(shown, [](char16_t unit) { return unit < 0x7F; });
  return newFont(fonts, standard.empty() || (isOfSymbols(standard) && !isAscii) ? "Helvetica" : standard,
                 shown);
}

}  // namespace host
