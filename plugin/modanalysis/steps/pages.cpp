#include "plugin/modanalysis/steps/pages.h"

#include <algorithm>

#include "plugin/core/permission_elevation.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/page_form.h"
#include "plugin/modanalysis/objects/content_tokens.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

LAZY_ATOM(StructParents, "StructParents")

bool drawsOnly(CosObj page, std::string_view expected) {
  const std::vector<CCosObj> streams = oneOrMany(entryOf(page, Contents_K));
  const std::optional<std::string> text =
      streams.size() == 1 ? soundContentOf(streams.front()) : std::nullopt;
  return text && text->starts_with(expected) &&
         text->find_first_not_of(kWhiteSpace, expected.size()) == text->npos;
}

// poppler shows neither a page nor those behind it when its annotations are no list, or too long a one.
bool stopsPoppler(CosObj page) {
  constexpr i32 kMostAnnots = 10'000;
  const CCosObj annots = entryOf(page, Annots_K);
  return !isNull(annots) && (!isArray(annots) || CCosArray(annots).size() > kMostAnnots);
}

bool haveSameHolder(const TreePage& now, const TreePage& before) {
  return CPDFObjID(now.holder) == CPDFObjID(before.holder);
}

}  // namespace

bool ComparePages(Analysis& analysis, const TreePage& now, const TreePage& before) {
  Comparison& comparison = analysis.comparison;
  // Some readers inherit by /Parent, others from the nodes that led them here.
  const auto inheritsSame = [&](Atom key) {
    return comparison.CompareEntry({key, FindKey(now.dict, key), FindKey(before.dict, key)},
                                   Compared::kPlain) &&
           comparison.CompareEntry({key, now.inherited(key), before.inherited(key)}, Compared::kPlain);
  };
  const bool isSame =
      comparison.CompareStreams(entryOf(now.dict, Contents_K), entryOf(before.dict, Contents_K)) &&
      std::ranges::all_of(kInheritedPageKeys, inheritsSame) && haveSameHolder(now, before) &&
      stopsPoppler(now.dict) == stopsPoppler(before.dict) &&
      analysis.allowedKeys.coverAllDifferences(ObjectKind::kPage, now.dict, before.dict) &&
      (!has(before.dict, StructParents_K) ||
       comparison.CompareDirect(now.dict, before.dict, {StructParents_K}, false, Compared::kExact));
  if (isSame) analysis.sets.examine(now.dict);
  return isSame;
}

// Its pages are paired and counted elsewhere. Some readers merge its resources with theirs.
bool compareNodes(Analysis& analysis, const TreePage& now, const TreePage& before) {
  const CCosObj count = entryOf(now.dict, Count_K), signedCount = entryOf(before.dict, Count_K);
  return haveSameHolder(now, before) && count.getType() == signedCount.getType() &&
         count.isIndirect() == signedCount.isIndirect() &&
         analysis.comparison.CompareDirect(now.dict, before.dict, {Resources_K}, false, Compared::kExact) &&
         analysis.allowedKeys.coverAllDifferences(ObjectKind::kNode, now.dict, before.dict);
}

CosObj Templates::find(Atom name) const {
  const NameMap& pages = m_analysis.revision.templatePages;
  CCosObj key = CCosDoc(m_analysis.revision.catalog).newString(hostCore_AtomGetString(name));
  const auto found = pages.find(key);
  key.destroy();
  return found != pages.end() && isDict(found->second) ? found->second : CosObj();
}

bool Templates::CompareSpawnedPgWithTemplate(const TreePage& page) {
  const Atom name = templateNameOf(page.dict);
  const CosObj templatePage = find(name);
  const auto holdsForm = [&](CosObj resources) {
    const CosObj objects = entryOf(resources, XObject_K);
    // Readers look there for what the template draws and lacks.
    return isFormOf(templatePage, entryOf(objects, name)) &&
           CCosDict(objects).forEach([&](Atom key, CCosObj) { return key == name; }) &&
           m_analysis.comparison.CompareDirect(resources, {}, {Font_K}, false, Compared::kResources);
  };
  // From another /Parent it would inherit what no step has seen.
  return !isNull(templatePage) && entryOf(page.dict, Parent_K) == page.holder && !stopsPoppler(page.dict) &&
         hasPaperOf(templatePage, page) && holdsForm(GetInheritedValue(page.dict, Resources_K)) &&
         holdsForm(page.inherited(Resources_K)) &&
         (!has(page.dict, AA_K) ||
          m_analysis.comparison.CompareDirect(page.dict, templatePage, {AA_K}, false, Compared::kLinked)) &&
         drawsOnly(page.dict, QFCreateWrapperContents(page.dict, hostCore_AtomGetString(name)));
}

// A media box cuts the crop box, so it may be no smaller than that.
bool Templates::hasPaperOf(CosObj templatePage, const TreePage& page) const {
  const auto isBoxOfTemplate = [&](Atom key, Atom inTemplate) {
    const CosObj box = FindKey(templatePage, inTemplate);
    return m_analysis.comparison.CompareEntry({key, page.inherited(key), box}, Compared::kPlain) &&
           m_analysis.comparison.CompareEntry({key, FindKey(page.dict, key), box}, Compared::kPlain);
  };
  return isBoxOfTemplate(CropBox_K, CropBox_K) &&
         (isBoxOfTemplate(MediaBox_K, MediaBox_K) || isBoxOfTemplate(MediaBox_K, CropBox_K));
}

bool Templates::isFormOf(CosObj templatePage, CosObj form) {
  if (!isPlainStream(form) || !isName(entryOf(form, Subtype_K), Form_K)) return false;
  const auto [expected, isNew] = m_forms.try_emplace(templatePage);
  if (isNew) {
    constexpr u32 kWholeDocument = 1, kCopy = 5;
    const ElevatePDDocPermissions mayCopy(m_analysis.revision.document, kWholeDocument, kCopy, true);
    expected->second = QFPDFormFromCoPage(CCosDoc(templatePage), templatePage);
    if (isNull(expected->second)) hostCore_Raise(kErrFailed);
  }
  Comparison& comparison = m_analysis.comparison;
  // Many pages may share one form.
  const auto [mayDraw, isFirstTime] = m_mayDraw.try_emplace({templatePage.slot, form.slot});
  if (isFirstTime)
    mayDraw->second = haveSameData(form, expected->second) &&
                      m_analysis.newFonts.areHarmlessBelow(entryOf(form, Resources_K));
  // The form that was made has copies of the template's resources, and a copy of a layer is another layer.
  return mayDraw->second &&
         comparison.CompareDirect(form, expected->second,
                                  {Length_K, Filter_K, DecodeParms_K, Name_K, Resources_K}, true,
                                  Compared::kExact) &&
         comparison.CompareDirect(entryOf(form, Resources_K), GetInheritedValue(templatePage, Resources_K),
                                  Compared::kResources);
}

}  // namespace modanalysis
