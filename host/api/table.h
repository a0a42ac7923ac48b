// Function tables and the typed operations called through them.
//
// An operation is declared once, with its table and slot:
//
//   HOST_OPERATION(Cos, 40, DictGet, CosObj(CosObj dict, Atom key));
//
// and called like a function, `hostCos_DictGet(dict, key)`. The call goes through the entry that is in the
// table at that moment, so a replaced entry reaches every caller. The host fills its tables from the same
// objects (host/core/provide.h).
#pragma once

#include <type_traits>
#include <utility>

#include "host/api/callback.h"
#include "host/api/error.h"
#include "host/api/types.h"

// An array of entries, found by name and version. The host makes and keeps it; selectors start at 1.
struct HostTable {
  u32 version = 0;  // 0xFFFFFFFF: not known
  HostBool usable = 1;
  i32 count = 0;
  AnyCallback* entries = nullptr;  // one more than count, the first is unused

  // The procedure of a selector, to be called with its own signature. An entry that nobody filled raises
  // kErrNotAvailable when called; a selector outside the table raises kErrBadParameter here.
  AnyCallback entry(i32 selector) const {
    if (selector < 1 || selector > count) throw HostError{kErrBadParameter, "table selector"};
    AnyCallback found = entries[selector];
    return found ? found : AnyCallback(&raiseNotAvailable);
  }
  bool provides(i32 selector) const { return selector >= 1 && selector <= count && entries[selector]; }

 private:
  static void raiseNotAvailable() { throw HostError{kErrNotAvailable, "table entry"}; }
};

// What is constant about a table: its request name, the version offered, the pointer that calls go through
// and where the version found is kept. In a plug-in both are set during set-up and import; in the host
// program the pointer stands from the start.
struct TableInfo {
  const char* name;
  u32 offered;
  HostTable** pointer;
  u32* version;
};

template <class Signature>
class Operation;

class OperationBase {
 public:
  constexpr OperationBase(const TableInfo& table, i32 slot, const char* name)
      : table_(&table), slot_(slot), name_(name) {}
  constexpr const TableInfo& table() const { return *table_; }
  constexpr i32 slot() const { return slot_; }
  constexpr const char* name() const { return name_; }

 protected:
  // The entry in place. Raises kErrNotAvailable with the operation's name when there is none.
  AnyCallback entry() const {
    const HostTable* table = *table_->pointer;
    if (!table || !table->provides(slot_)) throw HostError{kErrNotAvailable, name_};
    return table->entries[slot_];
  }

 private:
  const TableInfo* table_;
  i32 slot_;
  const char* name_;
};

template <class Result, class... Arguments>
class Operation<Result(Arguments...)> : public OperationBase {
 public:
  using Signature = Result(Arguments...);
  using OperationBase::OperationBase;

  Result operator()(Arguments... arguments) const { return entry().template as<Signature>()(arguments...); }
  operator Callback<Signature>() const { return entry().template as<Signature>(); }
};

// An operation with a list of arguments that a null pointer ends.
template <class Result, class... Arguments>
class Operation<Result(Arguments..., ...)> : public OperationBase {
 public:
  using Signature = Result(Arguments..., ...);
  using OperationBase::OperationBase;

  template <class... More>
  Result operator()(Arguments... arguments, More... more) const {
    return reinterpret_cast<Signature*>(entry().get())(arguments..., more...);
  }
};

// An operation with a procedure that serves it: how tables are filled, on both sides.
struct Implementation {
  template <class Signature>
  Implementation(const Operation<Signature>& op, std::type_identity_t<Callback<Signature>> procedure)
      : operation(&op), procedure(procedure) {}
  template <class Result, class... Arguments>
  Implementation(const Operation<Result(Arguments..., ...)>& op, Result (*procedure)(Arguments..., ...))
      : operation(&op), procedure(procedure) {}
  const OperationBase* operation;
  AnyCallback procedure;
};

// Declares the table that operations named host<prefix>_… belong to, with its global pointer and version.
#define HOST_TABLE(prefix, requestName, offeredVersion, pointerName, versionName) \
  inline HostTable* pointerName = nullptr;                                        \
  inline u32 versionName = 0;                                                     \
  inline constexpr TableInfo k##prefix##Table { requestName, offeredVersion, &pointerName, &versionName }

#define HOST_OPERATION(prefix, slot, name, ...)                   \
  inline constexpr Operation<__VA_ARGS__> host##prefix##_##name { \
    k##prefix##Table, slot, "host" #prefix "_" #name              \
  }
