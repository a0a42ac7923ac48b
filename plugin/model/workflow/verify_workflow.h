// One verification of one signature: which handler does it, and what it is told. Callers make a workflow on
// the stack and call BeginVerify; the signature and its value call the other two operations back.
#pragma once

#include "host/api/verane.h"
#include "plugin/core/verane_base.h"

class CVeraneDocument;
class CVeraneHandler;
class CVeraneSignature;

class CVeraneVerifyWorkflow : public CVeraneBase {
 public:
  // Null, and the reason logged, when there is none. The same one during one verification.
  virtual CVeraneHandler* GetVerifyHandler() = 0;
  // Whether the verification ran; its result is the signature's status.
  virtual bool BeginVerify() = 0;
  virtual VRSigStatus CallValidateSig() = 0;

  CVeraneDocument* GetDoc() const { return m_document; }

 protected:
  CVeraneVerifyWorkflow(CVeraneDocument* document, CVeraneSignature* signature)
      : CVeraneBase(false), m_signature(signature), m_document(document) {}

  CVeraneSignature* m_signature;
  CVeraneDocument* m_document;
};

class CVeraneBasicVerifyWorkflow : public CVeraneVerifyWorkflow {
 public:
  // Without a handler the one of this id is taken, and for kNoAtom the signature's own choice. The script
  // object goes to the handler.
  CVeraneBasicVerifyWorkflow(CVeraneDocument* document, CVeraneSignature* signature, bool allowUI = false,
                             CVeraneHandler* handler = nullptr, _s_JVObjectRec* script = nullptr,
                             Atom handlerId = kNoAtom);

  CVeraneHandler* GetVerifyHandler() override;
  bool BeginVerify() override;
  VRSigStatus CallValidateSig() override;

 protected:
  bool m_allowUI;
  CVeraneHandler* m_handler;
  _s_JVObjectRec* m_script;
  Atom m_handlerId;
};
