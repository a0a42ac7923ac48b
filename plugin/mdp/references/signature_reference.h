// Signature references: what a signature protects besides its bytes. An entry of its /Reference names a
// transform method, such as DocMDP for a certified document or FieldMDP for locked fields; a handler for each
// method writes the entry while signing and judges it when verifying.
//
// A signature handler goes New → Commit → (the document is saved) → Finish; Verify and Clear come at any
// time.
#pragma once

#include <span>

#include "host/api/verane.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/text.h"

// New, Finish and Verify answer 1 for done or holds, 0 for refused or doesn't hold, -2 for an error that
// errorCode and errorText describe. Errors of the host pass through.
class CSigRefHandler : public CVeraneBase {
 public:
  static constexpr i32 kError = -2;

  // The transform method.
  virtual Atom getKey() const = 0;
  // The parameters are the method's own: a level for DocMDP and Identity, a dictionary for FieldMDP.
  virtual i32 New(_t_CosDoc* document, CosObj data, CosObj sigDict, CosObj params, bool indirect) = 0;
  // Makes the reference, which the signature handler puts into the signature dictionary.
  virtual i32 Commit(CosObj sigDict, CosObj* refDict) = 0;
  virtual i32 Finish(CosObj sigDict, CosObj refDict) = 0;
  virtual i32 Verify(CosObj sigDict, CosObj refDict) = 0;
  virtual i32 Clear(CosObj sigDict, CosObj refDict) = 0;
  // The one that serves the signature's document; null when there is none.
  virtual CSigRefHandler* GetHandler(CosObj) { return this; }
  // The plug-in's signing of this document is over, whichever steps the signature handler got to. Without a
  // signature, what Commit did to the document is taken back.
  virtual void SigningEnded(_t_PDDoc*, bool /*isSigned*/) {}

  enum ErrorCode : i32 { kNoXFASupport = 1, kNewerDigest = 2, kOlderDigest = 3 };
  i32 errorCode() const { return m_errorCode; }
  const CQSText& errorText() const { return m_errorText; }
  // Why the last Verify answered 0, in words for people; empty when there are none.
  const CQSText& refusedChange() const { return m_refusedChange; }

  // The signature's references of this method, and the first of them; the null object when it has none.
  static miVector<CCosDict> GetRefDicts(CosObj sigDict, Atom method);
  static CosObj GetRefDict(CosObj sigDict, Atom method);
  // Leaves the signature itself out of a digest, since it changes after the digest was taken. The data point
  // to its dictionary.
  static VRSelectiveHashProc excludeSigValProc;

  // False unless both are strings.
  static bool CompareHashes(const CCosString& a, const CCosString& b);
  static bool CompareHashes(const u8* a, const u8* b, i32 length);
  // Whether it is an array of nothing but these names.
  static bool ValidateSubOptions(CCosArray options, std::span<const char* const> names);
  // Whether it is an array that has this name, and only names in front of it.
  static bool isOptionPresent(CCosArray options, const char* name);

 protected:
  CSigRefHandler() : CVeraneBase(false) {}

  i32 m_errorCode = 0;
  CQSText m_errorText, m_refusedChange;
};
