// Signed forms data: one object, kept apart from any PDF document.
#pragma once

#include "plugin/mdp/references/stepwise_handler.h"

// Serves the transform method Identity. With the parameter 1 the reference holds a digest of its data, or
// without any of the catalog; with 0 it holds none. One handler serves all documents.
class CFdfMDPHandler : public CStepwiseSigRefHandler {
 public:
  // Adds the method to gpMain's registry; false when it is there already.
  static bool Register();
  static void Unregister();

  Atom getKey() const override;

 private:
  CCosDict newTransformParams(CCosDoc document, CosObj given) const override {
    return newLevelParams(document, given);
  }
  bool validateCacheParams(CCosDict transformParams) const override;
  bool commit(CosObj sigDict, const Reference& reference) override;
  i32 finish(CosObj sigDict, CosObj refDict) override;
  i32 verify(CosObj sigDict, CosObj refDict) override;

  // Of the data, without the signature. The null object when there can be none.
  static CCosString digestOf(CosObj sigDict, const Reference& reference);
};
