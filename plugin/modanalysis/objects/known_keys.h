// The keys that ISO 32000 gives to catalogs, forms, pages, fields and annotations. One of them counts as
// known in any of these objects: readers look for more keys up the trees than they should.
#pragma once

#include <ranges>
#include <string>
#include <string_view>
#include <vector>

#include "plugin/foundation/base/atoms.h"

namespace modanalysis {

inline constexpr std::string_view kKnownKeys[] = {
    // of the catalog
    "Type Version Extensions Pages PageLabels Names Dests ViewerPreferences PageLayout PageMode Outlines",
    "Threads OpenAction AA URI QuenForm Metadata StructTreeRoot MarkInfo Lang SpiderInfo OutputIntents",
    "PieceInfo OCProperties Perms Legal Requirements Collection NeedsRendering DSS AF DPartRoot",
    // of the form
    "Fields NeedAppearances SigFlags CO DR DA Q XFA",
    // of pages and their tree
    "Parent Kids Count LastModified Resources MediaBox CropBox BleedBox TrimBox ArtBox BoxColorInfo Contents",
    "Rotate Group Thumb B Dur Trans Annots StructParents ID PZ SeparationInfo Tabs TemplateInstantiated",
    "PresSteps UserUnit VP DPart",
    // of fields
    "FT T TU TM Ff V DV DS RV Opt TI I MaxLen Lock SV",
    // of widgets
    "Subtype Rect P NM M F AP AS Border C StructParent OC ca CA BM H MK A BS PMD",
    // of other annotations
    "Contents Popup CreationDate RC IRT Subj RT IT ExData Open Name State StateModel Dest PA QuadPoints",
    "DS CL BE RD LE L IC LL LLE Cap LLO CP Measure Vertices Path Sy InkList FS Sound Movie Poster MN",
    "FixedPrint RO OverlayText Repeat 3DD 3DV 3DA 3DI 3DB 3DU GEO RichMediaContent RichMediaSettings",
};

// Of keys that stand in a row, as they do here.
inline std::vector<Atom> atomsOf(std::string_view keys) {
  std::vector<Atom> atoms;
  for (const auto key : std::views::split(keys, ' '))
    atoms.push_back(hostCore_AtomFromString(std::string(key.begin(), key.end()).c_str()));
  return atoms;
}

}  // namespace modanalysis
