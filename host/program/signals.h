// Signals that end the program, such as that of Ctrl-C.
#pragma once

// From now on they remove the temporary files first. A crash, or a calculation beyond its limit, says so and
// ends with this status. A write to a broken pipe, or beyond the limit for the size of files, fails like any
// other instead of ending the program.
void tidyUpAtSignals(int failed);

// While it lives they call this too. It may do only what a signal's handler may. One at a time.
class UndoAtSignal {
 public:
  explicit UndoAtSignal(void (*undo)());
  ~UndoAtSignal();
  UndoAtSignal(const UndoAtSignal&) = delete;
};
