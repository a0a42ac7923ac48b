// A stored cabinet: read back, carried into the other forms that values take, and used as the user's
// preferences and as what an author asks of signatures.
#include "fuzz/signed_document.h"
#include "host/api/forms.h"
#include "host/api/script.h"
#include "host/api/support.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "host/test/script_driver.h"
#include "plugin/core/preferences.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/values/agg_cabinet.h"
#include "plugin/foundation/values/cabinet_cos.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/script/conversions/cabinet_objects.h"

namespace {

// The header that fits: no damage gets past the length and the checksum.
std::string sealed(std::string_view bytes) {
  std::string header = "QCB1";
  u32 sum = 2166136261;
  for (const char byte : bytes) sum = (sum ^ static_cast<u8>(byte)) * 16777619;
  for (const u32 number : {static_cast<u32>(bytes.size()), sum}) {
    for (int shift = 24; shift >= 0; shift -= 8) header += static_cast<char>(number >> shift);
  }
  return header.append(bytes);
}

CQSCab read(const std::string& bytes) {
  CQSCab cabinet(nullptr);
  _t_QSStmRec* const stream = hostQuenSupport_MemReadStreamOpen(bytes.data(), static_cast<u32>(bytes.size()));
  succeeds([&] { cabinet = CQSCab::own(hostQSExtra_CabReadFromStream(stream)); });
  hostQuenSupport_StreamClose(stream);
  return cabinet;
}

std::string written(const CQSCab& cabinet) {
  std::string bytes;
  const auto append = [](const char* piece, i32 size, void* bytes) {
    static_cast<std::string*>(bytes)->append(piece, static_cast<size_t>(size));
    return size;
  };
  _t_QSStmRec* const stream = hostQuenSupport_ProcWriteStreamOpen(+append, nullptr, &bytes);
  hostQSExtra_CabWriteToStream(cabinet, stream);
  hostQuenSupport_StreamClose(stream);
  return bytes;
}

void convert(const CQSCab& cabinet) {
  CAgg value;
  QSCab2CAgg(value, cabinet);
  CAgg2QSCab(value);
  QSCabToCAggWithAtomMap(value, cabinet);

  CPrivateCosDoc objects;
  objects.create();
  using enum CAgg::CAggType;
  CAgg map = value.converted(kMap);
  for (const CAgg::CAggType kind : {kText, kEStr, kAtom, kInt32, kBool, kDouble, kColour, kTime, kRect,
                                    kPoint, kQuad, kMatrix, kMap, kVector, kCosObj}) {
    const auto become = [&](const CAgg& value) { succeeds([&] { value.converted(kind, objects); }); };
    become(value);
    for (const auto& [key, entry] : map.toMap()) become(entry);
  }
  for (const bool arrays : {false, true}) {
    const CosObj written = CCabCos::ConvertToCos(cabinet, objects, false, arrays);
    CCabCos::ReadFromCos(written, arrays);
    CosObj2QSCab(written, CQSCab());
    QSCabToCosArray(cabinet, objects, false, arrays ? kCosName : kCosString, arrays ? kCosReal : kCosInteger);
  }

  _s_JVContextRec* const context = hostJV_ContextGetPrimary();
  hostJV_ContextEnter(context);
  succeeds([&] { JVObject2QSCab(QSCab2JVObject(context, cabinet)); });
  hostJV_ContextLeave(context);

  cabinet.getTextList();
  cabinet.getPathList();
  cabinet.getRect();
  cabinet.enumerate([&](const char* key, CabinetType) {
    cabinet.getPath(key);
    return true;
  });
}

void usePreferences(const CQSCab& stored) {
  const char* const places[][2] = {{"Security", "Handlers"},
                                   {"Security", "Verane"},
                                   {"Security", "Main"},
                                   {"FeatureLockdown", "Security"},
                                   {"DocumentStatus", "SuppressStatusDocList"}};
  for (const auto& [section, key] : places) CQVAppPrefs::SetCab(section, key, stored.getCabRef(key));
  CQVAppPrefs::SetString("DocumentStatus", "SuppressListOrder", stored.getString("SuppressListOrder"));

  const CVeranePrefs preferences;
  preferences.getSignHandler();
  preferences.GetPrefVerifyFilter();
  CQSText reason;
  gpMain->GetCurrentHandler(false);
  gpMain->GetVerifyHandlerName(nullptr, false, preferences.GetVerifyHandler(), reason);
  preferences.GetAttestations();
  preferences.getDialogBBox("Verane:Box");
  preferences.getPath("Verane:Path", 0, 2);
  static _t_PDDoc* const document = hostQuenView_DocGetPDDoc(hostTest_OpenDoc(TEST_FILES "/ghostscript.pdf"));
  preferences.GetLastStatusForDoc(document);
  preferences.SetLastStatusForDoc(document, 1);
  require(preferences.GetLastStatusForDoc(document) == 1, "a status is found again");
}

// Forms store it with their signature fields.
void sign(const CQSCabRef& seedValue, const CQSCabRef& locked) {
  _t_QVDoc* const window = hostTest_OpenDoc(TEST_FILES "/ghostscript.pdf");
  _t_PDDoc* const document = hostQuenView_DocGetPDDoc(window);
  hostTest_RunScript("Console", "Exec", document, "this.addField('made', 'signature', 0, [0, 0, 9, 9])",
                     nullptr);
  const CosObj field = hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(document, "made"));
  CVeraneSignature* const signature = gpMain->GetDoc(document)->FindSigField(field);
  require(signature, "a field has its signature object");
  CQSText reason;
  succeeds([&] { signature->SetLock("Include", locked); });
  succeeds([&] { signature->GetLock(reason); });
  signature->SetSigSeedValue(seedValue);
  succeeds([&] {
    signature->GetSeedValueFilter();
    signature->GetSeedValueSigType();
    signature->CanSpecifyLegalAttestation(CQSText(), reason);
    signature->GetSignHandler(false, reason);
  });
  hostQuenView_DocClose(window, 1);
}

}  // namespace

int LLVMFuzzerTestOneInput(const u8* data, size_t size) {
  startPlugins();
  hostTest_AdminPrefs(1);
  read(std::string(text(data, size)));  // whose header may say anything
  const CQSCab cabinet = read(sealed(text(data, size)));
  if (!cabinet) return 0;
  const std::string bytes = written(cabinet);
  require(written(read(bytes)) == bytes, "a cabinet is read as it was written");
  succeeds([&] { convert(cabinet); });
  succeeds([&] { usePreferences(cabinet); });
  if (cabinet.known("SV")) sign(cabinet.getCabRef("SV"), cabinet.getCabRef("Lock"));
  return 0;
}
