// Opens a document, looks at everything in it, changes it and saves it in both ways.
#include <algorithm>
#include <iostream>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "fuzz/target.h"
#include "host/api/core.h"
#include "host/api/cos.h"
#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/core/paths.h"
#include "host/core/work.h"

namespace {

constexpr i32 kMostPages = 4;
constexpr size_t kMostObjects = 2000;

struct Release {
  void operator()(_t_QSPathNameRec* path) const { hostQuenSupport_FileSysReleasePath(nullptr, path); }
  void operator()(_t_PDDoc* document) const { hostPDModel_DocClose(document); }
  void operator()(_t_PDPage* page) const { hostPDModel_PageRelease(page); }
  void operator()(_t_PDWordFinder* finder) const { hostPDModel_WordFinderDestroy(finder); }
  void operator()(_t_QSStmRec* stream) const { hostQuenSupport_StreamClose(stream); }
};
template <class T>
using Owned = std::unique_ptr<T, Release>;

Owned<_t_PDDoc> open(const std::string& file) {
  Owned<_t_PDDoc> document;
  const Owned<_t_QSPathNameRec> path(host::newPath(file));
  host::work = {};
  succeeds([&] { document.reset(hostPDModel_DocOpen(path.get(), nullptr, nullptr, 1)); });
  return document;
}

std::string readStream(CosObj stream, i32 mode) {
  std::string bytes;
  succeeds([&] {
    const Owned<_t_QSStmRec> source(hostCos_StreamOpen(stream, mode));
    char piece[4096];
    while (const i32 count = hostQuenSupport_StreamRead(piece, 1, sizeof piece, source.get()))
      bytes.append(piece, static_cast<size_t>(count));
  });
  return bytes;
}

// As streams are opened.
enum StreamMode : i32 { kStored = 1, kDecoded = 2 };

// Reads everything that a document leads to. The text tells it all, with containers numbered as they are met.
class Reading {
 public:
  Reading(_t_PDDoc* document, StreamMode mode)
      : text(std::to_string(hostPDModel_DocGetNumPages(document)) + " pages,"), mode_(mode) {
    add(hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document)));
    add(hostCos_DocGetInfoDict(hostPDModel_DocGetCosDoc(document)));
    for (size_t i = 0; i < containers_.size() && i < kMostObjects; ++i) {
      const CosObj container = containers_[i];
      const i32 type = hostCos_ObjGetType(container);
      text += "\n" + std::to_string(i) + ":";
      hostCos_ObjEnum(container, type == kCosArray ? addItem : addEntry, this);
      if (type != kCosStream) continue;
      text += " stream " + readStream(container, mode);
    }
  }

  std::string text;

 private:
  static HostBool addItem(CosObj item, CosObj, void* reading) {
    static_cast<Reading*>(reading)->add(item);
    return 1;
  }

  static HostBool addEntry(CosObj key, CosObj value, void* reading) {
    const std::string name = hostCore_AtomGetString(hostCos_NameValue(key));
    // No value is no entry, and saving sets the date.
    if (value == CosObj{} || name == "ModDate") return 1;
    const bool isOfStoring = name == "Length" || name == "Filter" || name == "DecodeParms";
    if (isOfStoring && static_cast<Reading*>(reading)->mode_ == kDecoded) return 1;
    static_cast<Reading*>(reading)->text += " /" + name;
    return addItem(value, {}, reading);
  }

  void add(CosObj object) {
    text += ' ';
    switch (hostCos_ObjGetType(object)) {
      case kCosNull:
        text += "null";
        break;
      case kCosInteger:
      case kCosReal:
        text += std::to_string(hostCos_FloatValue(object));
        break;
      case kCosBoolean:
        text += hostCos_BooleanValue(object) ? "true" : "false";
        break;
      case kCosName:
        text += std::string("/") + hostCore_AtomGetString(hostCos_NameValue(object));
        break;
      case kCosString: {
        i32 length = 0;
        const char* const bytes = hostCos_StringValue(object, &length);
        text += "(" + std::string(bytes, static_cast<size_t>(length)) + ")";
        break;
      }
      default: {
        const auto [known, isNew] = numbers_.try_emplace(object.slot, containers_.size());
        if (isNew) containers_.push_back(object);
        text += std::to_string(known->second);
      }
    }
  }

  const StreamMode mode_;
  std::vector<CosObj> containers_;
  std::unordered_map<u32, size_t> numbers_;
};

void readPage(_t_PDDoc* document, i32 index) {
  const Owned<_t_PDPage> page(hostPDModel_DocAcquirePage(document, index));
  for (i32 i = 0; i < std::min(hostPDModel_PageGetAnnotCount(page.get()), 20); ++i) {
    _t_QSFixedRect rect;
    hostPDModel_AnnotGetRect(hostPDModel_PageGetAnnot(page.get(), i), &rect);
  }
  _t_QSFixedRect bounds;
  succeeds([&] { hostPDModel_PageGetContentsBBox(page.get(), &bounds); });
  constexpr i32 kSide = 100;
  const _t_QSFixedRect area{.left = 0, .top = kSide << 16, .right = kSide << 16, .bottom = 0};
  std::vector<u16> pixels(kSide * kSide);
  succeeds([&] { hostPDModel_PageDrawToPixels(page.get(), &area, 72, pixels.data(), kSide, kSide); });
}

void readWords(_t_PDDoc* document, i32 page) {
  const Owned<_t_PDWordFinder> finder(
      hostPDModel_DocCreateWordFinder(document, nullptr, nullptr, nullptr, nullptr, 2, nullptr));
  i32 count = 0;
  hostPDModel_WordFinderAcquireWordList(finder.get(), page, nullptr, nullptr, nullptr, &count);
  for (i32 i = 0; i < count; ++i) {
    _t_PDWord* const word = hostPDModel_WordFinderGetNthWord(finder.get(), i);
    char characters[258];
    hostPDModel_WordGetString(word, characters, sizeof characters);
    for (i32 run = 0; _t_PDStyle* const style = hostPDModel_WordGetNthStyle(finder.get(), word, run); ++run)
      hostPDModel_StyleGetFont(style);
  }
  hostPDModel_WordFinderReleaseWordList(finder.get(), page);
}

HostBool readField(CPDField* field, void*) {
  hostQuenForm_FieldGetName(field);
  hostQuenForm_FieldGetValue(field);
  hostQuenForm_FieldGetFlags(field, 0);
  hostQuenForm_FieldGetFlags(field, 1);
  TextAppearance_t appearance;
  hostQuenForm_FieldGetTextAppearance(field, &appearance);
  return 1;
}

// Draws the fields anew.
HostBool changeField(CPDField* field, void*) {
  succeeds([&] { hostQuenForm_FieldSetFlags(field, 6, 0); });
  return 1;
}

// Data that would mislead other readers are appended behind one more filter.
StreamMode keptBy(HostBool wholeSave) { return wholeSave ? kStored : kDecoded; }

// Whatever was in the document before is in the file after.
void save(_t_PDDoc* document, const std::string& file, HostBool whole, const std::string& before) {
  if (!succeeds([&] { hostPDModel_DocSave(document, whole, nullptr, nullptr, nullptr, nullptr); })) return;
  const Owned<_t_PDDoc> saved = open(file);
  require(saved != nullptr, "what was saved opens");
  const std::string after = Reading(saved.get(), keptBy(whole)).text;
  if (after != before) std::cerr << "Before: " << before << "\n\nAfter: " << after << '\n';
  require(after == before, "everything is saved");
}

void examine(std::string_view bytes) {
  static const Folder folder;
  const std::string file = folder.write("document.pdf", bytes);
  Owned<_t_PDDoc> document = open(file);
  if (!document) return;

  // Objects that nobody has asked for go into the new file as they stand.
  const std::string unread = folder.write("unread.pdf", bytes);
  save(open(unread).get(), unread, 1, Reading(document.get(), kStored).text);

  for (i32 i = 0; i < std::min(hostPDModel_DocGetNumPages(document.get()), kMostPages); ++i) {
    succeeds([&] { readPage(document.get(), i); });
    succeeds([&] { readWords(document.get(), i); });
  }
  hostQuenForm_DocEnumFields(document.get(), 0, 0, readField, nullptr);
  hostQuenForm_DocEnumFields(document.get(), 1, 0, changeField, nullptr);
  hostPDModel_DocSetInfo(document.get(), "Title", "changed", 7);

  const std::string changed[] = {Reading(document.get(), keptBy(0)).text,
                                 Reading(document.get(), keptBy(1)).text};
  for (const HostBool whole : {0, 1}) save(document.get(), file, whole, changed[whole]);
}

}  // namespace

int LLVMFuzzerTestOneInput(const u8* data, size_t size) {
  if (!succeeds([&] { examine(text(data, size)); }))
    require(host::work.isSpent(), "only too much work ends the reading");
  return 0;
}
