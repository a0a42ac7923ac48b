// The viewer's tool with which a user drags out the place of a new signature, which is then signed at once.
#pragma once

#include <memory>

#include "host/api/view_records.h"
#include "plugin/core/verane_base.h"

class CVeraneDocument;
class CVeraneSigningWorkflow;

// gpMain owns the one tool; the host keeps its record by address.
class CVeraneTool : public CVeraneBase {
 public:
  CVeraneTool();

  void Register();
  bool CheckTool(const _t_QVTool* tool) const { return tool == &m_record; }
  // The next place dragged out is signed by it, when it is on the same document.
  void SetWorkflow(std::unique_ptr<CVeraneSigningWorkflow> workflow);
  // A workflow doesn't outlive its document's window.
  void DocWillClose(const CVeraneDocument* document);

  // For a button on a tool bar, with the tool as data. A modifier key keeps the tool for more than one use.
  static void ButtonExecute(void* tool);
  static HostBool ButtonEnabled(void* tool);
  static HostBool ButtonMarked(void* tool);

 private:
  void clickAction(_t_QVPageView* view, i32 x, i32 y);

  struct Record : ToolRec {
    CVeraneTool* owner = nullptr;
  };
  static CVeraneTool* ownerOf(ToolRec* tool) { return static_cast<Record*>(tool)->owner; }

  Record m_record;
  _t_QVCursor* m_cursor = nullptr;
  bool m_persistent = false;
  // A click holds on to it: the tool may be put away while its dialogs are open.
  std::shared_ptr<CVeraneSigningWorkflow> m_workflow;
};
