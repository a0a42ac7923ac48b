// What scripts give to the host's own members, read strictly: a mistake is script error 1, whose message
// begins with the name of what is wrong.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "host/script/engine.h"

namespace host::script {

[[noreturn]] inline void refuse(const std::string& name, const std::string& what) {
  throw ScriptError{kScriptBadArgument, name + " " + what};
}

// A finite number, or a text that reads as one.
std::optional<double> numberIn(const Value& value);

// All numbers of an array, those in arrays inside it too, as points and quads are given. Nothing for anything
// else, or when something in it is no number.
std::optional<std::vector<double>> numbersIn(const Value& value);

// Pages count from 0.
i32 pageIn(_t_PDDoc* document, const Value& value, const char* name);

}  // namespace host::script
