// What the handlers of references in PDF documents have in common: a digest that is written into the saved
// file, and a verdict on what was changed since the signature. Each serves one document.
#pragma once

#include "plugin/mdp/references/digest_in_file.h"
#include "plugin/mdp/references/file_arrival.h"
#include "plugin/mdp/references/signed_revision.h"
#include "plugin/mdp/references/stepwise_handler.h"

class CVeraneDocModAnalysisContext;

// The digest is there for other readers. Verify never compares it: the revisions of the file say more.
class CPDSigRefHandler : public CStepwiseSigRefHandler {
 public:
  explicit CPDSigRefHandler(_t_PDDoc* document) : m_document(document) {}

  void SigningEnded(_t_PDDoc* document, bool isSigned) final;

  // Whether the whole file is there. The first time that it isn't, it is requested.
  bool IsDoneFetching() { return m_arrival.IsDoneFetching(m_document); }

  // Whether the document's form has an XFA entry; false without a document.
  static bool myIsXFADoc(_t_PDDoc* document);
  // Whether permission bits allow an operation on an object, both in the host's numbers.
  static bool IsPermitted(u32 object, u32 operation, u32 bits);

 protected:
  // --- what each method does ---

  // Of what the reference protects, as private selector 2 answers it.
  virtual CosObj digestOf(CosObj sigDict, const Reference& reference) const = 0;
  // Takes back what `commit` did to the document.
  virtual void withdraw(CosObj sigDict) = 0;

  // --- signing ---

  bool canProtect() final { return !lacksXFASupport(); }
  // kNoAtom where the standard to which the document conforms forbids digests.
  Atom getDigestMethod() const final;
  // Whether the reference can get a digest in the file: the plug-in is saving a signature, and strings stand
  // there as they are.
  bool hasPlaceInFile() const;
  // For `commit`, before it changes the document: from now on a signing that fails leads to `withdraw`. Keeps
  // places for digest and location where there can be any.
  void beginCommit(CosObj sigDict, CCosDict reference);
  i32 finish(CosObj sigDict, CosObj refDict) override;
  // Whether this signature never came about, and has been withdrawn already.
  bool isWithdrawn(CosObj sigDict) const { return sigDict == m_withdrawn; }

  // --- verifying ---

  // Whether nobody can tell what the document holds; the error says so then.
  bool lacksXFASupport();
  // Raises when the analysis can't tell.
  i32 verdictOf(CVeraneDocModAnalysisContext& analysis);

  _t_PDDoc* const m_document;

 private:
  CosObj m_committed, m_withdrawn;  // signature dictionaries
  DigestInFile m_digest;
  FileArrival m_arrival;
};
