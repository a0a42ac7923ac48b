// The navigation panel "Signatures". Every window has a tree of its own; this one object keeps them all in
// step with their documents, whichever window is active.
#pragma once

#include <memory>

#include "host/api/view_records.h"
#include "plugin/core/user_interface.h"

class CVeranePanelContext;

// gpMain owns it. Nothing happens for a document that no panel shows.
class CVeranePanel : public SignaturesPanel {
 public:
  static constexpr const char* kPanelName = "Signatures";

  CVeranePanel();
  ~CVeranePanel() override;

  // The host keeps the records by address.
  void Register();

  // Not before the whole file is there, and no field without a widget on a page.
  void AddSignature(CVeraneSignature* signature) override;
  void UpdateSig(CVeraneSignature* signature) override;
  void ClearSig(CVeraneSignature* signature) override;
  void DeleteSig(CVeraneSignature* signature) override;
  bool HasSig(CVeraneSignature* signature) override;

  void AddDataSignature(CVeraneDataSignature* signature) override;
  void UpdateSig(CVeraneDataSignature* signature) override;
  void DeleteDataSig(CVeraneDataSignature* signature) override;
  void DeleteAllDataSignatures(CVeraneDocument* document) override;
  bool HasDataSig(const CVeraneDataSignature* signature) const;

  void SelectAgain(const CVeraneDocument* document) override;
  void Rebuild(CVeraneDocument* document) override;
  void RefreshPanel(CVeraneDocument* document, i32 flags) override;
  void DocWillCloseAtQVLayer(CVeraneDocument* document) override;
  void DocDestroyed(CVeraneDocument* document) override;

  // The panel shows this document from now on; null for none.
  void ChangeDocument(CVeraneDocument* document, _t_QVPanelRec* panel);
  // The host has freed all its items.
  void ForgetPanel(_t_QVPanelRec* panel);

  // All flags that RefreshPanel was ever given.
  i32 GetPanelDirtyBits() const { return m_dirtyBits; }
  // For a tree view that asks what an item of its own making carries: the value it was made with.
  static void FillInCustomItemProc(void*, void* value, void** out) { *out = value; }

 private:
  // Null when there is none.
  CVeranePanelContext* FindContext(const CVeraneDocument* document) const;
  CVeranePanelContext& FindOrCreateContext(CVeraneDocument* document, _t_QVPanelRec* panel);
  void ResetPanel(CVeranePanelContext& context);
  // Answers where it was added, null when it wasn't.
  CVeranePanelContext* addEntry(CVeraneSignature* signature);
  static HostBool AddSigEnumProc(_t_PDDoc* document, CosObj field, void* panel);

  static constexpr size_t kTitleSize = 258;
  char m_tabTitle[kTitleSize] = {}, m_menuTitle[kTitleSize] = {}, m_menuButtonTitle[kTitleSize] = {};
  _t_PanelHandlerRec m_handler;
  miVector<std::unique_ptr<CVeranePanelContext>> m_contexts;
  i32 m_dirtyBits = 0;
};
