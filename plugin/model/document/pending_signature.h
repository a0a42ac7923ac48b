// The signature that is being signed, and what that means for its document's saves. One of them takes the
// signature along: the one that its signing starts. Any other would carry half a signature into a file, and
// has to wait until the signature stands there or is taken back.
#pragma once

#include "host/api/pdmodel.h"

class CVeraneSignature;

class PendingSignature {
 public:
  // Null while nothing is being signed.
  operator CVeraneSignature*() const { return m_signature; }
  // Answers the one before.
  CVeraneSignature* set(CVeraneSignature* signature);

  // While it lives, the signature's own save may come. Before one under a new name the user is asked for
  // that, and the document is still where it was.
  class OwnSave {
   public:
    OwnSave(PendingSignature& pending, bool isUnderNewName);
    OwnSave(const OwnSave&) = delete;
    ~OwnSave() { m_pending.m_awaited = Awaited::nothing; }

   private:
    PendingSignature& m_pending;
  };

  // Whether this save takes the signature along. Raises an error for one that has to wait.
  bool joins(const _t_PDDocSaveParams& params);
  // Nothing was written: whoever saves may try again, such as at another place.
  void saveFailed() { m_isTaken = false; }

  // The file has the whole signature. From here on everybody may save, also while it is still verified.
  void stands() { m_isWhole = true; }
  bool isUnfinished() const { return m_signature && !m_isWhole; }

 private:
  enum class Awaited { nothing, anySave, saveUnderNewName };

  CVeraneSignature* m_signature = nullptr;
  Awaited m_awaited = Awaited::nothing;
  bool m_isTaken = false;
  bool m_isWhole = false;
};
