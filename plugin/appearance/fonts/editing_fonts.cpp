/*
 * Asks the host to make fonts out of installed ones, either copied into a document as a dictionary
 * or handed out as an editing font. Each way first settles an encoding, held in FontEncoding with
 * the host's flags for it, and then goes through newFont, which falls back to the font's own
 * encoding where the chosen one doesn't suit. Errors of the host mostly end as a null result; the
 * lack of an Asian language is kept apart by the table of languages, so that callers can recognise
 * it.
 */
#include "plugin/appearance/fonts/editing_fonts.h"

#include <algorithm>
#include <string_view>

#include "host/api/pdmodel.h"
#include "plugin/appearance/fonts/font_descriptor.h"
#include "plugin/appearance/fonts/known_fonts.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/core/wait_cursor.h"
#include "plugin/foundation/base/atoms.h"

namespace {

using EditingFont = EditingObject<_t_PDEFont>;

// --- languages ---

struct Language {
  std::string_view ordering;  // how the names of its collections begin
  // A reference to the lazy atom, which is turned into a real one only when an encoding is made.
  CLazyAtom& encoding;
  // Raised in place of the general kErrNoLanguage, and recognised again by isMissingLanguage.
  HostErrorCode missing;
};
constexpr Language kLanguages[] = {
    {"Japan", KanjiEncoding_K, kErrNoJapanese},
    {"CNS", CHTEncoding_K, kErrNoTraditionalChinese},
    {"GB", CHSEncoding_K, kErrNoSimplifiedChinese},
    {"Korea", KOREncoding_K, kErrNoKorean},
};

// Compares only the beginning, so "Japan1" finds the row of "Japan". Null for kNoAtom and for a
// collection of none of these languages, such as "Identity".
const Language* languageOf(Atom ordering) {
  if (ordering == kNoAtom) return nullptr;
  const std::string_view name = hostCore_AtomGetString(ordering);
  for (const Language& language : kLanguages)
    if (name.starts_with(language.ordering)) return &language;
  return nullptr;
}

// The same code of the same error system, however severe.
bool isError(const HostError& error, HostErrorCode code) {
  // Keeps the low 24 bits and drops the severity in the top 8: 0x01000005 and 0x02000005 count as
  // the same error.
  constexpr i32 kSystemAndCode = 0xFFFFFF;
  return (error.code & kSystemAndCode) == (code & kSystemAndCode);
}

// --- encodings ---

// An encoding, and the flags with which the host wants a font made in it.
struct FontEncoding {
  // Also the state of a FontEncoding made without arguments, so passing {} to newFont asks for the
  // font's own encoding.
  static constexpr i32 kUnsuitable = -1;

  FontEncoding() = default;
  FontEncoding(_t_PDSysFont* font, EditingObject<_t_PDEEncoding> made)
      : encoding(std::move(made)), flags(hostPDFEditWrite_SysFontGetCreateFlags(font, encoding.get())) {}
  bool suitsFont() const { return flags != kUnsuitable; }

  // Must stay declared before the flags: members are initialised in the order of declaration, and
  // the constructor reads this one to get the flags.
  EditingObject<_t_PDEEncoding> encoding;
  i32 flags = kUnsuitable;
};

FontEncoding collectionEncoding(_t_PDSysFont* font, Atom ordering) {
  return guard([&] { return FontEncoding(font, CreateSysEncodingFromOrdering(ordering)); },
               [&](const HostError& error) {
                 // Any other failure only costs the encoding; the font is then made in its own.
                 if (!isError(error, kErrNoLanguage)) return FontEncoding();
                 const Language* const language = languageOf(ordering);
                 // The language is named where the collection tells it; otherwise the host's code
                 // is raised again as it came.
                 hostCore_Raise(language ? language->missing : error.code);
               });
}

FontEncoding defaultEncoding(_t_PDSysFont* font) {
  const char** const glyphs = hostPDModel_GetDefaultEncodingVector();
  return {font, EditingObject<_t_PDEEncoding>(hostPDFEditWrite_EncodingCreate(kNoAtom, glyphs))};
}

// --- fonts ---

u32 embeddingFlags(const PDSysFontAttrs& font) {
  // The host is told which text fonts are of a newer technology than Type 1.
  constexpr u32 kNewerTextFont = 0x100, kFirstNewer = 6, kLastNewer = 8;
  // A font of technology 7 gets the extra flag, but not when it is marked symbolic.
  const bool isNewer = font.technology >= kFirstNewer && font.technology <= kLastNewer;
  return kFontEmbed | (isNewer && !(font.flags & kSysFontSymbolic) ? kNewerTextFont : 0);
}

// In the font's own encoding where this one doesn't suit it.
EditingFont newFont(_t_PDSysFont* font, const FontEncoding& with, u32 flags) {
  // This test also protects the cast below, since -1 as unsigned would set every flag.
  if (!with.suitsFont()) return EditingFont(hostPDFEditWrite_FontCreateFromSysFont(font, flags));
  return EditingFont(hostPDFEditWrite_FontCreateFromSysFontAndEncoding(font, with.encoding.get(), kNoAtom,
                                                                       static_cast<u32>(with.flags) | flags));
}

// Works in two steps: the font is made with its completion put off, then completed at once. That
// holds for fonts that aren't to be embedded too.
EditingFont newCompleteFont(_t_PDSysFont* font, const FontEncoding& with, u32 flags) {
  EditingFont made = newFont(font, with, flags | kFontCompleteLater);
  hostPDFEditWrite_FontEmbedNow(made.get(), nullptr);
  return made;
}

// The null object when the host raises.
CosObj newFontIn(_t_CosDoc* document, _t_PDSysFont* font, const FontEncoding& with, u32 flags) {
  return guard(
      [&] {
        const EditingFont made = newCompleteFont(font, with, flags);
        return hostCos_ObjCopy(hostPDFEditRead_FontGetCosObj(made.get()), document, 1);
      },
      fail(CosObj()));
}

// Needs a font without any restriction on embedding, even when `embed` is false, and one that
// suits the CMap. An embedded one is made as a subset and skips the completing step of
// newCompleteFont. The character collection is corrected last, in the dictionary of the finished
// font.
EditingFont newIdentityFont(_t_PDSysFont* font, bool embed) {
  if (sysFontAttributes(font).embedding != 0) return nullptr;
  const Atom cmap = hostCore_AtomFromString("Identity-H");
  const FontEncoding with(font, EditingObject<_t_PDEEncoding>(hostPDFEditWrite_EncodingCreateFromCMap(cmap)));
  if (!with.suitsFont()) return nullptr;
  EditingFont made = embed ? newFont(font, with, kFontEmbedSubset) : newCompleteFont(font, with, 0);
  FixUpCIDSystemInfoForIdentityFont(hostPDFEditRead_FontGetCosObj(made.get()));
  return made;
}

// A CID font gets the encoding of its collection and ignores `embed`. For others the file goes
// along only when the attributes show no restriction, and the empty encoding makes newFont use the
// font's own.
EditingFont newFontInOwnEncoding(_t_PDSysFont* font, bool embed) {
  const PDSysFontAttrs attributes = sysFontAttributes(font);
  if (attributes.cidOrdering != kNoAtom)
    return newCompleteFont(font, {font, CreateSysEncodingFromOrdering(attributes.cidOrdering)}, 0);
  const bool isEmbedded = embed && attributes.embedding == 0;
  return newCompleteFont(font, {}, isEmbedded ? embeddingFlags(attributes) : kFontDoNotEmbed);
}

}  // namespace

CosObj PDECosObjFromPDSysFont(_t_PDSysFont* font, _t_CosDoc* document, bool embed) {
  const WaitCursor cursor;
  const PDSysFontAttrs attributes = sysFontAttributes(font);
  const bool isCIDFont = attributes.cidOrdering != kNoAtom;
  // Settled before newFontIn is called, because the guard in there would turn the error for a
  // missing language into a null object. A symbolic font keeps this empty encoding, and so its
  // own.
  FontEncoding encoding;
  if (isCIDFont)
    encoding = collectionEncoding(font, attributes.cidOrdering);
  else if (isSimpleTextFont(font))
    encoding = defaultEncoding(font);

  // The embedded font is made in its own encoding; the one chosen above serves only the font
  // without its file. When embedding fails, control falls through to that one.
  if (embed && !isCIDFont && LegalToEmbedThisSysFont(font, kEmbedForEditing)) {
    const CosObj embedded = newFontIn(document, font, {}, embeddingFlags(attributes));
    if (embedded != CosObj()) return embedded;
  }
  return newFontIn(document, font, encoding, kFontDoNotEmbed);
}

// A collection of no listed language still reaches the host, with kNoAtom as the name of the CMap.
EditingObject<_t_PDEEncoding> CreateSysEncodingFromOrdering(Atom ordering) {
  const Language* const language = languageOf(ordering);
  return EditingObject<_t_PDEEncoding>(
      hostPDFEditWrite_EncodingCreateFromCMap(language ? Atom(language->encoding) : kNoAtom));
}

EditingFont FontNewFromSysFontAndEncoding(_t_PDSysFont* font, i32 kind, bool embed) {
  return guard(
      [&] {
        return kind == kIdentityEncoding ? newIdentityFont(font, embed) : newFontInOwnEncoding(font, embed);
      },
      fail(nullptr));
}

EditingFont FontNew_Identity(Atom name, bool matchByPostScriptName) {
  if (name == kNoAtom || FontGetType(name) != kUnknownFont) return nullptr;
  return guard(
      [&] {
        const EditingObject<_t_PDSysFont> font = findSysFont(name, matchByPostScriptName);
        return font ? FontNewFromSysFontAndEncoding(font.get(), kIdentityEncoding, true) : nullptr;
      },
      [](const HostError& error) {
        // Thrown on from inside the handler, while every other error becomes null.
        if (isMissingLanguage(error)) throw error;
        return nullptr;
      });
}

bool isSimpleTextFont(_t_PDSysFont* font) {
  const PDSysFontAttrs attributes = sysFontAttributes(font);
  const bool isComposite =
      attributes.type == Type0_K || attributes.type == hostCore_AtomFromString("DorvixFont");
  // The font has to be marked nonsymbolic. One with neither mark doesn't count as a text font,
  // though embeddingFlags wouldn't treat it as symbolic.
  return !isComposite && (attributes.flags & kSysFontNonsymbolic);
}

bool isMissingLanguage(const HostError& error) {
  return std::ranges::any_of(kLanguages,
                             [&](const Language& language) { return isError(error, language.missing); });
}
