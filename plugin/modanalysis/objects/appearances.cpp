#include "plugin/modanalysis/objects/appearances.h"

#include <algorithm>

#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

LAZY_ATOM(CharProcs, "CharProcs")
LAZY_ATOM(G, "G")
LAZY_ATOM(None, "None")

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
      if (!read(content, resources) || (m_waiting.empty() && !addStrayFonts())) return false;
    }
    return true;
  }

 private:
  // Without resources of its own it has those of what draws it.
  void add(CosObj content, CosObj outer) {
    const CosObj resources = has(content, Resources_K) ? entryOf(content, Resources_K) : outer;
    if (!isNull(content) && m_seen[content].insert(resources).second)
      m_waiting.emplace_back(content, resources);
  }

  bool addFont(CosObj font, Atom name, CosObj outer) {
    for (const CCosObj glyph : membersOf(entryOf(font, CharProcs_K)))
      add(glyph, has(font, Resources_K) ? entryOf(font, Resources_K) : outer);
    return !isDict(font) || m_owner.m_fonts.mayDrawWith(font, name, outer);
  }

  bool read(CosObj streamOrString, CosObj resources) {
    const AppearanceContent& content = m_owner.contentOf(streamOrString);
    m_resources.insert(resources);
    return content.isBalanced && !has(streamOrString, OC_K) && !leavesMaskOn(content, resources) &&
           std::ranges::all_of(content.uses,
                               [&](const auto& use) { return follow(use.first, use.second, resources); });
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

  bool follow(Atom category, Atom name, CosObj resources) {
    const CCosObj used = entryOf(entryOf(resources, category), name);
    if (category == Font_K) {
      if (!isDict(used)) m_strayFonts.insert(name);
      return addFont(used, name, resources);
    }
    if (category == ExtGState_K) {
      add(entryOf(entryOf(used, SMask_K), G_K), resources);
      return isDict(used) && std::ranges::all_of(elementsOf(entryOf(used, Font_K)), [&](CosObj font) {
               return addFont(font, kNoAtom, resources);
             });
    }
    const bool isImage = category == XObject_K && isName(entryOf(used, Subtype_K), Image_K);
    if (isStream(used) && !isImage) add(used, resources);
    return (isStream(used) || (category == Pattern_K && isDict(used))) && !has(used, OC_K);
  }

  // Honest appearances name fonts that they don't have. Each reader looks for those somewhere else.
  bool addStrayFonts() {
    if (m_strayFonts.empty()) return true;
    const Revision& document = m_owner.m_document;
    m_resources.insert({GetInheritedValue(m_widget, DR_K), entryOf(document.form, DR_K)});
    if (const TreePage* page = document.pageOf(m_widget))
      m_resources.insert({page->inherited(Resources_K), FindKey(page->dict, Resources_K)});
    return std::ranges::all_of(m_resources, [&](CosObj resources) {
      return std::ranges::all_of(m_strayFonts, [&](Atom name) {
        return addFont(entryOf(entryOf(resources, Font_K), name), name, resources);
      });
    });
  }

  Appearances& m_owner;
  const CosObj m_widget;
  std::vector<std::pair<CosObj, CosObj>> m_waiting;
  std::unordered_map<CosObj, Objects, CosObjHash> m_seen;  // each with its resources
  Objects m_resources;
  std::set<Atom> m_strayFonts;
};

bool Appearances::staysInside(CosObj appearance, CosObj widget) {
  return !isBoundless(entryOf(appearance, BBox_K)) && !changesPage(appearance, widget) &&
         Search(*this, widget).staysInside(appearance);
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
