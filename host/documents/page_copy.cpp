#include "host/documents/page_copy.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <unordered_map>

#include "host/api/pdfedit.h"
#include "host/api/support.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {
namespace {

class PageCopier {
 public:
  PageCopier(Document& source, Document& destination)
      : source_(source),
        layers_(&source == &destination ? nullptr : &source.layers()),
        destination_(destination.cos),
        earlier_(destination.copiesFrom[source.handle]) {
    if (earlier_.madeAt != source.changes) earlier_ = {source.changes, {}};
  }

  std::vector<CosObj> copy(i32 first, i32 count) {
    std::vector<CosObj> pages, copies;
    for (i32 i = first; i < first + count; ++i) {
      pages.push_back(source_.pages.page(i));
      copies.push_back(hostCos_NewDict(destination_, 1, 10));
      copies_[keyOf(pages.back())] = copies.back();
    }
    for (const CosObj page : pages) leaveOutAnnotations(page);
    for (i32 i = 0; i < count; ++i) copyPage(pages[i], copies[i]);
    fillAll();
    return copies;
  }

  CosObj copyResource(CosObj resource) {
    const CosObj copy = copyOf(resource, Use::kResources);
    fillAll();
    return copy;
  }

 private:
  // Annotations belong to one copy of their page. Streams, resources and all that they lead to are shared.
  enum class Use { kOwn, kShared, kResources, kCategory };
  struct Pair {
    CosObj from, to;
    Use members = Use::kOwn;
  };

  bool isShown(CosObj membership) const { return !layers_ || layers_->show(membership); }
  bool hasHiddenParts(CosObj resources) const { return layers_ && layers_->hideSomeOf(resources); }

  // Signatures, and what lies on a hidden layer.
  void leaveOutAnnotations(CosObj page) {
    const CosObj annots = entryOf(page, "Annots"_name);
    for (i32 i = 0; i < lengthOf(annots); ++i) {
      const CosObj annot = elementOf(annots, i);
      const bool isSignature = isWidget(annot) && nameOf(inheritedEntry(annot, "FT"_name)) == "Sig"_name;
      if (isSignature || !isShown(entryOf(annot, "OC"_name))) copies_[keyOf(annot)] = {};
    }
  }

  void copyPage(CosObj page, CosObj copy) {
    // The others tie a page to its document: the tree, article threads, the template it was made from.
    copyEntries({page, copy},
                {"Parent"_name, "B"_name, "TemplateInstantiated"_name, "Annots"_name, "Resources"_name});
    for (const Atom key : {"MediaBox"_name, "CropBox"_name, "Rotate"_name})
      if (!hostCos_DictKnown(copy, key)) hostCos_DictPut(copy, key, copyOf(inheritedEntry(page, key)));
    const CosObj resources = inheritedEntry(page, "Resources"_name);
    if (hasHiddenParts(resources))
      hostCos_DictPut(copy, "Contents"_name, shownOf(entryOf(page, "Contents"_name), resources));
    const bool isOwn = !hostCos_ObjIsIndirect(resources) && resources == entryOf(page, "Resources"_name);
    hostCos_DictPut(copy, "Resources"_name, copyOf(resources, isOwn ? Use::kShared : Use::kResources));

    const CosObj annots = entryOf(page, "Annots"_name);
    if (lengthOf(annots) == 0) return;
    const CosObj copies = hostCos_NewArray(destination_, 0, lengthOf(annots));
    for (i32 i = 0; i < lengthOf(annots); ++i) {
      const CosObj annot = copyOf(elementOf(annots, i));
      if (!isNull(annot)) hostCos_ArrayInsert(copies, lengthOf(copies), annot);
    }
    hostCos_DictPut(copy, "Annots"_name, copies);
  }

  // The copy of an object, containers still empty; the null object for what stays behind.
  CosObj copyOf(CosObj from, Use use = Use::kOwn) {
    if (auto at = copies_.find(keyOf(from)); at != copies_.end()) return at->second;
    if (auto at = earlier_.copies.find(keyOf(from)); at != earlier_.copies.end() && !isNull(at->second))
      return at->second;
    const i32 type = hostCos_ObjGetType(from);
    if (type == kCosStream) use = Use::kShared;
    // Resources of many pages, and each category in them, become objects of their own: a page that gets one
    // resource more needn't have a copy of all the others.
    const bool isOfManyPages = type == kCosDict && (use == Use::kResources || use == Use::kCategory);
    const HostBool indirect = isOfManyPages || hostCos_ObjIsIndirect(from);
    const Use members = use == Use::kOwn ? use : use == Use::kResources ? Use::kCategory : Use::kShared;
    CosObj to;
    if (type == kCosArray) {
      to = hostCos_NewArray(destination_, indirect, lengthOf(from));
      unfilled_.push_back({from, to, members});
    } else if (type == kCosDict) {
      if (isPartOfPageTree(from)) return {};
      to = hostCos_NewDict(destination_, indirect, 8);
      unfilled_.push_back({from, to, members});
    } else if (type == kCosStream) {
      const bool isCopied = isShown(entryOf(from, "OC"_name));
      to = isCopied ? copyData(from) : newEmptyForm();
      if (isCopied) unfilled_.push_back({hostCos_StreamDict(from), hostCos_StreamDict(to), members});
    } else {
      to = hostCos_ObjCopy(from, destination_, 1);
    }
    if (indirect && use != Use::kOwn) shared_.push_back(keyOf(from));
    return copies_[keyOf(from)] = to;
  }

  // Stands for what lies on a hidden layer.
  CosObj newEmptyForm() {
    const CosObj form = shownOf({}, {});
    hostCos_DictPut(form, "Subtype"_name, hostCos_NewName(destination_, 0, "Form"_name));
    hostCos_DictPut(form, "BBox"_name, newRect(destination_, {}));
    return form;
  }

  CosObj copyData(CosObj stream) {
    const CosObj resources = entryOf(stream, "Resources"_name);
    if (hasHiddenParts(resources)) return shownOf(stream, resources);
    _t_QSStmRec* data = hostCos_StreamOpen(stream, 0);
    const CosObj copy = hostCos_NewStream(destination_, 1, data, 0, 0, {}, {}, -1);
    hostQuenSupport_StreamClose(data);
    return copy;
  }

  // A stream of the contents without what is hidden.
  CosObj shownOf(CosObj contents, CosObj resources) {
    const auto release = [](_t_PDEContent* content) { hostPDFEditRead_ObjectRelease(content); };
    const std::unique_ptr<_t_PDEContent, decltype(release)> shown(
        hostPDFEditRead_ContentCreateFromCosObj(contents, resources));
    CosObj stream;
    hostPDFEditWrite_ContentToCosObj(shown.get(), 2, nullptr, 0, destination_, nullptr, &stream, nullptr);
    return stream;
  }

  // Containers wait until they are filled: however long a chain is, nothing recurses.
  void fillAll() {
    while (!unfilled_.empty()) {
      const Pair next = unfilled_.back();
      unfilled_.pop_back();
      fill(next);
    }
    // Only now: after a failure nobody gets what is half filled.
    for (const u64 key : shared_) earlier_.copies[key] = copies_[key];
  }

  bool isPartOfPageTree(CosObj dict) {
    return nameOf(entryOf(dict, "Type"_name)) == "Pages"_name || source_.pages.indexOf(dict) >= 0;
  }
  static bool isWidget(CosObj dict) { return nameOf(entryOf(dict, "Subtype"_name)) == "Widget"_name; }

  void fill(Pair next) {
    if (isArray(next.from)) {
      for (i32 i = 0, count = lengthOf(next.from); i < count; ++i)
        hostCos_ArrayPut(next.to, i, copyOf(elementOf(next.from, i), next.members));
    } else if (isWidget(next.from)) {
      // What makes a field of it; the appearance is all that a copy shows.
      copyEntries(next,
                  {"FT"_name,     "T"_name,    "TU"_name, "TM"_name, "Ff"_name,   "V"_name,     "DV"_name,
                   "Parent"_name, "Kids"_name, "AA"_name, "DA"_name, "DS"_name,   "RV"_name,    "Q"_name,
                   "Opt"_name,    "TI"_name,   "I"_name,  "SV"_name, "Lock"_name, "MaxLen"_name});
    } else if (hostCos_DictKnown(next.to, "Filter"_name)) {  // its data is packed anew
      copyEntries(next, {"Filter"_name, "DecodeParms"_name});
    } else {
      copyEntries(next, {});
    }
  }

  // Never a stream's length, which the copy has already, nor places in the source's structure.
  void copyEntries(const Pair& pair, const std::vector<Atom>& without) {
    struct Context {
      PageCopier* copier;
      CosObj to;
      Use use;
      const std::vector<Atom>& without;
    } context{this, pair.to, pair.members, without};
    hostCos_ObjEnum(
        pair.from,
        [](CosObj name, CosObj value, void* data) -> HostBool {
          const Context& context = *static_cast<Context*>(data);
          static const Atom never[] = {"StructParent"_name, "StructParents"_name};
          const Atom key = hostCos_NameValue(name);
          const auto has = [&](const auto& list) {
            return std::find(std::begin(list), std::end(list), key) != std::end(list);
          };
          if (has(never) || has(context.without)) return 1;
          if (key == "Length"_name && hostCos_DictKnown(context.to, key)) return 1;
          const CosObj copy = context.copier->copyOf(value, context.use);
          if (!isNull(copy)) hostCos_DictPut(context.to, key, copy);
          return 1;
        },
        &context);
  }

  Document& source_;
  const Layers* layers_;  // null for a copy in the same document, which knows them
  _t_CosDoc* destination_;
  SharedCopies& earlier_;
  std::unordered_map<u64, CosObj> copies_;
  std::vector<u64> shared_;
  std::vector<Pair> unfilled_;
};

}  // namespace

std::vector<CosObj> copyPages(Document& source, i32 first, i32 count, Document& destination) {
  return PageCopier(source, destination).copy(first, count);
}

CosObj copyResource(Document& source, CosObj resource, Document& destination) {
  return PageCopier(source, destination).copyResource(resource);
}

}  // namespace host
