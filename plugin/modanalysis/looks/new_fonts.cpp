#include "plugin/modanalysis/looks/new_fonts.h"

#include <algorithm>
#include <array>
#include <ranges>

#include "plugin/modanalysis/objects/scalars.h"

namespace modanalysis {
namespace {

LAZY_ATOM(CharProcs, "CharProcs")
LAZY_ATOM(Courier, "Courier")

constinit struct {
  CLazyAtom key;
  std::string_view values;
} kPlainFont[] = {
    {{.name = "Type"}, "Font"},
    {{.name = "Subtype"}, "Type1 TrueType"},
    {{.name = "BaseFont"},
     "Helvetica Helvetica-Bold Helvetica-Oblique Helvetica-BoldOblique Courier Courier-Bold Courier-Oblique "
     "Courier-BoldOblique Times-Roman Times-Bold Times-Italic Times-BoldItalic Symbol ZapfDingbats"},
    {{.name = "Encoding"}, "WinAnsiEncoding MacRomanEncoding StandardEncoding PDFDocEncoding"},
};

bool isPlainEntry(Atom key, CosObj value) {
  const auto entry = std::ranges::find_if(kPlainFont, [&](auto& known) { return known.key == key; });
  if (entry == std::end(kPlainFont) || nameOf(value) == kNoAtom) return false;
  const std::string_view name = hostCore_AtomGetString(nameOf(value));
  return std::ranges::any_of(std::views::split(entry->values, ' '),
                             [&](auto known) { return std::ranges::equal(known, name); });
}

// There are too few of them for two to have the same hash.
bool isPlainFont(CCosDict font) { return font.forEach(isPlainEntry); }

// A string there, such as a family, could make it look like any other font.
bool hasOnlyMetrics(CCosDict descriptor) {
  return isNull(descriptor) || (isDict(descriptor) && descriptor.forEach([](Atom key, CCosObj value) {
           return key == Type_K || key == FontName_K || isNumber(value) || isRectangle(value);
         }));
}

// Some programs add its metrics, which are easy to tell from made-up ones.
bool isCourier(CCosDict font) {
  constexpr double kWidth = 600;
  const std::vector<double> widths = numbersIn(entryOf(font, Widths_K));
  return isName(entryOf(font, BaseFont_K), Courier_K) && isName(entryOf(font, Subtype_K), Type1_K) &&
         std::ranges::count(widths, kWidth) == std::ssize(widths) &&
         font.forEach([](Atom key, CCosObj value) {
           return key == Widths_K || key == FirstChar_K || key == LastChar_K || isPlainEntry(key, value) ||
                  (key == FontDescriptor_K && hasOnlyMetrics(value));
         });
}

// One for text that every reader has.
bool isTextFont(CosObj font) {
  const Atom name = nameOf(entryOf(font, BaseFont_K));
  return isCourier(font) || (isPlainFont(font) && name != kNoAtom && name != Symbol_K &&
                             name != ZapfDingbats_K && isName(entryOf(font, Subtype_K), Type1_K));
}

// Also when a reader takes one for the other. What has no encoding is mostly in ASCII, as all encodings are.
bool showSameLetters(CosObj font, CosObj signedFont) {
  if (isPlainFont(font) && isPlainFont(signedFont)) return true;
  const Atom signedCodes = nameOf(entryOf(signedFont, Encoding_K));
  return isTextFont(font) && isTextFont(signedFont) &&
         (signedCodes == kNoAtom || signedCodes == nameOf(entryOf(font, Encoding_K)));
}

}  // namespace

// In other encodings poppler loses the letters that these lack.
bool isUsualSubstitute(CosObj font) {
  return isDict(font) && isName(entryOf(font, BaseFont_K), Helvetica_K) &&
         isName(entryOf(font, Encoding_K), WinAnsiEncoding_K) && isPlainFont(font);
}

bool NewFonts::mayDrawWith(CosObj font, Atom name, CosObj resources) {
  if (canBeMistaken(font, entryOf(resources, Font_K))) return false;
  return isNew(font) || (!has(font, CharProcs_K) && isAsSigned(font, name, resources));
}

bool NewFonts::areHarmlessBelow(CosObj appearance) {
  bool areHarmless = true;
  Objects met;
  walkBelow(appearance, [&](CCosObj object) {
    if (m_harmless.contains(object)) return false;
    if (object.isIndirect()) met.insert(object);
    const auto isHarmless = [&](Atom name, CCosObj font) {
      return !isDict(font) || mayDrawWith(font, name, object);
    };
    const CCosDict fonts = entryOf(object, Font_K);
    areHarmless = areHarmless && (!isDict(fonts) || fonts.forEach(isHarmless)) &&
                  std::ranges::all_of(elementsOf(fonts), std::bind_front(isHarmless, kNoAtom));
    return areHarmless && !m_current.hasOwnStep(object);
  });
  if (areHarmless) m_harmless.merge(met);
  return areHarmless;
}

// Fonts may share what their codes mean: no reader tells them apart by that.
bool NewFonts::isNew(CCosDict font) {
  const auto [known, isFirstTime] = m_new.try_emplace(font);
  if (isFirstTime)
    known->second = (!font.isIndirect() || m_sets.newObjects.contains(CPDFObjID(font))) &&
                    font.forEach([&](Atom key, CosObj value) {
                      return key == Encoding_K || key == ToUnicode_K || m_sets.isNewBelow(value);
                    });
  return known->second;
}

// Programs copy direct fonts of the form into the appearances that they make.
bool NewFonts::isAsSigned(CosObj font, Atom name, CosObj resources) {
  const auto fontIn = [&](CosObj place) { return entryOf(entryOf(place, Font_K), name); };
  const std::array signedFonts{m_revision.counterpartOf(font), fontIn(m_revision.counterpartOf(resources)),
                               entryOf(m_revision.counterpartOf(entryOf(resources, Font_K)), name),
                               fontIn(entryOf(m_revision.form, DR_K))};
  return std::ranges::any_of(signedFonts, [&](CosObj signedFont) {
    return m_comparison.CompareDirect(font, signedFont, Compared::kExact);
  });
}

// Where the fonts stand in an object of their own, readers go by its number.
bool NewFonts::canBeMistaken(CCosObj font, CCosObj fonts) {
  if (font.isIndirect() || fonts.isIndirect()) return false;
  // The signed ones may have been made to get the hash of a font that everybody uses.
  const std::vector<CosObj>& signedFonts = m_comparison.drawnResources().directFonts();
  const auto isSame = [&](CosObj signedFont) {
    return m_comparison.CompareDirect(font, signedFont, Compared::kExact);
  };
  return std::ranges::none_of(signedFonts, isSame) &&
         !std::ranges::all_of(signedFonts, std::bind_front(showSameLetters, font));
}

}  // namespace modanalysis
