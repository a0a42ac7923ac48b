#include "host/viewer/idle.h"

#include <algorithm>
#include <vector>

#include "host/api/view.h"
#include "host/core/first_error.h"
#include "host/core/notifications.h"
#include "host/core/provide.h"
#include "host/viewer/registry.h"

namespace host {
namespace {

struct IdleProcedure {
  Callback<void(void* data)> procedure;
  void* data = nullptr;
  u32 period = 0;
  u64 since = 0;  // tick of its registration or last run
  u64 serial = 0;
  bool isRunning = false;

  bool isDue(u64 now) const { return !isRunning && now - since >= std::max(period, 1u); }
};

u64 ticks = 0;
std::vector<IdleProcedure>& procedures() {
  static std::vector<IdleProcedure> all;
  return all;
}

template <class Test>
IdleProcedure* find(Test test) {
  const auto found = std::find_if(procedures().begin(), procedures().end(), test);
  return found == procedures().end() ? nullptr : &*found;
}

void registerIdleProc(Callback<void(void*)> procedure, void* data, u32 period) {
  static u64 serial = 0;
  if (!procedure) return;
  const auto isSame = [&](const IdleProcedure& one) {
    return one.procedure == procedure && one.data == data;
  };
  if (IdleProcedure* known = find(isSame))
    known->period = period;
  else
    procedures().push_back({procedure, data, period, ticks, ++serial});
}

void unregisterIdleProc(Callback<void(void*)> procedure, void* data) {
  std::erase_if(procedures(),
                [&](const IdleProcedure& one) { return one.procedure == procedure && one.data == data; });
}

void registerNotification(i32 number, ExtID extension, AnyCallback procedure, void* data) {
  if (procedure) addNotificationHandler(number, {extension, procedure, data});
}
void unregisterNotification(i32 number, ExtID extension, AnyCallback procedure, void* data) {
  removeNotificationHandler(number, {extension, procedure, data});
}

const Provided provided{{hostQuenView_RegisterIdleProc, registerIdleProc},
                        {hostQuenView_UnregisterIdleProc, unregisterIdleProc},
                        {hostQuenView_RegisterNotification, registerNotification},
                        {hostQuenView_UnregisterNotification, unregisterNotification}};

const WhenExtensionGone whenGone([](const Extension& extension) {
  std::erase_if(procedures(), [&](const IdleProcedure& one) { return owns(extension, one.procedure); });
});

}  // namespace

bool passIdleTime() {
  ++ticks;
  std::vector<u64> due;
  for (const IdleProcedure& one : procedures())
    if (one.isDue(ticks)) due.push_back(one.serial);
  FirstError errors;
  for (u64 serial : due) {
    const auto isIt = [&](const IdleProcedure& one) { return one.serial == serial; };
    IdleProcedure* one = find(isIt);
    if (!one || !one->isDue(ticks)) continue;  // it has gone, or a dialog's turn ran it meanwhile
    one->since = ticks;
    one->isRunning = true;
    errors.during([run = *one] { run.procedure(run.data); });
    if (IdleProcedure* still = find(isIt)) still->isRunning = false;
  }
  errors.raise();
  return !procedures().empty();
}

}  // namespace host
