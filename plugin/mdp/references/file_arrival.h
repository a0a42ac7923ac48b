// Waiting for the rest of a document that a web browser is still fetching.
#pragma once

#include "host/api/pdmodel.h"

// Whether parts of the document's file are still to come.
bool MyPDDocIsSlow(_t_PDDoc* document);

// For one document. The host calls it back, so it must live until the document closes.
class FileArrival {
 public:
  // The first time that the answer is no, the whole file is requested.
  bool IsDoneFetching(_t_PDDoc* document);

 private:
  static HostBool DownloadEntireFileProc(_t_PDDoc* document, i8 status, void* arrival);

  bool m_isRequested = false, m_isThere = false;
};
