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
  // that, and the document is still where it was. Copies that others save meanwhile are nothing but copies.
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
  // The end of any save. When one that took the signature along wrote nothing, whoever saves may try again,
  // such as at another place.
  void saveEnded(bool isWritten);
  // Whether the file has at least half of it, so that there is something to take back.
  bool isInFile() const { return m_stage >= Stage::inFile; }

  // The file has the whole signature. From here on everybody may save, also while it is still verified.
  void stands() { m_stage = Stage::whole; }
  bool isUnfinished() const { return m_signature && m_stage != Stage::whole; }

 private:
  enum class Awaited { nothing, anySave, saveUnderNewName };
  enum class Stage { notSaved, beingSaved, inFile, whole };

  CVeraneSignature* m_signature = nullptr;
  Awaited m_awaited = Awaited::nothing;
  Stage m_stage = Stage::notSaved;
};
