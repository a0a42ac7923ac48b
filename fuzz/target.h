// What the targets share. A target gets outside bytes and does with them what the program would. An error of
// the host is a good answer; a crash, an endless loop, memory without limit or a broken promise is not.
#pragma once

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

#include "host/api/error.h"
#include "host/api/types.h"
#include "host/core/files.h"

extern "C" int LLVMFuzzerTestOneInput(const u8* data, size_t size);

// Whether the host had no error to report.
template <class Action>
bool succeeds(Action action) {
  try {
    action();
    return true;
  } catch (const HostError&) {
    return false;
  }
}

inline void require(bool holds, const char* promise) {
  if (holds) return;
  std::fprintf(stderr, "Broken promise: %s\n", promise);
  std::abort();
}

// A folder that goes with the process.
class Folder {
 public:
  Folder() : path_(host::temporaryFolder() + "/fuzz-XXXXXX") {
    if (!mkdtemp(path_.data())) std::abort();
  }
  ~Folder() {
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
  }
  std::string path(const char* name) const { return path_ + "/" + name; }
  std::string write(const char* name, std::string_view bytes) const {
    std::ofstream(path(name), std::ios::binary)
        .write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    return path(name);
  }

 private:
  std::string path_;
};

inline std::string_view text(const u8* data, size_t size) {
  return {reinterpret_cast<const char*>(data), size};
}
