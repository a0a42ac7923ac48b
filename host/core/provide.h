// How the host fills its tables: each file that implements operations ends with one list of them.
//
//   const Provided provided{{hostCos_DictGet, dictGet}, {hostCos_DictPut, dictPut}};
#pragma once

#include <initializer_list>
#include <type_traits>

#include "host/api/table.h"

namespace host {

class Provided {
 public:
  struct Entry {
    template <class Signature>
    Entry(const Operation<Signature>& op, std::type_identity_t<Callback<Signature>> procedure)
        : operation(&op), procedure(procedure) {}
    template <class Result, class... Arguments>
    Entry(const Operation<Result(Arguments..., ...)>& op, Result (*procedure)(Arguments..., ...))
        : operation(&op), procedure(procedure) {}
    const OperationBase* operation;
    AnyCallback procedure;
  };

  // Puts the procedures into their tables, which are made when new, and sets the global table pointers.
  Provided(std::initializer_list<Entry> entries);
};

}  // namespace host
