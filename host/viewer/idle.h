// Procedures that run while nothing else does.
#pragma once

namespace host {

// One turn of the event loop: the clock moves by 1/60 s, and every procedure that is due runs once. Modal
// dialogs make such turns too. All of them run, then the first error is raised. False when none is
// registered, and so nothing will come of waiting on.
bool passIdleTime();

// The application is busy while one lives.
class ModalLoop {
 public:
  ModalLoop() { ++count_; }
  ~ModalLoop() { --count_; }
  ModalLoop(const ModalLoop&) = delete;
  ModalLoop& operator=(const ModalLoop&) = delete;

  static bool isRunning() { return count_ > 0; }

 private:
  static inline int count_ = 0;
};

}  // namespace host
