// Signed forms data: one object, kept apart from any PDF document.
#pragma once

#include "plugin/mdp/references/signature_reference.h"

// Serves the transform method Identity. With the parameter 1 the reference holds a digest of its data, or
// without any of the catalog; with 0 it holds none. One handler serves all documents.
class CFdfMDPHandler : public CStepwiseSigRefHandler {
 public:
  // Adds the method to gpMain's registry.
  static bool Register();

  Atom getKey() const override;
  i32 New(_t_CosDoc* document, CosObj data, CosObj sigDict, CosObj params, bool indirect) override;
  i32 Commit(CosObj sigDict, CosObj* refDict) override;
  i32 Finish(CosObj sigDict, CosObj refDict) override;
  i32 Verify(CosObj sigDict, CosObj refDict) override;
  i32 Clear(CosObj sigDict, CosObj refDict) override;

 private:
  bool areValid(CCosDict transformParams) const override;
};
