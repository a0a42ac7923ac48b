// Which fonts an appearance that came later may draw with. Readers keep the fonts that they have read, and
// some take two for one: those with the same descriptor, or direct ones with the same short hash. So a new
// font can change what signed pages show.
#pragma once

#include "plugin/modanalysis/objects/comparison.h"

namespace modanalysis {

// Whether it is the Helvetica that readers take for a missing font of a comment.
bool isUsualSubstitute(CosObj font);

class NewFonts {
 public:
  NewFonts(const Revision& current, const Revision& revision, const ObjectSets& sets, Comparison& comparison)
      : m_current(current), m_revision(revision), m_sets(sets), m_comparison(comparison) {}

  // Whether the font that the resources have under this name is new down to its last object, or stands as it
  // was signed and is no Type 3 font: of those some readers keep the glyphs as they were first drawn.
  bool mayDrawWith(CosObj font, Atom name, CosObj resources);
  // The same for all fonts that an appearance could use.
  bool areHarmlessBelow(CosObj appearance);

 private:
  bool isNew(CCosDict font);
  bool isAsSigned(CosObj font, Atom name, CosObj resources);
  bool canBeMistaken(CCosObj font, CCosObj fonts);

  const Revision &m_current, &m_revision;
  const ObjectSets& m_sets;
  Comparison& m_comparison;
  std::unordered_map<CosObj, bool, CosObjHash> m_new;  // whether fonts are
  Objects m_harmless;                                  // with all below them
};

}  // namespace modanalysis
