// Errors, atoms and callback handles of the "Core" table.
#include "host/api/core.h"

#include <deque>
#include <exception>
#include <new>
#include <string>
#include <string_view>
#include <unordered_map>

#include "host/core/provide.h"

namespace host {
namespace {

// --- errors --------------------------------------------------------------------------------------

i32 lastHandled = 0;

void raise(i32 code) {
  lastHandled = code;
  throw HostError{code, nullptr};
}

i32 codeOf(const std::exception_ptr& error) {
  try {
    std::rethrow_exception(error);
  } catch (const HostError& hostError) {
    return hostError.code;
  } catch (const std::bad_alloc&) {
    return kErrOutOfMemory;
  } catch (...) {
    return kErrGeneral;
  }
}

// The language knows which error is being handled, also when others came and went meanwhile.
i32 getExceptionErrorCode() {
  if (const std::exception_ptr current = std::current_exception()) lastHandled = codeOf(current);
  return lastHandled;
}

// --- atoms ---------------------------------------------------------------------------------------

constexpr std::string_view kEndOfAtom{"\0\0\0", 3};  // so that each can be read as UTF-16 too

struct Atoms {
  std::deque<std::string> strings;  // of atom n at n - 1; never moves
  std::unordered_map<std::string_view, Atom> numbers;
};

Atoms& atoms() {
  static auto& all = *new Atoms;
  return all;
}

std::string_view bytesOf(const char* string) {
  const std::string_view plain = string;
  if (!plain.starts_with("\xFE\xFF")) return plain;
  size_t length = 2;
  while (string[length] || string[length + 1]) length += 2;
  return {string, length};
}

Atom atomFromString(const char* string) {
  if (!string) return kNoAtom;
  auto& [strings, numbers] = atoms();
  const std::string_view bytes = bytesOf(string);
  if (auto at = numbers.find(bytes); at != numbers.end()) return at->second;
  if (Atom(strings.size() + 1) == kNoAtom) strings.emplace_back(kEndOfAtom);
  std::string& kept = strings.emplace_back(bytes);
  kept += kEndOfAtom;
  const Atom atom{u32(strings.size())};
  numbers.emplace(std::string_view(kept).substr(0, bytes.size()), atom);
  return atom;
}

HostBool atomExistsForString(const char* string) {
  return string && atoms().numbers.contains(bytesOf(string));
}

const char* atomGetString(Atom atom) {
  const auto& strings = atoms().strings;
  const size_t index = size_t(atom) - 1;
  return index < strings.size() ? strings[index].c_str() : kEndOfAtom.data();
}

// --- callbacks -----------------------------------------------------------------------------------

AnyCallback newCallback(ExtID, AnyCallback procedure) { return procedure; }
void destroyCallback(AnyCallback) {}

const Provided provided{
    {hostCore_Raise, raise},
    {hostCore_GetExceptionErrorCode, getExceptionErrorCode},
    {hostCore_AtomFromString, atomFromString},
    {hostCore_AtomExistsForString, atomExistsForString},
    {hostCore_AtomGetString, atomGetString},
    {hostCore_NewCallback, newCallback},
    {hostCore_DestroyCallback, destroyCallback},
};

}  // namespace
}  // namespace host
