#include "plugin/model/viewer/signature_tool.h"

#include "host/api/view.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/core/error_context.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/model/document/document.h"
#include "plugin/model/viewer/selection_server.h"
#include "plugin/model/workflow/field_signing.h"
#include "plugin/model/workflow/signing_workflow.h"

namespace {

constexpr i32 kSignatureCursor = 1000;

// --- whether a signature fits; both tell the user when it doesn't ---

bool isPoint(_t_QVDoc* document, const _t_QSFixedRect& rect) {
  if (rect.left != rect.right || rect.top != rect.bottom) return false;
  gpMain->GetErrorHandler()->ReportWarning(hostQuenView_DocIsExternal(document)
                                               ? IDS_CONFIRM_SIGTOOLCLICK_MESSAGE_BROWSER
                                               : IDS_CONFIRM_SIGTOOLCLICK_MESSAGE,
                                           document);
  return true;
}

// Less than 200 points one way, and a sliver of the page.
bool isHardToRead(_t_PDPage* page, i64 width, i64 height) {
  constexpr i64 kReadable = 200 * i64{kFixedOne}, kPercent = 3;
  if (width == 0 || height == 0) return true;
  if (width >= kReadable && height >= kReadable) return false;
  _t_QSFixedRect box;
  hostPDModel_PageGetCropBox(page, &box);
  return width * 100 < kPercent * (i64{box.right} - box.left) ||
         height * 100 < kPercent * (i64{box.top} - box.bottom);
}

bool isTooSmall(_t_QVDoc* document, _t_PDPage* page, const _t_QSFixedRect& rect) {
  return isHardToRead(page, i64{rect.right} - rect.left, i64{rect.top} - rect.bottom) &&
         !gpMain->GetErrorHandler()->Confirm(IDS_CONFIRM_SMALLSIG_MESSAGE, IDS_CONFIRM_SIGNBUTTON,
                                             IDS_CONFIRM_STARTOVER_BUTTON, "VERANE:smallSig", document);
}

}  // namespace

CVeraneTool::CVeraneTool() : CVeraneBase(isFirstInstance<CVeraneTool>()) {
  m_record.owner = this;
  m_record.size = sizeof(ToolRec);
  m_record.getType = [](ToolRec*) { return Atom{VeraneTool_K}; };
  m_record.activate = [](ToolRec* tool, HostBool persistent) { ownerOf(tool)->m_persistent = persistent; };
  m_record.deactivate = [](ToolRec* tool) { ownerOf(tool)->m_workflow.reset(); };
  m_record.adjustCursor = [](ToolRec* tool, _t_QVPageView*, i32, i32) -> HostBool {
    hostQuenView_SetCursor(ownerOf(tool)->m_cursor);
    return 1;
  };
  m_record.doClick = [](ToolRec* tool, _t_QVPageView* view, i32 x, i32 y, i32, i32) -> HostBool {
    const CallFromOutside call;
    ownerOf(tool)->clickAction(view, x, y);
    return 1;
  };
  m_record.enabledData = this;
  m_record.computeEnabled = ButtonEnabled;
}

void CVeraneTool::Register() {
  m_cursor = hostQuenView_GetCursorResource(kSignatureCursor);
  hostQuenView_RegisterTool(&m_record);
}

void CVeraneTool::SetWorkflow(std::unique_ptr<CVeraneSigningWorkflow> workflow) {
  m_workflow = std::move(workflow);
}

void CVeraneTool::DocWillClose(const CVeraneDocument* document) {
  if (!m_workflow || m_workflow->GetDoc() != document) return;
  m_workflow.reset();
  // It was taken up for this one signature, unless the user keeps it.
  if (!m_persistent && CheckTool(hostQuenView_GetActiveTool()))
    hostQuenView_SetActiveTool(hostQuenView_GetDefaultTool(), 1);
}

// --- its button ---

void CVeraneTool::ButtonExecute(void* tool) {
  constexpr u32 kKeepTool = 0x8;
  hostQuenView_SetActiveTool(&static_cast<CVeraneTool*>(tool)->m_record,
                             (hostQuenView_GetModifierKeys() & kKeepTool) != 0);
}

HostBool CVeraneTool::ButtonEnabled(void* tool) {
  const auto& workflow = static_cast<CVeraneTool*>(tool)->m_workflow;
  return (workflow && workflow->IsSigning()) || gpMain->GetNumHandlers() > 0;
}

HostBool CVeraneTool::ButtonMarked(void* tool) {
  return hostQuenView_GetActiveDoc() &&
         static_cast<CVeraneTool*>(tool)->CheckTool(hostQuenView_GetActiveTool());
}

// --- on a page ---

void CVeraneTool::clickAction(_t_QVPageView* view, i32 x, i32 y) {
  _t_QVDoc* const viewerDocument = hostQuenView_PageViewGetQVDoc(view);
  _t_PDPage* const page = hostQuenView_PageViewGetPage(view);
  if (!page) return;
  QVRect dragged;
  _t_QSFixedRect rect;
  hostQuenView_PageViewDragOutNewRect(view, x, y, &dragged);
  // A script may have closed the window or deleted the page meanwhile.
  if (hostQuenView_PageViewGetPage(view) != page) return;
  hostQuenView_PageViewDeviceRectToPage(view, &dragged, &rect);
  if (isPoint(viewerDocument, rect) || isTooSmall(viewerDocument, page, rect)) return;

  CVeraneDocument* const document = gpMain->GetDoc(viewerDocument);
  if (!document) return;
  CVeraneSelServer* const selection = gpMain->GetSelServer();
  selection->EmptySelect();
  if (!m_workflow) m_workflow = std::make_shared<CVeraneSigningWorkflow>(document);
  const std::shared_ptr<CVeraneSigningWorkflow> workflow = m_workflow;
  const bool isForThisDocument = workflow->GetDoc() == document;
  const auto sign = [&] {
    if (maySignInNewField(document)) document->SignPage(*workflow, nullptr, page, rect, false);
  };
  if (isForThisDocument) runAndReport(sign);
  selection->ClearSelection(document);

  // One signature, unless the user keeps the tool: the next one then starts anew.
  if (m_persistent) {
    if (isForThisDocument && m_workflow == workflow) m_workflow.reset();
  } else {
    hostQuenView_SetActiveTool(hostQuenView_GetDefaultTool(), 1);
  }
}
