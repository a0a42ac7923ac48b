// Signals that end or stop the program, such as those of Ctrl-C and Ctrl-Z.
#pragma once

// From now on those that end it remove the temporary files first. None leaves a core file, which would hold
// the password and the key. A crash, or a calculation beyond its limit, says so and ends with this status. A
// write to a broken pipe, or beyond the limit for the size of files, fails like any other instead of ending
// the program.
void tidyUpAtSignals(int failed);

// While it lives they call `undo` too, and `redo` when a stopped program goes on, perhaps in the background
// and more than once. Both may do only what a signal's handler may. One at a time.
class UndoAtSignal {
 public:
  explicit UndoAtSignal(void (*undo)(), void (*redo)() = nullptr);
  ~UndoAtSignal();
  UndoAtSignal(const UndoAtSignal&) = delete;
};
