// How much work a run may have with the files that it reads. A small file can ask for endless work: by an
// object that is needed again and again, or data that unpack to a thousandfold. So whoever reaches, reads,
// unpacks or copies something pays before, out of one budget for all documents.
#pragma once

#include <ctime>
#include <utility>

#include "host/api/types.h"

namespace host {

// What it costs to reach an object that was read before.
inline constexpr i64 kReached = 8;

class WorkBudget {
 public:
  // The user opens a file of this size, or has a script save one. Copies don't count. What is spent stays so.
  void growFor(i64 fileSize) {
    if (!isSpent()) left_ += kForEachByte * fileSize;
  }

  // Bytes to be read, unpacked or copied. Raises kErrFailed when too little is left, and then at every call:
  // those who carry on after an error soon come to their end.
  void spend(i64 bytes) {
    left_ -= bytes;
    if (left_ < 0) refuse();
  }
  // Spends all that is left: for what no honest file has.
  [[noreturn]] void refuse();
  // Nothing that was found out since is to be believed.
  bool isSpent() const { return left_ < 0; }

 private:
  friend class TimedWork;
  static constexpr i64 kForAnyFile = i64{1} << 29, kForEachByte = 1536;

  i64 left_ = kForAnyFile;
};

extern WorkBudget work;

// What a library does that nobody can ask to pay before: it costs the time that it computes, but for what is
// free. Where that is more than is left, SIGPROF ends the program, since nothing else stops the library. One
// at a time.
class TimedWork {
 public:
  // Honest pages take less, also scans in JPEG 2000 or in colour while the machine is busy. They are free, so
  // that long documents can be drawn: the size of a file doesn't tell how many of its pages share a large
  // picture.
  static constexpr i64 kOfAPage = 2'000'000, kNothing = 0;

  explicit TimedWork(i64 freeMicroseconds = kOfAPage);
  ~TimedWork();
  TimedWork(const TimedWork&) = delete;

 private:
  const std::clock_t begin_;
  const i64 free_;
};

// Lives as long as the work that the person is told of when it turns out to be too much.
class Purpose {
 public:
  // Behind "It takes too much work to ".
  explicit Purpose(const char* words) : outer_(std::exchange(current_, words)) {}
  ~Purpose() {
    if (!work.isSpent()) current_ = outer_;
  }
  Purpose(const Purpose&) = delete;
  static const char* current() { return current_; }

 private:
  static constinit const char* current_;
  const char* outer_;
};

}  // namespace host
