// A numbered preference of the viewer that has another value for the time of one operation.
#pragma once

#include "host/api/view.h"
#include "plugin/foundation/base/guard.h"

template <class Value>
class CVeraneTempPref {
 public:
  CVeraneTempPref(i32 number, Value value)
      : m_number(number), m_before(static_cast<Value>(hostQuenView_GetPref(number))) {
    hostQuenView_SetPref(number, value);
  }
  CVeraneTempPref(const CVeraneTempPref&) = delete;
  ~CVeraneTempPref() {
    guard([&] { hostQuenView_SetPref(m_number, m_before); }, swallow);
  }

 private:
  const i32 m_number;
  const Value m_before;
};
