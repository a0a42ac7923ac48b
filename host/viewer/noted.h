// Operations that this host only notes down: each call becomes a line of the journal, with its arguments, and
// answers 0.
#pragma once

#include <string>
#include <type_traits>

#include "host/api/view_records.h"
#include "host/core/journal.h"
#include "host/core/provide.h"

namespace host {

// How an argument stands in the journal: texts in quotes, rectangles by their sides, objects by number.
std::string described(i64 number);
std::string described(double number);
std::string described(Atom name);
std::string described(const char* text);
std::string described(const _t_QSTextRec* text);
std::string described(const QVRect* rect);
std::string described(const oldQVRect* rect);
std::string described(CosObj object);
std::string described(_t_QVDoc* document);
std::string described(_t_QVIconBundleRec6* icon);
std::string described(const void* other);

template <class Argument>
std::string describedAs(Argument argument) {
  if constexpr (std::is_integral_v<Argument>) {
    return described(static_cast<i64>(argument));
  } else if constexpr (std::is_convertible_v<Argument, AnyCallback>) {
    return argument ? "procedure" : "null";
  } else {
    return described(argument);
  }
}

template <class... Arguments>
void noteCall(const char* operation, Arguments... arguments) {
  std::string line = operation;
  ((line += ' ', line += describedAs(arguments)), ...);
  note(std::move(line));
}

template <class Signature>
struct Noting;
template <class Result, class... Arguments>
struct Noting<Result(Arguments...)> {
  template <const auto& operation>
  static Result call(Arguments... arguments) {
    noteCall(operation.name(), arguments...);
    return Result();
  }
};

// An entry for the list of provided operations.
template <const auto& operation>
Provided::Entry noted() {
  using Signature = typename std::remove_cvref_t<decltype(operation)>::Signature;
  return {operation, &Noting<Signature>::template call<operation>};
}

}  // namespace host
