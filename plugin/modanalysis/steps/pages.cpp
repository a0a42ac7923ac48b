#include "plugin/modanalysis/steps/pages.h"

#include <algorithm>

#include "plugin/core/permission_elevation.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/page_form.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

using namespace std::string_view_literals;

bool drawsOnly(CosObj page, std::string_view expected) {
  const std::vector<CCosObj> streams = oneOrMany(entryOf(page, Contents_K));
  if (streams.size() != 1 || !isSoundContent(streams.front())) return false;
  const miBasicString text = restOf(CCosStream(streams.front()).openStream(CCosStream::kDecoded));
  return text.starts_with(expected) && text.find_first_not_of("\0\t\n\f\r "sv, expected.size()) == text.npos;
}

}  // namespace

bool ComparePages(Analysis& analysis, const TreePage& now, const TreePage& before) {
  Comparison& comparison = analysis.comparison;
  // Some readers inherit by /Parent, others from the nodes that led them here.
  const auto inheritsSame = [&](Atom key) {
    const Compared how = key == Resources_K ? Compared::kResources : Compared::kPlain;
    return comparison.CompareDirect(FindKey(now.dict, key), FindKey(before.dict, key), how) &&
           comparison.CompareDirect(now.inherited(key), before.inherited(key), how);
  };
  const bool isSame =
      comparison.CompareStreams(entryOf(now.dict, Contents_K), entryOf(before.dict, Contents_K)) &&
      comparison.CompareDirect(now.dict, before.dict, {AA_K}, false, Compared::kLinked) &&
      std::ranges::all_of(kInheritedPageKeys, inheritsSame) &&
      comparison.CompareDirect(now.dict, before.dict, {UserUnit_K, Group_K}, false, Compared::kExact);
  if (isSame) analysis.sets.examine(now.dict);
  return isSame;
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
    return isFormOf(templatePage, entryOf(entryOf(resources, XObject_K), name));
  };
  return !isNull(templatePage) && holdsForm(GetInheritedValue(page.dict, Resources_K)) &&
         holdsForm(page.inherited(Resources_K)) &&
         (!has(page.dict, AA_K) ||
          m_analysis.comparison.CompareDirect(page.dict, templatePage, {AA_K}, false, Compared::kLinked)) &&
         drawsOnly(page.dict, QFCreateWrapperContents(page.dict, hostCore_AtomGetString(name)));
}

bool Templates::isFormOf(CosObj templatePage, CosObj form) {
  if (!isStream(form) || !isName(entryOf(form, Subtype_K), Form_K)) return false;
  const auto [expected, isNew] = m_forms.try_emplace(templatePage);
  if (isNew) {
    constexpr u32 kWholeDocument = 1, kCopy = 5;
    const ElevatePDDocPermissions mayCopy(m_analysis.revision.document, kWholeDocument, kCopy, true);
    expected->second = QFPDFormFromCoPage(CCosDoc(templatePage), templatePage);
    if (isNull(expected->second)) hostCore_Raise(kErrFailed);
  }
  Comparison& comparison = m_analysis.comparison;
  // The form that was made has copies of the template's resources, and a copy of a layer is another layer.
  return comparison.CompareStreams(form, expected->second) &&
         comparison.CompareDirect(form, expected->second,
                                  {Length_K, Filter_K, DecodeParms_K, Name_K, Resources_K}, true,
                                  Compared::kExact) &&
         comparison.CompareDirect(entryOf(form, Resources_K), GetInheritedValue(templatePage, Resources_K),
                                  Compared::kResources);
}

}  // namespace modanalysis
