// Permissions that an operation of the plug-in needs on a protected document, for as long as it runs. Objects
// and operations are the host's numbers, as in hostPDModel_DocPermRequest.
#pragma once

#include "host/api/types.h"

// Lives on the stack of the operation. Without a document it does nothing.
class ElevatePDDocPermissions {
 public:
  enum Mode {
    kWhenRefused,  // takes back only what was refused before
    kAlways,       // grants without asking, and ends by restoring what the certification restricts
  };

  ElevatePDDocPermissions(_t_PDDoc* document, u32 object, u32 operation, bool grantNow,
                          Mode mode = kWhenRefused);
  ElevatePDDocPermissions(const ElevatePDDocPermissions&) = delete;
  ~ElevatePDDocPermissions();

  void Grant();

 private:
  _t_PDDoc* m_document;
  u32 m_object, m_operation;
  Mode m_mode;
  bool m_granted = false;
};
