// What scripts have to do with signatures, as far as others need it too.
#pragma once

#include "host/api/verane.h"

class CVeraneSignature;

struct CVeraneJSHandler {
  // Who is to sign or validate: the handler that a script object names, else the one of the key, else the
  // signature's choice, else the user's. Signature and object may be null, kNoAtom is no key. Null when there
  // is none, also when the object names one that isn't there.
  static CVeraneHandler* GetHandler(_s_JVObjectRec* named, Atom key, CVeraneSignature* signature,
                                    bool allowUI);

  // What a signature dictionary says about itself, as scripts read it. Nothing for any other object.
  static void SigInfoFillCabFromDict(CosObj sigDict, _t_QSCabinet* info);
  // Gives the script object properties that read a copy of such a cabinet.
  static void SigInfoObjectPopulate(_s_JVObjectRec* object, const _t_QSCabinet* info);
};
