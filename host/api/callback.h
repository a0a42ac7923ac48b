// Procedures handed over a table: one machine word each, typed, comparable.
#pragma once

#include <cstddef>
#include <type_traits>

template <class Signature>
class Callback;

// Holds a procedure of exactly this signature, or null. Bare procedures and lambdas without captures fit;
// one that answers another type doesn't compile.
template <class Result, class... Arguments>
class Callback<Result(Arguments...)> {
 public:
  using Procedure = Result (*)(Arguments...);

  constexpr Callback() = default;
  constexpr Callback(std::nullptr_t) {}
  template <class F>
  requires std::is_convertible_v<F, Procedure>
  constexpr Callback(F procedure) : procedure_(procedure) {}

  Result operator()(Arguments... arguments) const { return procedure_(arguments...); }
  constexpr explicit operator bool() const { return procedure_ != nullptr; }
  constexpr Procedure get() const { return procedure_; }
  friend constexpr bool operator==(Callback, Callback) = default;

 private:
  Procedure procedure_ = nullptr;
};

// A procedure of any signature, for table entries and for operations that take several. Whoever calls it
// names the signature: `callback.as<HostBool(void*)>()(data)`.
class AnyCallback {
 public:
  constexpr AnyCallback() = default;
  constexpr AnyCallback(std::nullptr_t) {}
  template <class Result, class... Arguments>
  AnyCallback(Result (*procedure)(Arguments...)) : procedure_(reinterpret_cast<void (*)()>(procedure)) {}
  template <class Result, class... Arguments>
  AnyCallback(Result (*procedure)(Arguments..., ...)) : procedure_(reinterpret_cast<void (*)()>(procedure)) {}
  template <class Signature>
  AnyCallback(Callback<Signature> callback) : AnyCallback(callback.get()) {}

  template <class Signature>
  Callback<Signature> as() const {
    return reinterpret_cast<Signature*>(procedure_);
  }
  void (*get() const)() { return procedure_; }
  explicit operator bool() const { return procedure_ != nullptr; }
  friend bool operator==(AnyCallback, AnyCallback) = default;

 private:
  void (*procedure_)() = nullptr;
};
