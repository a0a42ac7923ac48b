#include "host/core/leftovers.h"

#include <unistd.h>

#include <vector>

namespace host {
namespace {

// Never destroyed: a signal may come while the program ends. The names are random, so those of files that
// are gone can stay.
std::vector<std::string>* made = nullptr;

}  // namespace

WithoutSignals::WithoutSignals() {
  sigset_t all;
  sigfillset(&all);
  sigprocmask(SIG_BLOCK, &all, &blockedBefore_);
}

WithoutSignals::~WithoutSignals() { sigprocmask(SIG_SETMASK, &blockedBefore_, nullptr); }

void NewTemporaryFile::note(const std::string& path) const {
  if (!made) made = new std::vector<std::string>;
  made->push_back(path);
}

void removeTemporaryFiles() noexcept {
  if (!made) return;
  for (const std::string& path : *made) unlink(path.c_str());
}

}  // namespace host
