/*
 * Keeps the handlers of each notification number in one shared map, in order of registration.
 * notify walks a copy of a list and asks again before each call whether the handler is still
 * registered.
 */
#include "host/core/notifications.h"

#include <algorithm>
#include <map>

namespace host {
namespace {

std::map<i32, std::vector<NotificationHandler>>& handlers() {
  static std::map<i32, std::vector<NotificationHandler>> all;
  return all;
}

}  // namespace

void addNotificationHandler(i32 number, const NotificationHandler& handler) {
  handlers()[number].push_back(handler);
}

void removeNotificationHandler(i32 number, const NotificationHandler& handler) {
  auto& list = handlers()[number];
  // Takes out one entry: a handler that was added twice needs two removals.
  auto at = std::find(list.begin(), list.end(), handler);
  if (at != list.end()) list.erase(at);
}

void dropNotificationHandlersOf(ExtID extension) {
  for (auto& [number, list] : handlers())
    std::erase_if(list, [&](const NotificationHandler& handler) { return handler.extension == extension; });
}

// Returned by value, so handlers may change the list while notify walks it.
std::vector<NotificationHandler> notificationHandlers(i32 number) { return handlers()[number]; }

bool isNotificationHandler(i32 number, const NotificationHandler& handler) {
  const auto& list = handlers()[number];
  return std::find(list.begin(), list.end(), handler) != list.end();
}

}  // namespace host
