// The life of a dialog: made from a layout, set up by its owner, shown until it is ended, destroyed.
#pragma once

#include "host/dialogs/objects.h"
#include "host/dialogs/user.h"

namespace host::dialogs {

struct DialogRequest {
  TQPlugin* plugin = nullptr;
  i32 layout = 0;
  KDMDialogStyle style = 0;
  Callback<i32(IKDMDialog)> init{};
  void* userData = nullptr;
  bool hasToolkit = true;
  const char* ownLayout = nullptr;  // the text, for dialogs of the host itself
};

// Hidden, and there until it is destroyed. Null without a sound layout, or when init answers anything but 0.
Dialog* createDialog(const DialogRequest& request);
// Its destroy procedure first, then its items; also when one of them raises. Nothing the second time.
void destroy(Dialog& dialog);

// Answers the item that ended the run, Cancel when there was no dialog. Without an answer the user's next one
// for the layout is taken. The dialog is gone on every way out.
i32 runModal(const DialogRequest& request, Answer answer = nullptr);

}  // namespace host::dialogs
