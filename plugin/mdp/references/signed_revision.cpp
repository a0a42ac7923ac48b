/*
 * Answers what has changed in a document since a signature was made, taking the end of the
 * signature's byte range as the end of the signed revision. The questions about objects rest on
 * touched, which lists the changed object numbers on first use and keeps them, and on leadsToAny,
 * which follows dictionaries and arrays from the given objects. Objects changed after that first
 * use go unnoticed, which suits a life of one verification.
 */
#include "plugin/mdp/references/signed_revision.h"

#include <cstdlib>

#include "plugin/core/form_fields.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/modanalysis/objects/object_sets.h"
#include "plugin/modanalysis/objects/time_stamps.h"

namespace {

// Of a reference. For each the host reads the signed revision anew; honest ones have parameters and a list.
constexpr i32 kMostIndirectContainers = 16;

bool isIndirectContainer(CCosObj object) {
  return object.isIndirect() && (object.getType() == kCosDict || object.getType() == kCosArray);
}

i64 lengthOfFile(_t_PDDoc* document) {
  _t_QSFileRec* const file = hostPDModel_DocGetFile(document);
  return file ? hostQuenSupport_FileGetEOF(file) : 0;
}

// Whether the test holds for one of the objects, or for anything that they lead to.
template <class Test>
bool leadsToAny(miVector<CosObj> waiting, Test test) {
  miSet<CosObj, CosObjLess> seen;
  while (!waiting.empty()) {
    const CCosObj object = waiting.back();
    waiting.pop_back();
    // Objects can refer back to each other, as a child to its parent; without this the walk
    // wouldn't end.
    if (!seen.insert(object).second) continue;
    if (test(object)) return true;
    if (object.getType() == kCosDict)
      CCosDict(object).forEach([&](Atom, CCosObj value) { waiting.push_back(value); });
    if (object.getType() == kCosArray)
      for (i32 i = 0; i < CCosArray(object).size(); ++i) waiting.push_back(CCosArray(object).get(i));
  }
  return false;
}

}  // namespace

std::optional<SignedRevision> SignedRevision::of(_t_PDDoc* document, CCosDict sigDict) {
  const i64 end = GetSigEOFFromByteRangeArray(arrayOf(sigDict, ByteRange_K));
  if (end <= 0 || !sigDict.known(Contents_K)) return {};
  return SignedRevision(document, end);
}

bool SignedRevision::endsTheFile() const { return m_end == lengthOfFile(m_document); }

// A revision may end before its last line end.
bool SignedRevision::isWholeDocument() const {
  // With a range ending at 1000, a file of 1001 bytes still counts. The length goes first, which
  // spares building the object list for a file that has plainly grown.
  return std::abs(lengthOfFile(m_document) - m_end) <= 1 && touched().empty();
}

const miSet<u32>& SignedRevision::touched() const {
  if (m_touched) return *m_touched;
  const modanalysis::ObjectSets sets =
      modanalysis::BuildInterestingObjectsListEx(hostPDModel_DocGetCosDoc(m_document), m_end);
  miSet<u32> numbers;
  // Only the object number is kept, so generations make no difference.
  for (const auto* ids : {&sets.newObjects, &sets.modifiedObjects, &sets.deletedObjects})
    for (const modanalysis::CPDFObjID& id : *ids) numbers.insert(id.objectNumber);
  return m_touched.emplace(std::move(numbers));
}

bool SignedRevision::isTouched(CosObj object) const {
  // A direct object has no number of its own and answers false; its container has to be asked.
  const u32 number = hostCoreTool_CosObjGetID(object);
  return number && touched().contains(number);
}

bool SignedRevision::hasSigned(CCosDict reference) const {
  if (!hostCos_ObjUnchangedSince(reference, m_end, 2)) return false;
  miVector<CosObj> entries;
  reference.forEach([&](Atom key, CCosObj value) {
    if (key != Data_K) entries.push_back(value);
  });
  i32 containersLeft = kMostIndirectContainers;
  return !leadsToAny(std::move(entries), [&](CosObj object) {
    if (isTouched(object)) return true;
    // An entry whose object was freed is simply gone here; only the host knows that there was one.
    if (!isIndirectContainer(object)) return false;
    // Sixteen indirect containers are checked and the seventeenth raises, so a reference with more
    // gets no verdict.
    if (containersLeft-- == 0) hostCore_Raise(kErrFailed);
    return !hostCos_ObjUnchangedSince(object, m_end, 2);
  });
}

bool SignedRevision::hasGainedValidationData() const {
  const CCosDict catalog = CCosDoc(hostPDModel_DocGetCosDoc(m_document)).getRoot();
  const CCosDict store = entryOf(catalog, DSS_K);
  if (store != CosObj()) {
    // A direct store has no number, so only the catalog can show that it changed.
    if (!store.isIndirect() && isTouched(catalog)) return true;
    if (leadsToAny({store}, [&](CosObj object) { return isTouched(object); })) return true;
  }
  for (CPDField* const field : terminalFieldsOf(m_document)) {
    const CCosDict value = hostQuenForm_FieldGetValue(field);
    if (!modanalysis::isTimeStamp(value)) continue;
    // A time stamp that covers more than this revision came after it: with m_end at 5000, a range
    // ending at 7200 is newer.
    if (GetSigEOFFromByteRangeArray(arrayOf(value, ByteRange_K)) > m_end) return true;
  }
  return false;
}
