// The layout of something that is shown in another window: a tab, or a page of the preferences. It comes as a
// hidden dialog, out of which its item 'root' is moved.
#pragma once

#include "plugin/foundation/platform/resource_module.h"
#include "plugin/ui/framework/suite_calls.h"

class KDMPanelLayout {
 public:
  KDMPanelLayout(const char* name, i32 layout);
  ~KDMPanelLayout();

  // Null without such a layout.
  IKDMDialog dialog() const { return m_dialog; }
  // With left and top 0.
  _t_QSRect size() const { return kdmDialog_GetLocalRect(m_dialog); }
  // Answers the root, which stays when this object goes.
  UITItem moveRootInto(UITItem container) const;

 private:
  const StKDMResourceContext m_resources;
  IKDMDialog m_dialog = nullptr;
};

// An init procedure for an item that is to begin hidden.
i32 HideMeInitProc(IKDMItem item);
