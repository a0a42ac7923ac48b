// The temporary files of this process, for an end at which no destructor runs.
#pragma once

#include <csignal>
#include <string>

namespace host {

// From before a temporary file is made until it is noted, no signal's handler runs.
class NewTemporaryFile {
 public:
  NewTemporaryFile();
  ~NewTemporaryFile();
  NewTemporaryFile(const NewTemporaryFile&) = delete;

  void note(const std::string& path) const;

 private:
  sigset_t blockedBefore_{};
};

// Those that still have the name that they were made with. May be called by a signal's handler.
void removeTemporaryFiles() noexcept;

}  // namespace host
