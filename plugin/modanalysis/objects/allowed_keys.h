// Which entries of a signed object may differ. It is the list of what honest programs change: whatever isn't
// on it must be as it was signed, whether we know what it does or not.
#pragma once

#include <map>

#include "plugin/modanalysis/objects/comparison.h"

namespace modanalysis {

enum class ObjectKind : u8 {
  kFrozen,  // the catalog where an author allows no changes
  kCatalog,
  kForm,
  kPage,
  kNode,    // of the page tree
  kHolder,  // a field that holds fields, not just widgets
  // Annotations, from here on. Other fields and their widgets, by what became of the value:
  kSameValue,
  kFilledIn,
  kChosen,  // a choice that is filled in
  kSigned,
  kComment,  // any other annotation
};

// Programs write whole reals as integers, also where they count, and texts and numbers in the field itself
// that stood behind references. What a field shows that was filled in is drawn anew in any case.
bool isRewrittenInFilledIn(ObjectKind kind, CCosObj now, CCosObj before);

class AllowedKeys {
 public:
  explicit AllowedKeys(Comparison& comparison);

  // Whether the two differ in no other keys than objects of this kind may. How they differ in those is for
  // the steps to judge.
  bool coverAllDifferences(ObjectKind kind, CosObj now, CosObj before);

 private:
  using AreSame = bool (*)(Comparison&, const Entry&);
  bool isSame(const Entry& entry);

  Comparison& m_comparison;
  std::map<ObjectKind, std::unordered_set<Atom>> m_leftToSteps;
  std::unordered_map<Atom, AreSame> m_knownKeys;
  // A field is asked about for each of its widgets, a holder for each field below it.
  std::map<std::tuple<ObjectKind, u32, u32>, bool> m_verdicts;
};

}  // namespace modanalysis
