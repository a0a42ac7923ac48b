/*
 * Holds the work budget and charges library calls to it by processor time, with a timer that ends
 * the program when the budget can't cover them.
 */
#include "host/core/work.h"

#include <sys/time.h>

#include <algorithm>

#include "host/api/error.h"

namespace host {
namespace {

// So many bytes are read, unpacked or copied meanwhile.
constexpr i64 kInMicrosecond = 32;
static_assert(CLOCKS_PER_SEC == 1'000'000);

void endProgramAfter(i64 microseconds) {
  constexpr i64 kSecond = 1'000'000;
  const itimerval timer{.it_interval = {}, .it_value = {microseconds / kSecond, microseconds % kSecond}};
  setitimer(ITIMER_PROF, &timer, nullptr);
}

}  // namespace

constinit WorkBudget work;
constinit const char* Purpose::current_ = "read the file";

void WorkBudget::refuse() {
  left_ = -1;
  throw HostError{kErrFailed, "it takes too much work to read"};
}

TimedWork::TimedWork(i64 freeMicroseconds) : begin_(std::clock()), free_(freeMicroseconds) {
  // Raises before the timer is set when not even one microsecond can be paid.
  work.spend(kInMicrosecond);
  endProgramAfter(work.left_ / kInMicrosecond + free_ + 1);  // 0 would be never
}

TimedWork::~TimedWork() {
  endProgramAfter(0);
  // Subtracted directly, since spend could raise and a destructor must not. With nothing free, 100
  // microseconds cost 3200; a negative rest makes the next spend raise.
  work.left_ -= kInMicrosecond * std::max<i64>(std::clock() - begin_ - free_, 0);
}

}  // namespace host
