// Byte streams of the host: what PDF streams deliver and new ones are made from.
#pragma once

#include <memory>
#include <string_view>

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/base/guard.h"

// Holds a stream or none, and closes it at its end. Where a _t_QSStmRec* is wanted, a CQSStm fits: it lends
// its stream and stays the owner.
class CQSStm {
 public:
  CQSStm() = default;
  // Takes over a stream that the caller owns.
  explicit CQSStm(_t_QSStmRec* stream) : m_stream(stream) {}
  // Reads these bytes in place; they must outlive the stream.
  explicit CQSStm(std::string_view bytes)
      : CQSStm(hostQuenSupport_MemReadStreamOpen(bytes.data(), static_cast<u32>(bytes.size()))) {}

  // Whole items read; fewer than count only at the end of the data, 0 without a stream.
  i32 read(char* buffer, i32 itemSize, i32 count) const {
    return m_stream ? hostQuenSupport_StreamRead(buffer, itemSize, count, m_stream.get()) : 0;
  }
  void close() { m_stream.reset(); }
  // Hands the stream to the caller.
  _t_QSStmRec* release() { return m_stream.release(); }
  operator _t_QSStmRec*() const { return m_stream.get(); }

 private:
  struct Close {
    void operator()(_t_QSStmRec* stream) const {
      guard([&] { hostQuenSupport_StreamClose(stream); }, swallow);
    }
  };
  std::unique_ptr<_t_QSStmRec, Close> m_stream;
};

// What is left in a stream, zero bytes included; nothing without one. Raises error 2 for more than 2 GiB.
inline miBasicString restOf(_t_QSStmRec* stream) {
  miBasicString data;
  char chunk[4096];
  while (const i32 read = stream ? hostQuenSupport_StreamRead(chunk, 1, sizeof chunk, stream) : 0) {
    data.append(chunk, static_cast<size_t>(read));
    if (data.size() > INT32_MAX) hostCore_Raise(kErrOutOfMemory);
  }
  return data;
}
