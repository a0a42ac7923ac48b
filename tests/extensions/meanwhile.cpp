// For LD_PRELOAD. Runs the command in MEANWHILE before the program calls fsync() for the first time: it has
// read its files by then, though not for the last time, and no result has got its name.
#include <sys/syscall.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

extern "C" __attribute__((visibility("default"))) int fsync(int file) {
  if (const char* const command = std::getenv("MEANWHILE")) {
    const std::string text = command;
    unsetenv("MEANWHILE");
    unsetenv("LD_PRELOAD");
    if (std::system(text.c_str()) != 0) std::abort();
  }
  return static_cast<int>(syscall(SYS_fsync, file));
}
