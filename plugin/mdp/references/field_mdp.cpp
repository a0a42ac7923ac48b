/*
 * Makes the form fields that a signature locks read-only, digests them, and later judges whether
 * they are still as signed. While signing, newTransformParams copies the lock into the reference,
 * commit marks the fields and remembers their flags, and withdraw puts those back if no signature
 * results. Verifying goes by field name, because it compares the signed revision, opened as a
 * separate copy, with the present document. Clearing frees the fields that no other signature
 * holds. The digest chooses its objects through callbacks, by field dictionary instead of by name.
 */
#include "plugin/mdp/references/field_mdp.h"

#include <algorithm>
#include <utility>

#include "plugin/core/field_lock.h"
#include "plugin/core/form_fields.h"
#include "plugin/core/signed_copy.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/mdp/references/dispatcher.h"
#include "plugin/modanalysis/analysis_context.h"

namespace {

constexpr i32 kFieldFlags = 1;
constexpr u32 kReadOnly = 0x1;

void MarkFieldNonEditable(CPDField* field) {
  hostQuenForm_FieldSetFlags(field, kFieldFlags, hostQuenForm_FieldGetFlags(field, kFieldFlags) | kReadOnly);
}

void MarkFieldEditable(CPDField* field) {
  hostQuenForm_FieldSetFlags(field, kFieldFlags, hostQuenForm_FieldGetFlags(field, kFieldFlags) & ~kReadOnly);
}

// What stands in a signature is direct, so that no later revision can replace it. The null object for
// containers, of which a lock has none but its list.
CosObj directCopyOf(CCosObj value, CCosDoc document) {
  switch (value.getType()) {
    case kCosName:
      return document.newName(CCosName(value).value());
    case kCosString:
      return document.newString(CCosString(value).value());
    case kCosInteger:
      return document.newInteger(CCosInteger(value).value());
    case kCosReal:
      return document.newFixed(CCosFixed(value).value());
    case kCosBoolean:
      return document.newBoolean(CCosBoolean(value).value());
    default:
      return {};
  }
}

// Keeps the positions: an element that is itself an array or dictionary becomes null in its place.
CosObj directCopyOfList(CCosArray names, CCosDoc document) {
  const CCosArray copy = document.newArray(names.size());
  for (i32 i = 0; i < names.size(); ++i) copy.put(i, directCopyOf(names.get(i), document));
  return copy;
}

// By field or by widget.
bool isListed(CosObj object, const CFieldMDPHandler::Selection& selection) {
  // The set holds field dictionaries, so the object is first resolved to its field; a widget's own
  // dictionary would otherwise not be found.
  return selection.listed->contains(hostQuenForm_FieldGetCosObj(hostQuenForm_FieldFromCosObj(object)));
}

}  // namespace

bool CFieldMDPHandler::Register() {
  if (gpMain->SigRefGetHandler(FieldMDP_K)) return false;
  gpMain->SigRefRegisterHandler(
      std::make_unique<CDispatcher>(FieldMDP_K, CDispatcher::GetNewHandler<CFieldMDPHandler>));
  return true;
}

void CFieldMDPHandler::Unregister() { gpMain->SigRefUnregisterHandler(FieldMDP_K); }

Atom CFieldMDPHandler::getKey() const { return FieldMDP_K; }

// --- which fields ---

void CFieldMDPHandler::GetFieldsToBeLocked(_t_PDDoc* document, CosObj lock, miSet<CQSText>& names) {
  // Adds to the set without clearing it, so namesLockedByOthers can gather several locks in one.
  for (CPDField* const field : FieldLock(lock).lockedFields(document)) names.insert(fullNameOf(field));
}

bool CFieldMDPHandler::WillFieldBeLocked(_t_PDDoc* document, CosObj lock, const CQSText& name) {
  miSet<CQSText> names;
  GetFieldsToBeLocked(document, lock, names);
  return names.contains(name);
}

// All and Exclude depend on which fields exist, so the lock is applied to the fields of the signed
// revision: if A and B were there under All and C came later, the result is A and B. Names are
// returned because the field handles belong to the copy, not to m_document.
miSet<CQSText> CFieldMDPHandler::namesLockedIn(const SignedRevision& revision, CosObj lock) const {
  const SignedCopy copy(m_document, revision.end());
  if (!copy.get()) hostCore_Raise(kErrFailed);
  miSet<CQSText> names;
  GetFieldsToBeLocked(copy.get(), lock, names);
  return names;
}

// --- locking ---

CCosDict CFieldMDPHandler::newTransformParams(CCosDoc document, CosObj lock) const {
  if (CCosObj(lock).getType() != kCosDict) return {};
  const CCosDict params = document.newDict(4);
  // The lock's own /Type is copied too; New overwrites it afterwards.
  CCosDict(lock).forEach([&](Atom key, CCosObj value) {
    params.put(key, value.getType() == kCosArray ? directCopyOfList(value, document)
                                                 : directCopyOf(value, document));
  });
  return params;
}

bool CFieldMDPHandler::validateCacheParams(CCosDict params) const { return FieldLock(params).isValid(); }

bool CFieldMDPHandler::commit(CosObj sigDict, const Reference& reference) {
  m_flagsBefore.clear();
  beginCommit(sigDict, reference.dict);
  for (CPDField* const field : FieldLock(reference.transformParams).lockedFields(m_document)) {
    const CCosDict dict = hostQuenForm_FieldGetCosObj(field);
    // The flags have to be saved before the field is marked, or withdraw would restore the
    // read-only state.
    m_flagsBefore.emplace_back(dict, dict.get(Ff_K));
    MarkFieldNonEditable(field);
  }
  return true;
}

void CFieldMDPHandler::withdraw(CosObj) {
  // Emptying the list first makes a second call do nothing. An entry that is no longer a
  // dictionary is skipped, and a field whose /Ff is already right isn't written again.
  for (const auto& [field, flags] : std::exchange(m_flagsBefore, {}))
    if (field.getType() == kCosDict && field.get(Ff_K) != flags) field.put(Ff_K, flags);
}

// --- the digest ---

CFieldMDPHandler::FieldSet CFieldMDPHandler::PopulateSetWithCosObjs(_t_PDDoc* document, CosObj lock) {
  // Holds the listed fields for Exclude as well, not the locked ones; excludeFieldsProc does the
  // inversion.
  FieldSet listed;
  for (CPDField* const field : FieldLock(lock).listedFields(document))
    listed.insert(hostQuenForm_FieldGetCosObj(field));
  return listed;
}

CosObj CFieldMDPHandler::digestOf(CosObj sigDict, const Reference& reference) const {
  const Atom action = FieldLock(reference.transformParams).action();
  if (action == All_K) return hostVeranePriv_SelectiveHash(m_document, includeAllFieldsProc, &sigDict);
  const FieldSet listed = PopulateSetWithCosObjs(m_document, reference.transformParams);
  Selection selection{sigDict, &listed};
  return hostVeranePriv_SelectiveHash(m_document, action == Include_K ? includeFieldsProc : excludeFieldsProc,
                                      &selection);
}

u16 CFieldMDPHandler::includeAllFieldsProc(CosObj object, i32 kind, i32 subKind, void* data) {
  if (kind == kHashPage || kind == kHashSpawnedPage || kind == kHashTemplate)
    return subKind != kHashSubContents;
  // excludeSigValProc would accept a null field value, so this case has to be refused before it is
  // asked.
  const bool isFormResources = kind == kHashField && subKind == kHashSubValue && object == CosObj();
  return (kind == kHashField || kind == kHashPlain) && !isFormResources &&
         excludeSigValProc(object, kind, subKind, data);
}

u16 CFieldMDPHandler::includeFieldsProc(CosObj object, i32 kind, i32 subKind, void* data) {
  Selection& selection = *static_cast<Selection*>(data);
  if (kind == kHashField && !isListed(object, selection)) return 0;
  // Passes the address of the member, since excludeSigValProc reads the data as a plain CosObj.
  return includeAllFieldsProc(object, kind, subKind, &selection.sigDict);
}

u16 CFieldMDPHandler::excludeFieldsProc(CosObj object, i32 kind, i32 subKind, void* data) {
  Selection& selection = *static_cast<Selection*>(data);
  if (kind == kHashField && isListed(object, selection)) return 0;
  return includeAllFieldsProc(object, kind, subKind, &selection.sigDict);
}

// --- verifying ---

i32 CFieldMDPHandler::verify(CosObj sigDict, CosObj refDict) {
  const std::optional<SignedRevision> revision = SignedRevision::of(m_document, sigDict);
  if (!revision || CCosObj(refDict).getType() != kCosDict) return 0;
  if (lacksXFASupport() && !revision->isWholeDocument()) return kError;
  // Comes before the parameters are used: altered ones could name fewer fields than were signed.
  if (!revision->hasSigned(refDict)) return 0;
  const std::optional<Reference> reference = parseCommon(refDict);
  if (!reference) return 0;
  if (revision->isWholeDocument()) return 1;

  miSet<CQSText> locked = namesLockedIn(*revision, reference->transformParams), present;
  for (CPDField* const field : terminalFieldsOf(m_document)) present.insert(fullNameOf(field));
  // A locked field that was deleted or renamed is missing here and fails the signature, while
  // fields added later don't matter. Both sets must be sorted in the same order for includes.
  if (!std::ranges::includes(present, locked, std::less<CQSText>())) return 0;
  CVeraneDocModAnalysisContext analysis(m_document, revision->end(), std::move(locked),
                                        ModAnalysisType::kFieldMDP);
  return verdictOf(analysis);
}

// --- clearing ---

miSet<CQSText> CFieldMDPHandler::namesLockedByOthers(CosObj sigDict) const {
  miSet<CQSText> names;
  for (CPDField* const field : terminalFieldsOf(m_document)) {
    const CosObj other = hostQuenForm_FieldGetValue(field);
    if (other == sigDict) continue;
    for (const CCosDict reference : GetRefDicts(other, FieldMDP_K))
      GetFieldsToBeLocked(m_document, reference.get(TransformParams_K), names);
  }
  return names;
}

void CFieldMDPHandler::clear(CosObj sigDict, CosObj refDict) {
  const std::optional<Reference> reference = parseCommon(refDict);
  if (!reference || isWithdrawn(sigDict)) return;
  // If this signature locks A and B and another locks B and C, only A becomes editable.
  const miSet<CQSText> stillLocked = namesLockedByOthers(sigDict);
  for (CPDField* const field : FieldLock(reference->transformParams).lockedFields(m_document))
    if (!stillLocked.contains(fullNameOf(field))) MarkFieldEditable(field);
}
