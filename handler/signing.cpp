#include "handler/signing.h"

#include "handler/appearance.h"
#include "handler/host_values.h"
#include "handler/identity.h"
#include "handler/refusal.h"
#include "handler/signature_dictionary.h"
#include "handler/signed_bytes.h"
#include "host/api/pdmodel.h"

namespace {

// Takes as much room as any offset may need later. The first is always 0, which leaves room for the blanks
// that the real array has more.
constexpr i32 kTenDigits = INT32_MAX;
// Signatures of one key may differ by some bytes.
constexpr size_t kRoom = 64;

enum NewDataAnswer : i32 { kRefused = 0, kSaveInPlace = 1 };

// One signature from its first step to its last.
class Signing {
 public:
  // Runs a step. False when it is refused; the error text then says why.
  template <class Step>
  bool attempt(Step step) {
    try {
      step();
      return true;
    } catch (const Refusal& refusal) {
      m_error = makeText(refusal.text);
      return false;
    }
  }
  _t_QSTextRec* errorText() const { return m_error.get(); }

  void prepare(const _t_VeraneNewSigDataParamsRec& params);
  void commit(CosObj field, CosObj widget);
  void finish(_t_PDDoc* document);

  enum Place { kByteRange, kContents, kPlaces };
  _t_VeraneOffsetRec places[kPlaces];

 private:
  CosObj integers(std::initializer_list<i64> values) const;
  void protect(CosObj field);

  Identity m_identity;
  Statement m_statement;
  size_t m_contentsSize = 0;
  bool m_isCertifying = false;
  i32 m_level = 0;

  _t_CosDoc* m_document = nullptr;
  SignatureDictionary m_signature;
  Text m_error;
};

// Signs nothing, which tells how long a signature gets, and that the key works, before the file is touched.
void Signing::prepare(const _t_VeraneNewSigDataParamsRec& params) {
  m_identity = Identity::load();
  m_identity.check();
  m_contentsSize = m_identity.sign({}).size() + kRoom;
  m_statement = readStatement(params.scriptInfo);
  if (m_statement.name.empty()) m_statement.name = m_identity.name();
  // Files know no level that allows everything; that is what an ordinary signature does.
  m_isCertifying = params.certifying && params.mdpSetting != kMDPAllChanges;
  m_level = params.mdpSetting;
}

// --- inside the save ---

CosObj Signing::integers(std::initializer_list<i64> values) const {
  const CosObj array = hostCos_NewArray(m_document, 0, static_cast<i32>(values.size()));
  i32 i = 0;
  for (const i64 value : values)
    hostCos_ArrayPut(array, i++, hostCos_NewInteger(m_document, 0, static_cast<i32>(value)));
  return array;
}

void Signing::commit(CosObj field, CosObj widget) {
  m_document = hostCos_ObjGetDoc(field);
  m_signature = SignatureDictionary(m_document);
  places[kByteRange].obj = integers({kTenDigits, kTenDigits, kTenDigits, kTenDigits});
  m_signature.put("ByteRange", places[kByteRange].obj);
  m_signature.putBytes("Contents", std::string(m_contentsSize, '\0'));
  places[kContents].obj = entryOf(m_signature, "Contents", kCosString);
  m_signature.say(m_statement);
  protect(field);
  hostCos_DictPut(field, atom("V"), m_signature);
  drawAppearance(field, widget, m_statement);
}

// What the signature forbids from now on: changes of a certified document, and of fields that its own field
// locks.
void Signing::protect(CosObj field) {
  if (m_isCertifying && !m_signature.refer("DocMDP", {}, hostCos_NewInteger(m_document, 0, m_level)))
    throw Refusal{"The document can't be certified."};
  const CosObj lock = hostCos_DictGet(field, atom("Lock"));
  if (lock != CosObj() && !m_signature.refer("FieldMDP", hostCos_DocGetRoot(m_document), lock))
    throw Refusal{"The field can't be signed: its lock is damaged."};
}

// --- in the saved file ---

void Signing::finish(_t_PDDoc* document) {
  m_signature.finishReferences();
  const auto overwritten = [&](Place place, i32 written) {
    if (written != places[place].length) throw Refusal{"The signature can't be written into the file."};
  };

  _t_QSFileRec* const file = hostPDModel_DocGetFile(document);
  const i64 length = hostVerane_FileGetEOF(file);
  if (length > INT32_MAX) throw Refusal{"A document of 2 GiB or more can't be signed."};
  const SignedBytes bytes{places[kContents].offset, i64{places[kContents].offset} + places[kContents].length,
                          length};
  const CosObj range = integers({0, bytes.gap, bytes.afterGap, bytes.end - bytes.afterGap});
  overwritten(kByteRange, hostVerane_OverwriteIntArray(file, &places[kByteRange], range));

  // Zeros to the end: what stands in the gap is nothing but one string.
  std::string contents = m_identity.sign(sha256(file, bytes));
  if (contents.size() > m_contentsSize) throw Refusal{"The signature got longer than its place."};
  contents.resize(m_contentsSize);
  const CosObj string = hostCos_NewString(m_document, 0, contents.data(), static_cast<i32>(contents.size()));
  overwritten(kContents, hostVerane_OverwriteHexstring(file, &places[kContents], string));
}

// --- what the plug-in calls ---

Signing& signingOf(void* data) { return *static_cast<Signing*>(data); }

// Also after a refusal: the plug-in asks the data why, and gives it back.
i32 newSigData(_t_VeraneNewSigDataParamsRec* params, void** data) {
  auto* const signing = new Signing;
  *data = signing;
  return signing->attempt([&] { signing->prepare(*params); }) ? kSaveInPlace : kRefused;
}

HostBool commitSign(_t_PDDoc*, void* data, CosObj field, CosObj widget, _t_VeraneOffsetRec** offsets,
                    i32* count) {
  Signing& signing = signingOf(data);
  *offsets = signing.places;
  *count = Signing::kPlaces;
  return signing.attempt([&] { signing.commit(field, widget); });
}

HostBool finishSign(_t_PDDoc* document, void* data, CosObj, CosObj, _t_VeraneOffsetRec*, i32) {
  return signingOf(data).attempt([&] { signingOf(data).finish(document); });
}

void freeSigData(void* data) { delete static_cast<Signing*>(data); }

// Whoever made the signature: nobody else takes the protection back.
void clearSig(_t_PDDoc*, CosObj field, CosObj, u16) {
  const CosObj signature = entryOf(field, "V", kCosDict);
  const CosObj references = entryOf(signature, "Reference", kCosArray);
  for (i32 i = hostCos_ArrayLength(references) - 1; i >= 0; --i) {
    const CosObj reference = hostCos_ArrayGet(references, i);
    const CosObj method = entryOf(reference, "TransformMethod", kCosName);
    if (method != CosObj()) hostVerane_ClearSigRefDict(hostCos_NameValue(method), signature, reference);
  }
}

}  // namespace

void offerSigning(_t_VeraneHandlerRec& handler) {
  handler.NewSigDataWithParams = newSigData;
  handler.CommitSign = commitSign;
  handler.FinishSign = finishSign;
  handler.FreeSigData = freeSigData;
  handler.SigDataGetErrorText = [](void* data) { return signingOf(data).errorText(); };
  handler.ClearSig = clearSig;
}
