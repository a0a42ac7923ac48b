// A PDF document behind its handle. The registry here owns all of them; a handle is never used again for
// another document, so that a stale one is told from a live one.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>

#include "host/documents/annotation_pages.h"
#include "host/documents/fonts.h"
#include "host/documents/layers.h"
#include "host/documents/loading.h"
#include "host/documents/pages.h"
#include "host/documents/permissions.h"
#include "host/documents/shared_annotations.h"

namespace host {

class Drawing;

// What the pages that came from one document show, and the copies of it: further pages share them, as long as
// that document hasn't changed.
struct SharedCopies {
  u64 madeAt = 0;
  std::unordered_map<u64, CosObj> copies;
};

struct Document {
  Document(_t_PDDoc* handle, _t_CosDoc* cos, u32 flags);
  ~Document();  // closes the object layer's document

  // As they are now.
  const Layers& layers();

  _t_PDDoc* handle;
  _t_CosDoc* cos;
  u32 flags;
  i32 references = 1;
  bool isClosing = false;
  u64 changes = 1;  // of the objects
  i32 savesUnderWay = 0;
  std::function<void(CosObj container)> whenChanged;  // the forms layer's, null while it knows no fields

  Permissions permissions;
  Loading loading;
  PageTree pages;
  AnnotationPages annotationPages{pages};
  SharedAnnotations sharedAnnotations{pages};
  DocumentFonts fonts;
  std::unordered_map<_t_PDDoc*, SharedCopies> copiesFrom;
  std::unique_ptr<Drawing> drawing;  // made when something is drawn or searched

 private:
  std::optional<Layers> layers_;
  u64 layersReadAt_ = 0;
};

}  // namespace host

struct _t_PDDoc {
  std::unique_ptr<host::Document> document;
  _t_CosDoc* cos = nullptr;  // still answered while everybody is told that the document has closed
  std::string password;      // as offered while the file was opened; drawing needs it again
};

namespace host {

// The document behind an open handle; anything else raises kErrBadParameter.
Document& requireDocument(_t_PDDoc* doc);
// Null when the handle is no open document.
Document* findDocument(_t_PDDoc* doc);
// What the layers of its document say of an /OC entry. Objects that belong to no open document are shown.
bool isOnShownLayer(CosObj membership);

// For as long as others are called who may close the document. One that isn't open is left alone.
class HeldOpen {
 public:
  explicit HeldOpen(_t_PDDoc* doc);
  HeldOpen(const HeldOpen&) = delete;
  ~HeldOpen();

 private:
  _t_PDDoc* const doc_;
};

// Lives on the stack of work that only makes new objects: until they are put somewhere, the document shows
// what it showed, and nobody needs to save it.
class OnlyNewObjects {
 public:
  explicit OnlyNewObjects(Document& document);
  OnlyNewObjects(const OnlyNewObjects&) = delete;
  ~OnlyNewObjects();

 private:
  Document& document_;
  const u64 changes_;
  const u32 flags_;
  const bool isDirty_;
};

// For authorization procedures: what the user entered. It is tried when the procedure answers true, and the
// procedure is asked again when it doesn't fit.
void offerPassword(_t_PDDoc* doc, const std::string& password);

}  // namespace host
