// The temporary files of this process, for an end at which no destructor runs.
#pragma once

#include <csignal>
#include <string>

namespace host {

// While it lives, no signal's handler runs.
class WithoutSignals {
 public:
  WithoutSignals();
  ~WithoutSignals();
  WithoutSignals(const WithoutSignals&) = delete;

 private:
  sigset_t blockedBefore_{};
};

// From before a temporary file is made until it is noted.
class NewTemporaryFile : WithoutSignals {
 public:
  void note(const std::string& path) const;
};

// Those that still have the name that they were made with. May be called by a signal's handler.
void removeTemporaryFiles() noexcept;

}  // namespace host
