/*
 * Tells whether a document's file has arrived completely, and if not, asks the host once for the
 * whole of it; the callback then sets the flag that later calls return.
 */
#include "plugin/mdp/references/file_arrival.h"

#include <utility>

#include "host/api/coretool.h"
#include "host/api/view.h"

bool MyPDDocIsSlow(_t_PDDoc* document) {
  constexpr u32 kStillFetched = 0x1 | 0x2;
  _t_QSFileRec* const file = hostPDModel_DocGetFile(document);
  return file && hostCoreTool_FileGetStatusFlags(file) & kStillFetched;
}

bool FileArrival::IsDoneFetching(_t_PDDoc* document) {
  _t_QVDoc* const viewer = hostQuenView_DocFromPDDoc(document);
  if (viewer && !(hostQuenView_DocIsExternal(viewer) && hostQuenView_DocIsDownloading(viewer))) return true;
  if (!MyPDDocIsSlow(document)) return true;
  if (!std::exchange(m_isRequested, true))
    hostPDModel_DocRequestEntireFile(document, DownloadEntireFileProc, this);
  // Read after the request, so that a callback made during the request already counts.
  return m_isThere;
}

HostBool FileArrival::DownloadEntireFileProc(_t_PDDoc*, i8 status, void* arrival) {
  constexpr i8 kComplete = 1;
  if (arrival && status == kComplete) static_cast<FileArrival*>(arrival)->m_isThere = true;
  return 0;
}
