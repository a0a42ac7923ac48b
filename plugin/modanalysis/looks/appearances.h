// Whether the appearance of a field keeps to its rectangle. Readers draw it with the state of the page, so
// one that closes what it didn't open can draw anywhere, and what it leaves open acts on all that follows.
#pragma once

#include "plugin/modanalysis/looks/appearance_content.h"
#include "plugin/modanalysis/looks/new_fonts.h"
#include "plugin/modanalysis/objects/page_effects.h"

namespace modanalysis {

class Appearances {
 public:
  Appearances(const Revision& document, const ObjectSets& sets, NewFonts& fonts)
      : m_document(document), m_sets(sets), m_fonts(fonts) {}

  // Whether it is balanced and on no layer, and so is all that it draws: forms, patterns, masks and glyphs.
  // It is a stream of this widget, or the /DA string from which viewers make one, or null. Raises kErrFailed
  // for documents that are made to keep it busy.
  bool staysInside(CosObj appearance, CosObj widget);
  // Whether readers get through all appearances of a comment, which may draw anywhere.
  bool letReadersGoOn(CosObj comment);

  bool areDrawnWithoutBox = true;  // those that lack a /BBox

 private:
  class Search;
  bool isPassable(CosObj appearance);
  std::optional<std::string> drawnContentOf(CosObj stream) const;
  const AppearanceContent& contentOf(CosObj streamOrString);
  const PageEffects& effectsOf(CosObj resources);
  bool changesPage(CosObj appearance, CosObj widget);
  std::vector<CosObj> placesOfStrayFonts(CosObj widget) const;

  const Revision& m_document;
  const ObjectSets& m_sets;
  NewFonts& m_fonts;
  std::unordered_map<CosObj, AppearanceContent, CosObjHash> m_contents;
  std::unordered_map<CosObj, PageEffects, CosObjHash> m_effects;
  MissingLetters m_missingLetters;
  // Many fields and comments share a look, and many looks an image. So answers are kept, each by the slots of
  // all that it depends on.
  // An appearance, whether it is drawn in its own size, and the places of stray fonts.
  std::map<std::vector<u32>, bool> m_inside;
  std::unordered_map<CosObj, bool, CosObjHash> m_passable;  // appearances that readers get through
  // What readers can draw, by its category of resources, and for patterns with the box around it.
  std::map<std::tuple<Atom, u32, u32>, bool> m_drawable;
};

}  // namespace modanalysis
