// Documents by value: the layer of objects, the pages above it, and the window that shows them. The handles
// own nothing; only a CPrivateCosDoc does.
#pragma once

#include <string_view>
#include <utility>

#include "host/api/pdmodel.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/files/file.h"

struct _t_QVWindow;
struct _EStrRec;

// The object layer of a document. Everything it makes belongs to the document.
class CCosDoc {
 public:
  CCosDoc(_t_CosDoc* doc = nullptr) : m_doc(doc) {}
  // The document that holds the object.
  explicit CCosDoc(CosObj object) : m_doc(hostCos_ObjGetDoc(object)) {}
  operator _t_CosDoc*() const { return m_doc; }

  void setDirty(bool dirty) const { hostCos_DocSetDirty(m_doc, dirty); }
  // Null for private documents and when the host raises.
  _t_PDDoc* getPDDoc() const;
  CCosObj getRoot() const { return hostCos_DocGetRoot(m_doc); }
  // The null object when there is none.
  CCosObj getInfoDict() const { return hostCos_DocGetInfoDict(m_doc); }

  // --- new objects; the sizes are hints ---

  CCosObj newDict(i32 size, bool indirect = false) const { return hostCos_NewDict(m_doc, indirect, size); }
  CCosObj newArray(i32 size, bool indirect = false) const { return hostCos_NewArray(m_doc, indirect, size); }
  CCosObj newName(Atom name, bool indirect = false) const { return hostCos_NewName(m_doc, indirect, name); }
  CCosObj newInteger(i32 value, bool indirect = false) const {
    return hostCos_NewInteger(m_doc, indirect, value);
  }
  CCosObj newFixed(QSFixed value, bool indirect = false) const {
    return hostCos_NewFixed(m_doc, indirect, value);
  }
  CCosObj newBoolean(bool value, bool indirect = false) const {
    return hostCos_NewBoolean(m_doc, indirect, value);
  }

  // A string of exactly these bytes; with `hex` files have it as <…>.
  CCosObj newString(std::string_view bytes, bool indirect = false, bool hex = false) const;
  // Up to the terminator; one in UTF-16BE keeps its FE FF.
  CCosObj newString(const char* s, bool indirect = false, bool hex = false) const;
  // PDF text strings: PDFDocEncoding when every character fits, else UTF-16BE with the language in front.
  // Null gives an empty one.
  CCosObj newString(const _t_QSTextRec* text, bool indirect = false, bool hex = false) const;
  CCosObj newString(const _EStrRec* s, bool indirect = false, bool hex = false) const;
  // Null means now. The null object for a date without a value.
  CCosObj newDateString(const _t_QSDateRec* date, bool indirect = false) const;

  // Reads the source from where it stands, up to `length` bytes or, with -1, to its end. With `decoded` the
  // host encodes the data as /Filter of the attributes says, else it is encoded so already. The attributes, a
  // direct dictionary or the null object, become the stream's own. With a start of 0 the source is read from
  // its beginning; the parameters are those of the encoder.
  CCosObj newStream(_t_QSStmRec* source, CosObj attributes = {}, i32 length = -1, bool decoded = true,
                    i32 start = -1, CosObj parameters = {}) const {
    return hostCos_NewStream(m_doc, 1, source, start, decoded, attributes, parameters, length);
  }

  // Which revision of the file ends at this offset, give or take a byte: 1 for the first, -1 when none does.
  // For 0 how many there are. Stores that number, and the largest end of all, where the pointers aren't null.
  // Without a document it answers -1 and stores nothing.
  i32 countRevs(i64 offset, i32* count = nullptr, i64* largest = nullptr) const;

 protected:
  _t_CosDoc* m_doc = nullptr;
};

// Owns a document that is nothing but an object layer, for objects that need a place and for private files,
// and closes it at its end.
class CPrivateCosDoc : public CCosDoc {
 public:
  CPrivateCosDoc() = default;
  CPrivateCosDoc(CPrivateCosDoc&& other) noexcept : CCosDoc(std::exchange(other.m_doc, nullptr)) {}
  CPrivateCosDoc& operator=(CPrivateCosDoc&& other) noexcept {
    std::swap(m_doc, other.m_doc);
    return *this;
  }
  ~CPrivateCosDoc();

  // An empty document, unless there is one already. The flags, here and below, are the host's.
  void create(u32 flags = 0);
  // Reads a file that begins with this text, or a PDF file for null. Raises kErrCannotOpen when that fails.
  void open(const CQSPathName& path, const char* header, u32 flags = 0);
  // Writes the file anew, the header text in front, and closes the document. Raises kErrNotLocal without a
  // document or for a path that isn't local, kErrCannotOpen when the file can't be written; the document
  // stays open then.
  void save(const CQSPathName& path, const char* header, CQSFile::openMode mode = CQSFile::kWrite);
  void close();
};

// A document with its pages.
class CPDDoc {
 public:
  using Authorize = Callback<HostBool(_t_PDDoc* doc, void* data)>;

  CPDDoc(_t_PDDoc* doc = nullptr) : m_doc(doc) {}
  operator _t_PDDoc*() const { return m_doc; }
  // Whether the document is open.
  bool isValid() const;

  // Each of these gives one reference, which `close` drops; what was held before is left as it is.
  void open(const CQSPathName& path, bool repair, Authorize authorize = nullptr);
  void create() { m_doc = hostPDModel_DocCreate(); }
  void close();
  void acquire() const { hostPDModel_DocAcquire(m_doc); }
  void release() const { hostPDModel_DocRelease(m_doc); }

  _t_CosDoc* getCosDoc() const { return hostPDModel_DocGetCosDoc(m_doc); }
  // Owned by the document; null when it has none.
  _t_QSFileRec* getFile() const { return hostPDModel_DocGetFile(m_doc); }
  // Null when the document has no window.
  class CQVDoc getQVDoc() const;

  // By the flags of host/api/pdmodel.h, in place or to another path, where the document then lives.
  void save(u8 flags) const;
  void save(const CQSPathName& path, u8 flags) const;

  u32 getFlags() const { return hostPDModel_DocGetFlags(m_doc); }
  // Clears none.
  void setFlags(u32 flags) const { hostPDModel_DocSetFlags(m_doc, flags); }
  // 0 = allowed.
  i16 permRequest(u32 object, u32 operation, void* data = nullptr) const {
    return hostPDModel_DocPermRequest(m_doc, object, operation, data);
  }
  // PDF text strings; null or empty removes the entry.
  void setInfo(const char* key, const char* bytes, i32 length) const {
    hostPDModel_DocSetInfo(m_doc, key, bytes, length);
  }
  void setInfo(const char* key, const _t_QSTextRec* text) const;

  i32 getNumPages() const { return hostPDModel_DocGetNumPages(m_doc); }
  // Both pages are the caller's to release.
  _t_PDPage* createPage(i32 after, const _t_QSFixedRect& mediaBox) const {
    return hostPDModel_DocCreatePage(m_doc, after, mediaBox);
  }
  _t_PDPage* acquirePage(i32 n) const { return hostPDModel_DocAcquirePage(m_doc, n); }
  // The last one included.
  void deletePages(i32 first, i32 last) const {
    hostPDModel_DocDeletePages(m_doc, first, last, nullptr, nullptr);
  }

 private:
  _t_PDDoc* m_doc = nullptr;
};

// A document in its window. Null has no window and no pages.
class CQVDoc {
 public:
  CQVDoc(_t_QVDoc* doc = nullptr) : m_doc(doc) {}
  operator _t_QVDoc*() const { return m_doc; }

  _t_QVWindow* getQVWindow() const;
  // Shown inside a web browser.
  bool isExternalWindow() const;
  bool isOLEWindow() const { return false; }
  _t_PDDoc* getPDDoc() const;
  // Closes the window; with `discard` nobody is asked about changes.
  void close(bool discard);

 private:
  _t_QVDoc* m_doc = nullptr;
};
