#include "plugin/model/document/changes.h"

#include <algorithm>

#include "host/api/forms.h"
#include "plugin/core/signed_copy.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/mdp/digest/object_digest.h"
#include "plugin/modanalysis/analysis_context.h"
#include "plugin/model/document/document.h"
#include "plugin/model/document/page.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

namespace {

HashRec digestOfWidget(_t_PDDoc* document, CosObj field) {
  return CVeraneHash(document, HashType::kQuick).HashAnnot(CVeraneSignature::FieldToAnnot(field));
}

// One walk over the fields of a document, each against its namesake in an earlier revision.
struct FieldComparison {
  const CVeraneDocument& current;
  const CVeraneDocument& earlier;
  i32 altered = 0, filled = 0;

  void compare(CPDField* field) {
    CPDField* const namesake = hostQuenForm_DocGetFieldByName(earlier, hostQuenForm_FieldGetName(field));
    if (!namesake) return;
    const CCosDict now = hostQuenForm_FieldGetCosObj(field), before = hostQuenForm_FieldGetCosObj(namesake);
    if (digestOfWidget(current, now) == digestOfWidget(earlier, before)) return;
    if (current.FindSigField(now)) {
      // A signature made since is no change.
      const CVeraneSignature* const signature = earlier.FindSigField(before);
      if (signature && signature->IsSigned()) ++altered;
    } else if (!before.known(V_K)) {
      ++filled;
    } else if (now.known(V_K)) {
      ++altered;
    }
  }
};

}  // namespace

CVeraneChanges::CVeraneChanges(CVeraneDocument* document, CosObj field) : CVeraneBase(false) {
  const CCosDict signature = document->FindSigField(field) ? CCosDict(field).get(V_K) : CosObj();
  if (signature.getType() == kCosDict) {
    const CCosArray recorded = signature.get(Changes_K);
    if (recorded.getType() != kCosArray) return;
    const auto count = [&](i32 i) {
      return recorded.get(i).getType() == kCosInteger ? CCosInteger(recorded.get(i)).value() : 0;
    };
    m_pagesAltered = count(0);
    m_fieldsAltered = count(1);
    m_fieldsFilled = count(2);
    return;
  }
  CVeraneSignature* const last = document->GetHighSig();
  if (!last || !last->IsSigned()) return;
  const SignedCopy copy(*document, last->GetSignatureValue()->GetEOF());
  if (copy.get()) {
    CalculateModificationList(document, gpMain->FindDoc(copy.get()));
  } else {
    m_pagesAltered = document->GetNumPages();
  }
}

void CVeraneChanges::CalculateModificationList(CVeraneDocument* current, CVeraneDocument* signedCopy) {
  const i32 pages = std::min(current->GetNumPages(), signedCopy->GetNumPages());
  for (i32 page = 0; page < pages; ++page)
    m_pagesAltered +=
        CVeranePage(*current, page).ContentHash(true) != CVeranePage(*signedCopy, page).ContentHash(true);

  FieldComparison fields{*current, *signedCopy};
  hostQuenForm_DocEnumFields(
      *current, 1, 1,
      [](CPDField* field, void* fields) -> HostBool {
        static_cast<FieldComparison*>(fields)->compare(field);
        return 1;
      },
      &fields);
  m_fieldsAltered = fields.altered;
  m_fieldsFilled = fields.filled;
}

void CVeraneChanges::CommitChanges(CosObj field) const {
  if (CCosObj(field).getType() != kCosDict || !HasChanges()) return;
  const CCosDict signature = CCosDict(field).get(V_K);
  if (signature.getType() != kCosDict) return;
  const CCosDoc document(signature);
  const CCosArray changes = document.newArray(3);
  for (const i32 count : {m_pagesAltered, m_fieldsAltered, m_fieldsFilled})
    changes.put(changes.size(), document.newInteger(count));
  signature.put(Changes_K, changes);
}

// --- what signatures say about changes ---

CVeraneChanges* CVeraneSignature::GetChanges() const {
  if (!m_changes) m_changes = std::make_unique<CVeraneChanges>(GetParentVeraneDoc(), GetField());
  return m_changes.get();
}

_t_ModificationSummary CVeraneSignature::GetSigModifications() {
  CVeraneSignatureFieldValue* const value = GetSignatureValue();
  if (!value) hostCore_Raise(kErrNotName);
  CVeraneDocModAnalysisContext analysis(GetParentDoc(), value->GetEOF(), kMDPComments,
                                        ModAnalysisType::kListing);
  const _t_ModificationSummary* const summary = analysis.GetModSummary();
  if (!summary) hostCore_Raise(kErrFailed);
  return *summary;
}
