// Certified documents: the signature of the author, and what it lets others change.
#pragma once

#include "plugin/mdp/references/signature_reference.h"

// Serves the transform method DocMDP, whose parameter is the level. What was changed since is judged by the
// revisions of the file; the reference itself holds no digest.
class CDocMDPHandler : public CPDSigRefHandler {
 public:
  using CPDSigRefHandler::CPDSigRefHandler;

  // Adds the method to gpMain's registry.
  static bool Register();

  // The certifying signature's dictionary, from the catalog's /Perms; the null object when there is none.
  static CosObj GetAuthorSig(_t_PDDoc* document);
  // What a signature allows; kMDPNotCertified when it certifies nothing.
  static VRMDPType GetMDPType(CosObj sigDict);

  Atom getKey() const override;
  i32 New(_t_CosDoc* document, CosObj data, CosObj sigDict, CosObj level, bool indirect) override;
  // Also enters the signature in /Perms.
  i32 Commit(CosObj sigDict, CosObj* refDict) override;
  i32 Finish(CosObj sigDict, CosObj refDict) override;
  i32 Verify(CosObj sigDict, CosObj refDict) override;
  // Also ends the certification.
  i32 Clear(CosObj sigDict, CosObj refDict) override;

 private:
  bool areValid(CCosDict transformParams) const override;
};
