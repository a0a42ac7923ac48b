// Signatures in the order in which they were made: unsigned fields first, then by the end of the range that
// each one signs, which is also the order of the revisions. Documents keep theirs in such a list; the panel
// and the selection keep clones in lists of their own.
#pragma once

#include <memory>

#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"

class CVeraneSignature;

// Owns its signatures, together with whoever must have one live on while a script may remove its field. Two
// objects count as the same signature when their fields are the same.
class CVeraneSignatureList : public CVeraneBase {
 public:
  enum VeraneSortType : i32 {
    kListOrder = 0,
    kBySigningTime = 1,  // those without a time first
    kByRevision = 2,     // the order of a list that was filled with Add
  };

  CVeraneSignatureList();
  CVeraneSignatureList(CVeraneSignatureList&&) noexcept;
  ~CVeraneSignatureList() override;

  // Puts it in its place, in front of those with the same end, and answers the index.
  i32 Add(std::shared_ptr<CVeraneSignature> signature);
  void AddUnsorted(std::shared_ptr<CVeraneSignature> signature);
  // Hands the list's own object to the caller; null when there is none.
  std::shared_ptr<CVeraneSignature> Remove(const CVeraneSignature* signature);
  // Destroys them one by one; those that are left stay in order meanwhile.
  void Clear();
  // Puts it in its place again after it was signed or cleared.
  void SigDidChange(CVeraneSignature* signature);

  // Null when there is none, and always for the null object.
  CVeraneSignature* FindField(CosObj field) const;
  CVeraneSignature* FindAnnot(CosObj annotation) const;
  // A PDF string or name.
  CVeraneSignature* FindFieldByName(CosObj name) const;
  bool HasSig(const CVeraneSignature* signature) const;

  i32 Size() const { return static_cast<i32>(m_signatures.size()); }
  // Null outside the list.
  CVeraneSignature* GetSig(i32 index, VeraneSortType order = kListOrder) const;
  // The size when it isn't there, -1 for an empty list.
  i32 GetSigIndex(const CVeraneSignature* signature, VeraneSortType order = kListOrder) const;

  CVeraneSignatureList Clone() const;

 private:
  using ByField = miMap<CosObj, CVeraneSignature*, CosObjLess>;

  // Made anew after signatures have left the list or got other fields.
  const ByField& byField() const;
  void enter(CVeraneSignature* signature);
  auto find(const CVeraneSignature* signature) const;
  miVector<CVeraneSignature*> inOrder(VeraneSortType order) const;

  miVector<std::shared_ptr<CVeraneSignature>> m_signatures;
  mutable ByField m_byField;
  mutable u64 m_indexedAt = 0;  // what GetFieldChanges said; 0 when there is no index
};
