#include "plugin/foundation/cos/page_form.h"

#include <algorithm>
#include <memory>
#include <string_view>
#include <vector>

#include "host/api/pdfedit.h"
#include "host/api/verane.h"
#include "host/api/view_records.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/cos/content_guard.h"
#include "plugin/foundation/cos/cos_copy.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/editing_object.h"
#include "plugin/foundation/cos/flated_stream.h"
#include "plugin/foundation/geometry/geometry.h"

namespace {

LAZY_ATOM(Group, "Group")

constexpr _t_QSFixedRect kLetterPage{0, 792 * kFixedOne, 612 * kFixedOne, 0};

// --- what may be shown ---

bool mayBeCopiedFrom(_t_PDDoc* doc) {
  return !doc || hostPDModel_DocPermRequest(doc, 1, 5, nullptr) == 0 ||
         hostPDModel_DocPermRequest(doc, 1, 9, nullptr) == 0;
}

bool isHiddenByHandler(_t_PDPage* page, CosObj annot) {
  _t_AnnotHandlerRec* const handler = hostPDModel_GetAnnotHandler(hostPDModel_AnnotGetSubtype(annot));
  AnnotLayerInfo* const info = handler && handler->getInfo ? handler->getInfo(handler, annot, page) : nullptr;
  if (!info) return false;
  const bool isHidden = info->layer < 0;
  if (handler->releaseInfo) handler->releaseInfo(handler, info);
  return isHidden;
}

std::vector<CosObj> shownAnnots(_t_PDPage* page, bool ignoreLayers) {
  std::vector<CosObj> annots;
  for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page); ++i) {
    const CosObj annot = hostPDModel_PageGetAnnot(page, i);
    if (hostPDModel_AnnotIsShown(annot) && (ignoreLayers || !isHiddenByHandler(page, annot)))
      annots.push_back(annot);
  }
  return annots;
}

// --- the box ---

// Of the marks on the page, as far as they are inside its crop box.
_t_QSFixedRect boxOfMarks(_t_PDPage* page, const std::vector<CosObj>& annots) {
  _t_QSFixedRect box, crop;
  hostPDModel_PageGetContentsBBox(page, &box);
  for (const CosObj annot : annots) {
    _t_QSFixedRect rect;
    hostPDModel_AnnotGetRect(annot, &rect);
    box = {std::min(box.left, rect.left), std::max(box.top, rect.top), std::max(box.right, rect.right),
           std::min(box.bottom, rect.bottom)};
  }
  hostPDModel_PageGetCropBox(page, &crop);
  return QFFixedRectIntersect(&box, &box, &crop) ? box : crop;
}

_t_QSFixedRect boxOfDict(CosObj page) {
  _t_QSFixedRect box;
  return QFCosGetCropBox(page, &box) ? box : kLetterPage;
}

// Puts the middle of the box at the origin and undoes the page's rotation.
_t_QSFixedMatrix centred(const _t_QSFixedRect& box, i32 rotation) {
  const auto toOrigin = [](i64 from, i64 to) {
    return saturate<QSFixed>(-(from + (std::abs(to - from) >> 1)));
  };
  _t_QSFixedMatrix matrix = kIdentityMatrix;
  QFFixedMatrixTranslate(&matrix, toOrigin(box.left, box.right), toOrigin(box.bottom, box.top));
  rotation %= 360;
  QFFixedMatrixRotate(&matrix, static_cast<i16>(rotation < 0 ? -rotation : 360 - rotation));
  return matrix;
}

// --- the page's own contents, changed ---

void addWhiteBackground(_t_PDEContent* content, const _t_QSFixedRect& box) {
  const EditingObject<_t_PDEElement> path(hostPDFEditWrite_PathCreate());
  hostPDFEditWrite_PathAddSegment(path.get(), 5, box.left, box.top,
                                  saturate<QSFixed>(i64{box.right} - box.left),
                                  saturate<QSFixed>(i64{box.bottom} - box.top), 0, 0);
  hostPDFEditWrite_PathSetPaintOp(path.get(), 2);
  const EditingObject<_t_PDEColorSpace> gray(
      hostPDFEditWrite_ColorSpaceCreateFromName(hostCore_AtomFromString("DeviceGray")));
  const HostGraphicState white{.flags = 3, .colourSpace = gray.get(), .value = kFixedOne};
  hostPDFEditWrite_ElementSetGState(path.get(), &white, sizeof white);
  hostPDFEditWrite_ContentAddElem(content, -1, path.get());
}

void removeElementsOutside(_t_PDEContent* content, const _t_QSFixedRect& clip) {
  for (i32 i = 0; _t_PDEElement* element = hostPDFEditRead_ContentGetElem(content, i);) {
    _t_QSFixedRect box;
    hostPDFEditRead_ElementGetBBox(element, &box);
    if (QFFixedRectIntersect(&box, &box, &clip)) {
      ++i;
    } else {
      hostPDFEditWrite_ContentRemoveElem(content, i);
    }
  }
}

// Replaces the contents by new ones in the destination.
void rebuild(CosObj& contents, CosObj resources, _t_CosDoc* destination, const _t_QSFixedRect& box,
             const PageFormOptions& options) {
  const EditingObject<_t_PDEContent> content(hostPDFEditRead_ContentCreateFromCosObj(contents, resources));
  if (options.whiteBackground) addWhiteBackground(content.get(), box);
  // An element that can't be measured leaves the rest of the page on the form.
  if (options.clip) guard([&] { removeElementsOutside(content.get(), *options.clip); }, swallow);
  hostPDFEditWrite_ContentToCosObj(content.get(), 2, nullptr, 0, destination, nullptr, &contents, nullptr);
}

// --- everything as one stream ---

// Adds the streams of a page's /Contents in order: one, or those of an array and of arrays in it.
void addStreams(std::vector<CosObj>& streams, CosObj contents) {
  std::vector<CCosObj> waiting{contents};
  miSet<CosObj, CosObjLess> visited;
  while (!waiting.empty()) {
    const CCosObj next = waiting.back();
    waiting.pop_back();
    if (next.getType() == kCosStream) streams.push_back(next);
    if (next.getType() != kCosArray || !visited.insert(next).second) continue;
    const CCosArray array(next);
    for (i32 i = array.size(); i-- > 0;) waiting.push_back(array.get(i));
  }
}

// Reads the page's streams inside their guard, then those of its annotations, each of them ended by a line
// feed.
class JoinedContents {
 public:
  JoinedContents(CosObj contents, CosObj annotations) : m_guard(guardOfContents(contents)) {
    addStreams(m_streams, contents);
    m_pageStreams = m_streams.size();
    addStreams(m_streams, annotations);
  }

  i32 read(char* buffer, i32 size) {
    while (size > 0) {
      if (!m_text.empty()) {
        const size_t count = m_text.copy(buffer, static_cast<size_t>(size));
        m_text.remove_prefix(count);
        return static_cast<i32>(count);
      }
      if (m_stream) {
        if (const i32 count = m_stream.read(buffer, 1, size)) {
          m_lastByte = buffer[count - 1];
          return count;
        }
        m_stream.close();
        if (m_lastByte != '\n' && m_lastByte != '\0') m_text = "\n";
      } else if (!m_isSaved) {
        m_isSaved = true;
        m_text = m_guard.before;
      } else if (m_next == m_pageStreams && !m_isRestored) {
        m_isRestored = true;
        m_text = m_guard.after;
      } else if (m_next < m_streams.size()) {
        m_stream = CCosStream(m_streams[m_next++]).openStream(CCosStream::kDecoded);
        m_lastByte = '\0';
      } else {
        break;
      }
    }
    return 0;
  }

 private:
  const ContentGuard m_guard;
  std::vector<CosObj> m_streams;
  size_t m_pageStreams = 0;
  size_t m_next = 0;
  bool m_isSaved = false, m_isRestored = false;
  CQSStm m_stream;
  std::string_view m_text;  // to be read before anything else
  char m_lastByte = '\0';   // of the open stream
};

CosObj newJoinedStream(CCosDoc doc, CosObj contents, CosObj annotations) {
  JoinedContents joined(contents, annotations);
  const auto read = [](char* buffer, i32 size, void* data) {
    return static_cast<JoinedContents*>(data)->read(buffer, size);
  };
  return createFlatedCosStream(doc, CQSStm(hostQuenSupport_ProcReadStreamOpen(read, &joined)), -1);
}

CosObj newForm(CCosDoc destination, _t_PDPage* page, CosObj pageDict, const PageFormOptions& options) {
  CosObj contents = hostCos_DictGet(pageDict, Contents_K);
  CosObj resources = PICosObjInheritedValue(pageDict, Resources_K);
  const bool flatten = options.flatten && hostQuenSupport_TableIsValid(gVeranePrivHFT);
  std::vector<CosObj> annots;
  if (flatten) annots = shownAnnots(page, options.ignoreLayers);
  if (options.flattened) *options.flattened = static_cast<i32>(annots.size());
  const _t_QSFixedRect box = options.clip ? *options.clip
                             : page       ? boxOfMarks(page, annots)
                                          : boxOfDict(pageDict);

  const bool isChanged = options.clip || options.whiteBackground;
  if (isChanged && hostQuenSupport_TableIsValid(gPDFEditReadHFT) &&
      hostQuenSupport_TableIsValid(gPDFEditWriteHFT)) {
    rebuild(contents, resources, destination, box, options);
  }
  resources = options.sharesCopies ? hostPDModel_DocCopyResource(destination.getPDDoc(), resources)
                                   : PICosObjCopy(destination, resources, false, false);

  CosObj annotations;
  if (flatten) {
    if (hostCos_ObjGetType(resources) != kCosDict) resources = destination.newDict(1, true);
    annotations = hostVeranePriv_BuildFlattenedAnnotStream(destination, page, annots.data(),
                                                           static_cast<i32>(annots.size()), resources);
  }

  const i32 rotation = page ? hostPDModel_PageGetRotation(page) : QFCosGetGetRotate(pageDict);
  const _t_QSFixedMatrix matrix = centred(box, rotation);
  const CCosDict form = newJoinedStream(destination, contents, annotations);
  form.put(Type_K, destination.newName(XObject_K));
  form.put(Subtype_K, destination.newName(Form_K));
  PICosPutRect(destination, form, BBox_K, &box);
  form.put(FormType_K, destination.newInteger(1));
  PICosPutMatrix(destination, form, Matrix_K, &matrix);
  form.put(Name_K, destination.newName(FRM_K));
  form.put(Resources_K, resources);
  const CosObj group = PICosObjInheritedValue(pageDict, Group_K);
  if (group != CosObj())
    form.put(Group_K, options.sharesCopies ? hostPDModel_DocCopyResource(destination.getPDDoc(), group)
                                           : hostCos_ObjCopy(group, destination, 1));
  return form;
}

CosObj formXObjFromPageContents(_t_CosDoc* destination, _t_PDPage* page, CosObj pageDict,
                                const PageFormOptions& options) {
  return guard(
      [&] {
        if (!mayBeCopiedFrom(CCosDoc(pageDict).getPDDoc())) return CosObj();
        return newForm(destination, page, pageDict, options);
      },
      fail(CosObj()));
}

}  // namespace

CosObj QFPDFormFromPage(_t_CosDoc* destination, _t_PDPage* page, const PageFormOptions& options) {
  return formXObjFromPageContents(destination, page, hostPDModel_PageGetCosObj(page), options);
}

CosObj QFPDFormFromCoPage(_t_CosDoc* destination, CosObj pageDict) {
  return formXObjFromPageContents(destination, nullptr, pageDict, {});
}
