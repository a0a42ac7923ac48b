// One signing of one field: which handler signs, what it is asked, how the document is saved, and what
// happens when something fails. Callers prepare a workflow, begin it and destroy it; in between the signature
// asks it for each step. Certifying replaces some of them.
//
//   BeginSign → CVeraneSignature::Sign → NewSigData → SaveSignature → (in the save) InsertSignature
//             → FinishSig → the handler finishes → VerifySig, or Backout
#pragma once

#include <optional>

#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/verane.h"
#include "plugin/core/permission_elevation.h"
#include "plugin/core/verane_base.h"

class CVeraneDocument;
class CVeraneHandler;
class CVeraneSignature;

class CVeraneSigningWorkflow : public CVeraneBase {
 public:
  explicit CVeraneSigningWorkflow(CVeraneDocument* document);
  // Takes a permission back that it still holds.
  ~CVeraneSigningWorkflow() override;

  // Without a handler one is chosen; without a path the document is saved where it is. Script objects go to
  // the handler. A workflow that was used before starts anew.
  virtual bool PrepareSign(CVeraneSignature* signature, CVeraneHandler* handler, _t_QSPathNameRec* path,
                           _t_QSFileSysRec* fileSys, _s_JVObjectRec* scriptHandler,
                           _s_JVObjectRec* scriptInfo, bool allowUI);
  // True when the field is signed. What went wrong is in the error log.
  virtual bool BeginSign();

  // Null, and the reason logged, when there is none that may sign. The same one during one signing.
  virtual CVeraneHandler* GetSigningHandler();
  // Asks the handler for its signature data, which the handler owns.
  virtual bool NewSigData(_t_VeraneBBoxRec* box, void** data);
  virtual bool SaveSignature();
  // False stops the insertion.
  virtual bool InsertSignature(bool fieldCreated);
  virtual bool FinishSig();
  virtual bool VerifySig();
  // After the signature took the field back to what it was: does the same with the file.
  virtual void Backout();

  // Between the handler's data and the end of the signing.
  virtual bool IsSigning() const { return m_isSigning; }
  // Ending also takes back the permission that NewSigData granted.
  virtual void SetIsSigning(bool isSigning);
  // How far the last signing came.
  virtual bool DidSave() const { return m_didSave; }
  virtual bool DidCreateSigField() const { return m_didCreateField; }

  CVeraneDocument* GetDoc() const { return m_document; }

 protected:
  // Asks the user when the document's certification doesn't hold.
  virtual bool CheckDocAuthSig();
  virtual bool DoSaveAs();
  virtual bool DoSave();
  virtual bool NeedNewSigDataWithParams() const;
  virtual void SetupNewSigDataParams(_t_VeraneNewSigDataParamsRec* out, _t_VeraneBBoxRec* box);

  CVeraneDocument* m_document;
  CVeraneSignature* m_signature = nullptr;
  CVeraneHandler* m_handler = nullptr;
  _s_JVObjectRec* m_scriptHandler = nullptr;
  _s_JVObjectRec* m_scriptInfo = nullptr;
  bool m_allowUI = true;
  _t_QSPathNameRec* m_path = nullptr;
  _t_QSFileSysRec* m_fileSys = nullptr;

  // What the handler answered.
  enum NewSigDataAnswer : i32 { kRefused = 0, kSaveInPlace = 1, kSaveAs = 2 };
  i32 m_newSigData = kRefused;
  bool m_wholeSaveAllowed = false;
  bool m_isSigning = false;
  bool m_didSave = false;
  bool m_didCreateField = false;

 private:
  i32 askForData(_t_VeraneBBoxRec* box, void** data);

  bool m_handlerMaySign = false;
  std::optional<ElevatePDDocPermissions> m_permission;
};

// Offers the user to fetch the rest of the file. False when he does without it, which is no error.
bool offerDownload(CVeraneDocument* document);
// Makes sure that the whole file is there, with `allowUI` after asking the user. False, and the reason
// logged, when it isn't.
bool ensureOnDisk(CVeraneDocument* document, bool allowUI);
