#include "plugin/model/document/page.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>

#include "host/api/view.h"
#include "plugin/core/guard.h"
#include "plugin/core/saved_state.h"
#include "plugin/core/temporary_preference.h"
#include "plugin/core/verane.h"
#include "plugin/core/wait_cursor.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/content_guard.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/mdp/digest/object_digest.h"
#include "plugin/modanalysis/objects/names.h"
#include "plugin/model/document/annotation_drawing.h"
#include "plugin/model/document/document.h"

namespace {

constexpr u32 kHidden = 0x2, kPrint = 0x4, kNoView = 0x20;
constexpr _t_QSFixedRect kUSLetter{0, 792 * kFixedOne, 612 * kFixedOne, 0};

CCosDict dictOf(_t_PDPage* page) { return hostPDModel_PageGetCosObj(page); }

std::vector<CosObj> annotationsOf(_t_PDPage* page) {
  std::vector<CosObj> annotations;
  for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page); ++i)
    annotations.push_back(hostPDModel_PageGetAnnot(page, i));
  return annotations;
}

// --- drawing order ---

QSFixed layerOf(CosObj annotation) {
  constexpr QSFixed kOrdinary = 2 * kFixedOne;
  const Atom subtype = hostPDModel_AnnotGetSubtype(annotation);
  _t_AnnotHandlerRec* handler = subtype == kNoAtom ? nullptr : hostQuenView_GetAnnotHandlerByName(subtype);
  return handler && handler->getLayer ? handler->getLayer(handler, annotation) : kOrdinary;
}

std::vector<CosObj> annotationsInDrawingOrder(_t_PDPage* page) {
  std::vector<std::pair<QSFixed, CosObj>> layers;
  for (const CosObj annotation : annotationsOf(page)) layers.emplace_back(layerOf(annotation), annotation);
  std::ranges::stable_sort(layers, {}, &std::pair<QSFixed, CosObj>::first);
  std::vector<CosObj> annotations;
  for (const auto& [layer, annotation] : layers) annotations.push_back(annotation);
  return annotations;
}

// --- contents ---

// The page's own resources. It gets a copy of those that it inherits, so that it keeps them when it gets some
// of its own.
CCosDict ownResources(CCosDict page) {
  if (const CCosDict own = page.get(Resources_K); own.getType() == kCosDict) return own;
  const CCosDoc document(page);
  const CCosObj inherited = FindKey(page, Resources_K);
  const CCosObj resources =
      inherited.getType() == kCosDict ? hostCos_ObjCopy(inherited, document, 0) : document.newDict(1, true);
  page.put(Resources_K, resources);
  return resources;
}

// Draws the stream last, in the coordinates that the page began with.
void appendContent(_t_PDPage* page, CosObj stream) {
  const CCosDict dict = dictOf(page);
  const CCosDoc document(dict);
  const CCosArray contents = document.newArray(4, true);
  const auto append = [&](CosObj part) { contents.put(contents.size(), part); };
  const CCosObj before = dict.get(Contents_K);
  if (before.getType() == kCosStream || before.getType() == kCosArray) {
    const ContentGuard around = guardOfContents(before);
    append(document.newStream(CQSStm(around.before)));
    if (before.getType() == kCosStream) append(before);
    for (i32 i = 0; before.getType() == kCosArray && i < CCosArray(before).size(); ++i)
      append(CCosArray(before).get(i));
    append(document.newStream(CQSStm('\n' + around.after)));  // they may end in a comment
  }
  append(stream);
  dict.put(Contents_K, contents);
  hostPDModel_PageSignalContentsChanged(page);
}

// --- flattening ---

using Appearances = std::vector<PlacedAppearance>;

// What a page draws is seen and printed alike, so these remain annotations.
bool isOnlyOnPaper(CosObj annotation) {
  return (hostPDModel_AnnotGetFlags(annotation) & (kHidden | kPrint | kNoView)) == (kPrint | kNoView);
}

// For the person who wants the page flattened. Only a failure to draw says why in words for people.
std::string tellObstacle(_t_PDPage* page, CosObj annotation, const HostError& error) {
  const bool isField = hostPDModel_AnnotGetSubtype(annotation) == Widget_K;
  const CQSText name = isField ? modanalysis::fieldNameOf(annotation) : CQSText();
  const bool isTold = error.code == kErrFailed && error.detail;
  return (isField ? "The field " : "A comment ") +
         (name.isEmpty() ? "" : hostQSExtra_TextGetEncoded(name, kPlatformEncoding) + std::string(" ")) +
         "on page " + std::to_string(hostPDModel_PageGetNumber(page) + 1) +
         " can't be flattened: " + (isTold ? error.detail : "what it shows is damaged") + ".";
}

// Leaves the page as it is. Raises when an annotation can't be drawn.
Appearances appearancesToFlatten(_t_PDPage* page, NonPrintFlattenOption option, std::string* obstacle) {
  Appearances appearances;
  for (const CosObj annotation : annotationsInDrawingOrder(page)) {
    const bool isWanted =
        option == NonPrintFlattenOption::kFlatten || hostPDModel_AnnotGetFlags(annotation) & kPrint;
    if (!isWanted || !hostPDModel_AnnotIsShown(annotation)) continue;
    guard(
        [&] {
          if (const auto look = lookInViewers(page, annotation)) appearances.push_back(*look);
        },
        [&](const HostError& error) {
          if (obstacle) *obstacle = tellObstacle(page, annotation, error);
          throw error;
        });
  }
  return appearances;
}

void replaceAnnotations(_t_PDDoc* document, _t_PDPage* page, NonPrintFlattenOption option,
                        const Appearances& appearances) {
  if (hostPDModel_PageGetAnnotCount(page) == 0 && appearances.empty()) return;
  AnnotationDrawing drawing(ownResources(dictOf(page)));
  for (const PlacedAppearance& appearance : appearances) drawing.add(appearance);
  if (!appearances.empty()) appendContent(page, drawing.stream());
  for (i32 i = hostPDModel_PageGetAnnotCount(page); i-- > 0;) {
    const CosObj annotation = hostPDModel_PageGetAnnot(page, i);
    const bool isKept =
        option == NonPrintFlattenOption::kKeep && !(hostPDModel_AnnotGetFlags(annotation) & kPrint);
    if (!isKept && !isOnlyOnPaper(annotation)) hostPDModel_PageRemoveAnnot(page, i);
  }
  if (!gpMain->IsHeadless()) hostQuenView_DocRefreshView(hostQuenView_DocFromPDDoc(document));
}

bool isField(CosObj annotation) {
  return CCosObj(PICosObjInheritedValue(annotation, FT_K)).getType() == kCosName;
}

i32 wholePoints(i64 a, i64 b) { return static_cast<i32>((std::abs(a - b) + kFixedOne / 2) >> 16); }

}  // namespace

// --- the page ---

CVeranePage::CVeranePage(_t_PDDoc* document, i32 page) : CVeraneBase(true), m_document(document) {
  const i32 count = hostPDModel_DocGetNumPages(document);
  m_page = hostPDModel_DocAcquirePage(document, page > 0 && count > 0 ? page % count : page);
}

CVeranePage::CVeranePage(_t_PDDoc* document, i32 page, const _t_QSFixedRect* box)
    : CVeraneBase(true), m_document(document) {
  const i32 last = hostPDModel_DocGetNumPages(document) - 1;
  const i32 after = page == -2 ? last : std::clamp(page, -1, last);
  m_page = hostPDModel_DocCreatePage(document, after, box ? *box : kUSLetter);
}

_t_QSFixedRect CVeranePage::GetMediaBox() const {
  _t_QSFixedRect box;
  hostPDModel_PageGetMediaBox(m_page, &box);
  return box;
}

void CVeranePage::GetSize(i32* width, i32* height) const {
  const _t_QSFixedRect box = GetMediaBox();
  *width = wholePoints(box.right, box.left);
  *height = wholePoints(box.top, box.bottom);
}

void CVeranePage::SetDPI(i32 resolution) {
  if (std::exchange(m_resolution, resolution) != resolution) m_visualHash.reset();
}

std::optional<std::vector<CosObj>> CVeranePage::GetAnnots() const {
  using Annotations = std::optional<std::vector<CosObj>>;
  return guard([&] { return Annotations(annotationsInDrawingOrder(m_page)); }, fail(Annotations()));
}

u32 CVeranePage::ContentHash(bool skipFields) const {
  HashRec hash(HashType::kQuick);
  hash.Init();
  const auto add = [&](const HashRec& part) { hash.Update(part.digest(), static_cast<i32>(part.length())); };
  add(CVeraneHash(m_document, HashType::kQuick).HashPageContents(m_page));
  for (const CosObj annotation : annotationsInDrawingOrder(m_page))
    if (!skipFields || !isField(annotation))
      add(CVeraneHash(m_document, HashType::kQuick).HashAnnot(annotation));
  u32 result;
  hash.CopyHash(&result);
  return result;
}

u32 CVeranePage::VisualHash() {
  if (m_visualHash) return *m_visualHash;
  // How the user likes pages drawn must not enter into it.
  const CVeraneTempPref<u16> drawing[] = {{10, 0}, {48, 1}, {83, 1}, {96, 1}};
  i32 width = 0, height = 0;
  const HostBlock<char> pixels = RenderPage(&width, &height);
  return m_visualHash.emplace(HashRec::HashBytes(pixels.get(), saturate<i32>(i64{2} * width * height)));
}

HostBlock<char> CVeranePage::RenderPage(i32* width, i32* height) const {
  return RenderPageSegment(width, height, GetMediaBox());
}

HostBlock<char> CVeranePage::RenderPageSegment(i32* width, i32* height, const _t_QSFixedRect& part) const {
  const auto dots = [this](i64 a, i64 b) {
    constexpr i64 kUnit = 72 * kFixedOne;
    return saturate<i32>(std::max<i64>((std::abs(a - b) * m_resolution + kUnit / 2) / kUnit, 1));
  };
  *width = dots(part.right, part.left);
  *height = dots(part.top, part.bottom);
  HostBlock<char> pixels(
      static_cast<char*>(QSSureCalloc(static_cast<size_t>(*width) * static_cast<size_t>(*height), 2)));
  hostPDModel_PageDrawToPixels(m_page, &part, m_resolution, reinterpret_cast<u16*>(pixels.get()), *width,
                               *height);
  return pixels;
}

void CVeranePage::AddMarkup(CosObj stream) {
  if (CCosObj(stream).getType() == kCosStream) appendContent(m_page, stream);
}

void CVeranePage::ShowAnnotationsOf(const CVeranePage& source) {
  AnnotationDrawing drawing(ownResources(dictOf(m_page)));
  for (const CosObj annotation : annotationsInDrawingOrder(source)) {
    if (!hostPDModel_AnnotIsShown(annotation)) continue;
    if (hostPDModel_AnnotGetSubtype(annotation) == Link_K && !CCosDict(annotation).known(AP_K))
      drawing.addFrameOfLink(annotation);
    else
      drawing.addOrLeaveOut(source, annotation);
  }
  AddMarkup(drawing.stream());
  for (i32 i = hostPDModel_PageGetAnnotCount(m_page); i-- > 0;) hostPDModel_PageRemoveAnnot(m_page, i);
}

// --- all pages ---

// All is drawn before the first page changes, so that what can't be leaves the document as it was.
bool CVeraneDocument::FlattenPages(i32 first, i32 last, NonPrintFlattenOption option, std::string* obstacle) {
  const WaitCursor cursor;
  const auto drawAll = [&] {
    const KeepSavedState state(*this);
    std::vector<Appearances> pages;
    for (i32 page = first; page <= last; ++page)
      pages.push_back(appearancesToFlatten(CVeranePage(*this, page), option, obstacle));
    return pages;
  };
  return guard(
      [&] {
        for (i32 page = first; const Appearances& appearances : drawAll())
          replaceAnnotations(*this, CVeranePage(*this, page++), option, appearances);
        return true;
      },
      fail(false));
}
