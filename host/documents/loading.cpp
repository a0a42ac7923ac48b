#include "host/documents/loading.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "host/api/pdmodel.h"
#include "host/core/files.h"
#include "host/core/provide.h"
#include "host/documents/document.h"
#include "host/documents/objects.h"

namespace host {
namespace {

constexpr i8 kInProgress = 0, kComplete = 1;
constexpr i64 kAll = std::numeric_limits<i64>::max();

// How much of the document's file its callers can read.
void setArrived(_t_PDDoc* doc, i64 length) {
  if (_t_QSFileRec* file = hostPDModel_DocGetFile(doc)) file->arrived = length;
}

}  // namespace

void Loading::begin() {
  isComplete_ = false;
  arrived_.clear();
  setArrived(doc_, 0);
}

void Loading::noteArrived(i32 pages) {
  isComplete_ = static_cast<i32>(arrived_.size()) >= pages;
  if (isComplete_) setArrived(doc_, kAll);
}

// The state is settled before anybody is called: a request made inside a callback is answered at once.
void Loading::arrive(i32 pages, i8 status) {
  if (isComplete_) return;
  if (status == kComplete) {
    const i32 count = hostPDModel_DocGetNumPages(doc_);
    for (i32 page = 0; page < count && pages > 0; ++page)
      if (arrived_.insert(page).second) --pages;
    noteArrived(count);
  }
  answerRequests(status);
}

void Loading::fetch(i32 first, i32 count) {
  if (isComplete_) return;
  const i32 total = hostPDModel_DocGetNumPages(doc_);
  const i64 end = std::min<i64>(total, i64{first} + count);
  for (i32 page = std::max(first, 0); page < end; ++page) arrived_.insert(page);
  noteArrived(total);
  answerRequests(kComplete);
}

void Loading::requestWhole(WholeProcedure procedure, void* data) {
  if (!isComplete_)
    wholeRequests_.push_back({procedure, data});
  else if (procedure)
    procedure(doc_, kComplete, data);
}

void Loading::requestPages(i32 first, i32 count, PagesProcedure procedure, void* data) {
  if (!procedure) return;
  if (count <= 0) {
    procedure(doc_, 0, 0, kComplete, data);
    return;
  }
  PagesRequest request{first, saturated(i64{first} + count), procedure, data};
  if (!answer(request, kComplete)) pagesRequests_.push_back(request);
}

// Tells about the pages that are there now. True when the request is done with.
bool Loading::answer(PagesRequest& request, i8 status) {
  if (status != kComplete)
    return request.procedure(doc_, request.next, request.end - request.next, status, request.data), true;
  i32 next = request.next;
  while (next < request.end && isThere(next)) ++next;
  if (next == request.next) return false;
  const i32 first = std::exchange(request.next, next);
  const bool isLast = next == request.end;
  const bool stop =
      request.procedure(doc_, first, next - first, isLast ? kComplete : kInProgress, request.data);
  return isLast || stop;
}

void Loading::answerRequests(i8 status) {
  // Callbacks make new requests and may close the document: its requests are then gone, and so is this.
  _t_PDDoc* doc = doc_;
  for (PagesRequest request : std::exchange(pagesRequests_, {})) {
    const bool isDone = answer(request, status);
    if (!findDocument(doc)) return;
    if (!isDone) pagesRequests_.push_back(request);
  }
  const i8 wholeStatus = status != kComplete ? status : isComplete_ ? kComplete : kInProgress;
  for (WholeRequest request : std::exchange(wholeRequests_, {})) {
    const bool stop = request.procedure && request.procedure(doc, wholeStatus, request.data);
    if (!findDocument(doc)) return;
    if (wholeStatus == kInProgress && !stop) wholeRequests_.push_back(request);
  }
}

void beginLoading(_t_PDDoc* doc) { requireDocument(doc).loading.begin(); }
void deliverPages(_t_PDDoc* doc, i32 pages, i8 status) { requireDocument(doc).loading.arrive(pages, status); }
bool isLoading(_t_PDDoc* doc) { return !requireDocument(doc).loading.isComplete(); }

namespace {

void docRequestEntireFile(_t_PDDoc* doc, Loading::WholeProcedure procedure, void* data) {
  requireDocument(doc).loading.requestWhole(procedure, data);
}

void docRequestPages(_t_PDDoc* doc, i32 first, i32 count) {
  requireDocument(doc).loading.fetch(first, count);
}

void docRequestPagesWithProc(_t_PDDoc* doc, i32 first, i32 count, Loading::PagesProcedure procedure,
                             void* data) {
  requireDocument(doc).loading.requestPages(first, count, procedure, data);
}

const Provided provided{
    {hostPDModel_DocRequestEntireFile, docRequestEntireFile},
    {hostPDModel_DocRequestPages, docRequestPages},
    {hostPDModel_DocRequestPagesWithProc, docRequestPagesWithProc},
};

}  // namespace
}  // namespace host
