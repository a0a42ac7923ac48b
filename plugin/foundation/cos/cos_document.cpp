/*
 * Connects the document handles to the host: making strings and dates, counting revisions, and
 * opening, saving and closing documents. The string overloads end in the one that takes bytes and
 * a length, which alone applies the hex form. Revisions are counted by a small accumulator that
 * the host's enumeration feeds. A private document is saved by way of a temporary file and closed
 * only when the destination is complete.
 */
#include "plugin/foundation/cos/cos_document.h"

#include "host/api/coretool.h"
#include "host/api/view.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/text/estring.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/time/host_date.h"

// --- objects ---

_t_PDDoc* CCosDoc::getPDDoc() const {
  return guard([&] { return hostPDModel_DocFromCosDoc(m_doc); }, fail(nullptr));
}

CCosObj CCosDoc::newString(std::string_view bytes, bool indirect, bool hex) const {
  const CosObj string = hostCos_NewString(m_doc, indirect, bytes.data(), static_cast<i32>(bytes.size()));
  if (hex) hostCos_StringSetHexForm(string, 1);
  return string;
}

CCosObj CCosDoc::newString(const char* s, bool indirect, bool hex) const {
  return newString(std::string_view(s, miStrlen(s)), indirect, hex);
}

CCosObj CCosDoc::newString(const _t_QSTextRec* text, bool indirect, bool hex) const {
  // The length comes from the host, not from a terminator, since UTF-16BE text contains zero
  // bytes. For null text it stays 0 and the string is empty.
  i32 length = 0;
  const HostBlock<char> bytes(text ? hostQSExtra_TextGetPdfStringCopy(text, &length) : nullptr);
  return newString(std::string_view(bytes.get(), static_cast<size_t>(length)), indirect, hex);
}

CCosObj CCosDoc::newString(const _EStrRec* s, bool indirect, bool hex) const {
  return newString(QSTextFromEStr(s), indirect, hex);
}

CCosObj CCosDoc::newDateString(const _t_QSDateRec* date, bool indirect) const {
  CQSDate now;
  if (!date) now.SetToCurrentLocalTime();
  const HostBlock<char> string(hostQSExtra_DateGetTimeString(date ? date : now, 1));
  return string ? newString(string.get(), indirect) : CCosObj();
}

// --- revisions ---

namespace {

// Told of the ends of a file's revisions, the newest first.
struct RevisionCount {
  i64 wanted = 0;
  bool isFound = false;
  i32 newer = 0;  // than the wanted one
  i32 total = 0;
  i64 largest = 0;
  i64 previous = INT64_MAX;

  void add(i64 end) {
    // Not simply the first end told: in a linearised file a later one can be larger.
    largest = std::max(largest, end);
    // Only a linearised file has a mark behind the previous one. Both belong to its first revision.
    if (end > previous) {
      // Takes back the count of the previous mark, as this one is counted below. With ends told as
      // 900, 100, 800 the total goes 1, 2, back to 1, then 2, so 100 and 800 both belong to
      // revision 1.
      --total;
      if (!isFound) --newer;
    }
    // Matches ends from wanted - 1 to wanted + 1. Subtracting on both sides avoids overflow for a
    // wanted offset at the top of the range.
    if (wanted > 0 && end >= wanted - 1 && end - 1 <= wanted) isFound = true;
    ++total;
    if (!isFound) ++newer;
    previous = end;
  }
};

}  // namespace

i32 CCosDoc::countRevs(i64 offset, i32* count, i64* largest) const {
  if (!m_doc) return -1;
  // The offset initialises `wanted`, which must therefore stay the first member.
  RevisionCount revisions{offset};
  const auto add = [](_t_CosDoc*, i64 end, void* data) -> HostBool {
    static_cast<RevisionCount*>(data)->add(end);
    return 1;
  };
  hostCos_DocEnumEOFs(m_doc, add, &revisions);
  if (count) *count = revisions.total;
  if (largest) *largest = revisions.largest;
  if (offset <= 0) return revisions.total;
  // Ends are told newest first, so the number is found by subtraction. With ends 900, 500, 200 and
  // offset 500, one is newer and the total is 3, which gives revision 2.
  return revisions.isFound ? revisions.total - revisions.newer : -1;
}

// --- private documents ---

CPrivateCosDoc::~CPrivateCosDoc() {
  // An exception that left the destructor would end the program.
  guard([&] { close(); }, swallow);
}

void CPrivateCosDoc::create(u32 flags) {
  if (!m_doc) m_doc = hostCos_DocCreate(flags);
}

void CPrivateCosDoc::open(const CQSPathName& path, const char* header, u32 flags) {
  const HostCosOpenParams params{.flags = flags, .fileSys = path.fileSys(), .path = path, .header = header};
  // Opened before the old document is closed, so a failure here leaves the old one in place.
  _t_CosDoc* const opened = hostCos_DocOpenWithParams(&params);
  close();
  m_doc = opened;
}

void CPrivateCosDoc::close() {
  // The handle is cleared before the host is called, so even when closing raises, the destructor
  // doesn't close the document a second time.
  if (m_doc) hostCos_DocClose(std::exchange(m_doc, nullptr));
}

namespace {

struct TemporaryFile {
  ~TemporaryFile() { path.rmFile(); }
  CQSPathName path;
};

CQSFile openForWriting(const CQSPathName& path, CQSFile::openMode mode) {
  CQSFile file;
  // Whatever went wrong in opening is reported as the one code that callers of `save` are
  // promised.
  guard([&] { file.open(path, mode); }, [](const HostError&) { hostCore_Raise(kErrCannotOpen); });
  return file;
}

}  // namespace

void CPrivateCosDoc::save(const CQSPathName& path, const char* header, CQSFile::openMode mode) {
  if (!m_doc || !path.isLocalPath()) hostCore_Raise(kErrNotLocal);
  // Written aside first, since the document may still be read from the file that it replaces.
  TemporaryFile temporary;
  if (!temporary.path.makeTemp()) hostCore_Raise(kErrCannotOpen);
  // Declared after `temporary` and so destroyed before it: the path is removed last.
  const CQSFile written = openForWriting(temporary.path, CQSFile::kWrite);
  const HostCosSaveParams params{.header = header};
  hostCoreTool_CosDocSaveToFile(m_doc, written, 43, &params);

  // The destination isn't touched until the host has written the whole temporary file, so an error
  // in saving leaves its old contents.
  CQSFile destination = openForWriting(path, mode);
  const auto copy = [&] { return written.copyFile(destination) && destination.flush() == 0; };
  // A raise, a short copy and a failed flush all count as the same failure. The flush is part of
  // the test because buffered data may fail only then.
  if (!guard(copy, fail(false))) hostCore_Raise(kErrCannotOpen);
  close();
}

// --- documents with pages ---

bool CPDDoc::isValid() const {
  if (!m_doc) return false;
  return guard(
      [&] {
        // Probes the handle by taking a reference, dropped at once so that the count ends where it
        // began. A raise is the answer false.
        acquire();
        release();
        return true;
      },
      fail(false));
}

void CPDDoc::open(const CQSPathName& path, bool repair, Authorize authorize) {
  m_doc = hostPDModel_DocOpen(path, path.fileSys(), authorize, repair);
}

void CPDDoc::close() {
  if (m_doc) hostPDModel_DocClose(std::exchange(m_doc, nullptr));
}

CQVDoc CPDDoc::getQVDoc() const { return hostQuenView_DocFromPDDoc(m_doc); }

void CPDDoc::save(u8 flags) const { hostCoreTool_DocSave(m_doc, flags, nullptr, nullptr, nullptr, nullptr); }

void CPDDoc::save(const CQSPathName& path, u8 flags) const {
  hostCoreTool_DocSave(m_doc, flags, path, path.fileSys(), nullptr, nullptr);
}

void CPDDoc::setInfo(const char* key, const _t_QSTextRec* text) const {
  i32 length = 0;
  // Owned here until the host call in the other overload has returned. Null text arrives there as
  // a null pointer with length 0, which removes the entry.
  const HostBlock<char> bytes(text ? hostQSExtra_TextGetPdfStringCopy(text, &length) : nullptr);
  setInfo(key, bytes.get(), length);
}

// --- documents in a window ---

_t_QVWindow* CQVDoc::getQVWindow() const { return m_doc ? hostQuenView_DocGetWindow(m_doc) : nullptr; }
bool CQVDoc::isExternalWindow() const { return m_doc && hostQuenView_DocIsExternal(m_doc); }
_t_PDDoc* CQVDoc::getPDDoc() const { return m_doc ? hostQuenView_DocGetPDDoc(m_doc) : nullptr; }

void CQVDoc::close(bool discard) {
  // The handle is null afterwards, so closing again does nothing.
  if (m_doc) hostQuenView_DocClose(std::exchange(m_doc, nullptr), discard);
}
