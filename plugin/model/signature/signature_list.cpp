#include "plugin/model/signature/signature_list.h"

#include <algorithm>

#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/text.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

namespace {

// A signature that is still being placed has no field yet, and is only itself.
bool isSame(const CVeraneSignature* a, const CVeraneSignature* b) {
  return a == b || (a->GetField() != CosObj() && a->GetField() == b->GetField());
}

_t_QSDateRec* signingTime(const CVeraneSignature* signature) {
  return signature->IsSigned() ? signature->GetSignatureValue()->GetTimeObject() : nullptr;
}

}  // namespace

CVeraneSignatureList::CVeraneSignatureList() : CVeraneBase(true) {}
CVeraneSignatureList::CVeraneSignatureList(CVeraneSignatureList&& other) noexcept
    : CVeraneBase(true), m_signatures(std::move(other.m_signatures)) {}
CVeraneSignatureList::~CVeraneSignatureList() { Clear(); }

void CVeraneSignatureList::Clear() {
  m_indexedAt = 0;
  while (!m_signatures.empty()) {
    const std::shared_ptr<CVeraneSignature> last = std::move(m_signatures.back());
    m_signatures.pop_back();
  }
}

// --- changing ---

i32 CVeraneSignatureList::Add(std::shared_ptr<CVeraneSignature> signature) {
  const i64 end = signedEnd(signature.get());
  const auto place = std::find_if(m_signatures.begin(), m_signatures.end(),
                                  [&](const auto& each) { return signedEnd(each.get()) >= end; });
  const i32 index = static_cast<i32>(place - m_signatures.begin());
  enter(signature.get());
  m_signatures.insert(place, std::move(signature));
  return index;
}

void CVeraneSignatureList::AddUnsorted(std::shared_ptr<CVeraneSignature> signature) {
  enter(signature.get());
  m_signatures.push_back(std::move(signature));
}

auto CVeraneSignatureList::find(const CVeraneSignature* signature) const {
  return std::find_if(m_signatures.begin(), m_signatures.end(),
                      [&](const auto& each) { return isSame(each.get(), signature); });
}

std::shared_ptr<CVeraneSignature> CVeraneSignatureList::Remove(const CVeraneSignature* signature) {
  const auto position = m_signatures.begin() + (find(signature) - m_signatures.begin());
  if (position == m_signatures.end()) return nullptr;
  std::shared_ptr<CVeraneSignature> removed = std::move(*position);
  m_signatures.erase(position);
  m_indexedAt = 0;
  return removed;
}

void CVeraneSignatureList::SigDidChange(CVeraneSignature* signature) {
  if (std::shared_ptr<CVeraneSignature> own = Remove(signature)) Add(std::move(own));
}

// --- finding ---

// The first signature of a field counts.
void CVeraneSignatureList::enter(CVeraneSignature* signature) {
  if (!m_byField.emplace(signature->GetField(), signature).second) m_indexedAt = 0;
}

const CVeraneSignatureList::ByField& CVeraneSignatureList::byField() const {
  if (m_indexedAt != CVeraneSignature::GetFieldChanges()) {
    m_byField.clear();
    for (const auto& each : m_signatures) m_byField.emplace(each->GetField(), each.get());
    m_indexedAt = CVeraneSignature::GetFieldChanges();
  }
  return m_byField;
}

CVeraneSignature* CVeraneSignatureList::FindField(CosObj field) const {
  if (field == CosObj()) return nullptr;
  const auto found = byField().find(field);
  return found == byField().end() ? nullptr : found->second;
}

CVeraneSignature* CVeraneSignatureList::FindAnnot(CosObj annotation) const {
  return FindField(CVeraneSignature::AnnotToField(annotation));
}

CVeraneSignature* CVeraneSignatureList::FindFieldByName(CosObj name) const {
  const CQSText text(name);
  const auto found = std::find_if(m_signatures.begin(), m_signatures.end(), [&](const auto& each) {
    const _t_QSTextRec* own = each->GetSigName();
    return own && text == own;
  });
  return found == m_signatures.end() ? nullptr : found->get();
}

bool CVeraneSignatureList::HasSig(const CVeraneSignature* signature) const {
  const CosObj field = signature->GetField();
  return field == CosObj() ? find(signature) != m_signatures.end() : FindField(field) != nullptr;
}

// --- by index ---

// By time, equal times stand in the order opposite to the list's.
miVector<CVeraneSignature*> CVeraneSignatureList::inOrder(VeraneSortType order) const {
  miVector<CVeraneSignature*> sorted;
  for (const auto& each : m_signatures) {
    const _t_QSDateRec* time = order == kBySigningTime ? signingTime(each.get()) : nullptr;
    const auto isLater = [&](const CVeraneSignature* other) {
      const _t_QSDateRec* otherTime = signingTime(other);
      return otherTime && !(time && hostQSExtra_DateCompare(otherTime, time) < 0);
    };
    const auto place =
        order == kBySigningTime ? std::find_if(sorted.begin(), sorted.end(), isLater) : sorted.end();
    sorted.insert(place, each.get());
  }
  return sorted;
}

CVeraneSignature* CVeraneSignatureList::GetSig(i32 index, VeraneSortType order) const {
  if (index < 0 || index >= Size()) return nullptr;
  const size_t position = static_cast<size_t>(index);
  return order == kBySigningTime ? inOrder(order)[position] : m_signatures[position].get();
}

i32 CVeraneSignatureList::GetSigIndex(const CVeraneSignature* signature, VeraneSortType order) const {
  if (m_signatures.empty()) return -1;
  const miVector<CVeraneSignature*> sorted = inOrder(order);
  const auto found = std::find_if(sorted.begin(), sorted.end(),
                                  [&](const CVeraneSignature* each) { return isSame(each, signature); });
  return static_cast<i32>(found - sorted.begin());
}

CVeraneSignatureList CVeraneSignatureList::Clone() const {
  CVeraneSignatureList clones;
  for (const auto& each : m_signatures) clones.AddUnsorted(each->Clone());
  return clones;
}
