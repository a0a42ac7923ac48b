/*
 * Opens, creates, shares and closes PDF documents, and answers simple questions about them. A
 * handle gets its Document in finishOpening() and loses it in close(), while the handle itself
 * stays in the registry, so findDocument() can tell open from closed by that one pointer. Lifetime
 * goes by a reference count: docRelease() and HeldOpen give references back, and the last one
 * closes. Changes reported by the object layer move the counter `changes`, against which caches
 * compare what they have read.
 */
#include "host/documents/document.h"

#include <algorithm>
#include <cstring>
#include <unordered_map>
#include <unordered_set>

#include "host/api/coretool.h"
#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/core/files.h"
#include "host/core/notifications.h"
#include "host/core/paths.h"
#include "host/core/provide.h"
#include "host/core/work.h"
#include "host/cos/document_files.h"
#include "host/documents/drawing.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {
namespace {

using Authorize = Callback<HostBool(_t_PDDoc* doc, void* data)>;

// Every handle there ever was. The list itself is never destroyed: closing what is still open when the
// program ends would need other lists that are gone by then.
std::unordered_map<_t_PDDoc*, std::unique_ptr<_t_PDDoc>>& handles() {
  static auto& all = *new std::unordered_map<_t_PDDoc*, std::unique_ptr<_t_PDDoc>>;
  return all;
}

// Holds open documents alone: finishOpening() enters them and close() takes them out, but not
// before everybody has been told of the closing.
std::unordered_map<_t_CosDoc*, _t_PDDoc*>& handlesByCosDoc() {
  static std::unordered_map<_t_CosDoc*, _t_PDDoc*> open;
  return open;
}

// True for closed documents too, since handles() keeps their entries. The pointer is looked up and
// not followed, so a stray value merely isn't found.
bool isHandle(_t_PDDoc* doc) { return doc && handles().count(doc); }

// The new handle has no Document yet. findDocument() answers null for it until finishOpening() has
// run, and for good when opening fails.
_t_PDDoc* newHandle() {
  auto made = std::make_unique<_t_PDDoc>();
  _t_PDDoc* doc = made.get();
  handles()[doc] = std::move(made);
  return doc;
}

}  // namespace

Document::Document(_t_PDDoc* handle, _t_CosDoc* cos, u32 flags)
    : handle(handle), cos(cos), flags(flags), loading(handle), pages(cos) {
  // Runs at each change that the object layer reports. The counter moves first, so that whoever is
  // called below already sees what was read before as outdated. The page tree comes before the
  // annotation pages because these are built on it and must be forgotten when it says so.
  cos::onChange(cos, [this](CosObj container) {
    ++changes;
    if (pages.noteChange(container)) annotationPages.forget();
    annotationPages.noteChange(container);
    if (whenChanged) whenChanged(container);
    // Here `flags` alone would name the constructor's parameter, which is gone by the time that
    // the callback runs.
    this->flags |= kDocNeedsSave;
  });
}

// The drawing goes while the object layer's document, from which it reads, is still open. The
// other members are destroyed after this body, and so after cos::close().
Document::~Document() {
  drawing.reset();
  cos::close(cos);
}

// Read again whenever the change counter has moved. The mark is set after reading, so that a
// failed reading is tried again at the next call. The reference holds until a call that follows a
// change.
const Layers& Document::layers() {
  if (!layers_ || layersReadAt_ != changes) layers_.emplace(cos);
  layersReadAt_ = changes;
  return *layers_;
}

Document* findDocument(_t_PDDoc* doc) { return isHandle(doc) ? doc->document.get() : nullptr; }

bool isOnShownLayer(CosObj membership) {
  Document* const document = findDocument(hostPDModel_DocFromCosDoc(hostCos_ObjGetDoc(membership)));
  return !document || document->layers().show(membership);
}

Document& requireDocument(_t_PDDoc* doc) {
  if (Document* document = findDocument(doc)) return *document;
  throw HostError{kErrBadParameter, "document"};
}

// A handle that isn't open is kept as null, so that the destructor doesn't give back a reference
// that was never taken. With one owner the count goes from 1 to 2; if that owner closes meanwhile
// it falls to 1, and the destructor does the real closing.
HeldOpen::HeldOpen(_t_PDDoc* doc) : doc_(findDocument(doc) ? doc : nullptr) {
  if (doc_) ++requireDocument(doc_).references;
}

// One that was opened meanwhile may have the address of one that had closed.
HeldOpen::~HeldOpen() {
  if (!doc_) return;
  try {
    // May be the last reference and close the document, which can raise what listeners raised.
    // That ends here, since an exception that leaves a destructor ends the program.
    hostPDModel_DocRelease(doc_);
  } catch (const HostError&) {
  }
}

OnlyNewObjects::OnlyNewObjects(Document& document)
    : document_(document),
      changes_(document.changes),
      flags_(document.flags),
      isDirty_(cos::isDirty(document.cos)) {}

// Puts back the counter, the flags and the dirty mark, so that caches made before stay valid.
// Changes to existing objects in the meantime would be hidden in the same way, so none may be
// made.
OnlyNewObjects::~OnlyNewObjects() {
  document_.changes = changes_;
  document_.flags = flags_;
  hostCos_DocSetDirty(document_.cos, isDirty_);
}

// Asks for a handle and not for an open document: while the password procedure runs, the Document
// doesn't exist yet.
void offerPassword(_t_PDDoc* doc, const std::string& password) {
  if (isHandle(doc)) doc->password = password;
}

namespace {

// From here on the Document owns `cos` and closes it in its destructor.
_t_PDDoc* finishOpening(_t_PDDoc* doc, _t_CosDoc* cos, u32 flags) {
  doc->cos = cos;
  doc->document = std::make_unique<Document>(doc, cos, flags);
  handlesByCosDoc()[cos] = doc;
  return doc;
}

_t_PDDoc* open(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys, Authorize authorize, void* data, bool repair,
               Document* like) {
  if (!path) throw HostError{kErrBadParameter, "path"};
  // What is wrong with the file is told by those who read it.
  if (!like) fileCodeOf([&] { work.growFor(_t_QSFileRec(pathText(path), kFileRead).length()); });
  // Made before the file is read, because the password procedure needs a handle for which it can
  // offer a password.
  _t_PDDoc* doc = newHandle();
  cos::OpenOptions options;
  options.repair = repair;
  // A document opened like another takes over its password, which drawing will ask for later.
  if (like) {
    options.like = like->cos;
    doc->password = like->handle->password;
  }
  if (authorize) {
    options.askPassword = [=]() -> std::optional<std::string> {
      // Cleared first, so that an earlier offer which didn't fit isn't tried again. A procedure
      // that answers true but offered nothing counts as a refusal. The password that fits stays in
      // the handle.
      doc->password.clear();
      if (!authorize(doc, data) || doc->password.empty()) return {};
      return doc->password;
    };
  }
  _t_CosDoc* cos = cos::open(path, fileSys, options);
  // A document opened like another is saved under a new name only, even if its file can be
  // written.
  const bool inPlace = !like && mayWrite(pathText(path));
  return finishOpening(doc, cos, inPlace ? 0 : u32{kDocSaveAsOnly});
}

_t_PDDoc* docOpen(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys, Authorize authorize, HostBool repair) {
  return open(path, fileSys, authorize, nullptr, repair != 0, nullptr);
}

_t_PDDoc* docOpenLike(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys, Authorize authorize, _t_PDDoc* like,
                      HostBool) {
  // Where docOpen() lets errors through, this answers null, also for a `like` that isn't open:
  // requireDocument() is called inside the try. The procedure gets `like` as its data.
  try {
    return open(path, fileSys, authorize, like, true, &requireDocument(like));
  } catch (const HostError&) {
    return nullptr;
  }
}

void docEnumViews(_t_PDDoc* doc, i64 revisionEnd,
                  Callback<void(_t_PDDoc* view, HostBool drawsWithoutBox, void* data)> procedure,
                  void* data) {
  const HeldOpen held(doc);
  cos::openViews(requireDocument(doc).cos, revisionEnd, [&](_t_CosDoc* cos, bool drawsWithoutBox) {
    _t_PDDoc* const view = finishOpening(newHandle(), cos, kDocSaveAsOnly | kDocNoUserFile);
    const HeldOpen closedBehind(view);
    // The view starts with 1 reference and HeldOpen makes it 2; this takes back the first, so that
    // the view closes behind the procedure. If the procedure acquires it, the count is 2 again,
    // falls to 1 and the view stays open. Counting down before HeldOpen would touch 0.
    --view->document->references;
    procedure(view, drawsWithoutBox, data);
  });
}

_t_PDDoc* docCreate() {
  _t_CosDoc* cos = cos::create();
  const CosObj root = hostCos_DocGetRoot(cos);
  const CosObj pages = hostCos_NewDict(cos, 1, 3);
  hostCos_DictPut(pages, "Type"_name, hostCos_NewName(cos, 0, "Pages"_name));
  hostCos_DictPut(pages, "Kids"_name, hostCos_NewArray(cos, 0, 0));
  hostCos_DictPut(pages, "Count"_name, hostCos_NewInteger(cos, 0, 0));
  hostCos_DictPut(root, "Type"_name, hostCos_NewName(cos, 0, "Catalog"_name));
  hostCos_DictPut(root, "Pages"_name, pages);
  hostCoreTool_CosDocSetMinorVersion(cos, 6);
  // Done before finishOpening() listens for changes, so a new document begins neither dirty nor
  // with kDocNeedsSave.
  hostCos_DocSetDirty(cos, 0);
  return finishOpening(newHandle(), cos, kDocSaveAsOnly | kDocNoUserFile);
}

void docAcquire(_t_PDDoc* doc) { ++requireDocument(doc).references; }

// Everybody is told and all is torn down even when somebody raises; the first error goes on afterwards.
void close(_t_PDDoc* doc) {
  // While isClosing is set, docRelease() does nothing, so listeners that hold and release the
  // document can't close it twice. The entry by `cos` and doc->cos outlast the second
  // notification, in which listeners may still ask for them; the erasing also needs doc->cos as
  // its key.
  FirstError errors;
  doc->document->isClosing = true;
  errors.during([&] { notify(kNotifyPDDocWillClose, doc); });
  orphanPages(doc);
  doc->document.reset();
  errors.during([&] { notify(kNotifyPDDocDidClose, doc); });
  handlesByCosDoc().erase(doc->cos);
  doc->cos = nullptr;
  doc->password.clear();
  errors.raise();
}

// Handles that aren't open are passed over in silence. The order of the tests matters: the count
// goes down only for a document that is open and not yet closing.
void docRelease(_t_PDDoc* doc) {
  Document* document = findDocument(doc);
  if (!document || document->isClosing || --document->references > 0) return;
  close(doc);
}

_t_PDDoc* docFromCosDoc(_t_CosDoc* cos) {
  auto at = handlesByCosDoc().find(cos);
  return at == handlesByCosDoc().end() ? nullptr : at->second;
}

// Doesn't use requireDocument(), since it must still answer when the Document is gone but
// listeners are being told so.
_t_CosDoc* docGetCosDoc(_t_PDDoc* doc) {
  if (!doc) return nullptr;
  if (!isHandle(doc) || !doc->cos) throw HostError{kErrBadParameter, "document"};
  return doc->cos;
}

_t_QSFileRec* docGetFile(_t_PDDoc* doc) { return cos::file(requireDocument(doc).cos); }

// --- facts

i32 docGetNumPages(_t_PDDoc* doc) { return requireDocument(doc).pages.count(); }

void docGetVersion(_t_PDDoc* doc, i16* major, i16* minor) {
  const cos::Version version = cos::version(requireDocument(doc).cos);
  *major = version.major;
  *minor = version.minor;
}

// Copies what fits and a zero byte when there is room for one; answers the full length.
i32 handOut(const std::string& bytes, void* buffer, i32 size) {
  // For 5 bytes and a size of 3 it copies 3 without a zero byte and answers 5; for a size of 8 it
  // copies 5, adds the zero and answers 5. A caller can thus ask for the length with a null buffer
  // first.
  const i32 length = static_cast<i32>(bytes.size());
  if (buffer && size > 0) {
    std::memcpy(buffer, bytes.data(), std::min(length, size));
    if (length < size) static_cast<char*>(buffer)[length] = 0;
  }
  return length;
}

i32 docGetInfo(_t_PDDoc* doc, const char* key, char* buffer, i32 size) {
  const CosObj info = hostCos_DocGetInfoDict(requireDocument(doc).cos);
  return handOut(bytesOf(entryOf(info, hostCore_AtomFromString(key))).value_or(""), buffer, size);
}

void docSetInfo(_t_PDDoc* doc, const char* key, const char* bytes, i32 length) {
  _t_CosDoc* cos = requireDocument(doc).cos;
  const Atom name = hostCore_AtomFromString(key);
  CosObj info = hostCos_DocGetInfoDict(cos);
  // Without bytes the entry is removed. An info dictionary is made only when there is something to
  // put into it.
  if (!bytes || length <= 0) {
    if (isDict(info)) hostCos_DictRemove(info, name);
    return;
  }
  if (!isDict(info)) {
    info = hostCos_NewDict(cos, 1, 4);
    hostCos_DictPut(cos::trailer(cos), "Info"_name, info);
  }
  hostCos_DictPut(info, name, hostCos_NewString(cos, 0, bytes, length));
}

i32 docGetFileID(_t_PDDoc* doc, i32 which, u8* buffer, i32 size) {
  const CosObj ids = entryOf(cos::trailer(requireDocument(doc).cos), "ID"_name);
  const std::string id = bytesOf(elementOf(ids, which)).value_or("");
  // Identifiers are binary, so no zero byte is added; the answer is the full length even if less
  // was copied.
  if (buffer && size > 0) std::memcpy(buffer, id.data(), std::min<std::size_t>(id.size(), size));
  return static_cast<i32>(id.size());
}

Atom docGetSecurityHandlerName(_t_PDDoc* doc) {
  return nameOf(entryOf(entryOf(cos::trailer(requireDocument(doc).cos), "Encrypt"_name), "Filter"_name));
}

// Needs no preparation: an open document answers true and anything else raises. The two numbers
// are not used.
HostBool docPrepareCatalogEdit(_t_PDDoc* doc, u16, u16) { return requireDocument(doc).cos != nullptr; }

u32 docGetFlags(_t_PDDoc* doc) { return requireDocument(doc).flags; }
void docSetFlags(_t_PDDoc* doc, u32 bits) { requireDocument(doc).flags |= bits; }
void docClearFlags(_t_PDDoc* doc, u32 bits) { requireDocument(doc).flags &= ~bits; }

// Closing and releasing are the same function: a close gives up one reference, and others keep the
// document open.
const Provided provided{
    {hostPDModel_DocOpen, docOpen},
    {hostPDModel_DocOpenLike, docOpenLike},
    {hostCoreTool_DocOpenLike, docOpenLike},
    {hostCoreTool_DocEnumViews, docEnumViews},
    {hostPDModel_DocCreate, docCreate},
    {hostPDModel_DocAcquire, docAcquire},
    {hostPDModel_DocRelease, docRelease},
    {hostPDModel_DocClose, docRelease},
    {hostPDModel_DocFromCosDoc, docFromCosDoc},
    {hostPDModel_DocGetCosDoc, docGetCosDoc},
    {hostPDModel_DocGetFile, docGetFile},
    {hostPDModel_DocGetNumPages, docGetNumPages},
    {hostPDModel_DocGetVersion, docGetVersion},
    {hostPDModel_DocGetInfo, docGetInfo},
    {hostPDModel_DocSetInfo, docSetInfo},
    {hostPDModel_DocGetFileID, docGetFileID},
    {hostPDModel_DocGetSecurityHandlerName, docGetSecurityHandlerName},
    {hostPDModel_DocPrepareCatalogEdit, docPrepareCatalogEdit},
    {hostPDModel_DocGetFlags, docGetFlags},
    {hostPDModel_DocSetFlags, docSetFlags},
    {hostPDModel_DocClearFlags, docClearFlags},
};

}  // namespace
}  // namespace host
