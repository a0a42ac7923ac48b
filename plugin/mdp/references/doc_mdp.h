// Certified documents: the signature of the author, and what it lets others change.
#pragma once

#include "plugin/mdp/references/document_handler.h"
#include "plugin/mdp/references/permission_matrix.h"

// Serves the transform method DocMDP, whose parameter is the level; a reference that names none has level 2.
// Commit enters the signature in the catalog's /Perms, and Clear takes it out again. Verify is refused while
// a certification is under way.
class CDocMDPHandler : public CPDSigRefHandler {
 public:
  using CPDSigRefHandler::CPDSigRefHandler;

  // Adds the method to gpMain's registry, and from now on answers the host what certified documents permit.
  // False when it is there already.
  static bool Register();
  // The host keeps asking, and hears that everything is permitted.
  static void Unregister();

  // The certifying signature's dictionary, from the catalog's /Perms; the null object when there is none.
  static CosObj GetAuthorSig(_t_PDDoc* document);
  // What a signature allows; kMDPNotCertified when it certifies nothing.
  static VRMDPType GetMDPType(CosObj sigDict);
  // Where a /ByteRange ends; -1 for anything but an array of pairs.
  static i64 GetHashEOF(CCosArray byteRange);

  // What the digest takes at level 2: no spawned pages, no values of fields, and of /Perms only /DocMDP, …
  static VRSelectiveHashProc excludeDefaultMutableProc;
  // … and at level 3 no comments either.
  static VRSelectiveHashProc excludeAnnotsProc;

  Atom getKey() const override;

  // --- the host's questions, by the signature that it names (doc_mdp_permissions.cpp) ---

  // Off permits everything in all documents, but only while the host's features for tests are on.
  static void PermEnforcement(bool on);
  // 0 allowed, -1 refused.
  i16 AuthorizeProc(u32 object, u32 operation, CosObj sigDict);
  void GetPermInfoProc(u16 (*matrix)[PermissionMatrix::kOperations], i16* version, CosObj sigDict);
  // What passes for a certifying signature of the cabinet's level "P"; the null object without one.
  static CosObj SetTestPermsProc(_t_PDDoc* document, _t_QSCabinet* permissions);

 private:
  CCosDict newTransformParams(CCosDoc document, CosObj given) const override {
    return newLevelParams(document, given);
  }
  bool validateCacheParams(CCosDict transformParams) const override;
  bool commit(CosObj sigDict, const Reference& reference) override;
  i32 finish(CosObj sigDict, CosObj refDict) override;
  i32 verify(CosObj sigDict, CosObj refDict) override;
  void clear(CosObj sigDict, CosObj refDict) override;
  CosObj digestOf(CosObj sigDict, const Reference& reference) const override;
  void withdraw(CosObj sigDict) override;

  static i32 levelOf(CCosDict transformParams);
  i32 judge(CosObj sigDict, CosObj refDict);
  i32 refuse(const char* change);

  static void registerPermHandler();
  // Raises for a damaged reference, which leaves what every level permits.
  void GetDocPermsFromMDPSetting(CosObj sigDict);
  void forgetPermissions();

  PermissionMatrix m_permissions;
  std::optional<CosObj> m_permissionsOf;  // the signature that they were read from
  bool m_isRefreshing = false;
};
