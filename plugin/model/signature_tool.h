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
  ~CVeraneTool() override;

  void Register();
  bool CheckTool(const _t_QVTool* tool) const { return tool == &m_record; }
  // The next place dragged out is signed by it, when it is on the same document.
  void SetWorkflow(std::unique_ptr<CVeraneSigningWorkflow> workflow);

  // Of a toolbar button.
  static void ButtonExecute(void* data);
  static HostBool ButtonEnabled(void* data);
  static HostBool ButtonMarked(void* data);

 private:
  void clickAction(_t_QVPageView* view, i32 x, i32 y);
  // Both tell the user when the place won't do.
  bool rectIsPoint(_t_QVPageView* view, const _t_QSFixedRect& rect) const;
  bool rectTooSmall(_t_QVPageView* view, const _t_QSFixedRect& rect) const;

  ToolRec m_record;
  _t_QVCursor* m_cursor = nullptr;
  Atom m_type = kNoAtom;
  bool m_persistent = false;
  // A click holds on to it: the tool may be put away while its dialogs are open.
  std::shared_ptr<CVeraneSigningWorkflow> m_workflow;
};
