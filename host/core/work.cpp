#include "host/core/work.h"

#include "host/api/error.h"

namespace host {

constinit WorkBudget work;
constinit const char* Purpose::current_ = "read the file";

void WorkBudget::refuse() {
  left_ = -1;
  throw HostError{kErrFailed, "it takes too much work to read"};
}

}  // namespace host
