// The lists at the top level of the panel: their common look, and the two that hold signature fields.
#pragma once

#include "plugin/foundation/text/string_ids.h"
#include "plugin/model/signature/signature_list.h"
#include "plugin/ui/panel/panel_item.h"

class CVeranePanelSigItem;

// A heading, and perhaps a line that explains it in front of the entries.
class CVeranePanelListItem : public CVeranePanelItem {
 public:
  void RemoveChild(CVeranePanelItem* child) override;

 protected:
  static constexpr StrIDS kNoExplanation{0};

  CVeranePanelListItem(_t_QVPanelRec* panel, void* item, StrIDS label, StrIDS explanation);

  bool IsEmphasised() override { return true; }

  _t_QVPanelRec* const m_panel;
  void* const m_item;
  CVeranePanelItem* m_explanation = nullptr;
};

class CVeranePanelSigListItem : public CVeranePanelListItem {
 public:
  i32 GetNumSigs() const { return m_signatures.Size(); }
  bool HasSig(const CVeraneSignature* signature) const;
  // Nothing happens when its field is listed already. The caller has the list drawn anew.
  void AddSignature(CVeraneSignature* signature);
  // With its item. Nothing happens when it isn't listed.
  void RemoveSignature(const CVeraneSignature* signature);

  CVeranePanelItem* GetChild(i32 index) const override;
  void RemoveChild(CVeranePanelItem* child) override;

 protected:
  using CVeranePanelListItem::CVeranePanelListItem;

  // Enters the clone in the list, and makes an item of the host in the same place.
  virtual void* place(std::shared_ptr<CVeraneSignature> clone) = 0;

  // Clones, each of which knows the item of its signature.
  CVeraneSignatureList m_signatures;
};

// Unsigned fields, as they were added.
class CVeranePanelBlankSigItem : public CVeranePanelSigListItem {
 public:
  CVeranePanelBlankSigItem(_t_QVPanelRec* panel, void* item)
      : CVeranePanelSigListItem(panel, item, IDS_VERANEPANEL_BLANKSIGLISTHEADER, kNoExplanation) {}

 private:
  void* place(std::shared_ptr<CVeraneSignature> clone) override;
};

// Signed ones, as they were signed.
class CVeranePanelSignedSigListItem : public CVeranePanelSigListItem {
 public:
  CVeranePanelSignedSigListItem(_t_QVPanelRec* panel, void* item)
      : CVeranePanelSigListItem(panel, item, IDS_VERANEPANEL_SIGNEDSIGLISTHEADER,
                                IDS_VERANEPANEL_SIGNEDSIGLISTEXPLSTRING) {}

 private:
  void* place(std::shared_ptr<CVeraneSignature> clone) override;
};
