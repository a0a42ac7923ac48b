// What the user does next. There is no screen: whatever the host would ask, these queues answer.
#pragma once

#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "host/api/types.h"

namespace host {

struct User {
  struct AlertAnswer {
    i32 button = 0;
    bool ticksBox = false;
  };
  std::deque<AlertAnswer> alerts;
  std::deque<std::optional<std::string>> answers;  // file names, passwords, names; none: cancelled
  std::deque<std::optional<std::string>> menuChoices;
  std::deque<QVRect> drags;
  std::optional<i32> pollsBeforeCancel;

  std::vector<std::string> alertsRead;  // their messages
};

User& user();

// The next entry of a queue, if there is one.
template <class Entry>
std::optional<Entry> next(std::deque<Entry>& queue) {
  if (queue.empty()) return std::nullopt;
  Entry entry = std::move(queue.front());
  queue.pop_front();
  return entry;
}
// The next answer; none when the user cancels.
inline std::optional<std::string> nextAnswer() { return next(user().answers).value_or(std::nullopt); }

}  // namespace host
