// Signing as the author of a document: the first signature, which says what may be changed afterwards, can
// lock its own field, and carries the author's word on contents that may change the document's look.
#pragma once

#include <memory>

#include "plugin/foundation/text/text.h"
#include "plugin/model/workflow/signing_workflow.h"

// Asks the author in dialogs.
class CVeraneCertifySigningWorkflow : public CVeraneSigningWorkflow {
 public:
  explicit CVeraneCertifySigningWorkflow(CVeraneDocument* document);

  // Settles the level and the author's word, before or after the signature exists (null, and
  // kMDPNotCertified, which leaves the level open). False when the author gave up or something is in the way.
  virtual bool PrepareDoc(CVeraneSignature* signature, VRMDPType level);

  // Takes signature and handler only.
  bool PrepareSign(CVeraneSignature* signature, CVeraneHandler* handler, _t_QSPathNameRec* path,
                   _t_QSFileSysRec* fileSys, _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo,
                   bool allowUI) override;
  // Refused for a document that is signed already.
  bool BeginSign() override;
  bool InsertSignature(bool fieldCreated) override;
  void Backout() override;

 protected:
  bool DoSave() override;
  bool NeedNewSigDataWithParams() const override { return true; }
  void SetupNewSigDataParams(_t_VeraneNewSigDataParamsRec* out, _t_VeraneBBoxRec* box) override;
  virtual bool PrepareMDPSetting();
  bool PrepareWarnings();
  // Whether the author vouches for what may change the document's look, and may. His words go into the
  // dictionary.
  virtual bool acceptWarnings();

  void GenerateBrisvaleDict();
  bool HasWarnings() const;
  void putAttestation(const CQSText& text);

  VRMDPType m_level = kMDPNotCertified;
  // Whether the field is to be locked too; -1 undecided.
  i8 m_lockOwnField = -1;
  // Closed when a lock of the field decides it, or a form that other software renders.
  bool m_lockChoiceOpen = true;
  CosObj m_legalDict;
  bool m_lockAdded = false;
  // The catalog's /Legal before InsertSignature put another one there.
  std::optional<CosObj> m_legalBefore;
};

// Takes everything from a script.
class CVeraneJSCertifyWorkflow : public CVeraneCertifySigningWorkflow {
 public:
  // The attestation is PDF text; null for none.
  CVeraneJSCertifyWorkflow(CVeraneDocument* document, VRMDPType level, bool lockOwnField,
                           const char* attestation);

  bool PrepareSign(CVeraneSignature* signature, CVeraneHandler* handler, _t_QSPathNameRec* path,
                   _t_QSFileSysRec* fileSys, _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo,
                   bool allowUI) override;

 protected:
  bool PrepareMDPSetting() override;
  bool acceptWarnings() override;

 private:
  CQSText m_attestation;
};
