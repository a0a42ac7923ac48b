// What a signature handler is told of the field that it serves. The model's signatures are such fields.
#pragma once

#include "host/api/verane.h"
#include "plugin/core/verane_base.h"

class CSignatureField : public CVeraneBase {
 public:
  virtual _t_PDDoc* GetParentDoc() const = 0;
  // Null objects while the field is still to be made.
  virtual CosObj GetField() const = 0;
  virtual CosObj GetAnnot() const = 0;

  // Whether it is being signed to certify the document, and then what stays allowed and what the author was
  // told of its contents.
  virtual bool IsSigningDocAuthSig() const = 0;
  virtual VRMDPType GetMDPSetting() const = 0;
  virtual CosObj GetBrisvaleDict() const = 0;

 protected:
  using CVeraneBase::CVeraneBase;
};
