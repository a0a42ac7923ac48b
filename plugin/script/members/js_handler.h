// What scripts can do with signatures. The plug-in adds members to objects of the host's script classes:
//
//   Field     signatureSign, signatureValidate, signatureInfo, signatureGetModifications,
//             signatureGetSeedValue, signatureSetSeedValue, getLock, setLock
//   Doc       flattenPages, getLegalWarnings, permStatusReady
//   Security  validateSignaturesOnOpen, compareDocuments
//   App       compareDocuments, DisablePermEnforcement, EnablePermEnforcement
//   FDF       signatureSign, signatureValidate, signatureClear, isSigned
//
// and answers "SigInfo" objects, which say what is known about one signature. What they say is kept in a
// cabinet, to which signature handlers add their part.
#pragma once

#include "host/api/script.h"
#include "host/api/verane.h"
#include "plugin/core/verane_base.h"

class CVeraneSignature;

class CVeraneJSHandler : public CVeraneBase {
 public:
  CVeraneJSHandler();
  // From now on every object of these classes has the members.
  void RegisterClientJVObjects() const;

  // Who is to sign or validate: the handler that a script object names, else the one of the key, else the
  // signature's choice, else the user's. Signature and object may be null, kNoAtom is no key. Null when there
  // is none, also when the object names one that isn't there.
  static CVeraneHandler* GetHandler(_s_JVObjectRec* named, Atom key, CVeraneSignature* signature,
                                    bool allowUI);

  // Adds the seed value of a signature, which may be null, under the names that scripts know.
  static void SigSeedValueFillCab(_t_QSCabinet* cabinet, CVeraneSignature* signature);

  // What a signature dictionary says about itself. Nothing for any other object.
  static void SigInfoFillCabFromDict(CosObj sigDict, _t_QSCabinet* info);
  // The same, and what the plug-in knows beside it. Null is no signature field.
  static void SigInfoFillCabFromField(_t_QSCabinet* info, const CVeraneSignature* signature);
  // Gives the script object properties that read a copy of such a cabinet.
  static void SigInfoObjectPopulate(_s_JVObjectRec* object, const _t_QSCabinet* info);
  // A "SigInfo" object, which the engine owns; null when the engine can't make one.
  static _s_JVObjectRec* SigInfoCreate(_s_JVContextRec* context, const _t_QSCabinet* info);
};
