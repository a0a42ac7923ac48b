/*
 * Fills a signature dictionary in the host's document. The constructor sets what is the same for
 * each signature, say() adds the signer's statement, and refer() adds references to what else is
 * protected. Each reference is made and committed through the host first, then listed under
 * /Reference and in m_references, from which finishReferences() takes the method and the object to
 * complete it.
 */
#include "handler/signature_dictionary.h"

#include "handler/forms.h"
#include "handler/host_values.h"
#include "handler/reference_report.h"
#include "handler/refusal.h"
#include "host/api/signing.h"
#include "host/api/verane.h"

static constexpr char kUnprotected[] = "The signature can't protect the document. ";

SignatureDictionary::SignatureDictionary(_t_CosDoc* document)
    : m_document(document), m_dict(hostCos_NewDict(document, 1, 12)) {
  putName("Type", "Sig");
  putName("Filter", kCertificateHandler);
  putName("SubFilter", kCades);
}

void SignatureDictionary::put(const char* key, CosObj value) const {
  hostCos_DictPut(m_dict, atom(key), value);
}

void SignatureDictionary::putBytes(const char* key, std::string_view bytes) const {
  put(key, hostCos_NewString(m_document, 0, bytes.data(), static_cast<i32>(bytes.size())));
}

void SignatureDictionary::putName(const char* key, const char* name) const {
  put(key, hostCos_NewName(m_document, 0, atom(name)));
}

void SignatureDictionary::putText(const char* key, const std::string& words) const {
  // Something left unsaid gets no entry at all, not an empty one.
  if (words.empty()) return;
  i32 length = 0;
  // The copy is ours, and Block frees it.
  const Block bytes(hostQSExtra_TextGetPdfStringCopy(makeText(words).get(), &length));
  putBytes(key, {bytes.get(), static_cast<size_t>(length)});
}

void SignatureDictionary::say(const Statement& statement) const {
  putText("Name", statement.name);
  putText("M", statement.date);
  putText("Reason", statement.reason);
  putText("Location", statement.location);
  putText("ContactInfo", statement.contact);
}

bool SignatureDictionary::refer(const char* method, CosObj data, CosObj params) {
  _t_VRSigRefDictParamsRec record;
  record.doc = m_document;
  record.data = data;
  record.sigDict = m_dict;
  record.method = atom(method);
  record.params = params;
  ReferenceReport report;
  Reference reference{record.method, {}};
  // 1 means done, a negative number a failure, and 0 a refusal. A reference refused at either step
  // isn't listed.
  i32 result = hostVerane_NewSigRefDict(&record, report);
  if (result == 1) result = hostVerane_CommitSigRefDict(reference.method, m_dict, &reference.object);
  if (result < 0) throw Refusal{kUnprotected + report.reason()};
  if (result != 1) return false;

  CosObj references = entryOf(m_dict, "Reference", kCosArray);
  // Only the first reference makes the array, so without references there is no such entry.
  if (references == CosObj()) put("Reference", references = hostCos_NewArray(m_document, 0, 1));
  hostCos_ArrayPut(references, hostCos_ArrayLength(references), reference.object);
  m_references.push_back(reference);
  return true;
}

void SignatureDictionary::finishReferences() const {
  for (const Reference& reference : m_references) {
    ReferenceReport report;
    // Here 0 counts as a failure too: the reference already stands in the dictionary.
    if (hostVerane_FinishSigRefDict(reference.method, m_dict, reference.object, report) != 1)
      throw Refusal{kUnprotected + report.reason()};
  }
}
