// One run of a comparison. It does the tasks, all at once or one for each idle call, and ends exactly once,
// whatever happens: with the result shown, or with nothing left of it and at most one alert.
#pragma once

#include <optional>

#include "plugin/compare/run/comparison.h"
#include "plugin/compare/run/page_watch.h"

class CompareRun : public std::enable_shared_from_this<CompareRun> {
 public:
  enum class Aim {
    kShow,    // the host is told, and the result gets a window
    kAnswer,  // the caller asks whether all is the same
    kKeep,    // the caller goes on with it, and may run it again; a failure stays in the log
  };
  using Make = std::function<std::shared_ptr<Comparison>()>;

  // Clears the error log, has the comparison made, and runs it. True when it has succeeded or, with a dialog
  // in its parameters, has begun. Never raises.
  static bool Start(Aim aim, const Make& make);

  void Cancel();

 private:
  enum class State { kWorking, kCancelled, kFailed, kSucceeded };

  explicit CompareRun(Aim aim) : m_aim(aim) {}

  template <class Work>
  void attempt(Work work);
  void begin(const Make& make);
  void step();
  static void idleProc(void* run);
  static void applicationWillEnd(void* run);

  void FinishCompareOperation();
  void tellHost() const;
  void OpenResultDocCB();
  void settle();
  void release();

  const Aim m_aim;
  State m_state = State::kWorking;
  bool m_isInTask = false;
  std::shared_ptr<Comparison> m_comparison;
  std::optional<PageWatch> m_pages;
  TaskStack m_tasks;
  CompareProgressDialog* m_dialog = nullptr;  // while it waits for the end
  std::shared_ptr<CompareRun> m_self;         // while it is registered with the host
};
