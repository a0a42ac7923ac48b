#include "plugin/modanalysis/steps/field_entries.h"

#include <algorithm>

#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/steps/annotations.h"
#include "plugin/modanalysis/steps/pages.h"

namespace modanalysis {
namespace {

constexpr int kMostAncestors = 256;

// Itself when it belongs to none.
CosObj fieldOf(CosObj widget) {
  CPDField* const field = hostQuenForm_FieldFromCosObj(widget);
  return field ? hostQuenForm_FieldGetCosObj(field) : widget;
}

// The appearance of a field that waits for its signature is empty.
bool showsAnything(CosObj widget) {
  const CCosObj appearance = entryOf(entryOf(widget, AP_K), N_K);
  return !isNull(appearance) && !(isStream(appearance) && hostCos_StreamLength(appearance) == 0);
}

// Those on spawned pages come and go with them.
std::vector<CCosObj> lastingKidsOf(const Revision& document, CosObj field) {
  std::vector<CCosObj> kids = oneOrMany(entryOf(field, Kids_K));
  std::erase_if(kids, [&](CosObj kid) {
    const TreePage* const page = document.pageOf(kid);
    return page && templateNameOf(page->dict) != kNoAtom && CosObjIsWidgetAnnot(kid) && fieldOf(kid) == field;
  });
  return kids;
}

// Some readers take no real for flags, and no reference. For them there are none.
bool areForAll(CCosObj flags) {
  return isNull(flags) || (flags.getType() == kCosInteger && !flags.isIndirect());
}
bool areFlagsForAll(Analysis& analysis, ObjectKind kind, CosObj now, CosObj before, Atom key) {
  return (areForAll(entryOf(now, key)) && areForAll(entryOf(before, key))) ||
         isRewrittenInFilledIn(kind, entryOf(now, key), entryOf(before, key)) ||
         analysis.comparison.CompareDirect(now, before, {key}, false, Compared::kExact);
}

// Of one field, and of one dictionary after the other that belongs to it.
class FieldEntries {
 public:
  FieldEntries(Analysis& analysis, ObjectKind kind, CosObj field, CosObj signedField)
      : m_analysis(analysis), m_kind(kind), m_field(field), m_signedField(signedField) {}

  bool areSameIn(CosObj now, CosObj before) {
    return areSameInItself(now, before) && haveSameAncestors(now, before) && haveSameKids(now, before);
  }

 private:
  bool areSame(CosObj now, CosObj before, Compared how) {
    return m_analysis.comparison.CompareDirect(now, before, how);
  }

  bool areSameInItself(CosObj now, CosObj before) {
    return m_analysis.allowedKeys.coverAllDifferences(m_kind, now, before) && haveSameFlags(now, before) &&
           haveSameResources(entryOf(now, DR_K), entryOf(before, DR_K)) && namesItsPage(now, before) &&
           (m_analysis.permissions.fieldLevelOnly || isInPlace(m_analysis, m_kind, now, before));
  }

  // Which programs may leave out, and add.
  bool namesItsPage(CosObj now, CosObj before) {
    const CosObj page = entryOf(now, P_K), signedPage = entryOf(before, P_K);
    const auto isOn = [](const Revision& document, CosObj widget, CosObj named) {
      const TreePage* const place = document.pageOf(widget);
      return place && place->dict == named;
    };
    return m_analysis.comparison.hasOwnStep(page, signedPage) ||
           areSame(page, signedPage, Compared::kValue) ||
           (isNull(signedPage) && isOn(m_analysis.current, now, page)) ||
           (isNull(page) && isOn(m_analysis.revision, before, signedPage));
  }

  // /Ff is inherited, so what its bits come to is judged with the widget.
  bool haveSameFlags(CosObj now, CosObj before) {
    const auto valueOf = [](CCosInteger flags) {
      return isNumber(flags) ? static_cast<u32>(flags.value()) : 0;
    };
    const CCosObj flags = entryOf(now, F_K), signedFlags = entryOf(before, F_K);
    if (!areFlagsForAll(m_analysis, m_kind, now, before, Ff_K) ||
        !areFlagsKept(m_kind, valueOf(flags), valueOf(signedFlags)))
      return false;
    // Some readers find them only now. All that may do is to have the field printed.
    if (areForAll(flags) && !areForAll(signedFlags))
      return areFlagsKept(ObjectKind::kFilledIn, valueOf(flags), 0);
    return areFlagsForAll(m_analysis, m_kind, now, before, F_K);
  }

  // Some programs give each field the very resources of the form.
  bool haveSameResources(CosObj now, CosObj before) {
    const bool areOfForm = !isNull(before) && now == entryOf(m_analysis.current.form, DR_K) &&
                           before == entryOf(m_analysis.revision.form, DR_K);
    return areSame(now, before, areOfForm ? Compared::kFormResources : Compared::kFieldResources);
  }

  // Readers inherit along /Parent, whatever the tree of fields says. pdf.js adds a missing one to what it
  // fills in.
  bool haveSameAncestors(CosObj now, CosObj before) {
    if (m_kind != ObjectKind::kSameValue && gainsItsParent(now, before)) return true;
    for (int count = 0; count < kMostAncestors; ++count) {
      now = entryOf(now, Parent_K);
      before = entryOf(before, Parent_K);
      if (!isDict(now) || !isDict(before)) return areSame(now, before, Compared::kValue);
      if (now == m_field && before == m_signedField) return true;
      if (!isSameHolder(m_analysis, now, before)) return false;
    }
    return false;
  }

  bool haveSameKids(CosObj now, CosObj before) {
    if (!has(now, Kids_K) && !has(before, Kids_K)) return true;
    const auto [verdict, isNew] = m_analysis.sameKids.try_emplace({m_kind, now.slot, before.slot});
    if (isNew)
      verdict->second =
          entryOf(now, Kids_K).getType() == entryOf(before, Kids_K).getType() &&
          (holdsFields(now, before) ||
           std::ranges::equal(lastingKidsOf(m_analysis.current, now),
                              lastingKidsOf(m_analysis.revision, before),
                              [&](CosObj kid, CosObj signedKid) { return isSameKid(kid, signedKid); }));
    return verdict->second;
  }

  // Such a one may have widgets too. The fields below it are paired by their names.
  static bool holdsFields(CosObj now, CosObj before) {
    return std::ranges::none_of(std::array{now, before}, [](CosObj dict) {
      CPDField* const field = hostQuenForm_FieldFromCosObj(dict);
      return !field || hostQuenForm_FieldIsTerminal(field);
    });
  }

  bool isSameKid(CosObj now, CosObj before) {
    if (fieldOf(now) != m_field || fieldOf(before) != m_signedField)
      return m_analysis.comparison.hasOwnStep(now, before) || areSame(now, before, Compared::kValue);
    const bool isShown = m_analysis.current.pageOf(now) || m_analysis.revision.pageOf(before);
    // One that is shown has its turn with its page.
    return (isSameObject(now, before) || m_analysis.sets.newObjects.contains(CPDFObjID(now)) ||
            !CCosObj(now).isIndirect()) &&
           (isShown || areSameInItself(now, before));
  }

  Analysis& m_analysis;
  const ObjectKind m_kind;
  const CosObj m_field, m_signedField;
};

}  // namespace

// Some programs let print what they fill in or sign, if the screen shows it. Locking sets the last two.
bool areFlagsKept(ObjectKind kind, u32 now, u32 before) {
  constexpr u32 kInvisible = 0x1, kHidden = 0x2, kPrint = 0x4, kNoView = 0x20;
  constexpr u32 kReadOnlyOrLocked = 0x40 | 0x80;
  const u32 changed = (now ^ before) & ~kReadOnlyOrLocked;
  const bool mayPrint =
      kind != ObjectKind::kSameValue && (now & kPrint) && !(now & (kInvisible | kHidden | kNoView));
  return changed == 0 || (changed == kPrint && mayPrint);
}

// Some programs make a field invisible when they sign it without an appearance.
bool isInPlace(Analysis& analysis, ObjectKind kind, CosObj now, CosObj before) {
  return haveSameRect(analysis, now, before) ||
         (kind == ObjectKind::kSigned && !showsAnything(before) && hasNoArea(entryOf(now, Rect_K)));
}

bool haveSameOtherEntries(Analysis& analysis, ObjectKind kind, CosObj now, CosObj before) {
  const CosObj field = fieldOf(now), signedField = fieldOf(before);
  FieldEntries entries(analysis, kind, field, signedField);
  if (field == now && signedField == before) return entries.areSameIn(now, before);
  return entries.areSameIn(now, before) && entries.areSameIn(field, signedField);
}

// Where it is an annotation too, readers draw it, and with its value. Only one that was signed so may stay
// so.
bool isSameHolder(Analysis& analysis, CosObj now, CosObj before) {
  return analysis.allowedKeys.coverAllDifferences(ObjectKind::kHolder, now, before) &&
         areFlagsForAll(analysis, ObjectKind::kHolder, now, before, Ff_K) &&
         (!analysis.current.pageOf(now) ||
          (analysis.revision.pageOf(before) &&
           analysis.comparison.CompareDirect(now, before, {V_K}, false, Compared::kValue)));
}

bool onlyHoldsFields(const Analysis& analysis, CosObj now) {
  return !analysis.current.pageOf(now) && CCosDict(now).forEach([](Atom key, CCosObj) {
    return key == T_K || key == Kids_K || key == Parent_K;
  });
}

bool gainsItsParent(CosObj now, CosObj before) {
  const CosObj field = fieldOf(now);
  return isNull(entryOf(before, Parent_K)) && fieldOf(before) != before && field != now &&
         entryOf(now, Parent_K) == field;
}

}  // namespace modanalysis
