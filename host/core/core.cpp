// Errors and atoms of the "Core" table.
#include <cstring>
#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>

#include "host/api/core.h"
#include "host/core/provide.h"

namespace host {
namespace {

void raise(i32 code) { throw HostError{code, nullptr}; }

const Provided provided{{hostCore_Raise, raise}};

}  // namespace
}  // namespace host
