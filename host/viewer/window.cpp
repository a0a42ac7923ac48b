/*
 * Opens and closes document windows and answers the host's calls about them. One list owns every
 * record for good; another orders the documents by activity. Opening enters a record in both,
 * makes its panels, tells the listeners and draws the page. Closing takes the record through its
 * stages, with a notification before and after the window goes, and releases the PDF document
 * last. Listeners may close documents along the way, so stages and pointers are tested again after
 * calls that can reach them.
 */
#include "host/viewer/window.h"

#include <algorithm>

#include "host/api/extra.h"
#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/extensions.h"
#include "host/core/first_error.h"
#include "host/core/notifications.h"
#include "host/core/paths.h"
#include "host/core/provide.h"
#include "host/core/unfinished_file.h"
#include "host/documents/loading.h"
#include "host/values/text.h"
#include "host/viewer/noted.h"
#include "host/viewer/records.h"
#include "host/viewer/user.h"

namespace host {
namespace {

// In order of opening. A closed document keeps its record, so that a stale handle reads as closed.
std::vector<std::unique_ptr<_t_QVDoc>>& documents() {
  // Held by pointer, so that a record keeps its address when the vector grows. Handles and the
  // view's pointer back to its document depend on that.
  static std::vector<std::unique_ptr<_t_QVDoc>> all;
  return all;
}
// The active one is the last.
std::vector<_t_QVDoc*>& activity() {
  static std::vector<_t_QVDoc*> order;
  return order;
}

std::string fileName(_t_PDDoc* document) {
  _t_QSFileRec* file = hostPDModel_DocGetFile(document);
  if (!file) return "Untitled";
  const OwnedPath path(hostQuenSupport_FileAcquirePath(file));
  const std::string whole = pathText(path.get());
  // "/tmp/a.pdf" has its last slash at 4, so the name starts at 5. Without a slash rfind gives
  // npos, and adding 1 wraps it to 0, which keeps the whole text.
  return whole.substr(whole.rfind('/') + 1);
}

// Everybody hears of it, whoever raises. The window's reference to the PDF document is still there
// afterwards.
void takeDown(_t_QVDoc& document, FirstError& errors) {
  // While closing, hasWindow() still holds, so listeners can reach the window and page view one
  // last time. docClose refuses this stage, so a listener can't start a second close.
  document.stage = _t_QVDoc::Stage::closing;
  errors.during([&] { notify<_t_QVDoc*>(kNotifyDocWillClose, &document); });
  errors.during([&] { destroyPanels(document); });
  // From here the getters give no window or view. The document also leaves the activity list
  // before the second notification, so a listener that asks for the active document gets the next
  // one.
  document.stage = _t_QVDoc::Stage::withoutWindow;
  std::erase(activity(), &document);
  errors.during([&] { notify<_t_QVDoc*>(kNotifyDocDidClose, &document); });
  errors.during([&] { returnPages(document.view); });
  document.stage = _t_QVDoc::Stage::closed;
}

void close(_t_QVDoc& document, FirstError& errors) {
  takeDown(document, errors);
  // The pointer is cleared before the release runs, so nothing called from there finds a document
  // that is going away.
  errors.during([&] { hostPDModel_DocRelease(std::exchange(document.document, nullptr)); });
}

_t_QVDoc* getActiveDoc() { return activity().empty() ? nullptr : activity().back(); }

// The documents are gathered first, because the procedure may open one and so move the vector's
// contents. Those closed by an earlier call are skipped; their records still exist, so testing
// them is fine. Those opened meanwhile aren't visited.
void enumDocs(Callback<HostBool(_t_QVDoc*, void*)> procedure, void* data) {
  std::vector<_t_QVDoc*> open;
  for (const auto& document : documents())
    if (document->hasWindow()) open.push_back(document.get());
  for (_t_QVDoc* document : open)
    if (document->hasWindow() && !procedure(document, data)) return;
}

// The stage matters too: between losing its window and the release, a record still names its PDF
// document.
_t_QVDoc* fromPDDoc(_t_PDDoc* pdDocument) {
  for (const auto& document : documents())
    if (pdDocument && document->document == pdDocument && document->hasWindow()) return document.get();
  return nullptr;
}

// Unlike the window and the view, the PDF document can still be had after the window has gone,
// until close() releases it.
_t_PDDoc* getPDDoc(_t_QVDoc* document) { return document ? document->document : nullptr; }
_t_QVWindow* getWindow(_t_QVDoc* document) {
  return document && document->hasWindow() ? &document->window : nullptr;
}
_t_QVPageView* getPageView(_t_QVDoc* document) {
  return document && document->hasWindow() ? &document->view : nullptr;
}
HostBool isExternal(_t_QVDoc* document) { return document && document->isInBrowser; }
HostBool isDownloading(_t_QVDoc* document) {
  return document && document->document && isLoading(document->document);
}

// The title may be null; the window then shows the file's name.
_t_QVDoc* openFromPDDoc(_t_PDDoc* document, const _t_QSTextRec* title, const _t_QVDocOpenParams*) {
  return document ? openWindow(document, title, false) : nullptr;
}

// Everybody saves through the entry in the table. The file is written anew and the document moves there.
HostBool doSaveAs(_t_QVDoc* document, SaveAsParams*) {
  if (!document || !document->document) return 0;
  const std::optional<std::string> answer = nextAnswer();
  // An empty queue counts as a cancel too. The 0 travels back through settleChanges, so a document
  // that was about to close stays open.
  if (!answer) return 0;
  const OwnedPath path(newPath(absolutePath(*answer)));
  _t_PDDocSaveParams params;
  params.flags = kSaveWhole;
  // So it is also where another program has removed the document's own file.
  if (!stateOf(pathText(path.get()))) params.flags |= kSaveNew;
  params.newPath = path.get();
  params.newFileSys = hostQuenSupport_GetDefaultFileSys();
  params.monitor = hostQuenView_GetProgressMonitor(&params.monitorData);
  hostPDModel_DocSaveWithParams(document->document, &params);
  // Whoever hears of the save may have closed it.
  if (document->document) document->window.title = fileName(document->document);
  return 1;
}

// What the user decides about changes that aren't saved; false to keep the document open.
bool settleChanges(_t_QVDoc* document) {
  const u32 flags = hostPDModel_DocGetFlags(document->document);
  if (!(flags & kDocNeedsSave)) return true;
  enum { kSave = 1, kDiscard = 2 };
  const std::string question = "Do you want to save the changes to \"" + document->window.title + "\"?";
  const i32 answer = hostQuenView_Alert(3, question.c_str(), "&Yes", "&No", "Cancel", 0);
  if (answer == kDiscard) return true;
  if (answer != kSave) return false;
  // Goes through the table, so a replaced entry is honoured. If the user cancels the file name,
  // the 0 keeps the document open.
  if (flags & kDocSaveAsOnly) return hostQuenView_DocDoSaveAs(document, nullptr);
  void* data = nullptr;
  ProgressMonitor* monitor = hostQuenView_GetProgressMonitor(&data);
  // An error raised here leaves docClose before it has touched the window, so the document stays
  // open with its changes.
  hostPDModel_DocSave(document->document, 0, nullptr, nullptr, monitor, data);
  return true;
}

HostBool docClose(_t_QVDoc* document, HostBool discard) {
  // A stale handle, or a document that is already on its way out, gets 0 and no second round of
  // notifications.
  if (!document || document->stage != _t_QVDoc::Stage::open) return 0;
  if (!discard && !settleChanges(document)) return 0;
  FirstError errors;
  close(*document, errors);
  // By now the window is closed, whatever was raised on the way.
  errors.raise();
  return 1;
}

void getTitle(_t_QVWindow* window, _t_QSTextRec* out) {
  if (window && out) hostQSExtra_TextSetEncoded(out, window->title.c_str(), kPlatformEncoding);
}

// The wrapper of a dialog's window.
_t_QVWindow* newFromPlatformThing(i32 layer, u32 flags, QVWindowHandler*, ExtID, void* nativeWindow) {
  noteCall("hostQuenView_WindowNewFromPlatformThing", layer, flags);
  // The caller owns this one and hands it back to destroyWindow. A document's window is a member
  // of its record and must not go there.
  return new _t_QVWindow{{}, nativeWindow};
}
void destroyWindow(_t_QVWindow* window) {
  noteCall("hostQuenView_WindowDestroy");
  delete window;
}

void refreshStatus(_t_QVDoc* document, HostBool showDialog) {
  if (!document) return;
  noteCall("hostQuenViewUserInterface_DocRefreshStatus", document, showDialog);
  // Once a dialog was shown, a later refresh without one leaves the flag set.
  document->statusDialogWasShown |= showDialog != 0;
}
HostBool statusAlreadyHandled(_t_QVDoc* document) { return document && document->statusDialogWasShown; }

const Provided view{{hostQuenView_GetActiveDoc, getActiveDoc},
                    {hostQuenView_EnumDocs, enumDocs},
                    {hostQuenView_DocFromPDDoc, fromPDDoc},
                    {hostQuenView_DocGetPDDoc, getPDDoc},
                    {hostQuenView_DocGetWindow, getWindow},
                    {hostQuenView_DocGetPageView, getPageView},
                    {hostQuenView_DocOpenFromPDDocWithParams, openFromPDDoc},
                    {hostQuenView_DocClose, docClose},
                    {hostQuenView_DocDoSaveAs, doSaveAs},
                    {hostQuenView_DocIsExternal, isExternal},
                    {hostQuenView_DocIsDownloading, isDownloading},
                    noted<hostQuenView_DocRefreshView>(),
                    {hostQuenView_WindowGetTitle, getTitle},
                    {hostQuenView_WindowNewFromPlatformThing, newFromPlatformThing},
                    {hostQuenView_WindowDestroy, destroyWindow},
                    noted<hostQuenView_WindowCenter>(),
                    noted<hostQuenView_WindowEnsureVisible>(),
                    noted<hostQuenView_WindowShow>(),
                    noted<hostQuenView_WindowHide>()};
const Provided userInterface{{hostQuenViewUserInterface_DocRefreshStatus, refreshStatus},
                             {hostQuenViewUserInterface_DocStatusAlreadyHandled, statusAlreadyHandled},
                             noted<hostQuenViewUserInterface_DocAttachModelessWindow>(),
                             noted<hostQuenViewUserInterface_DocDetachModelessWindow>()};
// Windows still open at the end close in the documents step, without asking about changes.
const AtEnd atEnd(EndStep::kDocuments, closeAllWindows);

}  // namespace

// Until the record enters the lists, an error simply frees it. After that it stays in the list of
// documents, even when opening fails.
_t_QVDoc* openWindow(_t_PDDoc* pdDocument, const _t_QSTextRec* title, bool isInBrowser) {
  auto made = std::make_unique<_t_QVDoc>();
  _t_QVDoc* document = made.get();
  document->document = pdDocument;
  document->window.title = title ? utf8(title) : fileName(pdDocument);
  document->view.document = document;
  document->isInBrowser = isInBrowser;
  documents().push_back(std::move(made));
  activity().push_back(document);
  try {
    makePanels(*document);
    // Making panels or telling listeners may have closed the document, so the stage is tested
    // before each further step.
    if (document->stage == _t_QVDoc::Stage::open) notify<_t_QVDoc*, i32>(kNotifyDocOpened, document, 0);
    if (document->stage == _t_QVDoc::Stage::open) drawPage(&document->view);
  } catch (...) {
    FirstError ignored;  // the one that is on its way says more
    // takeDown and not close, since close would release the reference, which stays with the caller
    // on failure. For the same reason the pointer is just cleared below.
    if (document->stage == _t_QVDoc::Stage::open) takeDown(*document, ignored);
    document->document = nullptr;
    throw;
  }
  // Still a valid pointer if a listener has closed the document by now, because the record stays.
  return document;
}

void closeAllWindows() {
  // The loop ends because takeDown removes each document from the activity list even when its
  // steps raise. It asks for the active one anew each time, so windows opened by listeners
  // meanwhile are closed as well.
  FirstError errors;
  while (_t_QVDoc* document = getActiveDoc()) close(*document, errors);
  errors.raise();
}

// Moves the document to the end of the activity list. The order of opening, which enumDocs
// follows, stays as it is.
void makeActive(_t_QVDoc* document) {
  if (!document || !document->hasWindow()) return;
  std::erase(activity(), document);
  activity().push_back(document);
}

}  // namespace host
