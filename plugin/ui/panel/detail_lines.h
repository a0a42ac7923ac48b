// The lines below a signature in the panel: its status, its time, its revision, and plain texts.
#pragma once

#include "plugin/ui/panel/panel_item.h"

class CVeraneSignature;

// A line of limited length.
class CVeranePanelSigSubItem : public CVeranePanelItem {
 protected:
  using CVeranePanelItem::CVeranePanelItem;

  void SetText(const _t_QSTextRec* text) final;
};

class CVeranePanelStaticSubItem : public CVeranePanelSigSubItem {
 public:
  CVeranePanelStaticSubItem(CVeranePanelItem* parent, const _t_QSTextRec* text, i32 offset = 0);
};

// What the handler says in short, with its details below.
class CVeranePanelSigStatusItem : public CVeranePanelSigSubItem {
 public:
  CVeranePanelSigStatusItem(CVeranePanelItem* parent, CVeraneSignature* signature);

  const char* GetString() override;
  void UpdateStatus(_t_QVPanelRec* panel, void* item) override;

 private:
  void addDetails();

  CVeraneSignature* const m_signature;
};

// When it was signed, and below that how this is known and the same moment in GMT.
class CVeranePanelSigDateItem : public CVeranePanelSigSubItem {
 public:
  CVeranePanelSigDateItem(CVeranePanelItem* parent, CVeraneSignature* signature);

  void UpdateStatus(_t_QVPanelRec* panel, void* item) override;

 private:
  void ExtractDateFromSig();

  CVeraneSignature* const m_signature;
};

class CVeranePanelSigFieldItem : public CVeranePanelSigSubItem {
 public:
  CVeranePanelSigFieldItem(CVeranePanelItem* parent, CVeraneSignature* signature)
      : CVeranePanelSigSubItem(parent, 0), m_signature(signature) {}

  const char* GetString() override;

 private:
  CVeraneSignature* const m_signature;
};

class CVeranePanelSigRevNumItem : public CVeranePanelSigSubItem {
 public:
  CVeranePanelSigRevNumItem(CVeranePanelItem* parent, CVeraneSignature* signature)
      : CVeranePanelSigSubItem(parent, 0), m_signature(signature) {}

  const char* GetString() override;

 private:
  CVeraneSignature* const m_signature;
};

// What stands below every signed field: status, time, reason, the location if there is one, and the field.
void addSignatureDetails(CVeranePanelItem* parent, CVeraneSignature* signature, i32 locationOffset);
