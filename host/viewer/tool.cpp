/*
 * Sends page clicks to the active tool and answers the host calls that register, find and switch
 * tools. The registry is filled with the two built-in tools on first use, and extensions add
 * theirs through the table of provided calls. A single pointer remembers the active tool, and
 * clicks and queries read it through getActiveTool, which puts the default tool in place of null.
 * When an extension goes, its tools leave the registry and a pointer to one of them is reset.
 */
#include "host/viewer/tool.h"

#include "host/api/core.h"
#include "host/api/view.h"
#include "host/core/provide.h"
#include "host/viewer/noted.h"
#include "host/viewer/records.h"
#include "host/viewer/registry.h"
#include "host/viewer/signature_widget.h"

namespace host {
namespace {

// The default tool serves what stands on the page.
ToolRec& handTool() {
  static ToolRec hand = [] {
    ToolRec tool;
    tool.getType = [](ToolRec*) { return hostCore_AtomFromString("Hand"); };
    tool.doClick = [](ToolRec*, _t_QVPageView* view, i32 x, i32 y, i32, i32) -> HostBool {
      return clickSignatureWidget(view, x, y);
    };
    tool.doRClick = [](ToolRec*, _t_QVPageView* view, i32 x, i32 y, i32, i32) -> HostBool {
      return rightClickSignatureWidget(view, x, y);
    };
    return tool;
  }();
  return hand;
}

// Makes blank signature fields in the full viewer. Here its clicks do nothing.
ToolRec& signatureFieldTool() {
  static ToolRec sig = [] {
    ToolRec tool;
    tool.getType = [](ToolRec*) { return hostCore_AtomFromString("Sig"); };
    return tool;
  }();
  return sig;
}

// Built on first use, so it doesn't matter in which order namespace-scope objects are constructed.
Registry<ToolRec>& tools() {
  static Registry<ToolRec> all = [] {
    Registry<ToolRec> own;
    own.add(&handTool(), nullptr);
    own.add(&signatureFieldTool(), nullptr);
    return own;
  }();
  return all;
}

ToolRec* activeTool = nullptr;  // null: the default one
_t_QVCursor* cursor = nullptr;

// The result is never null, so callers read its record without a check.
ToolRec* getActiveTool() { return activeTool ? activeTool : &handTool(); }

void registerTool(ToolRec* tool) {
  if (tool) tools().add(tool, readRecord(tool).getType);
}

// A tool without getType can't be found by name. When two share a name, the first in the
// registry's order wins.
ToolRec* getToolByName(Atom name) {
  for (ToolRec* tool : tools().all()) {
    const auto getType = readRecord(tool).getType;
    if (getType && getType(tool) == name) return tool;
  }
  return nullptr;
}

// Deactivating would destroy what was just handed to the tool, so one that stays active isn't told.
void setActiveTool(ToolRec* tool, HostBool persistent) {
  if (!tool) return;
  ToolRec* old = getActiveTool();
  // Set before either callback runs, so a tool that asks for the active one meanwhile gets the new
  // one.
  activeTool = tool;
  const auto deactivate = readRecord(old).deactivate;
  if (old != tool && deactivate) deactivate(old);
  const auto activate = readRecord(tool).activate;
  // Called even when the tool was active already, unlike deactivate.
  if (activate) activate(tool, persistent);
}

// Cursors are only told apart: each is its resource's number, one higher so that none is null.
_t_QVCursor* getCursorResource(i32 id) { return reinterpret_cast<_t_QVCursor*>(std::intptr_t{id} + 1); }

// Until a cursor is set, or after null is set, GetCursor answers with resource 0's, whose pointer
// value is 1.
const Provided provided{{hostQuenView_RegisterTool, registerTool},
                        {hostQuenView_GetToolByName, getToolByName},
                        {hostQuenView_GetActiveTool, getActiveTool},
                        {hostQuenView_GetDefaultTool, [] { return &handTool(); }},
                        {hostQuenView_SetActiveTool, setActiveTool},
                        {hostQuenView_GetCursor, [] { return cursor ? cursor : getCursorResource(0); }},
                        {hostQuenView_SetCursor, [](_t_QVCursor* shown) { cursor = shown; }},
                        {hostQuenView_GetCursorResource, getCursorResource},
                        noted<hostQuenView_GetModifierKeys>()};

const WhenExtensionGone whenGone([](const Extension& extension) {
  tools().forget(extension);
  const auto& left = tools().all();
  // Only addresses are compared, as the record may have gone with its extension. For the same
  // reason the tool isn't told.
  if (std::find(left.begin(), left.end(), activeTool) == left.end()) activeTool = nullptr;
});

}  // namespace

bool clickPage(_t_QVPageView* view, i32 x, i32 y, i32 flags, i32 clicks) {
  ToolRec* tool = getActiveTool();
  const auto doClick = readRecord(tool).doClick;
  // A tool without the callback counts as one that doesn't care.
  return doClick && doClick(tool, view, x, y, flags, clicks);
}

bool rightClickPage(_t_QVPageView* view, i32 x, i32 y) {
  ToolRec* tool = getActiveTool();
  const auto doRClick = readRecord(tool).doRClick;
  return doRClick && doRClick(tool, view, x, y, 0, 1);
}

}  // namespace host
