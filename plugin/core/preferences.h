// The plug-in's own preferences: the host's section "Security", what the administrator locked in it, and
// which status each document was last shown with.
#pragma once

#include "plugin/core/prefs_cab.h"

struct _t_PDDoc;

// Reads and writes "Security" wherever a CPrefsCab is wanted.
class CVeranePrefs : public CPrefsCab {
 public:
  CVeranePrefs() : CPrefsCab("Security") {}

  // --- handlers; kNoAtom is none ---

  // The one to sign with, whether it is loaded or not. While the user has chosen none it is the standard one,
  // if that is loaded, and this becomes his choice.
  Atom getSignHandler() const;
  void setSignHandler(Atom key) const;
  // The default one to verify with.
  Atom GetVerifyHandler() const;

  struct HandlerFilter {
    Atom key = kNoAtom;
    bool isLocked = false;  // nothing but the administrator's choice may be used
  };
  // As stored; no handler takes the place of a missing choice.
  HandlerFilter GetPrefSignFilter() const;
  HandlerFilter GetPrefVerifyFilter() const;

  // --- the status that a document was last shown with; those of the last 52 documents are remembered ---

  // -1 when there is none, always so for a document without an identifier. Counts as a use of the document.
  i32 GetLastStatusForDoc(_t_PDDoc* document) const;
  void SetLastStatusForDoc(_t_PDDoc* document, i32 status) const;

  // The texts that the author may give as reasons for risky content when he certifies, numbered from 0. Never
  // empty: the first reading stores the plug-in's own.
  CQSCab GetAttestations() const;
};
