#include "host/program/signals.h"

#include <atomic>
#include <csignal>

#include "host/core/leftovers.h"

namespace {

std::atomic<void (*)()> undoing = nullptr;

// By the signal itself in the end, so that a shell knows to stop its loop too.
void tidyUpAndEnd(int signal) {
  if (const auto undo = undoing.load()) undo();
  host::removeTemporaryFiles();
  std::signal(signal, SIG_DFL);
  std::raise(signal);
}

}  // namespace

void tidyUpAtSignals() {
  struct sigaction tidying {};
  tidying.sa_handler = tidyUpAndEnd;
  sigfillset(&tidying.sa_mask);
  for (const int signal : {SIGHUP, SIGINT, SIGQUIT, SIGTERM}) {
    struct sigaction before {};
    sigaction(signal, nullptr, &before);
    // What nohup or a shell has us ignore stays ignored.
    if (before.sa_handler != SIG_IGN) sigaction(signal, &tidying, nullptr);
  }
  for (const int signal : {SIGPIPE, SIGXFSZ}) std::signal(signal, SIG_IGN);
}

UndoAtSignal::UndoAtSignal(void (*undo)()) { undoing = undo; }

UndoAtSignal::~UndoAtSignal() { undoing = nullptr; }
