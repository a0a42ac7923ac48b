#include "plugin/modanalysis/walk/path.h"

#include <algorithm>
#include <string>

#include "plugin/modanalysis/steps/annotations.h"

namespace modanalysis {
namespace {

LAZY_ATOM(PieceInfo, "PieceInfo")

constexpr std::string_view kNonWidgets[] = {
    "Text",     "Link",        "FreeText", "Line",   "Square",  "Circle",   "Highlight",      "Underline",
    "Squiggly", "StrikeOut",   "Stamp",    "ink",    "Ink",     "Popup",    "FileAttachment", "Sound",
    "Movie",    "PrinterMark", "TrapNet",  "Screen", "Polygon", "Polyline", "Caret"};

// Bookmarks hang on each other in long chains, and keys may be of any length.
constexpr size_t kLongestWay = 4096;

bool isBackLink(Atom key) { return key == Parent_K || key == P_K; }

}  // namespace

AnnotClass GetAnnotClass(Atom subtype) {
  if (subtype == Widget_K) return kAnnotClassWidget;
  const bool isKnown =
      subtype != kNoAtom &&
      std::ranges::find(kNonWidgets, hostCore_AtomGetString(subtype)) != std::end(kNonWidgets);
  return isKnown ? kAnnotClassNonWidget : kAnnotClassNone;
}

const Holder& Holders::operator[](CosObj object) {
  const auto [known, isNew] = m_known.try_emplace(object);
  if (!isNew) return known->second;
  const AnnotClass kind =
      isDict(object) ? GetAnnotClass(nameOf(entryOf(object, Subtype_K))) : kAnnotClassNone;
  return known->second = {.isField = m_document.fieldDicts.contains(object),
                          .isWidget = kind == kAnnotClassWidget,
                          .isComment = kind == kAnnotClassNonWidget && m_document.annotPages.contains(object),
                          .isWindow = isPlainPopup(object),
                          .isPage = m_document.pages.contains(object)};
}

Path::Path(const Revision& document, Holders& holders, CosObj object, tagAuditorStack* stack)
    : m_document(document),
      m_holders(holders),
      m_object(object),
      m_stack(stack),
      m_depth(hostAuditor_StackGetDepth(stack)) {}

Atom Path::keyAt(u32 position) const {
  return hostAuditor_StackEntryIsDictKey(m_stack, position) ? hostAuditor_StackEntryGetKey(m_stack, position)
                                                            : kNoAtom;
}

CosObj Path::objectAt(u32 position) const {
  return position == m_depth ? m_object : hostAuditor_StackGetObj(m_stack, position);
}

// --- containers ---

bool Path::leadsBack(u32 position) const {
  return isBackLink(keyAt(position)) && !m_holders[objectAt(position)].isWindow;
}

template <class Test>
std::optional<Path::Container> Path::searchUpwards(Test test) const {
  for (u32 position = m_depth + 1; position-- > 0;) {
    const bool isItself = position == m_depth;
    if (!isItself && keyAt(position) == kNoAtom) continue;
    const Finding finding = test(m_holders[objectAt(position)]);
    if (finding == Finding::kHere) return Container{objectAt(position), position};
    if (!isItself && (finding == Finding::kNowhere || leadsBack(position - 1))) break;
  }
  return std::nullopt;
}

std::optional<Path::Container> Path::GetContainingField() const {
  bool inWidget = false;
  std::optional<Container> field = searchUpwards([&](const Holder& holder) {
    inWidget |= holder.isWidget;
    if (holder.isField || holder.isWidget) return Finding::kHere;
    return holder.isPage ? Finding::kNowhere : Finding::kFurtherUp;
  });
  if (!field) return std::nullopt;
  field->object = hostQuenForm_FieldGetCosObj(hostQuenForm_FieldFromCosObj(field->object));
  field->inWidget = inWidget;
  return isNull(field->object) ? std::nullopt : field;
}

std::optional<Path::Container> Path::GetContainingNonWidgetAnnot() const {
  return searchUpwards([&](const Holder& holder) {
    if (holder.isComment) return Finding::kHere;
    return holder.isWidget || holder.isPage ? Finding::kNowhere : Finding::kFurtherUp;
  });
}

std::optional<Path::Container> Path::GetContainingPage() const {
  return searchUpwards(
      [&](const Holder& holder) { return holder.isPage ? Finding::kHere : Finding::kFurtherUp; });
}

// --- what hangs on the catalog ---

bool Path::leavesThrough(Atom key) const {
  for (u32 position = 0; position < m_depth; ++position)
    if (keyAt(position) == key) return true;
  return false;
}

bool Path::isBelowCatalog(Atom key) const {
  return m_object == entryOf(m_document.catalog, key) ||
         (keyAt(0) == key && !leavesThrough(Parent_K) && !leavesThrough(P_K));
}

bool Path::InPieceInfoSubtree() const { return isBelowCatalog(PieceInfo_K); }

bool Path::InEmbeddedFilesSubtree() const {
  return InNamesSubtree() &&
         (m_object == entryOf(m_document.names, EmbeddedFiles_K) || keyAt(1) == EmbeddedFiles_K);
}

bool Path::InOutlinesSubtree(bool& viaAction) const {
  viaAction = m_object != entryOf(m_document.catalog, Outlines_K) && leavesThrough(A_K);
  return isBelowCatalog(Outlines_K);
}

bool Path::InPermsSubTree(bool& viaDocMDP) const {
  viaDocMDP = keyAt(0) == Perms_K && keyAt(1) == DocMDP_K;
  return isBelowCatalog(Perms_K);
}

// --- others ---

bool Path::OnFormXObject(bool allowAnnotations) const {
  const auto holdsForms = [](Atom key) {
    return key == QuenForm_K || key == Fields_K || key == AP_K || key == N_K;
  };
  Atom previous = Catalog_K;
  for (u32 position = 0; position + 1 < m_depth; ++position) {
    const Atom key = keyAt(position);
    if (key == kNoAtom) continue;
    if (holdsForms(previous) || (allowAnnotations && previous == Names_K && key == AP_K) ||
        has(objectAt(position), TemplateInstantiated_K))
      return true;
    previous = key;
  }
  return keyAt(m_depth - 1) != kNoAtom && holdsForms(previous);
}

bool Path::isStreamLength() const {
  return keyAt(m_depth - 1) == Length_K &&
         (isStream(objectAt(m_depth - 1)) || isStream(objectAt(m_depth - 2)));
}

CQSText Path::AuditorStackCreateScrubberPathStr() const {
  std::string way = "Catalog->";
  for (u32 position = 0; position < m_depth && way.size() < kLongestWay; ++position) {
    if (const Atom key = keyAt(position); key != kNoAtom)
      way += hostCore_AtomGetString(key) + std::string("->");
    else if (hostAuditor_StackEntryIsArrayIndex(m_stack, position))
      way += '[' + std::to_string(hostAuditor_StackEntryGetIndex(m_stack, position)) + "]->";
  }
  way.resize(std::min(way.size(), kLongestWay));
  CQSText text;
  text.set(way.c_str());
  return text;
}

}  // namespace modanalysis
