// What the author of a field asks of its signature (/SV), and what signing it locks (/Lock).
#include <algorithm>

#include "host/api/forms.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/platform/strings_resource.h"
#include "plugin/foundation/values/cabinet_cos.h"
#include "plugin/model/signature/signature.h"

namespace {

// Bits of /Ff.
constexpr i32 kFilterRequired = 1, kVersionRequired = 4, kAttestationsRequired = 16;

// Files have the first key, as ISO 32000 spells it. Cabinets have the second, and so do our older files.
constexpr char kAttestationsInFiles[] = "LegalAttestation", kAttestations[] = "LegalAttestations";

// An entry that isn't there passes.
bool isNameOr(CCosDict dict, Atom name) {
  const CCosObj type = dict.get(Type_K);
  return type == CosObj() || (type.getType() == kCosName && CCosName(type).value() == name);
}

bool hasRightTypes(const CQSCab& seedValue) {
  _t_QSCabTypeCheckDataRec entries[] = {{Filter_K, kCabAtom, true}, {SubFilter_K, kCabCabinet, true},
                                        {V_K, kCabDouble, true},    {Reasons_K, kCabCabinet, true},
                                        {MDP_K, kCabCabinet, true}, {LegalAttestations_K, kCabCabinet, true},
                                        {Ff_K, kCabInt, true}};
  return TypeCheckQSCabEntries(seedValue, entries) &&
         TypeCheckQSCabEntries(seedValue.getCabRef("SubFilter"), kCabAtom) &&
         TypeCheckQSCabEntries(seedValue.getCabRef("Reasons"), kCabText) &&
         TypeCheckQSCabEntries(seedValue.getCabRef(kAttestations), kCabText);
}

CQSCab readSeedValue(CCosDict field) {
  if (!field.known(SV_K)) return {};
  const CCosDict stored = field.get(SV_K);
  if (stored.getType() != kCosDict) hostCore_Raise(kErrNotDict);
  if (!isNameOr(stored, SV_K)) hostCore_Raise(kErrNotName);
  CQSCab seedValue = CCabCos::ReadFromCos(stored);
  if (seedValue) hostQSExtra_CabRenameEntry(seedValue, kAttestationsInFiles, kAttestations);
  // Files write whole versions without a point.
  if (seedValue.getType("V") == kCabInt) seedValue.setDouble("V", seedValue.getInt32("V", 0));
  if (!hasRightTypes(seedValue)) hostCore_Raise(kErrNotName);
  return seedValue;
}

}  // namespace

// --- /SV ---

_t_QSCabinet* CVeraneSignature::GetSigSeedValue() {
  if (m_seedValueRead) return m_seedValue;
  m_seedValue.clear(true);
  if (const CCosDict field = GetField(); field.getType() == kCosDict) {
    m_seedValue = readSeedValue(field);
    m_seedValueRead = true;
  }
  return m_seedValue;
}

bool CVeraneSignature::SetSigSeedValue(_t_QSCabinet* seedValue) {
  const CCosDict field = GetField();
  if (field.getType() != kCosDict) return true;
  const CCosDoc document(field);
  const CQSCab entries(seedValue);
  if (entries) hostQSExtra_CabRenameEntry(entries, kAttestations, kAttestationsInFiles);
  // ISO 32000 wants /SV to be an indirect object.
  const CCosDict stored = seedValue ? CCabCos::ConvertToCos(entries, document, true, true) : CosObj();
  m_seedValueRead = false;
  field.remove(SV_K);
  if (stored.getType() != kCosDict) return true;
  stored.put(Type_K, document.newName(SV_K));
  field.put(SV_K, stored);
  return true;
}

// A requirement without a value requires nothing.
CVeraneSignature::SeedValueFilter CVeraneSignature::GetSeedValueFilter() {
  const CQSCabRef seedValue = GetSigSeedValue();
  const auto isRequired = [&](i32 bit, const char* entry) {
    return (seedValue.getInt32("Ff", 0) & bit) && seedValue.known(entry);
  };
  return {seedValue.getAtom("Filter", kNoAtom), isRequired(kFilterRequired, "Filter"),
          seedValue.getDouble("V", 0), isRequired(kVersionRequired, "V")};
}

CVeraneSignature::SeedValueSigType CVeraneSignature::GetSeedValueSigType() {
  const CQSCabRef seedValue = GetSigSeedValue();
  if (!seedValue.known("MDP")) return {};
  const i32 level = seedValue.getCabRef("MDP").getInt32("P", 0);
  return {level ? kCertifyingSignature : kOrdinarySignature, level};
}

CVeraneSignature::LegalAttestations CVeraneSignature::GetLegalAttestation() {
  const CQSCabRef seedValue = GetSigSeedValue();
  const CQSCabRef texts = seedValue.getCabRef(kAttestations);
  if (texts.numEntries() == 0) return {gpMain->GetPrefs()->GetAttestations(), true, kFromPreferences};
  return {CQSCab(texts), !(seedValue.getInt32("Ff", 0) & kAttestationsRequired), kFromSeedValue};
}

bool CVeraneSignature::CanSpecifyLegalAttestation(const CQSText& attestation, _t_QSTextRec* message) {
  const LegalAttestations allowed = GetLegalAttestation();
  if (allowed.othersAllowed) return true;
  const miVector<CQSText> texts = allowed.texts.getTextList();
  if (std::ranges::find(texts, attestation) != texts.end()) return true;
  miGetQSText(IDS_VERANEERR_SV_LEGALATTEST_MISMTACH, message);
  return false;
}

// --- /Lock ---

bool CVeraneSignature::SetLock(const char* action, _t_QSCabinet* fields) {
  CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
  if (IsSigned()) {
    errors->LogError(IDS_VERANEERR_LOCK_SIGNED);
    return false;
  }
  for (const CQSText& name : CQSCabRef(fields).getTextList()) {
    if (hostQuenForm_DocGetFieldByName(GetParentDoc(), name.getString())) continue;
    CQSText message;
    message.set(IDS_VERANEERR_LOCK_NOFIELD);
    message.replace("%s", name);
    errors->LogError(std::move(message));
    return false;
  }

  const CCosDict field = GetField();
  const CCosDoc document(field);
  const CCosDict lock = document.newDict(2, true);
  lock.put(Type_K, document.newName(SigFieldLock_K));
  lock.put(Action_K, document.newName(hostCore_AtomFromString(action)));
  if (fields) lock.put(Fields_K, QSCabToCosArray(fields, document, false, kCosString, kCosReal));
  field.put(Lock_K, lock);
  return true;
}

std::optional<CVeraneSignature::FieldLock> CVeraneSignature::GetLock(_t_QSTextRec* message) {
  const CCosDict field = GetField();
  const CCosDict lock = field.getType() == kCosDict ? field.get(Lock_K) : CosObj();
  if (lock.getType() != kCosDict) {
    miGetQSText(lock == CosObj() ? IDS_VERANEERR_LOCK_NOLOCK : IDS_VERANEERR_LOCK_FORMAT, message);
    return {};
  }
  if (!isNameOr(lock, SigFieldLock_K)) return {};
  return FieldLock{hostCore_AtomGetString(CCosName(lock.get(Action_K)).value()),
                   CCabCos::ReadFromCos(lock.get(Fields_K))};
}
