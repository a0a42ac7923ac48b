// A document as a signature left it, to be compared with what it is now.
#pragma once

#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/model/document.h"

// Lives on the stack of the comparison. No document when no revision ends there, or when it can't be opened.
class SignedCopy {
 public:
  SignedCopy(CVeraneDocument* document, i64 end)
      : m_copy(document->VerifyEOF(end) ? document->BuildDocCopy(end, true) : nullptr) {}
  SignedCopy(const SignedCopy&) = delete;
  ~SignedCopy() {
    if (m_copy) guard([this] { gpMain->RemoveDocFromCache(*m_copy); }, swallow);
  }
  CVeraneDocument* get() const { return m_copy; }

 private:
  CVeraneDocument* const m_copy;
};
