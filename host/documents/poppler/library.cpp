#include "host/documents/poppler/library.h"

#include <algorithm>
#include <optional>

#include "host/api/coretool.h"
#include "host/core/files.h"
#include "host/core/work.h"
#include "host/cos/document_files.h"
#include "host/cos/misplaced_objects.h"
#include "host/documents/document.h"
#include "host/documents/pages.h"
#include "host/documents/poppler/releases.h"

namespace host {

// The library may number the pages of a damaged file in its own way: the object decides.
Page* Drawing::Library::findPage(CosObj dict) {
  const Ref ref{static_cast<int>(hostCoreTool_CosObjGetID(dict)), hostCoreTool_CosObjGetGeneration(dict)};
  return document->getPage(document->findPage(ref));
}

Page* Drawing::Library::page(CosObj dict) {
  Page* const found = findPage(dict);
  if (!found) throw HostError{kErrFailed, "the page cannot be drawn"};
  return found;
}

void Drawing::Library::showContents(Page& page, OutputDev& out, double dpi, const PDFRectangle& area,
                                    const PDFRectangle& clip) {
  const TimedWork timed;
  Gfx gfx(document.get(), &out, page.getNum(), page.getResourceDict(), dpi, dpi, lent(area), &clip, 0);
  showContents(page, gfx);
}

void Drawing::Library::showContents(Page& page, Gfx& gfx) {
  Object contents = page.getContents();
  if (!contents.isStream() && !contents.isArray()) return;
  gfx.saveState();
  gfx.display(&contents);
  gfx.restoreState();
}

namespace {

std::unique_ptr<PDFDoc> openFile(const std::string& path, const std::string& password) {
  const auto text = [&] { return std::optional<GooString>(std::in_place, password); };
  return std::make_unique<PDFDoc>(std::make_unique<GooString>(path), text(), text());
}

std::shared_ptr<_t_QSFileRec> makeTemporary() {
  const std::string path = makeTemporaryFile(temporaryFolder());
  auto file = std::make_shared<_t_QSFileRec>(path, kFileWrite);
  file->temporaryFiles.push_back(path);
  return file;
}

// A document that changed since its last save, as the library reads it: first the document's own file, then a
// temporary one with the changes.
class ChangedFile : public BaseSeekInputStream {
 public:
  struct Parts {
    cos::SavedPart saved;
    std::shared_ptr<_t_QSFileRec> changes;
  };
  ChangedFile(Parts parts, Goffset start, bool limited, Goffset length, Object&& dict)
      : BaseSeekInputStream(start, limited, length, std::move(dict)), parts_(std::move(parts)) {}

  StreamCopy copy() override {
    return Given<BaseStream>{new ChangedFile(parts_, start, limited, length, dict.copy())};
  }
  StreamPart makeSubStream(Goffset start, bool limited, Goffset length, Object&& dict) override {
    return Given<Stream>{new ChangedFile(parts_, start, limited, length, std::move(dict))};
  }

 private:
  Goffset currentPos() const override { return position_; }
  void setCurrentPos(Goffset position) override { position_ = position; }
  Goffset read(char* to, Goffset count) override {
    const i64 saved = parts_.saved.length - position_;
    size_t got = 0;  // where the disk fails, the file ends: the library knows no errors
    fileCodeOf([&] {
      if (saved > 0)
        got = parts_.saved.bytes->read(position_, to, static_cast<size_t>(std::min<i64>(saved, count)));
      else
        got = parts_.changes->readAt(position_, to, static_cast<size_t>(count));
    });
    position_ += static_cast<Goffset>(got);
    return static_cast<Goffset>(got);
  }

  Parts parts_;
  Goffset position_ = 0;
};

// The document as it stands in memory. The library has the file open when its name goes.
std::unique_ptr<PDFDoc> openChanged(_t_CosDoc* cos, const std::string& password) {
  const std::shared_ptr<_t_QSFileRec> file = makeTemporary();
  if (!cos::file(cos)) {
    cos::writeCopy(cos, *file, "%PDF-1.7");
    return openFile(file->path(), password);
  }
  const cos::SavedPart saved = cos::writeChanges(cos, *file);
  const auto text = [&] { return std::optional<GooString>(std::in_place, password); };
  return std::make_unique<PDFDoc>(
      Given<BaseStream>{new ChangedFile({saved, file}, 0, false, file->length(), {})}, text(), text());
}

// The library takes the device that a document was made for as the one that shows it, which other viewers
// don't, and works out its colours anew for each page. That takes ten times as long as all else.
void hideOutputIntents(PDFDoc& document) {
  XRef& references = *document.getXRef();
  const Object catalog = references.getCatalog();
  if (!catalog.isDict() || !catalog.getDict()->hasKey("OutputIntents")) return;
  Object changed = catalog.deepCopy();
  changed.getDict()->remove("OutputIntents");
  // Not as a change that it knows of: it repairs no file that has any.
  references.getEntry(references.getRootNum())->obj = std::move(changed);
}

}  // namespace

Drawing::Drawing(Document& document) : document_(document) {}
Drawing::~Drawing() = default;

Drawing::Library& Drawing::library() {
  if (!library_ || readAt_ != document_.changes) {
    library_.reset();
    const TimedWork timed;
    auto library = std::make_unique<Library>();
    const std::string& password = document_.handle->password;
    _t_QSFileRec* file = cos::file(document_.cos);
    const bool isSaved = file && !cos::hasUnsavedChanges(document_.cos) && !cos::isRebuilt(document_.cos);
    library->document = isSaved ? openFile(file->path(), password) : openChanged(document_.cos, password);
    if (!library->document->isOk()) throw HostError{kErrFailed, "the document cannot be drawn"};
    readAt_ = document_.changes;
    library_ = std::move(library);
  }
  hideOutputIntents(*library_->document);  // each time: it may have repaired the file and read them anew
  return *library_;
}

bool Drawing::isInPlace(CosObj page) {
  if (!misplaced_ || searchedAt_ != document_.changes) {
    const auto isPage = [this](CosObj object) { return document_.pages.indexOf(object) >= 0; };
    misplaced_ = std::make_unique<cos::MisplacedObjects>(*document_.cos, isPage);
    searchedAt_ = document_.changes;
  }
  return !misplaced_->areReachedBy(page);
}

}  // namespace host
