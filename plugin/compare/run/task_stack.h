// The work that a comparison has before it, in pieces short enough for one idle call. What a task pushes is
// done before all that was waiting, as if the task had called it.
#pragma once

#include <algorithm>
#include <functional>
#include <iterator>
#include <vector>

#include "host/api/types.h"

class TaskStack {
 public:
  using Task = std::function<void()>;

  // To be done in this order.
  void push(std::vector<Task> tasks) { std::move(tasks.rbegin(), tasks.rend(), std::back_inserter(m_tasks)); }
  // One task for each number from `first` to below `end`.
  void pushEach(i32 first, i32 end, std::function<void(i32)> task) {
    if (first < end) push({[=] { task(first); }, [=, this] { pushEach(first + 1, end, task); }});
  }
  // Again and again, as long as it answers true.
  void pushWhile(std::function<bool()> task) {
    push({[=, this] {
      if (task()) pushWhile(task);
    }});
  }

  bool empty() const { return m_tasks.empty(); }
  void clear() { m_tasks.clear(); }
  void runNext() {
    const Task task = std::move(m_tasks.back());
    m_tasks.pop_back();
    task();
  }

 private:
  std::vector<Task> m_tasks;
};
