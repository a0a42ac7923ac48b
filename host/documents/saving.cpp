// Saving a document: everybody goes through one replaceable entry, whose bottom is here.
#include <utility>
#include <vector>

#include "host/api/coretool.h"
#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/core/files.h"
#include "host/core/notifications.h"
#include "host/core/paths.h"
#include "host/core/provide.h"
#include "host/cos/document_files.h"
#include "host/documents/document.h"
#include "host/documents/names.h"

namespace host {
namespace {

// The report procedure of the pre-save record has no data of its own: it adds to the save that runs.
std::vector<CosObj>* watchedNow = nullptr;

void watch(CosObj object, HostBool) {
  if (!watchedNow) throw HostError{kErrBadParameter, "no save is being prepared"};
  hostCos_ObjMonitorSaveOffset(object, 0);
  watchedNow->push_back(object);
}

std::vector<CosObj> objectsToWatch(_t_PDDoc* doc, const _t_PDDocSaveParams& params) {
  std::vector<CosObj> watched;
  if (!params.preSave) return watched;
  struct Scope {
    std::vector<CosObj>* outer;
    ~Scope() { watchedNow = outer; }
  } scope{std::exchange(watchedNow, &watched)};
  _t_PDDocPreSaveInfo info;
  info.reportOffset = watch;
  params.preSave(doc, &info, params.preSaveData);
  return watched;
}

void write(Document& document, const _t_PDDocSaveParams& params) {
  _t_QSFileRec* file = cos::file(document.cos);
  const bool inPlace = !params.newPath || (file && file->path() == pathText(params.newPath));
  if (inPlace && !file) throw HostError{kErrNotLocal, "the document has no file"};

  cos::SaveOptions options;
  options.path = params.newPath;
  options.fileSys = params.newFileSys;
  options.whole = params.flags & kSaveWhole;
  options.mayReplace = !(params.flags & kSaveNew);
  if (params.majorVersion || params.minorVersion)
    options.version = {params.majorVersion ? params.majorVersion : i16{1}, params.minorVersion};
  options.watched = objectsToWatch(document.handle, params);
  if (params.offset) {
    options.reportSpan = [&](CosObj object, u32 offset, u32 length) {
      params.offset(object, offset, length, params.offsetData);
    };
  }
  cos::save(document.cos, options);

  document.flags &= ~(inPlace ? kDocNeedsSave : kDocNeedsSave | kDocSaveAsOnly | kDocNoUserFile);
}

void docSaveWithParams(_t_PDDoc* doc, _t_PDDocSaveParams* params) {
  Document& document = requireDocument(doc);
  if (!params) throw HostError{kErrBadParameter, "save parameters"};
  const HeldOpen open(doc);
  try {
    notify(kNotifyWillSave, doc, params);
    write(document, *params);
  } catch (...) {
    const i32 code = hostCore_GetExceptionErrorCode();
    const std::exception_ptr error = std::current_exception();
    try {
      notify(kNotifyDidSave, doc, code ? code : i32{kErrGeneral});
    } catch (...) {  // the save's own error is the one to report
    }
    std::rethrow_exception(error);
  }
  notify(kNotifyDidSave, doc, i32{0});
}

// While extensions take their steps of a save too, others can tell that one is under way.
class Saving {
 public:
  explicit Saving(_t_PDDoc* doc) : doc_(doc) { ++requireDocument(doc).savesUnderWay; }
  ~Saving() {
    if (Document* document = findDocument(doc_)) --document->savesUnderWay;
  }

 private:
  _t_PDDoc* doc_;
};

void save(_t_PDDoc* doc, u8 flags, _t_QSPathNameRec* path, _t_QSFileSysRec* fileSys, ProgressMonitor* monitor,
          void* monitorData) {
  _t_PDDocSaveParams params;
  params.flags = flags;
  params.newPath = path;
  params.newFileSys = fileSys;
  params.monitor = monitor;
  params.monitorData = monitorData;
  const Saving saving(doc);
  hostPDModel_DocSaveWithParams(doc, &params);
}

void docSave(_t_PDDoc* doc, HostBool whole, _t_QSPathNameRec* path, _t_QSFileSysRec* fileSys,
             ProgressMonitor* monitor, void* monitorData) {
  save(doc, whole ? kSaveWhole : 0, path, fileSys, monitor, monitorData);
}

void coreToolDocSave(_t_PDDoc* doc, i32 flags, _t_QSPathNameRec* path, _t_QSFileSysRec* fileSys,
                     ProgressMonitor* monitor, void* monitorData) {
  save(doc, static_cast<u8>(flags), path, fileSys, monitor, monitorData);
}

const Provided provided{
    {hostPDModel_DocSaveWithParams, docSaveWithParams},
    {hostPDModel_DocSave, docSave},
    {hostCoreTool_DocSave, coreToolDocSave},
};

}  // namespace
}  // namespace host
