#include "host/program/signals.h"

#include <sys/prctl.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstddef>
#include <string_view>
#include <tuple>

#include "host/core/leftovers.h"
#include "host/program/failure.h"

namespace {

std::atomic<void (*)()> undoing = nullptr, redoing = nullptr;
int failedStatus = 1;

void callIfThere(const std::atomic<void (*)()>& action) {
  if (const auto call = action.load()) call();
}

void tidyUp() {
  callIfThere(undoing);
  host::removeTemporaryFiles();
}

// Lets a signal through that was raised in its own handler.
void deliver(int signal) {
  sigset_t raised;
  sigemptyset(&raised);
  sigaddset(&raised, signal);
  sigprocmask(SIG_UNBLOCK, &raised, nullptr);
  sigprocmask(SIG_BLOCK, &raised, nullptr);
}

// By the signal itself, so that a shell knows to stop its loop too. It doesn't end the first process of a
// container, which must do so as a shell would report it.
void tidyUpAndEnd(int signal) {
  tidyUp();
  std::signal(signal, SIG_DFL);
  std::raise(signal);
  deliver(signal);
  _exit(128 + signal);
}

void goOn(int) { callIfThere(redoing); }

// By the signal itself, which stops only what a shell can continue.
void undoAndStop(int signal) {
  callIfThere(undoing);
  struct sigaction stopping {};
  stopping.sa_handler = SIG_DFL;
  struct sigaction tidying {};
  sigaction(signal, &stopping, &tidying);
  std::raise(signal);
  deliver(signal);  // it stops here
  sigaction(signal, &tidying, nullptr);
  goOn(signal);
}

void say(std::string_view text) { std::ignore = write(STDERR_FILENO, text.data(), text.size()); }

// The libraries between here and the file know no other way to fail: without memory they crash.
void tidyUpAndFail(int signal) {
  tidyUp();
  say("verane: ");
  if (signal == SIGPROF || signal == SIGXCPU) {
    say(kTooMuchWork);
    say(host::Purpose::current());
    say(".\n");
  } else {
    say("It failed, perhaps for want of memory.\n");
  }
  _exit(failedStatus);
}

void handle(int signal, void (*handler)(int)) {
  struct sigaction before {};
  sigaction(signal, nullptr, &before);
  // What nohup or a shell has us ignore stays ignored, and a debugging tool keeps what it handles.
  if (before.sa_handler != SIG_DFL) return;
  struct sigaction tidying {};
  tidying.sa_handler = handler;
  tidying.sa_flags = SA_ONSTACK | SA_RESTART;
  sigfillset(&tidying.sa_mask);
  sigaction(signal, &tidying, nullptr);
}

}  // namespace

void tidyUpAtSignals(int failed) {
  failedStatus = failed;
  prctl(PR_SET_DUMPABLE, 0);
  // A crash may be that of a full stack.
  alignas(std::max_align_t) static char stack[1 << 16];
  const stack_t other{.ss_sp = stack, .ss_flags = 0, .ss_size = sizeof stack};
  sigaltstack(&other, nullptr);
  for (const int signal : {SIGHUP, SIGINT, SIGQUIT, SIGTERM}) handle(signal, tidyUpAndEnd);
  handle(SIGTSTP, undoAndStop);
  handle(SIGCONT, goOn);
  for (const int signal : {SIGABRT, SIGBUS, SIGFPE, SIGILL, SIGSEGV, SIGPROF, SIGXCPU})
    handle(signal, tidyUpAndFail);
  for (const int signal : {SIGPIPE, SIGXFSZ}) std::signal(signal, SIG_IGN);
}

UndoAtSignal::UndoAtSignal(void (*undo)(), void (*redo)()) {
  undoing = undo;
  redoing = redo;
}

UndoAtSignal::~UndoAtSignal() { undoing = redoing = nullptr; }
