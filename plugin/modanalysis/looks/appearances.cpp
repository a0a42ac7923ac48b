#include "plugin/modanalysis/looks/appearances.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>

#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/modanalysis/looks/drawable.h"
#include "plugin/modanalysis/looks/drawing_reach.h"
#include "plugin/modanalysis/looks/images.h"
#include "plugin/modanalysis/objects/content_tokens.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

LAZY_ATOM(CharProcs, "CharProcs")
LAZY_ATOM(DescendantFonts, "DescendantFonts")
LAZY_ATOM(FontMatrix, "FontMatrix")
LAZY_ATOM(G, "G")
LAZY_ATOM(ItalicAngle, "ItalicAngle")
LAZY_ATOM(LW, "LW")
LAZY_ATOM(ML, "ML")
LAZY_ATOM(None, "None")
LAZY_ATOM(TR, "TR")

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

// As "12 0 R". Some readers follow that, and repair the file when it leads nowhere.
bool refersToObjects(std::string_view content) {
  ContentTokens tokens(content);
  ContentToken token = tokens.next();
  while (token.kind != ContentToken::kEnd && !(token.kind == ContentToken::kOperator && token.text == "R"))
    token = tokens.next();
  return token.kind != ContentToken::kEnd;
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

// One without a sound matrix isn't clipped, and so not let through.
Placement placementOf(CosObj form) {
  const std::vector<double> m = matrixOf(form);
  const bool isSound =
      m.size() == 6 && std::ranges::none_of(m, [](double number) { return std::isnan(number); });
  return isSound ? Placement{m[0], m[1], m[2], m[3], m[4], m[5]} : Placement{};
}

// Ghostscript does so with the look of an invisible signature, and MuPDF where it has no rectangle.
bool isDrawnInOwnSize(CosObj widget) {
  const CCosObj rect = entryOf(widget, Rect_K);
  return isSignatureField(widget) && (!isRectangle(rect) || hasNoArea(rect));
}

bool isImage(CosObj object) { return isName(entryOf(object, Subtype_K), Image_K); }

// By readers, which then go on. The box is that of the content, and matters for patterns alone.
bool isDrawableAs(Atom category, CosObj used, CosObj box) {
  if (category == ColorSpace_K) return isDrawableColour(used);
  if (category == Shading_K) return isDrawableShading(used);
  if (category == Pattern_K) return isDrawablePattern(used, box);
  if (category == Font_K) return isDrawableFont(used);
  if (category == ExtGState_K) return isDrawableFunction(entryOf(entryOf(used, SMask_K), TR_K));
  return category != XObject_K || !isImage(used) || isDrawableImage(used);
}

}  // namespace

// Through all that one appearance draws.
class Appearances::Search {
 public:
  Search(Appearances& owner, CosObj widget) : m_owner(owner), m_widget(widget) {}

  bool staysInside(CosObj appearance) {
    add(appearance, {}, 1);
    while (!m_waiting.empty()) {
      const auto [content, resources] = next();
      if (!read(content, resources)) return false;
    }
    return comesToAnEnd() && !(m_paints && (m_isUnclipped || isDrawnInOwnSize(m_widget))) &&
           mayWriteWithStrayFonts() && !isTooLargeFor(appearance);
  }

  // Any name in a content may be one that it draws.
  bool letsReadersGoOn(CosObj appearance) {
    add(appearance, {}, 1);
    while (!m_waiting.empty()) {
      const auto [content, resources] = next();
      const std::optional<std::string> text = m_owner.drawnContentOf(content);
      if (!text || refersToObjects(*text)) return false;
      m_efforts[content] = effortOfContent(text->size());
      const std::unordered_map<std::string, size_t> names = countNames(*text);
      for (const Atom category :
           std::initializer_list<Atom>{XObject_K, Pattern_K, Shading_K, ColorSpace_K, ExtGState_K, Font_K}) {
        const CCosDict members = entryOf(resources, category);
        const auto isDrawn = [&](Atom name, CosObj used) {
          const auto written = names.find(hostCore_AtomGetString(name));
          if (written == names.end()) return true;
          addContentsOf(category, used, resources, written->second);
          return isDrawable(category, used);
        };
        if (isDict(members) && !members.forEach(isDrawn)) return false;
      }
    }
    return comesToAnEnd();
  }

 private:
  std::pair<CosObj, CosObj> next() {
    const auto waiting = m_waiting.back();
    m_waiting.pop_back();
    m_drawer = waiting.first;
    return waiting;
  }

  // Without resources of its own it has those of what draws it.
  void add(CosObj content, CosObj outer, size_t times) {
    const CosObj resources = has(content, Resources_K) ? entryOf(content, Resources_K) : outer;
    if (isNull(content)) return;
    m_drawn[m_drawer][content] += times;
    if (m_seen[content].insert(resources).second) m_waiting.emplace_back(content, resources);
  }

  // Whether nothing draws itself, and all together isn't drawn too often. Some readers otherwise stop in the
  // middle, and draw elsewhere from there on, and some never finish.
  bool comesToAnEnd() {
    constexpr double kMostEffort = 1e9;
    double effort = 0;
    std::unordered_map<CosObj, size_t, CosObjHash> drawers;  // that aren't finished
    for (const auto& [drawer, contents] : m_drawn)
      for (const auto& [content, times] : contents) ++drawers[content];
    std::unordered_map<CosObj, double, CosObjHash> drawn{{{}, 1}};  // how often
    for (std::vector<CosObj> finished{{}}; !finished.empty();) {
      const CosObj drawer = finished.back();
      finished.pop_back();
      m_drawersFirst.push_back(drawer);
      effort += drawn[drawer] * m_efforts[drawer];
      for (const auto& [content, times] : m_drawn[drawer]) {
        drawn[content] += drawn[drawer] * static_cast<double>(times);
        if (--drawers[content] == 0) finished.push_back(content);
      }
    }
    return effort <= kMostEffort &&
           std::ranges::none_of(drawers, [](const auto& left) { return left.second > 0; });
  }

  // What it takes to draw something once, about in pixels.
  static double effortOfContent(size_t length) {
    constexpr double kOfAny = 1e4;
    return kOfAny + static_cast<double>(length);
  }
  static double effortOfImage(CosObj image) {
    double pixels = 0;
    for (const CosObj part : {image, CosObj(entryOf(image, SMask_K)), CosObj(entryOf(image, Mask_K))})
      pixels += numberAt(part, Width_K) * numberAt(part, Height_K);
    return pixels;
  }

  void addContentsOf(Atom category, CosObj used, CosObj resources, size_t times) {
    if (category == ExtGState_K) add(entryOf(entryOf(used, SMask_K), G_K), resources, times);
    if (category == XObject_K && isImage(used)) {
      m_drawn[m_drawer][used] += times;
      m_efforts[used] = effortOfImage(used);
    } else if ((category == XObject_K || category == Pattern_K) && isStream(used)) {
      add(used, resources, times);
    }
    if (category == Font_K)
      for (const CCosObj glyph : membersOf(entryOf(used, CharProcs_K)))
        add(glyph, entryOf(used, Resources_K), 1);
  }

  bool isDrawable(Atom category, CosObj used) const {
    const CosObj box = category == Pattern_K ? entryOf(m_drawer, BBox_K) : CCosObj();
    const auto [known, isNew] = m_owner.m_drawable.try_emplace({category, used.slot, box.slot});
    if (isNew) known->second = isDrawableAs(category, used, box);
    return known->second;
  }

  bool read(CosObj streamOrString, CosObj resources) {
    const AppearanceContent& content = m_owner.contentOf(streamOrString);
    m_efforts[streamOrString] = effortOfContent(content.length);
    m_resources.insert(resources);
    m_paints |= content.paints;
    const bool draws = content.paints || !content.placements.empty();
    m_isUnclipped |= draws && isStream(streamOrString) && !isClipped(streamOrString);
    m_largestLetter = std::max(m_largestLetter, content.largestLetter);
    m_thickestCurve = std::max(m_thickestCurve, content.thickestCurve);
    m_farthestOrigin = std::max(m_farthestOrigin, content.farthestOrigin);
    m_strayLines[streamOrString] = content.strayLines;
    m_takesLineWidth |= content.takesLineWidth;
    m_givesLineWidth |= content.givesLineWidth;
    return content.isSound && !has(streamOrString, OC_K) && !leavesMaskOn(content, resources) &&
           std::ranges::all_of(content.uses, [&](const auto& use) {
             const auto& [categoryAndName, times] = use;
             return follow(content, categoryAndName.first, categoryAndName.second, resources, times);
           });
  }

  // Readers round the outlines of letters, so a speck in a huge one is drawn elsewhere. They reckon that a
  // curve has no width and that letters are upright, and miss some mitres. Pens leave many of those, so one
  // may stand out as far as the needles that thin curves have where they turn back.
  bool isTooLargeFor(CosObj appearance) {
    constexpr double kLargestLetter = 20, kThickestCurve = 1. / 6, kFarthestLean = 1. / 2;
    constexpr double kLongestNeedle = kThickestCurve;
    const std::vector<double> box = numbersIn(entryOf(appearance, BBox_K));
    if (box.size() != 4) return false;
    const auto [narrow, wide] = std::minmax({std::abs(box[2] - box[0]), std::abs(box[3] - box[1])});
    const StrayLines lines = strayLinesOf(appearance);
    const auto mayLeave = [&](const Extent& extent, const Extent& limits) {
      return !extent.isEmpty() && ((m_takesLineWidth && m_givesLineWidth) || !extent.liesIn(limits));
    };
    return mayLeave(lines.mitres, Extent(box).widened(kLongestNeedle * narrow)) ||
           m_largestLetter * m_largestGlyph * m_enlargement > kLargestLetter * wide ||
           m_largestLetter * m_enlargement * m_steepestLean > kFarthestLean * narrow ||
           m_farthestOrigin * m_enlargement > kFarthest * wide ||
           (m_thickestCurve * m_enlargement > kThickestCurve * narrow && mayLeave(lines.curves, Extent(box)));
  }

  // In the units of the appearance, with all that it draws. What is drawn by patterns and masks never shows
  // outside of what they fill.
  const StrayLines& strayLinesOf(CosObj appearance) {
    for (const CosObj drawer : std::views::reverse(m_drawersFirst))
      for (const auto& [form, placements] : m_placed[drawer])
        for (const Placement& placement : *placements)
          m_strayLines[drawer].add(m_strayLines[form], placementOf(form).within(placement));
    return m_strayLines[appearance];
  }

  // Some readers then draw past the edges of the appearance.
  static bool leavesMaskOn(const AppearanceContent& content, CosObj resources) {
    CCosObj mask;
    for (const Atom name : content.lastingStates) {
      const CosObj state = entryOf(entryOf(resources, ExtGState_K), name);
      if (has(state, SMask_K)) mask = entryOf(state, SMask_K);
    }
    return !isNull(mask) && !isName(mask, None_K);
  }

  bool follow(const AppearanceContent& content, Atom category, Atom name, CosObj resources, size_t times) {
    const CCosObj used = entryOf(entryOf(resources, category), name);
    if (!isDrawable(category, used)) return false;
    if (category == Font_K) {
      if (!isDict(used)) m_strayFonts.emplace(name, &content);
      return mayWriteWith(used, name, resources, content);
    }
    if (category == ColorSpace_K || category == Shading_K) return true;
    addContentsOf(category, used, resources, times);
    if (category == ExtGState_K) return isDict(used) && keepsLines(used, content);
    m_paints |= isImage(used);
    if (category == XObject_K && !isImage(used)) placeForm(used, content.placements.at(name));
    return (isStream(used) || (category == Pattern_K && isDict(used))) && !has(used, OC_K);
  }

  // As far as the operators for the same are followed.
  bool keepsLines(CosObj state, const AppearanceContent& content) {
    if (content.thickestCurve > 0) m_thickestCurve = std::max(m_thickestCurve, numberAt(state, LW_K));
    m_givesLineWidth |= has(state, LW_K);
    return !has(state, Font_K) && numberAt(state, ML_K) <= kLargestMitre;
  }

  void placeForm(CosObj form, const std::vector<Placement>& placements) {
    m_placed[m_drawer].emplace_back(form, &placements);
    const Placement own = placementOf(form);
    double enlargement = 0;
    for (const Placement& placement : placements) enlargement = std::max(enlargement, placement.scale());
    const double largest = std::max({std::abs(own.a), std::abs(own.b), std::abs(own.c), std::abs(own.d)});
    m_farthestOrigin = std::max({m_farthestOrigin, std::abs(own.e), std::abs(own.f)});
    m_enlargement *= std::max(largest * enlargement, 1.);
  }

  bool mayWriteWith(CosObj font, Atom name, CosObj resources, const AppearanceContent& content) {
    if (!isDict(font)) return true;
    m_steepestLean = std::max(m_steepestLean, leanOf(font));
    double unit = 0;
    for (const double factor : numbersIn(entryOf(font, FontMatrix_K)))
      unit = std::max(unit, std::abs(factor));
    const auto isSoundGlyph = [&](CosObj glyph) {
      const AppearanceContent& drawn = m_owner.contentOf(glyph);
      m_largestGlyph = std::max(m_largestGlyph, unit * drawn.glyphSize);
      return drawn.isSoundGlyph;
    };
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
    const std::vector<CosObj> places = m_owner.placesOfStrayFonts(m_widget);
    m_resources.insert(places.begin(), places.end());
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
  CosObj m_drawer;                                         // whose content is read
  // What each draws, and how often; the appearance has none.
  std::unordered_map<CosObj, std::unordered_map<CosObj, size_t, CosObjHash>, CosObjHash> m_drawn;
  std::unordered_map<CosObj, double, CosObjHash> m_efforts;  // to draw each once
  Objects m_resources;
  std::set<std::pair<Atom, const AppearanceContent*>> m_strayFonts;  // with what is written in them
  bool m_paints = false, m_isUnclipped = false;
  double m_largestLetter = 0, m_thickestCurve = 0, m_farthestOrigin = 0, m_steepestLean = 0;
  // What each draws, and where; and all of them, drawers before what they draw.
  std::unordered_map<CosObj, std::vector<std::pair<CosObj, const std::vector<Placement>*>>, CosObjHash>
      m_placed;
  std::vector<CosObj> m_drawersFirst;
  std::unordered_map<CosObj, StrayLines, CosObjHash> m_strayLines;
  bool m_takesLineWidth = false, m_givesLineWidth = false;
  double m_largestGlyph = 1;  // of Type 3 fonts, in sizes of the font
  double m_enlargement = 1;   // of all forms together
};

bool Appearances::staysInside(CosObj appearance, CosObj widget) {
  if (changesPage(appearance, widget)) return false;
  // Ghostscript draws one unit of those without a box, which a matrix can enlarge.
  const bool isDrawn = areDrawnWithoutBox || has(appearance, BBox_K) || has(appearance, Matrix_K);
  if (!isDrawn && isStream(appearance)) return isPassable(appearance);
  std::vector<u32> slots{appearance.slot, isDrawnInOwnSize(widget)};
  for (const CosObj place : placesOfStrayFonts(widget)) slots.push_back(place.slot);
  const auto [known, isNew] = m_inside.try_emplace(std::move(slots));
  if (isNew) known->second = Search(*this, widget).staysInside(appearance);
  return known->second;
}

bool Appearances::isPassable(CosObj appearance) {
  const auto [known, isNew] = m_passable.try_emplace(appearance);
  if (isNew) known->second = Search(*this, {}).letsReadersGoOn(appearance);
  return known->second;
}

bool Appearances::letReadersGoOn(CosObj comment) {
  const auto isGoodStream = [&](CosObj appearance) {
    return !isStream(appearance) || isPassable(appearance);
  };
  return isDrawableWithoutLook(comment) &&
         std::ranges::all_of(membersOf(entryOf(comment, AP_K)), [&](CCosObj use) {
           return isDict(use) ? std::ranges::all_of(membersOf(use), isGoodStream) : isGoodStream(use);
         });
}

// Beside the resources of what names them, and in this order.
std::vector<CosObj> Appearances::placesOfStrayFonts(CosObj widget) const {
  const TreePage* const page = m_document.pageOf(widget);
  return {GetInheritedValue(widget, DR_K), entryOf(m_document.form, DR_K),
          page ? page->inherited(Resources_K) : CCosObj(),
          page ? FindKey(page->dict, Resources_K) : CCosObj()};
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

// PDFium draws data as they stand where any other filter than Flate fails. Old forms have looks with others.
std::optional<std::string> Appearances::drawnContentOf(CosObj stream) const {
  return isDeflatedAtMost(stream) || m_sets.isUntouched(stream) ? soundContentOf(stream) : std::nullopt;
}

const AppearanceContent& Appearances::contentOf(CosObj streamOrString) {
  const auto [known, isNew] = m_contents.try_emplace(streamOrString);
  if (!isNew) return known->second;
  const CCosString string = streamOrString;
  const std::optional<std::string> text =
      string.getType() == kCosString ? std::string(string.value()) : drawnContentOf(streamOrString);
  if (text) known->second = readAppearanceContent(*text, Extent(numbersIn(entryOf(streamOrString, BBox_K))));
  return known->second;
}

}  // namespace modanalysis
