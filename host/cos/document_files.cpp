#include "host/cos/document_files.h"

#include <algorithm>

#include "host/core/files.h"
#include "host/core/paths.h"
#include "host/core/unfinished_file.h"
#include "host/cos/document_state.h"
#include "host/cos/plain_reader.h"
#include "host/cos/revisions.h"
#include "host/cos/safe_forms.h"
#include "host/cos/target.h"
#include "host/cos/writing/revision_writer.h"

namespace host::cos {
namespace {

// Offsets of a signature are handed on in 32 bits.
constexpr i64 kMostSignedBytes = i64{1} << 31;

// Write access to the document's own file while it lasts. What a failed save wrote is cut off again.
class Appending {
 public:
  explicit Appending(_t_QSFileRec& file)
      : file_(file), wasWritable_(file.writable()), length_(file.length()) {
    if (!wasWritable_) file_.reopen(kFileRead | kFileWrite);
  }
  ~Appending() {
    fileCodeOf([&] {
      if (!isDone_) file_.setLength(length_);
    });
    fileCodeOf([&] {
      if (!wasWritable_) file_.reopen(kFileRead);
    });
  }
  Appending(const Appending&) = delete;
  Appending& operator=(const Appending&) = delete;
  i64 start() const { return length_; }
  void done() { isDone_ = true; }

 private:
  _t_QSFileRec& file_;
  bool wasWritable_;
  i64 length_;
  bool isDone_ = false;
};

void copyFile(const FileBytes& from, i64 length, FileOutput& to) {
  constexpr i64 kPiece = 1 << 20;
  while (to.position() < length) {
    const std::string piece =
        from.read(to.position(), static_cast<size_t>(std::min(kPiece, length - to.position())));
    if (piece.empty()) throw HostError{kErrFileIO, "the file became shorter"};
    to.write(piece);
  }
}

void report(const RevisionWriter& writer, const SaveOptions& options) {
  if (!options.reportSpan) return;
  for (const CosObj& obj : options.watched) {
    const auto span = std::ranges::find(writer.spans(), obj, &RevisionWriter::Span::obj);
    if (span != writer.spans().end())
      options.reportSpan(obj, static_cast<u32>(span->offset), static_cast<u32>(span->length));
  }
}

void raiseVersion(_t_CosDoc* doc, Version wanted) {
  doc->wantedVersion = std::max({doc->wantedVersion, wanted, doc->version()});
}

std::string versionText(Version version) {
  return std::to_string(version.major) + '.' + std::to_string(version.minor);
}

// False when the file can't be written anew, since it may hold a signature.
bool write(_t_CosDoc* doc, const SaveOptions& options) {
  if (!options.path && !doc->file) throw HostError{kErrNotLocal, "a document without a file"};
  const std::string target = options.path ? pathText(options.path) : doc->file->path();
  // Where another program has removed the document's own file, a new one can take its name.
  const bool isElsewhere =
      !doc->file || target != doc->file->path() || (!options.mayReplace && !stateOf(target));
  if (!isElsewhere) doc->file->requireAtPath();
  const bool isWhole = options.whole || !doc->file;
  const bool appends = !isWhole && doc->isDirty && (hasUnsavedChanges(doc) || !options.watched.empty());
  if (!isWhole && !appends && !isElsewhere) {
    doc->isDirty = false;
    return true;
  }
  if (!isElsewhere && doc->file->length() != doc->fileLength) throw HostError{kErrFileChanged, "length"};
  const i64 limit = options.reportSpan ? kMostSignedBytes : INT64_MAX;
  for (const CosObj& obj : options.watched) hostCos_ObjMonitorSaveOffset(obj, 0);
  raiseVersion(doc, options.version);
  const std::string version = versionText(doc->wantedVersion);
  if (appends && doc->wantedVersion > doc->version())
    doc->put(doc->root(), doc->names.id("Version"), doc->add(doc->names.id(version), false));
  if (appends) numberDeepMembers(*doc);

  if (appends && !isElsewhere) {
    Appending appending(*doc->file);
    FileOutput output(*doc->file, appending.start(), limit);
    RevisionWriter writer(*doc, output);
    writer.renewIdentifier();
    writer.appendChanges(options.watched);
    report(writer, options);
    writer.finish(doc->reader.file());
    appending.done();
    return true;
  }

  UnfinishedFile unfinished(target);
  if (isElsewhere && !options.mayReplace && unfinished.place().isTaken())
    throw HostError{kErrFileExists, "not to be replaced"};
  FileOutput output(unfinished.file(), 0, limit, true);
  RevisionWriter writer(*doc, output);
  if (isWhole || appends) writer.renewIdentifier();
  if (isWhole) {
    writer.writeAll(std::string(kPdfHeader) + version);
    if (writer.losesSignature()) return false;
    writer.keepOthers();
  } else {
    copyFile(*doc->reader.file(), doc->fileLength, output);
    if (appends) writer.appendChanges(options.watched);
  }
  output.flush();
  report(writer, options);
  unfinished.finish();
  if (isElsewhere) doc->file = std::make_unique<_t_QSFileRec>(target, kFileRead, options.fileSys);
  const auto bytes = std::make_shared<FileBytes>(target.c_str());
  if (isWhole || appends) {
    writer.finish(bytes);
  } else {
    doc->reader.moveTo(bytes);
    doc->isDirty = false;
  }
  if (isWhole) doc->reader.setHeaderVersion(version);
  return true;
}

}  // namespace

_t_CosDoc* open(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys, const OpenOptions& options) {
  auto doc = std::make_unique<_t_CosDoc>();
  try {
    doc->file = std::make_unique<_t_QSFileRec>(pathText(path), kFileRead, fileSys);
    doc->load(pathText(path), options);
  } catch (const HostError& error) {
    throw HostError{kErrCannotOpen, error.detail};
  }
  return doc.release();
}

void openViews(_t_CosDoc* doc, i64 revisionEnd,
               const std::function<void(_t_CosDoc* view, bool drawsWithoutBox)>& procedure) {
  for (const ReaderView& view : viewsSince(*doc, revisionEnd)) {
    auto shown = std::make_unique<_t_CosDoc>();
    shown->load(*doc, view);
    procedure(shown.release(), view.drawsWithoutBox);
  }
}

_t_CosDoc* create() {
  auto doc = std::make_unique<_t_CosDoc>();
  const Slot root = doc->add(Dict{}, true);
  doc->objects.put(doc->trailer, doc->names.id("Root"), root);
  doc->objects.unread(root).isAttached = true;
  return doc.release();
}

void close(_t_CosDoc* doc) { delete doc; }

void save(_t_CosDoc* doc, const SaveOptions& options) {
  const u32 nextNumber = doc->nextNumber;
  if (write(doc, options)) return;
  doc->nextNumber = nextNumber;  // object streams took some
  SaveOptions appending = options;
  appending.whole = false;
  appending.version = doc->wantedVersion = {};  // that was for a new file
  write(doc, appending);
}

void writeCopy(_t_CosDoc* doc, _t_QSFileRec& file, const std::string& header) {
  FileOutput output(file, 0, INT64_MAX);
  const u32 nextNumber = doc->nextNumber;
  RevisionWriter(*doc, output).writeAll(header);
  doc->nextNumber = nextNumber;  // object streams took some, in the copy only
  file.setLength(output.position());
}

SavedPart writeChanges(_t_CosDoc* doc, _t_QSFileRec& file) {
  FileOutput output(file, doc->fileLength, INT64_MAX);
  const u32 nextNumber = doc->nextNumber;
  RevisionWriter(*doc, output).appendChanges({});
  doc->nextNumber = nextNumber;  // a cross-reference stream took one
  return {doc->reader.file(), doc->fileLength};
}

_t_QSFileRec* file(const _t_CosDoc* doc) { return doc->file.get(); }
bool isDirty(const _t_CosDoc* doc) { return doc->isDirty; }
bool hasUnsavedChanges(const _t_CosDoc* doc) {
  return !doc->changed.empty() || !doc->freed.empty() || doc->hasChanges(doc->trailer);
}
bool isUnsaved(CosObj obj) {
  const _t_CosDoc* const doc = documentOf(obj);
  const Object* const object = doc ? &doc->objects.unread(obj.slot) : nullptr;
  return object && !object->isInFile && !object->isDestroyed;
}
bool isRebuilt(const _t_CosDoc* doc) { return doc->reader.isRebuilt(); }
CosObj trailer(const _t_CosDoc* doc) { return {doc->number, doc->trailer}; }

u32 permissions(const _t_CosDoc* doc) {
  const Encryption* encryption = doc->reader.encryption();
  return encryption ? encryption->permissions() : ~0u;
}

Version version(const _t_CosDoc* doc) { return const_cast<_t_CosDoc*>(doc)->version(); }

std::vector<Kid> kidsIn(CosObj array, size_t from, size_t most) {
  _t_CosDoc* const doc = documentOf(array);
  const Array* const all = doc ? doc->objects[array.slot].as<Array>() : nullptr;
  if (!all || from >= all->items.size()) return {};
  const auto first = all->items.begin() + static_cast<std::ptrdiff_t>(from);
  const std::vector<Slot> items(
      first, first + static_cast<std::ptrdiff_t>(std::min(most, all->items.size() - from)));
  std::optional<PlainReader> file;
  if (doc->reader.file()) file.emplace(doc->reader);
  std::vector<Kid> kids;
  for (const Slot slot : items) {
    const Object& object = doc->objects.unread(slot);
    const Entry* const entry =
        file && !object.isRead ? doc->reader.references().find(object.number) : nullptr;
    const bool isPage =
        entry && file->find(*entry) && file->streamStart() < 0 && file->object().entry("/Type") == "/Page";
    kids.push_back({isPage ? CosObj{doc->number, slot} : doc->handle(slot), isPage});
  }
  return kids;
}

i32 indexIn(CosObj obj, CosObj element) {
  // Elements that are passed at the price of one byte: nothing is read for them.
  constexpr i64 kPassedForOne = 16;
  const Target list(obj), wanted(element);
  const Array* const array = list.as<Array>();
  if (!array || (element != CosObj{} && (wanted.isNull() || wanted.doc != list.doc))) return -1;
  work.spend(std::ssize(array->items) / kPassedForOne);
  const auto found = std::ranges::find_if(array->items, [&](Slot item) {
    return wanted.slot ? item == wanted.slot : list.doc->handle(item) == CosObj{};
  });
  return found == array->items.end() ? -1 : static_cast<i32>(found - array->items.begin());
}

void onChange(_t_CosDoc* doc, std::function<void(CosObj container)> procedure) {
  doc->onChange = std::move(procedure);
}

}  // namespace host::cos
