// Navigation panels: each window has one for each registered handler, with a tree of items. The plug-in fills
// the tree and is asked for texts and icons when somebody reads it.
#pragma once

#include <memory>
#include <vector>

#include "host/api/view_records.h"

namespace host {

struct PanelItem {
  PanelItem* parent = nullptr;
  std::vector<std::unique_ptr<PanelItem>> children;
  void* clientData = nullptr;
  bool isSelected = false;
  bool isExpanded = false;
  bool isLeaving = false;
};

}  // namespace host

struct _t_QVPanelRec {
  _t_QVDoc* document = nullptr;
  const _t_PanelHandlerRec* handler = nullptr;
  host::PanelItem root;
  int removals = 0;                                       // that are going on, one inside the other
  std::vector<std::unique_ptr<host::PanelItem>> removed;  // until the outermost one ends
};

namespace host {

void makePanels(_t_QVDoc& document);
// Frees all items and tells the handlers.
void destroyPanels(_t_QVDoc& document);

}  // namespace host
