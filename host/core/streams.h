// Streams of bytes. Whatever delivers or takes bytes becomes one by deriving from _t_QSStmRec.
#pragma once

#include <string>
#include <string_view>

#include "host/api/support.h"

// A stream belongs to whoever opened it and ends with hostQuenSupport_StreamClose.
struct _t_QSStmRec {
  virtual ~_t_QSStmRec() = default;
  // Bytes delivered, at most size; fewer are no end, 0 is. Raises when the source fails.
  virtual size_t read(char* buffer, size_t size);
  // Bytes taken; 0 when the target takes no more.
  virtual size_t write(const char* bytes, size_t size);
  // The last call before the destructor; may raise.
  virtual void close() {}

  int ahead = -1;  // a byte that was read to find the end of a token and belongs to the next one
};

namespace host {

// A read stream over bytes of its own.
_t_QSStmRec* newByteStream(std::string bytes);

std::string readToEnd(_t_QSStmRec* stream);
// Writes all of it, or raises kErrDiskFull.
void writeAll(_t_QSStmRec* stream, std::string_view bytes);

}  // namespace host
