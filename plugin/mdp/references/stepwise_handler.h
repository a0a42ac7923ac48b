// What the transform methods have in common: the entries that every reference has, the order of the steps,
// and the version of the rules that a digest was made by.
#pragma once

#include <optional>

#include "plugin/foundation/cos/cos_document.h"
#include "plugin/mdp/references/signature_reference.h"

// Takes one signing at a time. A new one ends the one before, so does a step that fails, and a step out of
// turn is refused. Reading a reference keeps no state, and so disturbs no signing.
class CStepwiseSigRefHandler : public CSigRefHandler {
 public:
  i32 New(_t_CosDoc* document, CosObj data, CosObj sigDict, CosObj params, bool indirect) final;
  i32 Commit(CosObj sigDict, CosObj* refDict) final;
  i32 Finish(CosObj sigDict, CosObj refDict) final;
  i32 Verify(CosObj sigDict, CosObj refDict) final;
  // Also destroys a reference that is an indirect object.
  i32 Clear(CosObj sigDict, CosObj refDict) final;

  bool isSigning() const { return m_state != kIdle; }

  // Raises the one of two errors that says whether the version is an older or a newer one.
  [[noreturn]] static void QSRaiseUnsupportedVerError(i32 supported, i32 version);

 protected:
  struct Reference {
    CCosDict dict;
    CCosObj data;  // the null object when it doesn't say what it covers
    CCosDict transformParams;
  };

  // --- what each method does in a step ---

  // The entries that the method has of its own; the null object refuses what the caller gave.
  virtual CCosDict newTransformParams(CCosDoc document, CosObj given) const = 0;
  // Whether the document can get such a reference at all; the error says why not.
  virtual bool canProtect() { return true; }
  virtual bool validateCacheParams(CCosDict transformParams) const = 0;
  // kNoAtom: the reference gets no digest.
  virtual Atom getDigestMethod() const;
  // The reference has its common entries.
  virtual bool commit(CosObj sigDict, const Reference& reference) = 0;
  virtual i32 finish(CosObj sigDict, CosObj refDict) = 0;
  virtual i32 verify(CosObj sigDict, CosObj refDict) = 0;
  virtual void clear(CosObj /*sigDict*/, CosObj /*refDict*/) {}

  // --- writing ---

  // For methods whose parameter is the integer /P.
  static CCosDict newLevelParams(CCosDoc document, CosObj level);
  // Keeps a place for the digest, which is only known when everything else stands.
  void reserveDigest(CCosDict reference) const;
  static void putDigest(CCosDict reference, std::string_view digest);
  void endSigning() { m_state = kIdle; }

  // --- reading ---

  // Needs only the method and its parameters. Nothing when it is no reference of this method; raises when an
  // entry has the wrong type.
  std::optional<Reference> parseCommon(CosObj refDict) const;
  // Nothing also without a digest; raises also when that was made by other rules than today's.
  std::optional<Reference> parse(CosObj refDict) const;

 private:
  enum RefAPIState { kIdle, kAfterNew, kAfterCommit };

  // Whether the signing stands there. It is over then, unless the step that follows succeeds.
  bool isAllowedToInvoke(RefAPIState after);
  std::optional<Reference> CommitCommon() const;
  // Passes on every error but the two of versions, for which it answers kError.
  i32 answerVersionError(const HostError& error);

  RefAPIState m_state = kIdle;
  CCosDoc m_objects;
  CCosObj m_data;
  CCosDict m_transformParams;
  bool m_indirect = false;
};
