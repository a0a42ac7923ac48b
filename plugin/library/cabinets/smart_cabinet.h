// Cabinets as shared values, whose entries are read and written by assignment:
//
//   CQS::Cab options;
//   options["count"] = 3;
//   const i32 count = options["count"];
//
// When the host fails, a Cab is thrown whose "text" says "Internal Exception". That is no error of the host:
// whoever uses these classes catches it.
#pragma once

#include <string>

#include "plugin/script/engine/smart_ptr.h"

namespace CQS {

class Cab;
class CabProxy;

// The thrown Cab holds no cabinet when none can be made.
[[noreturn]] void throwInternalException();
[[noreturn]] void throwException(const Cab& exception);

using Text = SmartPtr<_t_QSTextRec, hostQSExtra_TextDup, hostQSExtra_TextDestroy, throwInternalException>;

// Copies share the cabinet.
class Cab
    : public SmartPtr<_t_QSCabinet, hostQSExtra_CabDup, hostQSExtra_CabDestroy, throwInternalException> {
 public:
  // A new empty one.
  Cab();
  Cab(_t_QSCabinet* cabinet, bool adopt, bool owns) : SmartPtr(cabinet, adopt, owns) {}

  CabProxy operator[](const char* key) const;
  // By their entries.
  bool operator==(_t_QSCabinet* other) const;
};

// One key of one cabinet, which it keeps alive.
class CabProxy {
 public:
  CabProxy(const Cab& cabinet, const char* key) : m_key(key), m_cabinet(cabinet) {}
  CabProxy(const CabProxy&) = default;

  // --- writing: a copy replaces the entry. No memory for it is error 2 ---

  CabProxy& operator=(bool value);
  CabProxy& operator=(i32 value);
  CabProxy& operator=(Atom value);
  CabProxy& operator=(double value);
  // Plain or UCS; null is empty.
  CabProxy& operator=(const char* value);
  CabProxy& operator=(const std::string& value);
  CabProxy& operator=(const _t_QSTextRec* value);
  CabProxy& operator=(const _t_QSCabinet* value);
  void setBinary(const void* bytes, i32 size);
  // `destroy`, which may be null, is called when the entry goes.
  void setPointer(const char* typeName, void* pointer, Callback<void(void*)> destroy);
  void setNull();
  // The other one's entry. Nothing changes when that is missing, or a pointer.
  CabProxy& operator=(const CabProxy& other);

  // --- reading: an entry that is missing or of another type is zero, empty or null ---

  operator bool() const;
  operator i32() const;
  operator Atom() const;
  operator double() const;
  operator CabinetType() const;
  operator std::string() const;
  // These two are copies, unless somebody holds the stored one in a smart pointer.
  operator Text() const;
  operator Cab() const;
  // The cabinet's own.
  const void* getBinary(i32* size) const;
  void* getPointer(const char* typeName) const;
  // An entry of the copy: what is written there doesn't reach this cabinet.
  CabProxy operator[](const char* key) const;

 private:
  template <class Signature, class... Arguments>
  auto call(const Operation<Signature>& operation, const Arguments&... arguments) const;
  template <class Signature, class Value, class Release, class... More>
  void handOver(const Operation<Signature>& put, std::unique_ptr<Value, Release> value, More... more);

  std::string m_key;
  Cab m_cabinet;
};

}  // namespace CQS
