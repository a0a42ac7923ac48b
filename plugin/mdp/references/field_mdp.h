// Form fields that a signature locks.
#pragma once

#include "plugin/mdp/references/document_handler.h"

// Serves the transform method FieldMDP, whose parameters are those of a /Lock (field_lock.h). Commit makes
// the locked fields read-only. Clear makes them editable, whatever they were before, unless another signature
// locks them too. A lock is about the fields of the signed revision: later ones are free.
class CFieldMDPHandler : public CPDSigRefHandler {
 public:
  using CPDSigRefHandler::CPDSigRefHandler;

  // Adds the method to gpMain's registry; false when it is there already.
  static bool Register();
  static void Unregister();

  // Adds the full names of the document's fields that a /Lock, or the parameters of a reference, lock.
  static void GetFieldsToBeLocked(_t_PDDoc* document, CosObj lock, miSet<CQSText>& names);
  static bool WillFieldBeLocked(_t_PDDoc* document, CosObj lock, const CQSText& name);

  // --- what the digest takes: the locked fields, without the signature itself ---

  using FieldSet = miSet<CosObj, CosObjLess>;
  // The dictionaries of the fields that the lock lists.
  static FieldSet PopulateSetWithCosObjs(_t_PDDoc* document, CosObj lock);
  struct Selection {
    CosObj sigDict;
    const FieldSet* listed = nullptr;
  };
  // The data point to the signature dictionary, …
  static VRSelectiveHashProc includeAllFieldsProc;
  // … and here to a Selection.
  static VRSelectiveHashProc includeFieldsProc, excludeFieldsProc;

  Atom getKey() const override;

 private:
  CCosDict newTransformParams(CCosDoc document, CosObj lock) const override;
  bool validateCacheParams(CCosDict transformParams) const override;
  bool commit(CosObj sigDict, const Reference& reference) override;
  i32 verify(CosObj sigDict, CosObj refDict) override;
  void clear(CosObj sigDict, CosObj refDict) override;
  CosObj digestOf(CosObj sigDict, const Reference& reference) const override;
  void withdraw(CosObj sigDict) override;

  // Raises when the revision can't be opened.
  miSet<CQSText> namesLockedIn(const SignedRevision& revision, CosObj lock) const;
  miSet<CQSText> namesLockedByOthers(CosObj sigDict) const;

  // Each field that the last Commit marked, and the /Ff that it had of its own.
  miVector<std::pair<CCosDict, CosObj>> m_flagsBefore;
};
