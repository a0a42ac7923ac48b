/*
 * Builds dialogs from their layouts, lets the owner's init set them up, runs them and destroys
 * them. `living` owns a dialog from the moment its layout succeeds until `destroy` takes it out;
 * the rest of the code holds plain pointers. Calls into the owner's procedures are gathered in a
 * FirstError, so that the clean-up after them still happens before the error is raised.
 */
#include "host/dialogs/life.h"

#include <utility>

#include "host/core/first_error.h"
#include "host/core/journal.h"
#include "host/dialogs/callbacks.h"
#include "host/dialogs/layout.h"
#include "host/viewer/idle.h"
#include "host/viewer/user.h"

namespace host::dialogs {
namespace {

// Ends the wait for a dialog that nothing closes.
constexpr i32 kMostIdlePasses = 100'000;

std::map<const Dialog*, std::shared_ptr<Dialog>> living;

void noteAbout(i32 layout, const char* what) { note("dialog " + std::to_string(layout) + " " + what); }

Dialog* build(const DialogRequest& request) {
  const std::optional<std::string_view> layout =
      request.ownLayout ? request.ownLayout : findLayout(request.plugin, request.layout);
  if (!layout) {
    noteAbout(request.layout, "has no layout");
    return nullptr;
  }
  const auto dialog = std::make_shared<Dialog>();
  // An element finds its dialog by climbing to the top one, so this link must stand before
  // `layOut` places anything.
  dialog->top->topOf = dialog.get();
  dialog->layout = request.layout;
  dialog->style = request.style;
  dialog->userData = request.userData;
  dialog->hasToolkit = request.hasToolkit;
  if (!layOut(*dialog, *layout, request.plugin)) return nullptr;
  living[dialog.get()] = dialog;
  return dialog.get();
}

bool setUp(Dialog& dialog, const DialogRequest& request) {
  return !request.init || request.init(&dialog) == 0;
}

// The answer may end the dialog at once or leave that to idle time. Cancel is the last resort, and
// a dialog that ignores even this is destroyed by `runModal`.
void waitForEnd(Dialog& dialog, const Answer& answer) {
  if (answer) {
    answer(&dialog);
    for (i32 pass = 0; pass < kMostIdlePasses && !dialog.hasEnded(); ++pass) passIdleTime();
  }
  if (dialog.hasEnded()) return;
  noteAbout(dialog.layout, answer ? "was left open: Cancel is pressed" : "has no answer: Cancel is pressed");
  press(&dialog, kKDMCancel);
  if (!dialog.hasEnded()) noteAbout(dialog.layout, "stays open after Cancel: it is closed");
}

}  // namespace

Dialog* createDialog(const DialogRequest& request) {
  const CallingBack callingBack;
  Dialog* dialog = build(request);
  if (!dialog) return nullptr;
  FirstError errors;
  bool isReady = false;
  errors.during([&] { isReady = setUp(*dialog, request); });
  if (!isReady) errors.during([&] { destroy(*dialog); });
  errors.raise();
  // init may have destroyed the dialog itself and still answered 0.
  return dialog->isGone ? nullptr : dialog;
}

void destroy(Dialog& dialog) {
  // Set before the destroy procedure runs, so that a call from inside it returns here.
  if (std::exchange(dialog.isGone, true)) return;
  const CallingBack callingBack;
  // Ownership moves to `callingBack` because the dialog is still read below, and by the callers
  // after `destroy` returns.
  callingBack.keep(living.extract(&dialog).mapped());
  dialog.isShown = false;
  FirstError errors;
  if (dialog.destroyProc) errors.during([&] { dialog.destroyProc(&dialog); });
  errors.during([&] { destroy(*dialog.top); });
  errors.raise();
}

i32 runModal(const DialogRequest& request, Answer answer) {
  const CallingBack callingBack;
  const ModalLoop modalLoop;
  Dialog* dialog = build(request);
  if (!dialog) return kKDMCancel;
  dialog->isModal = true;
  FirstError errors;
  bool isReady = false;
  errors.during([&] {
    isReady = setUp(*dialog, request);
    // A dialog that init has already ended is never shown, yet its result counts.
    if (!isReady || dialog->hasEnded()) return;
    dialog->isShown = true;
    noteAbout(request.layout, "is shown");
    refresh(*dialog);
    // Taken this late, so that a failed init doesn't use up an answer of the user.
    if (!answer) answer = next(dialogUser().answers[request.layout]).value_or(nullptr);
    waitForEnd(*dialog, answer);
  });
  errors.during([&] { destroy(*dialog); });
  errors.raise();
  return isReady ? dialog->endedWith.value_or(kKDMCancel) : kKDMCancel;
}

}  // namespace host::dialogs
