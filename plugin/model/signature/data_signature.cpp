#include "plugin/model/signature/data_signature.h"

#include <algorithm>

#include "host/api/script.h"
#include "host/api/xfa.h"
#include "plugin/appearance/icon_bundles.h"
#include "plugin/core/guard.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/viewer/selection_server.h"

namespace {

enum Operation : i32 { kAdded = 1, kRemoved = 2, kStatusChanged = 3 };

// What scripts give out is valid while one of these lives.
class ScriptBracket {
 public:
  ScriptBracket() { hostJV_ContextEnter(context); }
  ScriptBracket(const ScriptBracket&) = delete;
  ~ScriptBracket() {
    guard([this] { hostJV_ContextLeave(context); }, swallow);
  }

  // An element of the extension's collection; null when it can't be had.
  _s_JVObjectRec* item(_s_JVObjectRec* collection, i32 index) const {
    _s_JVValRec* number = hostJV_ValCreateInt32(context, 1, index);
    _s_JVObjectRec* arguments = hostJV_ObjectCreateArrayFromVals(context, &number, 1, 1);
    _s_JVValRec* result = hostJV_ValCreate(context, 1);
    if (!hostJV_ObjectCallMethod(collection, "item", arguments, result)) return nullptr;
    return hostJV_ValGetObject(result, 1);
  }

  _s_JVContextRec* const context = hostJV_ContextGetPrimary();
};

}  // namespace

CVeraneDataSignature::CVeraneDataSignature(CVeraneDocument* document, i32 index, _s_JVObjectRec* scriptObject)
    : CVeraneBase(false), m_document(document), m_index(index), m_scriptObject(scriptObject) {
  if (m_scriptObject) hostJV_ObjectAcquire(m_scriptObject);
}

CVeraneDataSignature::~CVeraneDataSignature() {
  guard(
      [this] {
        if (CVeraneSelServer* selection = gpMain->GetSelServer()) selection->RemoveFromSelection(this);
        hostJV_ObjectDestroy(m_scriptObject);
      },
      swallow);
}

void CVeraneDataSignature::Verify(bool flag) const {
  if (!gXFAHFT) return;
  const ScriptBracket script;
  hostXFA_DataSigVerify(hostXFA_DocGetDataSigManager(*m_document), m_index, flag, 0,
                        hostJV_ObjectCreate(script.context, 1, "SigInfo", nullptr));
}

void CVeraneDataSignature::Properties() const {
  if (gXFAHFT) hostXFA_DataSigShowProperties(hostXFA_DocGetDataSigManager(*m_document), m_index);
}

void CVeraneDataSignature::UpdateStatus(_s_JVObjectRec* info) {
  m_info.set(static_cast<_t_QSCabinet*>(hostJV_ObjectGetPrivateData(info, "signatureInfo")));
  const i32 status = m_info.getInt32("status", -1);
  m_status = status < kSigBlank || status > kSigValid ? kSigNotValidated : static_cast<VRSigStatus>(status);
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->UpdateSig(this);
}

_t_QVIconBundleRec6* CVeraneDataSignature::GetSmallStatusIcon() const {
  static constexpr const char* kIcons[] = {"C_RedTag_Md_N.png", "C_VaildityQuestion_Md_N.png",
                                           "C_ValidityCross_Md_N.png", "C_IdentityUnknown_Md_N.png",
                                           "C_ValidityCheck_Md_N.png"};
  return miGetIconBundle6FromName(kIcons[m_status]);
}

// --- a document's list of them ---

CVeraneDataSignature* DataSignatureList::GetDataSig(i32 i) const {
  return i >= 0 && i < GetNumDataSigs() ? m_signatures[static_cast<size_t>(i)].get() : nullptr;
}

void DataSignatureList::add(i32 index, _s_JVObjectRec* signature) {
  m_signatures.push_back(std::make_unique<CVeraneDataSignature>(&m_document, index, signature));
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->AddDataSignature(m_signatures.back().get());
}

void DataSignatureList::PopulateDataSigList() {
  if (!gXFAHFT) return;
  if (SignaturesPanel* panel = gpMain->GetPanel(); panel && !m_signatures.empty())
    panel->DeleteAllDataSignatures(&m_document);
  m_signatures.clear();
  _s_JVObjectRec* const collection = hostXFA_DocGetDataSigManager(m_document);
  if (!collection) return;
  const ScriptBracket script;
  const i32 count = hostJV_ObjectGetLen(collection);
  for (i32 i = 0; i < count; ++i) add(i, script.item(collection, i));
}

void DataSignatureList::RemoveDataSig(_s_JVObjectRec* signature) {
  const auto found =
      std::ranges::find(m_signatures, signature, [](const auto& one) { return one->scriptObject(); });
  if (found == m_signatures.end()) return;
  const std::unique_ptr<CVeraneDataSignature> removed = std::move(*found);
  m_signatures.erase(found);
  for (const auto& one : m_signatures)
    if (one->index() > removed->index()) one->setIndex(one->index() - 1);
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->DeleteDataSig(removed.get());
}

void DataSignatureList::insert(_s_JVObjectRec* signature) {
  RemoveDataSig(signature);
  _s_JVObjectRec* const collection = hostXFA_DocGetDataSigManager(m_document);
  const ScriptBracket script;
  const i32 count = hostJV_ObjectGetLen(collection);
  i32 index = 0;
  while (index < count && script.item(collection, index) != signature) ++index;
  if (index >= count) return;
  for (const auto& one : m_signatures)
    if (one->index() >= index) one->setIndex(one->index() + 1);
  add(index, signature);
}

void DataSignatureList::RefreshDataSigListProc(_t_PDDoc* document, i32 operation, _s_JVObjectRec* signature,
                                               _s_JVObjectRec* info) {
  CVeraneDocument* const context = gpMain->GetDoc(document);
  if (!context) return;
  DataSignatureList& list = context->GetDataSignatures();
  if (operation == kAdded) list.insert(signature);
  if (operation == kRemoved) list.RemoveDataSig(signature);
  if (operation != kStatusChanged) return;
  for (const auto& one : list.m_signatures)
    if (one->scriptObject() == signature) return one->UpdateStatus(info);
}
