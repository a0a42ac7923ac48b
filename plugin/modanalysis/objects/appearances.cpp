#include "plugin/modanalysis/objects/appearances.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>

#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/modanalysis/objects/drawing_reach.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

LAZY_ATOM(CharProcs, "CharProcs")
LAZY_ATOM(DescendantFonts, "DescendantFonts")
LAZY_ATOM(G, "G")
LAZY_ATOM(ItalicAngle, "ItalicAngle")
LAZY_ATOM(LW, "LW")
LAZY_ATOM(ML, "ML")
LAZY_ATOM(None, "None")

std::vector<double> matrixOf(CosObj form) {
  return has(form, Matrix_K) ? numbersIn(entryOf(form, Matrix_K)) : std::vector<double>{1, 0, 0, 1, 0, 0};
}

// In widths of a box. Where readers come back from farther away, they have rounded.
constexpr double kFarthest = 1e4;

// Whether all readers clip what the form draws to its /BBox. Some take one without area for none, and one
// without limits too, and they round one that is far away.
bool isClipped(CosObj form) {
  constexpr double kNarrowest = 0.01, kWidest = 1e9;
  const std::vector<double> box = numbersIn(entryOf(form, BBox_K)), m = matrixOf(form);
  if (box.size() != 4 || m.size() != 6) return false;
  const double width = std::abs(box[2] - box[0]), height = std::abs(box[3] - box[1]);
  const double x = (box[0] + box[2]) / 2, y = (box[1] + box[3]) / 2;
  const auto isReal = [&](double a, double c, double e) {
    const double side = std::abs(a) * width + std::abs(c) * height;
    return side >= kNarrowest && side <= kWidest &&
           side * kFarthest >= std::abs(a * x + c * y + e) + side / 2;
  };
  return isReal(m[0], m[2], m[4]) && isReal(m[1], m[3], m[5]) &&
         std::abs(m[0] * m[3] - m[1] * m[2]) * width * height >= kNarrowest * kNarrowest;
}

double numberAt(CosObj dict, Atom key) {
  const CCosFixed number = entryOf(dict, key);
  return isNumber(number) ? static_cast<double>(number.value()) / kFixedOne : 0;
}

// How far aside the top of a letter may be drawn, as a part of its size. When a reader can't use the font
// itself, it leans the letters of another one, but reckons with upright ones.
double leanOf(CosObj font) {
  constexpr double kSteepest = 30, kDegree = std::numbers::pi / 180;
  const CCosArray descendants = entryOf(font, DescendantFonts_K);
  const CosObj described = isArray(descendants) ? descendants.get(0) : font;
  const double angle = numberAt(entryOf(described, FontDescriptor_K), ItalicAngle_K);
  return std::tan(std::clamp(-angle, 0., kSteepest) * kDegree);
}

}  // namespace

// Through all that one appearance draws.
class Appearances::Search {
 public:
  Search(Appearances& owner, CosObj widget) : m_owner(owner), m_widget(widget) {}

  bool staysInside(CosObj appearance) {
    add(appearance, {});
    while (!m_waiting.empty()) {
      const auto [content, resources] = m_waiting.back();
      m_waiting.pop_back();
      if (!read(content, resources)) return false;
    }
    return !(m_paints && m_isUnclipped) && mayWriteWithStrayFonts() && !isTooLargeFor(appearance);
  }

 private:
  // Without resources of its own it has those of what draws it.
  void add(CosObj content, CosObj outer) {
    const CosObj resources = has(content, Resources_K) ? entryOf(content, Resources_K) : outer;
    if (!isNull(content) && m_seen[content].insert(resources).second)
      m_waiting.emplace_back(content, resources);
  }

  bool read(CosObj streamOrString, CosObj resources) {
    const AppearanceContent& content = m_owner.contentOf(streamOrString);
    m_resources.insert(resources);
    m_paints |= content.paints;
    const bool draws = content.paints || std::ranges::any_of(content.uses, isOfObjects);
    m_isUnclipped |= draws && isStream(streamOrString) && !isClipped(streamOrString);
    m_largestLetter = std::max(m_largestLetter, content.largestLetter);
    m_thickestCurve = std::max(m_thickestCurve, content.thickestCurve);
    m_farthestOrigin = std::max(m_farthestOrigin, content.farthestOrigin);
    return content.isSound && !has(streamOrString, OC_K) && !leavesMaskOn(content, resources) &&
           std::ranges::all_of(content.uses, [&](const auto& use) {
             return follow(content, use.first, use.second, resources);
           });
  }

  // Readers round the outlines of letters, so a speck in a huge one is drawn elsewhere. They reckon that a
  // curve has no width, and that letters are upright.
  bool isTooLargeFor(CosObj appearance) const {
    constexpr double kLargestLetter = 20, kThickestCurve = 1. / 6, kFarthestLean = 1. / 2;
    const std::vector<double> box = numbersIn(entryOf(appearance, BBox_K));
    if (box.size() != 4) return false;
    const auto [narrow, wide] = std::minmax({std::abs(box[2] - box[0]), std::abs(box[3] - box[1])});
    return m_largestLetter * m_enlargement > kLargestLetter * wide ||
           m_largestLetter * m_enlargement * m_steepestLean > kFarthestLean * narrow ||
           m_farthestOrigin * m_enlargement > kFarthest * wide ||
           m_thickestCurve * m_enlargement > kThickestCurve * narrow;
  }

  static bool isOfObjects(const std::pair<Atom, Atom>& use) { return use.first == XObject_K; }

  // Some readers then draw past the edges of the appearance.
  static bool leavesMaskOn(const AppearanceContent& content, CosObj resources) {
    CCosObj mask;
    for (const Atom name : content.lastingStates) {
      const CosObj state = entryOf(entryOf(resources, ExtGState_K), name);
      if (has(state, SMask_K)) mask = entryOf(state, SMask_K);
    }
    return !isNull(mask) && !isName(mask, None_K);
  }

  bool follow(const AppearanceContent& content, Atom category, Atom name, CosObj resources) {
    const CCosObj used = entryOf(entryOf(resources, category), name);
    if (category == Font_K) {
      if (!isDict(used)) m_strayFonts.emplace(name, &content);
      return mayWriteWith(used, name, resources, content);
    }
    if (category == ExtGState_K) {
      add(entryOf(entryOf(used, SMask_K), G_K), resources);
      return isDict(used) && keepsLines(used, content);
    }
    const bool isImage = category == XObject_K && isName(entryOf(used, Subtype_K), Image_K);
    m_paints |= isImage;
    if (isStream(used) && !isImage) add(used, resources);
    if (category == XObject_K && !isImage) placeForm(used, content.enlargements.at(name));
    return (isStream(used) || (category == Pattern_K && isDict(used))) && !has(used, OC_K);
  }

  // As far as the operators for the same are followed.
  bool keepsLines(CosObj state, const AppearanceContent& content) {
    if (content.thickestCurve > 0) m_thickestCurve = std::max(m_thickestCurve, numberAt(state, LW_K));
    return !has(state, Font_K) && numberAt(state, ML_K) <= kLargestMitre;
  }

  // In content that enlarges it already.
  void placeForm(CosObj form, double enlargement) {
    constexpr size_t kFactors = 4;
    const std::vector<double> matrix = matrixOf(form);
    double largest = 0;
    for (size_t i = 0; i < matrix.size(); ++i) {
      double& known = i < kFactors ? largest : m_farthestOrigin;
      known = std::max(known, std::abs(matrix[i]));
    }
    m_enlargement *= std::max(largest * enlargement, 1.);
  }

  bool mayWriteWith(CosObj font, Atom name, CosObj resources, const AppearanceContent& content) {
    if (!isDict(font)) return true;
    m_steepestLean = std::max(m_steepestLean, leanOf(font));
    const auto isSoundGlyph = [&](CosObj glyph) { return m_owner.contentOf(glyph).isSoundGlyph; };
    const auto text = content.texts.find(name);
    const bool showsAll =
        has(font, CharProcs_K)
            ? std::ranges::all_of(membersOf(entryOf(font, CharProcs_K)), isSoundGlyph)
            : text == content.texts.end() || !m_owner.m_missingLetters.areAmong(text->second, font);
    return showsAll && m_owner.m_fonts.mayDrawWith(font, name, resources);
  }

  // Honest appearances name fonts that they don't have. Each reader looks for those somewhere else.
  bool mayWriteWithStrayFonts() {
    if (m_strayFonts.empty()) return true;
    const Revision& document = m_owner.m_document;
    m_resources.insert({GetInheritedValue(m_widget, DR_K), entryOf(document.form, DR_K)});
    if (const TreePage* page = document.pageOf(m_widget))
      m_resources.insert({page->inherited(Resources_K), FindKey(page->dict, Resources_K)});
    return std::ranges::all_of(m_resources, [&](CosObj resources) {
      return std::ranges::all_of(m_strayFonts, [&](const auto& stray) {
        const auto& [name, content] = stray;
        return mayWriteWith(entryOf(entryOf(resources, Font_K), name), name, resources, *content);
      });
    });
  }

  Appearances& m_owner;
  const CosObj m_widget;
  std::vector<std::pair<CosObj, CosObj>> m_waiting;
  std::unordered_map<CosObj, Objects, CosObjHash> m_seen;  // each with its resources
  Objects m_resources;
  std::set<std::pair<Atom, const AppearanceContent*>> m_strayFonts;  // with what is written in them
  bool m_paints = false, m_isUnclipped = false;
  double m_largestLetter = 0, m_thickestCurve = 0, m_farthestOrigin = 0, m_steepestLean = 0;
  double m_enlargement = 1;  // of all forms together
};

bool Appearances::staysInside(CosObj appearance, CosObj widget) {
  return !changesPage(appearance, widget) && Search(*this, widget).staysInside(appearance);
}

// Once anything on it could blend, some readers draw a page in another way. That shows where it overprints,
// or where its glyphs blend.
bool Appearances::changesPage(CosObj appearance, CosObj widget) {
  const TreePage* page = m_document.pageOf(widget);
  if (!page || !effectsOf(entryOf(appearance, Resources_K)).blend) return false;
  const PageEffects& ofPage = effectsOf(page->inherited(Resources_K));
  return (ofPage.overprint || ofPage.glyphsBlend) && !ofPage.blend && !blends(page->dict);
}

const PageEffects& Appearances::effectsOf(CosObj resources) {
  const auto [known, isNew] = m_effects.try_emplace(resources);
  if (isNew) known->second = pageEffectsBelow(resources, m_document);
  return known->second;
}

const AppearanceContent& Appearances::contentOf(CosObj streamOrString) {
  const auto [known, isNew] = m_contents.try_emplace(streamOrString);
  if (!isNew) return known->second;
  const CCosString string = streamOrString;
  const std::optional<std::string> text =
      string.getType() == kCosString ? std::string(string.value()) : soundContentOf(streamOrString);
  if (text) known->second = readAppearanceContent(*text);
  return known->second;
}

}  // namespace modanalysis
