// Notifications: whoever changes something tells everybody who asked, inside that change.
#pragma once

#include <vector>

#include "host/api/callback.h"
#include "host/api/core.h"
#include "host/api/types.h"
#include "host/core/first_error.h"

namespace host {

struct NotificationHandler {
  ExtID extension = 0;
  AnyCallback procedure;
  void* data = nullptr;
  friend bool operator==(const NotificationHandler&, const NotificationHandler&) = default;
};

void addNotificationHandler(i32 number, const NotificationHandler& handler);
// Removes the handler that is equal in everything; nothing when there is none.
void removeNotificationHandler(i32 number, const NotificationHandler& handler);
void dropNotificationHandlersOf(ExtID extension);

// The handlers in order of registration, and whether one is still registered.
std::vector<NotificationHandler> notificationHandlers(i32 number);
bool isNotificationHandler(i32 number, const NotificationHandler& handler);

// Calls every handler with the arguments and its own data, also when one raises; then the first error goes
// to the caller. Handlers may come and go meanwhile: new ones are not called, removed ones neither.
// Name the argument types when they differ from what the notification says: notify<_t_PDDoc*, i32>(…).
template <class... Arguments>
void notify(i32 number, Arguments... arguments) {
  FirstError errors;
  for (const NotificationHandler& handler : notificationHandlers(number)) {
    if (!isNotificationHandler(number, handler)) continue;
    errors.during(
        [&] { handler.procedure.template as<void(Arguments..., void*)>()(arguments..., handler.data); });
  }
  errors.raise();
}

// Runs the change and tells about it afterwards, also when it failed: with the host's code, 0 when it didn't.
template <class Change, class Tell>
void changeAndTell(Change change, Tell tell) {
  try {
    change();
  } catch (...) {
    const i32 code = hostCore_GetExceptionErrorCode();
    tell(code ? code : i32{kErrGeneral});
    throw;
  }
  tell(0);
}

}  // namespace host
