// A document as a signature left it, to be compared with what it is now.
#pragma once

#include "plugin/core/guard.h"
#include "plugin/core/verane.h"

// Lives on the stack of the comparison. No document when no revision ends there, or when it can't be opened.
class SignedCopy {
 public:
  SignedCopy(_t_PDDoc* document, i64 end) : m_copy(gpMain->OpenRevisionCopy(document, end)) {}
  SignedCopy(const SignedCopy&) = delete;
  ~SignedCopy() {
    if (m_copy) guard([this] { gpMain->RemoveDocFromCache(m_copy); }, swallow);
  }
  _t_PDDoc* get() const { return m_copy; }

 private:
  _t_PDDoc* const m_copy;
};
