#include "plugin/modanalysis/objects/allowed_keys.h"

#include <algorithm>

#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/document_changes.h"
#include "plugin/modanalysis/objects/known_keys.h"
#include "plugin/modanalysis/objects/scalars.h"

namespace modanalysis {
namespace {

LAZY_ATOM(AcroForm, "AcroForm")
LAZY_ATOM(UseAttachments, "UseAttachments")

using enum ObjectKind;

// Programs set a widget's date, /M, also when they fill in the value that it had.
constexpr struct {
  ObjectKind kind;
  std::optional<ObjectKind> besides;      // a row further up, whose keys it has too
  std::string_view mayDiffer;             // as far as the steps allow; for fields, steps/fields.cpp does
  std::string_view comparedBySteps = "";  // these may not differ, but content alone doesn't tell
} kRows[] = {
    // clang-format off
    {kFrozen,    {},         "QuenForm DSS Extensions Info Version Metadata PieceInfo",
                             "Pages Names Legal Perms StructTreeRoot"},  // and kCatalogEntries
    {kCatalog,   kFrozen,    "MarkInfo"},
    {kForm,      {},         "Fields CO SigFlags XFA DA DR"},
    {kPage,      {},         "Annots StructParents Tabs Contents PieceInfo LastModified",
                             "Resources MediaBox CropBox Rotate"},
    {kNode,      {},         "ITXT Kids Count Resources"},
    {kHolder,    {},         "Kids V Ff", "Parent"},
    {kSameValue, {},         "Ff F AP DR M", "Parent Kids Rect P"},
    {kFilledIn,  kSameValue, "V RV AS DA MK BS H"},
    {kChosen,    kFilledIn,  "I TI Opt"},
    {kSigned,    kFilledIn,  ""},
    {kComment,   {},         "M NM StructParent", "Rect Contents"},
    // clang-format on
};

template <Compared how>
bool by(Comparison& comparison, const Entry& entry) {
  return comparison.CompareEntry(entry, how);
}

bool asText(Comparison& comparison, const Entry& entry) {
  return by<Compared::kValue>(comparison, entry) || isSameText(entry.now, entry.before);
}

// What a screen reader calls the field. Programs add an empty one.
bool asLabel(Comparison& comparison, const Entry& entry) {
  const bool isEmpty = entry.now.getType() == kCosString && CQSText(entry.now).isEmpty();
  return asText(comparison, entry) || (isNull(entry.before) && isEmpty);
}

bool asBackLink(Comparison& comparison, const Entry& entry) {
  return comparison.hasOwnStep(entry.now, entry.before) || by<Compared::kValue>(comparison, entry);
}

// The window of a comment may be closed. One that opens covers the page.
bool asOpenWindow(Comparison& comparison, const Entry& entry) {
  const CCosBoolean isOpen = entry.now;
  const bool isClosed = isNull(isOpen) || (isOpen.getType() == kCosBoolean && !isOpen.value());
  return isClosed || by<Compared::kValue>(comparison, entry);
}

// Some programs have the list of attachments opened with the document.
bool asOpenPanel(Comparison& comparison, const Entry& entry) {
  return isName(entry.now, UseAttachments_K) || by<Compared::kValue>(comparison, entry);
}

// Once viewers need make no looks any more, those that are stored come into view. The steps judge that.
bool asNeedOfLooks(Comparison& comparison, const Entry& entry) {
  const CCosBoolean needs = entry.now;
  const bool isOff = isNull(needs) || (needs.getType() == kCosBoolean && !needs.value());
  return isOff || by<Compared::kValue>(comparison, entry);
}

// The other keys that PDF knows are compared exactly, as far as to what has a step of its own.
constexpr struct {
  std::string_view keys;
  bool (*areSame)(Comparison&, const Entry&);
} kWays[] = {
    {"MediaBox CropBox BleedBox TrimBox ArtBox Rect RD Opt MK", by<Compared::kPlain>},
    // Between points that are close together, rounding turns a line, with its arrow.
    {"QuadPoints InkList L Vertices CL", by<Compared::kExact>},
    {"A AA Dest DV SV", by<Compared::kLinked>},
    {"AP BS DR Group OC OutputIntents", by<Compared::kExact>},
    {"P Parent", asBackLink},
    {"T TM Subj", asText},
    {"Lang PageLabels", by<Compared::kTexts>},
    {"TU", asLabel},
    {"NeedAppearances", asNeedOfLooks},
    {"PageMode", asOpenPanel},
    {"Open", asOpenWindow},
};

// What a program keeps there for itself may lead anywhere, also to what rightly changes. But some readers
// take the object for something else too, and what the key says for a part of that.
bool asUnknown(Comparison& comparison, const Entry& entry) {
  const bool isIndirect = entry.now.isIndirect() || entry.before.isIndirect();
  const auto isSameOne = [&] {
    return isSameObject(entry.now, entry.before) &&
           (isDict(entry.now) || isStream(entry.now) ||
            comparison.CompareDirect(entry.now, entry.before, Compared::kOneObject));
  };
  return (isIndirect ? isSameOne()
                     : comparison.CompareEntry(entry, Compared::kOneObject, NumberPlace::kPrivate)) ||
         (!isNull(entry.before) && by<Compared::kValue>(comparison, entry));
}

// Some programs add the type that annotations and forms may go without. A new form has it from us, too.
bool isGainedType(ObjectKind kind, const Entry& entry) {
  const bool isOfAnnotation = kind >= kSameValue && isName(entry.now, Annot_K);
  const bool isOfForm = kind == kForm && isName(entry.now, AcroForm_K);
  return (isOfAnnotation || isOfForm) && entry.key == Type_K && isNull(entry.before) &&
         !entry.now.isIndirect();
}

// Preview writes the one that counts where there is none. Around links some readers draw it only then.
bool isGainedBorder(ObjectKind kind, const Entry& entry) {
  return kind > kSameValue && kind < kComment && entry.key == Border_K && isNull(entry.before) &&
         numbersIn(entry.now) == std::vector<double>{0, 0, 1};
}

// Some programs copy to a widget, or to a radio button with a name of its own, what it inherits. A signature
// that is only inherited would be verified from then on.
bool isCopiedFromParent(Comparison& comparison, ObjectKind kind, const Entry& entry, CosObj before) {
  return kind >= kSameValue && (entry.key == V_K || entry.key == MaxLen_K) && isNull(entry.before) &&
         !isDict(entry.now) &&
         comparison.CompareDirect(entry.now, GetInheritedValue(before, entry.key), Compared::kValue);
}

// Fields inherit actions, up to the first that has any entry for them, even an empty one.
bool stopsInheritance(ObjectKind kind, const Entry& entry) {
  return kind >= kHolder && kind < kComment && entry.key == AA_K && isNull(entry.now) != isNull(entry.before);
}

}  // namespace

bool isRewrittenInFilledIn(ObjectKind kind, CCosObj now, CCosObj before) {
  const bool isInteger = now.getType() == kCosInteger;
  return kind > kSameValue && kind < kComment && !now.isIndirect() &&
         (before.isIndirect() ? isInteger || now.getType() == kCosString
                              : isInteger && before.getType() == kCosReal) &&
         CosScalarObjEqual(now, before, Rounding::kNone);
}

AllowedKeys::AllowedKeys(Comparison& comparison) : m_comparison(comparison) {
  for (const CatalogEntry& entry : kCatalogEntries)
    m_leftToSteps[kFrozen].insert(hostCore_AtomFromString(entry.key));
  for (const auto& row : kRows) {
    std::unordered_set<Atom>& keys = m_leftToSteps[row.kind];
    if (row.besides) keys = m_leftToSteps[*row.besides];
    for (const std::string_view list : {row.mayDiffer, row.comparedBySteps})
      for (const Atom key : atomsOf(list)) keys.insert(key);
  }
  for (const std::string_view list : kKnownKeys)
    for (const Atom key : atomsOf(list)) m_knownKeys[key] = by<Compared::kValue>;
  for (const auto& way : kWays)
    for (const Atom key : atomsOf(way.keys)) m_knownKeys[key] = way.areSame;
}

bool AllowedKeys::coverAllDifferences(ObjectKind kind, CosObj now, CosObj before) {
  const auto [verdict, isNew] = m_verdicts.try_emplace({kind, now.slot, before.slot});
  if (!isNew) return verdict->second;
  const auto hasEntries = [](CosObj object) { return isDict(object) || isNull(object); };
  if (!hasEntries(now) || !hasEntries(before))
    return verdict->second = m_comparison.CompareDirect(now, before, Compared::kValue);
  const std::unordered_set<Atom>& leftToSteps = m_leftToSteps[kind];
  return verdict->second = std::ranges::all_of(entriesOf(now, before), [&](const Entry& entry) {
           return leftToSteps.contains(entry.key) || isGainedType(kind, entry) ||
                  isGainedBorder(kind, entry) || isCopiedFromParent(m_comparison, kind, entry, before) ||
                  isRewrittenInFilledIn(kind, entry.now, entry.before) ||
                  (!stopsInheritance(kind, entry) && isSame(entry));
         });
}

bool AllowedKeys::isSame(const Entry& entry) {
  const auto known = m_knownKeys.find(entry.key);
  return (known == m_knownKeys.end() ? asUnknown : known->second)(m_comparison, entry);
}

}  // namespace modanalysis
