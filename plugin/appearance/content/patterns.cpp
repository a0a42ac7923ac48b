#include "plugin/appearance/content/patterns.h"

#include <algorithm>
#include <string>

#include "plugin/appearance/fonts/store_entries.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/flated_stream.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/geometry/geometry.h"

namespace {

constexpr i32 kTilingPattern = 1, kShadingPattern = 2;
constexpr i32 kUncoloured = 2, kFasterTiling = 3;
constexpr i32 kAxialShading = 2, kSampledFunction = 0;

struct PatternInfo {
  std::string_view name;
  i32 width = 0, height = 0, xStep = 0, yStep = 0;
  std::string_view content;
};

constexpr PatternInfo s_patternInfo[] = {
    {"squiggly", 10, 12, 10, 13, "q 1 i  1 J 1 j 1 w 10 M []0 d 0 1 m 5 11 l 10 1 l S Q "},
    {"nehatch", 2, 2, 2, 2,
     "q 1 i  1 J 1 j 0.25 w 10 M []0 d -4 -4 m 6 6 l -2 -4 m 8 6 l -6 -4 m 4 6 l S Q "},
    {"nwhatch", 2, 2, 2, 2,
     "q 1 i  1 J 1 j 0.25 w 10 M []0 d 6 -4 m -4 6 l 8 -4 m -2 6 l 4 -4 m -6 6 l S Q "},
    {"vhatch", 2, 2, 2, 2, "q 1 i  1 J 1 j 0.25 w 10 M []0 d 1 -2 m 1 4 l S Q "},
    {"hhatch", 2, 2, 2, 2, "q 1 i  1 J 1 j 0.25 w 10 M []0 d -2 1 m 4 1 l S Q "},
};

const PatternInfo* findPattern(Atom name) {
  const auto* row = std::ranges::find(s_patternInfo, hostCore_AtomGetString(name), &PatternInfo::name);
  return row == std::end(s_patternInfo) ? nullptr : row;
}

Atom patternSpaceName(Atom base) {
  return hostCore_AtomFromString((std::string("Pattern+") + hostCore_AtomGetString(base)).c_str());
}

CosObj newIntegers(CCosDoc doc, std::initializer_list<i32> numbers) {
  const CCosArray array = doc.newArray(static_cast<i32>(numbers.size()));
  for (const i32 number : numbers) array.put(array.size(), doc.newInteger(number));
  return array;
}

miBasicString rgbSamples(std::span<const _t_PDColorValueRec> colours) {
  miBasicString samples;
  for (_t_PDColorValueRec colour : colours) {
    QFPDColorValueConvert(&colour, kRGB);
    for (const QSFixed component : std::span(colour.value).first(3))
      samples += static_cast<char>(saturate<u8>(hostQuenSupport_FixedMul(component, 255 * kFixedOne) >> 16));
  }
  return samples;
}

}  // namespace

// --- tiling patterns ---

CosObj PatternNew(CosObj dict, Atom name) {
  const PatternInfo* info = findPattern(name);
  if (!info) return {};
  const CCosDoc doc(dict);
  const CCosStream pattern = createCosStreamOfBytes(doc, info->content);
  pattern.put(Type_K, doc.newName(Pattern_K));
  pattern.put(PatternType_K, doc.newInteger(kTilingPattern));
  pattern.put(PaintType_K, doc.newInteger(kUncoloured));
  pattern.put(TilingType_K, doc.newInteger(kFasterTiling));
  pattern.put(XStep_K, doc.newFixed(info->xStep * kFixedOne));
  pattern.put(YStep_K, doc.newFixed(info->yStep * kFixedOne));
  const _t_QSFixedRect box{0, info->height * kFixedOne, info->width * kFixedOne, 0};
  PICosPutRect(doc, pattern, BBox_K, &box);
  const CCosArray procedures = PICosArrayEnsure(PICosDictEnsure(pattern, Resources_K), ProcSet_K, false);
  procedures.put(0, doc.newName(PDF_K));
  CCosDict(dict).put(name, pattern);
  return pattern;
}

CosObj PatternGet(CosObj resources, Atom name) { return getStoreEntry(resources, Pattern_K, name); }

CosObj PatternGetOrNew(CosObj resources, Atom name) {
  const CosObj pattern = PatternGet(resources, name);
  if (pattern != CosObj() || !findPattern(name)) return pattern;
  return PatternNew(PICosDictEnsure(resources, Pattern_K), name);
}

void PatternDelete(CosObj resources, Atom name) { removeStoreEntry(resources, Pattern_K, name); }

// --- colour spaces ---

CosObj SimplePatternColorSpaceNew(CosObj resources, Atom base) {
  const CCosDoc doc(resources);
  const CCosArray space = doc.newArray(2, true);
  space.put(0, doc.newName(Pattern_K));
  space.put(1, doc.newName(base));
  CCosDict(PICosDictEnsure(resources, ColorSpace_K)).put(patternSpaceName(base), space);
  return space;
}

CosObj SimplePatternColorSpaceGetOrNew(CosObj resources, Atom base) {
  const CosObj space = ColorSpaceGet(resources, patternSpaceName(base));
  return space != CosObj() ? space : SimplePatternColorSpaceNew(resources, base);
}

CosObj ColorSpaceGet(CosObj resources, Atom name) { return getStoreEntry(resources, ColorSpace_K, name); }

void ColorSpaceDelete(CosObj resources, Atom name) { removeStoreEntry(resources, ColorSpace_K, name); }

// --- shading ---

CosObj SimpleAxialShadePatternNew(CosObj object, std::span<const _t_PDColorValueRec> colours) {
  const CCosDoc doc(object);
  const CCosDict pattern = doc.newDict(3, true);
  pattern.put(Type_K, doc.newName(Pattern_K));
  pattern.put(PatternType_K, doc.newInteger(kShadingPattern));
  pattern.put(Shading_K, SimpleAxialShadingNew(doc, colours));
  return pattern;
}

CosObj SimpleAxialShadingNew(_t_CosDoc* doc, std::span<const _t_PDColorValueRec> colours) {
  const CCosDoc in(doc);
  const CCosDict shading = in.newDict(4);
  shading.put(ShadingType_K, in.newInteger(kAxialShading));
  shading.put(ColorSpace_K, in.newName(DeviceRGB_K));
  shading.put(Coords_K, newIntegers(doc, {0, 0, 0, 1000}));
  shading.put(Function_K, RGBSampledFunctionNew(doc, colours));
  return shading;
}

CosObj RGBSampledFunctionNew(_t_CosDoc* doc, std::span<const _t_PDColorValueRec> colours) {
  const CCosDoc in(doc);
  const CCosStream function = createCosStreamOfBytes(doc, rgbSamples(colours));
  function.put(FunctionType_K, in.newInteger(kSampledFunction));
  function.put(Domain_K, newIntegers(doc, {0, 1}));
  function.put(Range_K, newIntegers(doc, {0, 1, 0, 1, 0, 1}));
  function.put(Size_K, newIntegers(doc, {saturate<i32>(colours.size())}));
  function.put(BitsPerSample_K, in.newInteger(8));
  return function;
}
