// Steps that must all be taken, whichever of them raises.
#pragma once

#include <exception>

namespace host {

// Takes every step; the first error waits until it is asked for.
class FirstError {
 public:
  template <class Step>
  void during(Step step) {
    try {
      step();
    } catch (...) {
      if (!first_) first_ = std::current_exception();
    }
  }
  void raise() const {
    if (first_) std::rethrow_exception(first_);
  }

 private:
  std::exception_ptr first_;
};

}  // namespace host
