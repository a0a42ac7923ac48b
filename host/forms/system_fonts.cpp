/*
 * Lists the fonts installed on the system and answers questions about them. Fontconfig supplies
 * the list with names, weight and style, once, at the first use; FreeType opens a font file when
 * more is asked, such as embedding rights, character collection or classification. Handles point
 * into the list, which is not changed once it is built, and attributes read from a file are kept
 * by handle. Lookups go through the list in its sorted order and take the first match.
 */
#include "host/forms/system_fonts.h"

#include <fontconfig/fontconfig.h>
#include FT_CID_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cmath>
#include <cstring>
#include <unordered_map>
#include <vector>

#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/extra.h"
#include "host/core/provide.h"
#include "host/forms/editing_fonts.h"

namespace host {
namespace {

// Bits of the Flags in a PDF font descriptor.
enum FontFlag : u32 { kSymbolic = 4, kNonsymbolic = 32 };
enum Embedding : u32 { kAllowed = 0, kForbidden = 1, kRestricted = 2 };

Atom atomOf(const std::string& name) {
  return name.empty() ? kNoAtom : hostCore_AtomFromString(name.c_str());
}

// --- what fontconfig tells

std::string stringOf(FcPattern* pattern, const char* object) {
  FcChar8* text = nullptr;
  return FcPatternGetString(pattern, object, 0, &text) == FcResultMatch ? reinterpret_cast<const char*>(text)
                                                                        : "";
}

// Fontconfig gives integers as doubles too, so this reads properties of either type.
int numberOf(FcPattern* pattern, const char* object, int fallback) {
  double value = 0;
  return FcPatternGetDouble(pattern, object, 0, &value) == FcResultMatch ? int(std::lround(value)) : fallback;
}

// The widths rise, so the first one that isn't smaller wins: 80 lies between Condensed, 75, and
// SemiCondensed, 87, and gives the latter. Anything above the last counts as UltraExpanded.
const char* stretchName(int width) {
  constexpr struct {
    int width;
    const char* name;
  } kNames[] = {
      {FC_WIDTH_ULTRACONDENSED, "UltraCondensed"},
      {FC_WIDTH_EXTRACONDENSED, "ExtraCondensed"},
      {FC_WIDTH_CONDENSED, "Condensed"},
      {FC_WIDTH_SEMICONDENSED, "SemiCondensed"},
      {FC_WIDTH_NORMAL, "Normal"},
      {FC_WIDTH_SEMIEXPANDED, "SemiExpanded"},
      {FC_WIDTH_EXPANDED, "Expanded"},
      {FC_WIDTH_EXTRAEXPANDED, "ExtraExpanded"},
      {FC_WIDTH_ULTRAEXPANDED, "UltraExpanded"},
  };
  for (const auto& entry : kNames)
    if (width <= entry.width) return entry.name;
  return "UltraExpanded";
}

// Null for a font that can't be offered: one of another format, or one without a PostScript name
// or without both full name and family.
std::unique_ptr<_t_PDSysFont> readFont(FcPattern* pattern) {
  auto font = std::make_unique<_t_PDSysFont>();
  font->path = stringOf(pattern, FC_FILE);
  font->index = numberOf(pattern, FC_INDEX, 0);
  // The first font of a collection has index 0 like a font on its own, so the ending of the path
  // must tell.
  font->isCollection = font->index > 0 || font->path.ends_with(".ttc") || font->path.ends_with(".otc");
  const std::string format = stringOf(pattern, FC_FONTFORMAT);
  if (format == "Type 1")
    font->format = FontFormat::kType1;
  else if (format == "CFF")
    font->format = FontFormat::kCff;
  else if (format != "TrueType")
    return nullptr;
  font->family = stringOf(pattern, FC_FAMILY);
  font->fullName = stringOf(pattern, FC_FULLNAME);
  font->psName = stringOf(pattern, FC_POSTSCRIPT_NAME);
  if (font->fullName.empty()) font->fullName = font->family;
  if (font->fullName.empty() || font->psName.empty()) return nullptr;
  FcBool symbolic = FcFalse;
  font->isSymbolic = FcPatternGetBool(pattern, FC_SYMBOL, 0, &symbolic) == FcResultMatch && symbolic;
  // Oblique counts as italic.
  font->isItalic = numberOf(pattern, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN;
  font->isMonospaced = numberOf(pattern, FC_SPACING, FC_PROPORTIONAL) >= FC_MONO;
  // Fontconfig has its own scale, on which bold is 200; the conversion makes that 700.
  font->weight = knownWeight(FcWeightToOpenTypeDouble(numberOf(pattern, FC_WEIGHT, FC_WEIGHT_REGULAR)));
  font->stretch = stretchName(numberOf(pattern, FC_WIDTH, FC_WIDTH_NORMAL));
  return font;
}

using FontList = std::vector<std::unique_ptr<_t_PDSysFont>>;

// The handles live as long as the host.
const FontList& systemFonts() {
  static const FontList fonts = [] {
    FontList list;
    // Bitmap fonts and variable fonts are left out.
    FcPattern* all =
        FcPatternBuild(nullptr, FC_SCALABLE, FcTypeBool, FcTrue, FC_VARIABLE, FcTypeBool, FcFalse, nullptr);
    // The patterns found carry these properties and no others. What readFont asks for must be
    // named here, or it gets the fallback.
    FcObjectSet* wanted =
        FcObjectSetBuild(FC_FILE, FC_INDEX, FC_FONTFORMAT, FC_FAMILY, FC_FULLNAME, FC_POSTSCRIPT_NAME,
                         FC_SYMBOL, FC_SLANT, FC_SPACING, FC_WEIGHT, FC_WIDTH, nullptr);
    FcFontSet* found = FcFontList(nullptr, all, wanted);
    for (int i = 0; found && i < found->nfont; ++i)
      if (auto font = readFont(found->fonts[i])) list.push_back(std::move(font));
    // The strings were copied into the handles, so the patterns may go.
    if (found) FcFontSetDestroy(found);
    FcObjectSetDestroy(wanted);
    FcPatternDestroy(all);
    // Path and index settle equal names, so that the order, and with it the first match of a
    // lookup, doesn't depend on how fontconfig lists them.
    std::sort(list.begin(), list.end(), [](const auto& a, const auto& b) {
      return std::tie(a->fullName, a->path, a->index) < std::tie(b->fullName, b->path, b->index);
    });
    return list;
  }();
  return fonts;
}

// --- what the font file tells

FT_Library library() {
  static const FT_Library instance = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  return instance;
}

// Null for a face that couldn't be opened as well as for a font without this table.
const TT_OS2* os2Table(FT_Face face) {
  return static_cast<const TT_OS2*>(face ? FT_Get_Sfnt_Table(face, FT_SFNT_OS2) : nullptr);
}

u32 embeddingRights(const _t_PDSysFont& font, FT_Face face) {
  // One font of a collection is no file that could be embedded.
  if (!face || font.isCollection) return kForbidden;
  const FT_UShort rights = FT_Get_FSType_Flags(face);
  // The strictest right is tested first: a font that also allows preview and print stays
  // forbidden.
  if (rights & (FT_FSTYPE_RESTRICTED_LICENSE_EMBEDDING | FT_FSTYPE_BITMAP_EMBEDDING_ONLY)) return kForbidden;
  return rights & FT_FSTYPE_PREVIEW_AND_PRINT_EMBEDDING ? kRestricted : kAllowed;
}

// A file that can't be opened still gives names, flags and type from what fontconfig told; its
// embedding is then forbidden.
PDSysFontAttrs readAttributes(const _t_PDSysFont& font) {
  const OwnedFace face = openFace(font);
  PDSysFontAttrs attributes;
  attributes.name = atomOf(font.fullName);
  attributes.psName = atomOf(font.psName);
  attributes.flags = font.isSymbolic ? kSymbolic : kNonsymbolic;
  attributes.embedding = embeddingRights(font, face.get());
  attributes.technology = font.format == FontFormat::kType1      ? 1
                          : font.format == FontFormat::kTrueType ? 6
                                                                 : 7;
  attributes.type = hostCore_AtomFromString(font.format == FontFormat::kTrueType ? "TrueType" : "Type1");
  const char *registry = nullptr, *ordering = nullptr;
  FT_Int supplement = 0;
  // FreeType returns 0 for success. A font with character collections is known by this and becomes
  // Type0, whatever type was set above.
  if (face && !FT_Get_CID_Registry_Ordering_Supplement(face.get(), &registry, &ordering, &supplement) &&
      ordering) {
    attributes.type = hostCore_AtomFromString("Type0");
    attributes.cidOrdering = hostCore_AtomFromString(ordering);
  }
  return attributes;
}

// The cheap answers come first, so the file is opened only when fontconfig's flags don't decide.
// Null means that the font doesn't say.
const char* genericFamily(const _t_PDSysFont& font) {
  if (font.isSymbolic) return "Symbol";
  if (font.isMonospaced) return "monospace";
  const OwnedFace face = openFace(font);
  const TT_OS2* table = os2Table(face.get());
  if (!table) return nullptr;
  // The font's own classification: kind, then form of the serifs.
  const int kind = table->panose[0], serifs = table->panose[1];
  if (kind == 3) return "cursive";
  if (kind == 4) return "fantasy";
  // Kind 2 is Latin text. Serif forms 0 and 1 mean "any" and "no fit", so they tell nothing; 2 to
  // 10 have serifs, and from 11 on they have none.
  if (kind != 2 || serifs < 2) return nullptr;
  return serifs <= 10 ? "serif" : "sans-serif";
}

i32 scriptOf(const _t_PDSysFont& font) {
  // Bits of the code pages that a font says it covers.
  constexpr std::pair<int, i32> kCodePages[] = {{17, 1}, {20, 2}, {19, 3}, {21, 3}, {18, 25}};
  // The ordering names one script, while the code pages may claim several. Of those the first in
  // the table wins: a font with bits 18 and 20 gets 2, as 20 stands before 18.
  if (const i32 script = scriptOfOrdering(attributesOf(font).cidOrdering)) return script;
  const OwnedFace face = openFace(font);
  if (const TT_OS2* table = os2Table(face.get()))
    for (const auto& [bit, script] : kCodePages)
      if (table->ulCodePageRange1 >> bit & 1) return script;
  return font.isSymbolic ? -1 : 0;
}

// --- operations

_t_PDSysFont& requireFont(_t_PDSysFont* font) {
  if (!font) throw HostError{kErrBadParameter, "system font"};
  return *font;
}

// Stops as soon as the procedure returns 0.
void enumSysFonts(Callback<HostBool(_t_PDSysFont*, void*)> procedure, void* data) {
  for (const auto& font : systemFonts())
    if (!procedure(font.get(), data)) return;
}

// Compares the full name and nothing else of the attributes.
_t_PDSysFont* findByAttrs(const PDSysFontAttrs* wanted, i32, i32) {
  for (const auto& font : systemFonts())
    if (atomOf(font->fullName) == wanted->name) return font.get();
  return nullptr;
}

enum FontMatch : i32 { kByName = 1, kByNameTypeAndCharacters = 7 };

// The font is looked up by name; for any match but kByName, type and ordering must agree too. A
// mismatch ends the search instead of trying another font of that name.
_t_PDSysFont* findForFont(_t_PDEFont* font, i32 match) {
  const FontIdentity wanted = identityOf(font);
  _t_PDSysFont* found = findSystemFont(wanted.name);
  if (!found || match == kByName) return found;
  const PDSysFontAttrs& attributes = attributesOf(*found);
  return attributes.type == wanted.type && attributes.cidOrdering == wanted.cidOrdering ? found : nullptr;
}

void getAttrs(_t_PDSysFont* font, PDSysFontAttrs* out, i32 size) {
  // Copies no more than the caller has room for and no more than there is; a negative size counts
  // as 0.
  std::memcpy(static_cast<void*>(out), &attributesOf(requireFont(font)),
              std::min(size_t(std::max(size, 0)), sizeof(PDSysFontAttrs)));
}

Atom getNameAtom(_t_PDSysFont* font) { return atomOf(requireFont(font).fullName); }

// Points into the handle itself, which is why the release has nothing to free.
void* acquirePlatformData(_t_PDSysFont* font) { return requireFont(font).path.data(); }
void releasePlatformData(_t_PDSysFont*, void*) {}

void sysFontGetOSProperties(_t_PDSysFont* font, OSFontProperties* out) {
  copyProperties(propertiesOf(requireFont(font)), out);
}
Atom sysFontGetFamilyAtom(_t_PDSysFont* font) { return atomOf(requireFont(font).family); }
i8 sysFontGetStyle(_t_PDSysFont* font) {
  // Bold is 1, from a weight of 600 on, and italic 2: a font of weight 700 in italics gives 3.
  return i8((requireFont(font).weight >= 600 ? 1 : 0) + (font->isItalic ? 2 : 0));
}
void sysFontGetUIName(_t_PDSysFont* font, _t_QSTextRec* out) {
  hostQSExtra_TextSetEncoded(out, requireFont(font).family.c_str(), kPlatformEncoding);
}

const Provided provided{
    {hostPDSysFont_EnumSysFonts, enumSysFonts},
    {hostPDSysFont_FindByAttrs, findByAttrs},
    {hostPDSysFont_FindForFont, findForFont},
    {hostPDSysFont_GetAttrs, getAttrs},
    {hostPDSysFont_GetNameAtom, getNameAtom},
    {hostPDSysFont_AcquirePlatformData, acquirePlatformData},
    {hostPDSysFont_ReleasePlatformData, releasePlatformData},
};
const Provided providedTools{
    {hostCoreTool_SysFontGetOSProperties, sysFontGetOSProperties},
    {hostCoreTool_SysFontGetFamilyAtom, sysFontGetFamilyAtom},
    {hostCoreTool_SysFontGetStyle, sysFontGetStyle},
    {hostCoreTool_SysFontGetUIName, sysFontGetUIName},
};

}  // namespace

// An empty face stands for failure, since FreeType returns an error code other than 0.
OwnedFace openFace(const char* path, int index) {
  FT_Face face = nullptr;
  return OwnedFace(FT_New_Face(library(), path, index, &face) ? nullptr : face);
}

// FreeType reads from these bytes without copying them, so they must outlive the face.
OwnedFace openFaceInMemory(std::string_view program) {
  FT_Face face = nullptr;
  const auto* const bytes = reinterpret_cast<const FT_Byte*>(program.data());
  return OwnedFace(FT_New_Memory_Face(library(), bytes, FT_Long(program.size()), 0, &face) ? nullptr : face);
}

OwnedFace openFace(const _t_PDSysFont& font) { return openFace(font.path.c_str(), font.index); }

// Opens the file on the first call for a font and then answers from the map. The address can be
// the key because handles aren't freed, and the references stay valid as the map grows, which
// rehashing doesn't change.
const PDSysFontAttrs& attributesOf(const _t_PDSysFont& font) {
  static std::unordered_map<const _t_PDSysFont*, PDSysFontAttrs> known;
  auto at = known.find(&font);
  if (at == known.end()) at = known.emplace(&font, readAttributes(font)).first;
  return at->second;
}

// Rounds to whole hundreds from 100 to 900: 340 becomes 300, 350 becomes 400 and 1000 becomes 900.
int knownWeight(double weight) { return 100 * int(std::lround(std::clamp(weight, 100.0, 900.0) / 100)); }

// Compares beginnings, so the number behind the name doesn't matter: "Japan1" gives 1. 0 means no
// known script, and scriptOf then goes on to the code pages.
i32 scriptOfOrdering(Atom ordering) {
  constexpr std::pair<std::string_view, i32> kScripts[] = {
      {"Japan", 1}, {"CNS", 2}, {"Korea", 3}, {"GB", 25}};
  const std::string_view name = ordering == kNoAtom ? "" : hostCore_AtomGetString(ordering);
  for (const auto& [collection, script] : kScripts)
    if (name.starts_with(collection)) return script;
  return 0;
}

OSFontProperties propertiesOf(const _t_PDSysFont& font) {
  OSFontProperties properties;
  properties.weight = u32(font.weight);
  properties.italic = font.isItalic;
  properties.script = scriptOf(font);
  properties.stretch = hostCore_AtomFromString(font.stretch);
  // Without a generic family the field keeps its default.
  if (const char* generic = genericFamily(font)) properties.genericFamily = hostCore_AtomFromString(generic);
  properties.familyName = atomOf(font.family);
  return properties;
}

// Takes the full or the PostScript name, spelled exactly.
_t_PDSysFont* findSystemFont(std::string_view name) {
  for (const auto& font : systemFonts())
    if (font->fullName == name || font->psName == name) return font.get();
  return nullptr;
}

}  // namespace host
