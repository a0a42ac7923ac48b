// A file descriptor of the system, closed at the end.
#pragma once

#include <unistd.h>

#include <string>
#include <utility>

namespace host {

class Descriptor {
 public:
  explicit Descriptor(int number) : number_(number) {}
  Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
  ~Descriptor() {
    if (number_ >= 0) ::close(number_);
  }
  int get() const { return number_; }
  int release() { return std::exchange(number_, -1); }

 private:
  int number_;
};

// Leads to what is open under this number, whatever its own name is or has become.
inline std::string pathOfDescriptor(int number) { return "/proc/self/fd/" + std::to_string(number); }

}  // namespace host
