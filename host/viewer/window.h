// Documents in windows: a _t_QVDoc is the window's side of a PDF document, with its page view, panels and
// selection.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/api/view_records.h"
#include "host/viewer/page_view.h"
#include "host/viewer/panel.h"

// A document's window, or the wrapper around a dialog's.
struct _t_QVWindow {
  std::string title;
  void* nativeWindow = nullptr;
};

struct _t_QVDoc {
  enum class Stage { open, closing, withoutWindow, closed };

  _t_PDDoc* document = nullptr;  // one reference
  Stage stage = Stage::open;
  _t_QVWindow window;
  _t_QVPageView view;
  std::vector<std::unique_ptr<_t_QVPanelRec>> panels;
  Atom selectionType = kNoAtom;
  void* selectionData = nullptr;
  bool isInBrowser = false;
  bool statusDialogWasShown = false;

  bool hasWindow() const { return stage == Stage::open || stage == Stage::closing; }
};

namespace host {

// Opens a window and makes it the active one. It takes over one reference of the caller's; on failure it
// raises and takes none.
_t_QVDoc* openWindow(_t_PDDoc* document, const _t_QSTextRec* title, bool isInBrowser);

// Closes every window without a question, the newest first. The first error is raised when all are closed.
void closeAllWindows();

void makeActive(_t_QVDoc* document);

}  // namespace host
