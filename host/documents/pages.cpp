#include "host/documents/pages.h"

#include <algorithm>
#include <memory>
#include <unordered_set>

#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/core/notifications.h"
#include "host/core/provide.h"
#include "host/cos/document_files.h"
#include "host/documents/annotations.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {

// --- the tree

static bool isNode(CosObj dict) {
  const Atom type = nameOf(entryOf(dict, "Type"_name));
  return type != "Page"_name && (type == "Pages"_name || isArray(entryOf(dict, "Kids"_name)));
}

void PageTree::begin() {
  nodes_.clear();
  leaves_.clear();
  indexes_.clear();
  path_.clear();
  isCurrent_ = true;
  const CosObj catalog = hostCos_DocGetRoot(doc_), root = entryOf(catalog, "Pages"_name);
  parts_ = {keyOf(catalog), keyOf(root)};
  if (isDict(root)) enter(root, -1);
}

void PageTree::enter(CosObj dict, i32 parent) {
  const CosObj kids = entryOf(dict, "Kids"_name);
  parts_.insert(keyOf(dict));
  const bool isOwn = parts_.insert(keyOf(kids)).second;
  path_.push_back({.node = static_cast<i32>(nodes_.size()), .array = isOwn ? kids : CosObj{}});
  nodes_.push_back({dict, parent});
}

// Null behind the last one.
const cos::Kid* PageTree::nextKid(Place& place) {
  constexpr size_t kFirstPortion = 16;
  if (place.next == place.kids.size()) {
    place.before += place.kids.size();
    place.kids = cos::kidsIn(place.array, place.before, std::max(kFirstPortion, place.before));
    place.next = 0;
  }
  return place.kids.empty() ? nullptr : &place.kids[place.next++];
}

// Every node and its list count once, so that trees that lead back into themselves end. A page may be shown
// again.
template <class Condition>
void PageTree::readUntil(Condition isEnough) {
  if (!isCurrent_) begin();
  while (!path_.empty() && !isEnough()) {
    Place& place = path_.back();
    const cos::Kid* const next = nextKid(place);
    if (!next) {
      path_.pop_back();
      continue;
    }
    const auto [kid, isPage] = *next;
    const u64 key = keyOf(kid);
    if ((!isPage && !isDict(kid)) || parts_.contains(key)) continue;
    if (!isPage && isNode(kid)) {
      if (path_.size() < kDeepestTree) enter(kid, place.node);
    } else {
      indexes_.try_emplace(key, static_cast<i32>(leaves_.size()));
      leaves_.push_back({kid, place.node});
      for (i32 node = place.node; node >= 0; node = nodes_[node].parent) ++nodes_[node].leaves;
    }
  }
}

void PageTree::read() {
  readUntil([] { return false; });
}

i32 PageTree::count() {
  read();
  return static_cast<i32>(leaves_.size());
}

CosObj PageTree::page(i32 index) {
  if (index < 0) return {};
  const size_t wanted = static_cast<size_t>(index);
  readUntil([&] { return leaves_.size() > wanted; });
  return wanted < leaves_.size() ? leaves_[wanted].dict : CosObj{};
}

i32 PageTree::indexOf(CosObj page) {
  const u64 key = keyOf(page);
  readUntil([&] { return indexes_.contains(key); });
  const auto at = indexes_.find(key);
  return at == indexes_.end() ? -1 : at->second;
}

bool PageTree::noteChange(CosObj container) {
  const bool isPart = parts_.contains(keyOf(container));
  if (isPart) isCurrent_ = false;
  return isPart;
}

void PageTree::insert(i32 index, CosObj page) {
  read();
  i32 node = 0;
  CosObj kids;
  i32 at = 0;
  if (leaves_.empty()) {
    if (nodes_.empty()) {
      const CosObj root = hostCos_NewDict(doc_, 1, 3);
      hostCos_DictPut(root, "Type"_name, hostCos_NewName(doc_, 0, "Pages"_name));
      hostCos_DictPut(hostCos_DocGetRoot(doc_), "Pages"_name, root);
      nodes_.push_back({root});
      parts_.insert(keyOf(root));
    }
    kids = entryOf(nodes_[0].dict, "Kids"_name);
    if (!isArray(kids)) {
      kids = hostCos_NewArray(doc_, 0, 1);
      hostCos_DictPut(nodes_[0].dict, "Kids"_name, kids);
      parts_.insert(keyOf(kids));
    }
  } else {
    const i32 neighbour = index > 0 ? index - 1 : 0;
    node = leaves_[neighbour].node;
    kids = entryOf(nodes_[node].dict, "Kids"_name);
    at = placeInKids(neighbour);
    if (index > 0) ++at;
  }
  hostCos_DictPut(page, "Parent"_name, nodes_[node].dict);
  hostCos_ArrayInsert(kids, at, page);
  adjustCounts(node, 1);
  leaves_.insert(leaves_.begin() + index, {page, node});
  renumber(index);
}

void PageTree::remove(i32 index) {
  read();
  const Leaf leaf = leaves_[index];
  hostCos_ArrayRemoveNth(entryOf(nodes_[leaf.node].dict, "Kids"_name), placeInKids(index));
  adjustCounts(leaf.node, -1);
  leaves_.erase(leaves_.begin() + index);
  if (const auto at = indexes_.find(keyOf(leaf.dict)); at->second == index) indexes_.erase(at);
  renumber(index);
}

i32 PageTree::placeInKids(i32 index) const {
  const Leaf& leaf = leaves_[index];
  const CosObj kids = entryOf(nodes_[leaf.node].dict, "Kids"_name);
  const i32 last = lengthOf(kids) - 1;  // where it mostly is: documents grow at their end
  if (index + 1 == std::ssize(leaves_) && elementOf(kids, last) == leaf.dict) return last;
  auto earlier = std::count_if(leaves_.begin(), leaves_.begin() + index, [&](const Leaf& other) {
    return other.dict == leaf.dict && other.node == leaf.node;
  });
  i32 at = 0;
  while (at < last && (elementOf(kids, at) != leaf.dict || earlier-- > 0)) ++at;
  return at;
}

// The list holds what the tree was just changed to. Each page has the index of its first place.
void PageTree::renumber(i32 from) {
  for (i32 i = static_cast<i32>(leaves_.size()); i-- > from;) {
    i32& first = indexes_.try_emplace(keyOf(leaves_[i].dict), i).first->second;
    if (first >= from) first = i;
  }
  isCurrent_ = true;
}

// The counts are written from what the tree really holds, which mends wrong ones on the way.
void PageTree::adjustCounts(i32 node, i32 difference) {
  for (; node >= 0; node = nodes_[node].parent) {
    nodes_[node].leaves += difference;
    hostCos_DictPut(nodes_[node].dict, "Count"_name, hostCos_NewInteger(doc_, 0, nodes_[node].leaves));
  }
}

// --- handles

namespace {

std::unordered_map<_t_PDPage*, std::unique_ptr<_t_PDPage>>& handles() {
  static std::unordered_map<_t_PDPage*, std::unique_ptr<_t_PDPage>> all;
  return all;
}

std::unordered_map<u64, _t_PDPage*>& handlesByDict() {
  static std::unordered_map<u64, _t_PDPage*> all;
  return all;
}

}  // namespace

_t_PDPage& requirePage(_t_PDPage* page) {
  if (!page || !handles().count(page) || !page->doc) throw HostError{kErrBadParameter, "page"};
  return *page;
}

_t_PDPage* acquirePage(_t_PDDoc* doc, CosObj dict) {
  _t_PDPage*& page = handlesByDict()[keyOf(dict)];
  if (!page) {
    auto made = std::make_unique<_t_PDPage>(_t_PDPage{doc, dict});
    page = made.get();
    handles()[page] = std::move(made);
  }
  ++page->references;
  return page;
}

void orphanPages(_t_PDDoc* doc) {
  for (auto& [handle, page] : handles())
    if (page->doc == doc) page->doc = nullptr;
}

static void pageAddRef(_t_PDPage* page) {
  if (page && handles().count(page)) ++page->references;
}

static void pageRelease(_t_PDPage* page) {
  if (!page || !handles().count(page) || --page->references > 0) return;
  handlesByDict().erase(keyOf(page->dict));
  handles().erase(page);
}

// --- entries

CosObj inheritedEntry(CosObj page, Atom key) {
  for (int depth = 0; depth < kDeepestTree && isDict(page); ++depth) {
    const CosObj value = entryOf(page, key);
    if (!isNull(value)) return value;
    page = entryOf(page, "Parent"_name);
  }
  return {};
}

_t_QSFixedRect mediaBoxOf(CosObj page) {
  constexpr _t_QSFixedRect kLetter{.left = 0, .top = 792 << 16, .right = 612 << 16, .bottom = 0};
  const auto box = rectOf(inheritedEntry(page, "MediaBox"_name));
  return box && box->left < box->right && box->bottom < box->top ? *box : kLetter;
}

_t_QSFixedRect cropBoxOf(CosObj page) {
  const _t_QSFixedRect media = mediaBoxOf(page);
  const auto crop = rectOf(inheritedEntry(page, "CropBox"_name));
  if (!crop) return media;
  const _t_QSFixedRect box{.left = std::max(media.left, crop->left),
                           .top = std::min(media.top, crop->top),
                           .right = std::min(media.right, crop->right),
                           .bottom = std::max(media.bottom, crop->bottom)};
  return box.left < box.right && box.bottom < box.top ? box : media;
}

bool isCutOff(CosObj page) {
  const auto box = rectOf(inheritedEntry(page, "MediaBox"_name));
  return box &&
         (std::min(box->left, box->bottom) == INT32_MIN || std::max(box->right, box->top) == INT32_MAX);
}

i32 rotationOf(CosObj page) {
  const i32 turned = integerOf(inheritedEntry(page, "Rotate"_name)).value_or(0) % 360;
  return turned % 90 ? 0 : (turned + 360) % 360;
}

// A dictionary that belongs to its holder alone: direct ones do, others may be shared.
static CosObj ownDict(CosObj holder, Atom key, CosObj current) {
  if (isDict(current) && !hostCos_ObjIsIndirect(current) && entryOf(holder, key) == current) return current;
  _t_CosDoc* doc = hostCos_ObjGetDoc(holder);
  const CosObj own = hostCos_NewDict(doc, 0, 4);
  if (isDict(current)) {
    hostCos_ObjEnum(
        current,
        [](CosObj name, CosObj value, void* data) -> HostBool {
          const CosObj copy = *static_cast<CosObj*>(data);
          if (!hostCos_ObjIsIndirect(value)) value = hostCos_ObjCopy(value, hostCos_ObjGetDoc(copy), 0);
          hostCos_DictPut(copy, hostCos_NameValue(name), value);
          return 1;
        },
        const_cast<CosObj*>(&own));
  }
  hostCos_DictPut(holder, key, own);
  return own;
}

CosObj ownResources(CosObj page) {
  return ownDict(page, "Resources"_name, inheritedEntry(page, "Resources"_name));
}

// --- operations

namespace {

_t_PDPage* docAcquirePage(_t_PDDoc* doc, i32 index) {
  const CosObj dict = requireDocument(doc).pages.page(index);
  if (isNull(dict)) throw HostError{kErrBadParameter, "page index"};
  return acquirePage(doc, dict);
}

_t_PDDoc* pageGetDoc(_t_PDPage* page) { return page ? requirePage(page).doc : nullptr; }

i32 pageNumFromCosObj(CosObj page) {
  _t_CosDoc* cos = hostCos_ObjGetDoc(page);
  _t_PDDoc* doc = cos ? hostPDModel_DocFromCosDoc(cos) : nullptr;
  Document* document = findDocument(doc);
  return document && isDict(page) ? document->pages.indexOf(page) : -1;
}

i32 pageGetNumber(_t_PDPage* page) {
  return page && handles().count(page) && page->doc ? pageNumFromCosObj(page->dict) : -1;
}

CosObj pageGetCosObj(_t_PDPage* page) { return page ? requirePage(page).dict : CosObj{}; }

void pageGetMediaBox(_t_PDPage* page, _t_QSFixedRect* out) { *out = mediaBoxOf(requirePage(page).dict); }
void pageGetCropBox(_t_PDPage* page, _t_QSFixedRect* out) { *out = cropBoxOf(requirePage(page).dict); }
i32 pageGetRotation(_t_PDPage* page) { return rotationOf(requirePage(page).dict); }

void pageGetDefaultMatrix(_t_PDPage* page, _t_QSFixedMatrix* out) {
  constexpr QSFixed kOne = 0x10000;
  const CosObj dict = requirePage(page).dict;
  const _t_QSFixedRect box = cropBoxOf(dict);
  const auto minus = [](QSFixed value) { return saturated(-i64{value}); };
  switch (rotationOf(dict)) {
    case 90:
      *out = {0, -kOne, kOne, 0, minus(box.bottom), box.right};
      break;
    case 180:
      *out = {-kOne, 0, 0, -kOne, box.right, box.top};
      break;
    case 270:
      *out = {0, kOne, -kOne, 0, box.top, minus(box.left)};
      break;
    default:
      *out = {kOne, 0, 0, kOne, minus(box.left), minus(box.bottom)};
  }
}

void pageSignalContentsChanged(_t_PDPage* page) {
  requirePage(page);
  notify(kNotifyContentsChanged, page);
}

void pageAddContentStream(_t_PDPage* page, CosObj stream) {
  const CosObj dict = requirePage(page).dict;
  const CosObj contents = entryOf(dict, "Contents"_name);
  if (!isNull(contents) && !(isArray(contents) && lengthOf(contents) == 0))
    throw HostError{kErrBadParameter, "the page has contents"};
  hostCos_DictPut(dict, "Contents"_name, stream);
  pageSignalContentsChanged(page);
}

void pageAddResource(_t_PDPage* page, Atom category, Atom name, CosObj value) {
  const CosObj resources = ownResources(requirePage(page).dict);
  hostCos_DictPut(ownDict(resources, category, entryOf(resources, category)), name, value);
}

const Provided provided{
    {hostPDModel_DocAcquirePage, docAcquirePage},
    {hostPDModel_PageAddRef, pageAddRef},
    {hostPDModel_PageRelease, pageRelease},
    {hostPDModel_PageGetDoc, pageGetDoc},
    {hostPDModel_PageGetNumber, pageGetNumber},
    {hostPDModel_PageGetCosObj, pageGetCosObj},
    {hostPDModel_PageNumFromCosObj, pageNumFromCosObj},
    {hostPDModel_PageGetMediaBox, pageGetMediaBox},
    {hostPDModel_PageGetCropBox, pageGetCropBox},
    {hostPDModel_PageGetRotation, pageGetRotation},
    {hostPDModel_PageGetDefaultMatrix, pageGetDefaultMatrix},
    {hostPDModel_PageSignalContentsChanged, pageSignalContentsChanged},
    {hostPDModel_PageAddContentStream, pageAddContentStream},
    {hostPDModel_PageAddResource, pageAddResource},
};

}  // namespace
}  // namespace host
