// What the user has selected in the plug-in's own views: signatures and data signatures, always of one
// document. For the viewer it is a selection of the type "Verane".
#pragma once

#include <memory>

#include "host/api/view_records.h"
#include "plugin/core/verane_base.h"
#include "plugin/model/signature/data_signature.h"

class CVeraneDocument;
class CVeraneSignature;
class CVeraneSignatureList;

// gpMain owns the one server. Selecting something of another document drops what was selected before.
class CVeraneSelServer : public CVeraneBase {
 public:
  CVeraneSelServer();
  ~CVeraneSelServer() override;

  // The host keeps the record by address.
  void Register();

  // These signatures alone, which are of one document; its data signatures stay selected.
  void Select(const CVeraneSignatureList& signatures);
  void Select(CVeraneSignature* signature);
  // The first signature drops the data signatures.
  void AddToSelection(CVeraneSignature* signature);
  // It comes last, also when it was selected already.
  void AddToSelection(CVeraneDataSignature* signature);
  // Whoever destroys one takes it out first. Nothing happens when it isn't selected.
  void RemoveFromSelection(const CVeraneSignature* signature);
  void RemoveFromSelection(const CVeraneDataSignature* signature);
  // Makes the viewer drop its selection too. Nothing when the selection is another document's.
  void ClearSelection(const CVeraneDocument* document);
  // The viewer has nothing else selected while a new signature finds its place.
  void EmptySelect();

  // Clones; null when no signatures of this document are selected.
  CVeraneSignatureList* GetSelection(const CVeraneDocument* document) const;
  CVeraneDataSignatureRefList* GetSelectedDataSigs(const CVeraneDocument* document) const;

 private:
  bool belongsTo(const CVeraneDocument* document) const { return document && document == m_document; }
  void moveTo(CVeraneDocument* document);

  SelectionServerRec m_record;
  std::unique_ptr<CVeraneSignatureList> m_signatures;
  std::unique_ptr<CVeraneDataSignatureRefList> m_dataSignatures;
  CVeraneDocument* m_document = nullptr;
};

// The list may be null.
bool DataSigListHasSig(const CVeraneDataSignatureRefList* list, const CVeraneDataSignature* signature);
void RemoveDataSigFromList(CVeraneDataSignatureRefList* list, const CVeraneDataSignature* signature);
