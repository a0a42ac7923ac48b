// A file descriptor of the system, closed at the end.
#pragma once

#include <unistd.h>

#include <string>
#include <utility>

#include "host/api/types.h"

namespace host {

class Descriptor {
 public:
  explicit Descriptor(int number) : number_(number) {}
  Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
  Descriptor& operator=(Descriptor&& other) noexcept {
    std::swap(number_, other.number_);
    return *this;
  }
  ~Descriptor() {
    if (number_ >= 0) ::close(number_);
  }
  int get() const { return number_; }
  int release() { return std::exchange(number_, -1); }

 private:
  int number_;
};

// Opens a file and nothing else: a pipe or device could keep us waiting for ever. The mode is a FileMode;
// raises the file error that hindered it.
Descriptor openDescriptor(const std::string& path, u16 mode);

// Leads to what is open under this number, whatever its own name is or has become.
inline std::string pathOfDescriptor(int number) { return "/proc/self/fd/" + std::to_string(number); }

}  // namespace host
