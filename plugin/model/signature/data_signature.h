// Signatures over the data of an XFA form. The XFA extension manages them; here they are only listed and
// asked to be verified or shown.
#pragma once

#include <memory>

#include "host/api/verane.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/values/cabinet.h"

class CVeraneDocument;
class CVeranePanelDataSigItem;
struct _t_QVIconBundleRec6;

class CVeraneDataSignature : public CVeraneBase {
 public:
  // Of no document.
  CVeraneDataSignature() : CVeraneDataSignature(nullptr, -1, nullptr) {}
  // The index is its place in the extension's collection, the script object the element there, which may be
  // null.
  CVeraneDataSignature(CVeraneDocument* document, i32 index, _s_JVObjectRec* scriptObject);
  ~CVeraneDataSignature() override;

  bool operator==(const CVeraneDataSignature& other) const {
    return m_document == other.m_document && m_index == other.m_index &&
           m_scriptObject == other.m_scriptObject;
  }

  CVeraneDocument* GetDoc() const { return m_document; }
  // The result comes later, through UpdateStatus.
  void Verify(bool flag) const;
  void Properties() const;
  // Takes over what the extension reports.
  void UpdateStatus(_s_JVObjectRec* info);
  VRSigStatus GetStatus() const { return m_status; }
  // What was reported last; no cabinet before.
  const CQSCab& GetInfoCab() const { return m_info; }
  _t_QVIconBundleRec6* GetSmallStatusIcon() const;

  i32 index() const { return m_index; }
  void setIndex(i32 index) { m_index = index; }
  _s_JVObjectRec* scriptObject() const { return m_scriptObject; }

  // The panel's item for this object, which the panel owns.
  CVeranePanelDataSigItem* GetPanelItem() const { return m_panelItem; }
  void SetPanelItem(CVeranePanelDataSigItem* item) { m_panelItem = item; }

 private:
  CVeraneDocument* const m_document;
  i32 m_index;
  _s_JVObjectRec* const m_scriptObject;
  VRSigStatus m_status = kSigNotValidated;
  CQSCab m_info{nullptr};
  CVeranePanelDataSigItem* m_panelItem = nullptr;
};

// Those of one document, to which it belongs. An entry's index is its place in the extension's collection.
class DataSignatureList {
 public:
  explicit DataSignatureList(CVeraneDocument& document) : m_document(document) {}

  i32 GetNumDataSigs() const { return static_cast<i32>(m_signatures.size()); }
  // Null outside.
  CVeraneDataSignature* GetDataSig(i32 i) const;

  // Reads the list anew.
  void PopulateDataSigList();
  void RemoveDataSig(_s_JVObjectRec* signature);
  void clear() { m_signatures.clear(); }
  // The XFA extension reports a data signature: operation 1 added, 2 removed, 3 status changed.
  static void RefreshDataSigListProc(_t_PDDoc* document, i32 operation, _s_JVObjectRec* signature,
                                     _s_JVObjectRec* info);

 private:
  void add(i32 index, _s_JVObjectRec* signature);
  void insert(_s_JVObjectRec* signature);

  CVeraneDocument& m_document;
  miVector<std::unique_ptr<CVeraneDataSignature>> m_signatures;
};

// Data signatures that somebody else owns, such as those selected.
using CVeraneDataSignatureRefList = miVector<CVeraneDataSignature*>;
