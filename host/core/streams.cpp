/*
 * Turns memory, strings and callers' procedures into byte streams behind _t_QSStmRec, and binds
 * the stream operations to them. An open function hands out a new object; the read and write
 * operations then go through moveItems, which repeats the virtual call until the block is done or
 * nothing moves, and counts in whole items. streamClose calls close and destroys the object, in
 * this order. newByteStream, readToEnd and writeAll serve the program itself and work in plain
 * bytes.
 */
#include "host/core/streams.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <utility>

#include "host/core/provide.h"

// A derived stream overrides the direction that it supports; the other one ends here and raises
// instead of looking like an end of data.
size_t _t_QSStmRec::read(char*, size_t) { throw HostError{kErrBadParameter, "reading a write stream"}; }
size_t _t_QSStmRec::write(const char*, size_t) { throw HostError{kErrBadParameter, "writing a read stream"}; }

namespace host {
namespace {

class MemoryStream : public _t_QSStmRec {
 public:
  explicit MemoryStream(std::string_view bytes) : rest_(bytes) {}
  size_t read(char* buffer, size_t size) override {
    const size_t count = rest_.copy(buffer, size);
    rest_.remove_prefix(count);
    return count;
  }

 private:
  // Only a view: the memory must stay in place and unchanged until the stream is closed.
  std::string_view rest_;
};

class ByteStream : public _t_QSStmRec {
 public:
  explicit ByteStream(std::string bytes) : bytes_(std::move(bytes)), rest_(bytes_) {}
  size_t read(char* buffer, size_t size) override { return rest_.read(buffer, size); }

 private:
  // Must be declared before rest_, which views it: members are initialised in this order, and the
  // view has to be of the member, not of the emptied argument.
  std::string bytes_;
  MemoryStream rest_;
};

// Asks its procedure for a buffer at a time, and never again after the end or a failure.
class ProcReadStream : public _t_QSStmRec {
 public:
  ProcReadStream(Callback<i32(char* buffer, i32 size, void* data)> procedure, void (*destroy)(void* data),
                 void* data)
      : procedure_(procedure), destroy_(destroy), data_(data) {}

  size_t read(char* buffer, size_t size) override {
    // The procedure is asked again only when the last delivery is used up. If it delivers 4096
    // bytes and the caller reads 100, the other 3996 wait here for the next calls.
    if (waiting_.empty() && answer_ > 0) {
      answer_ = procedure_(buffer_.data(), i32(buffer_.size()), data_);
      // More than the buffer holds can't be a true count, so it is taken for a failure before a
      // view of that length is made.
      if (answer_ > i32(buffer_.size())) answer_ = -1;
      if (answer_ > 0) waiting_ = {buffer_.data(), size_t(answer_)};
    }
    if (answer_ < 0) throw HostError{kErrGeneral, "read procedure"};
    const size_t count = waiting_.copy(buffer, size);
    waiting_.remove_prefix(count);
    return count;
  }
  void close() override {
    if (destroy_) destroy_(data_);
  }

 private:
  Callback<i32(char* buffer, i32 size, void* data)> procedure_;
  void (*destroy_)(void* data);
  void* data_;
  i32 answer_ = 1;  // the procedure's last one
  std::array<char, 4096> buffer_;
  std::string_view waiting_;
};

class ProcWriteStream : public _t_QSStmRec {
 public:
  ProcWriteStream(Callback<i32(const char* buffer, i32 count, void* data)> procedure,
                  Callback<void(void* data)> destroy, void* data)
      : procedure_(procedure), destroy_(destroy), data_(data) {}

  size_t write(const char* bytes, size_t size) override {
    const i32 asked = i32(std::min(size, size_t(INT32_MAX)));
    // The procedure counts in i32, so a larger block is offered in part, and the caller's loop
    // brings the rest. Negative answers become 0, "takes no more"; answers above the offer are
    // cut, or the loops would run past the end of the block.
    return size_t(std::clamp(procedure_(bytes, asked, data_), 0, asked));
  }
  void close() override {
    if (destroy_) destroy_(data_);
  }

 private:
  Callback<i32(const char* buffer, i32 count, void* data)> procedure_;
  Callback<void(void* data)> destroy_;
  void* data_;
};

// --- operations ----------------------------------------------------------------------------------

// Moves as much of the block as the step takes, and answers the number of whole items.
template <class Byte, class Step>
i32 moveItems(Byte* block, i32 itemSize, i32 count, Step step) {
  if (itemSize <= 0 || count <= 0) return 0;
  // Widened before multiplying, since the product of two i32 may not fit into one.
  const size_t size = size_t(itemSize) * size_t(count);
  size_t done = 0;
  while (done < size) {
    const size_t moved = step(block + done, size - done);
    if (moved == 0) break;
    done += moved;
  }
  // An item that came only in part isn't counted, though its bytes have moved: with items of 4
  // bytes and 10 bytes delivered out of 12, the answer is 2.
  return i32(done / size_t(itemSize));
}

i32 streamRead(void* buffer, i32 itemSize, i32 count, _t_QSStmRec* stream) {
  return moveItems(static_cast<char*>(buffer), itemSize, count,
                   [&](char* to, size_t size) { return stream->read(to, size); });
}

i32 streamWrite(const void* buffer, i32 itemSize, i32 count, _t_QSStmRec* stream) {
  return moveItems(static_cast<const char*>(buffer), itemSize, count,
                   [&](const char* from, size_t size) { return stream->write(from, size); });
}

void streamClose(_t_QSStmRec* stream) {
  // Takes ownership first, so that the stream is destroyed even when close raises. Null is
  // accepted and does nothing.
  const std::unique_ptr<_t_QSStmRec> owned(stream);
  if (owned) owned->close();
}

_t_QSStmRec* memReadStreamOpen(const void* data, u32 length) {
  return new MemoryStream({static_cast<const char*>(data), length});
}

_t_QSStmRec* procReadStreamOpen(Callback<i32(char* buffer, i32 size, void* data)> read, void* data) {
  return new ProcReadStream(read, nullptr, data);
}

_t_QSStmRec* procWriteStreamOpen(Callback<i32(const char* buffer, i32 count, void* data)> write,
                                 Callback<void(void* data)> destroy, void* data) {
  return new ProcWriteStream(write, destroy, data);
}

_t_QSStmRec* handlerStreamOpen(const _t_QSStmProcsRec* procedures, void* data) {
  // Both procedures are copied into the stream, which doesn't keep the pointer to the record.
  return new ProcReadStream(procedures->read, procedures->destroy, data);
}

const Provided provided{
    {hostQuenSupport_StreamRead, streamRead},
    {hostQuenSupport_StreamWrite, streamWrite},
    {hostQuenSupport_StreamClose, streamClose},
    {hostQuenSupport_MemReadStreamOpen, memReadStreamOpen},
    {hostQuenSupport_ProcReadStreamOpen, procReadStreamOpen},
    {hostQuenSupport_ProcWriteStreamOpen, procWriteStreamOpen},
    {hostQuenSupport_HandlerStreamOpen, handlerStreamOpen},
};

}  // namespace

_t_QSStmRec* newByteStream(std::string bytes) { return new ByteStream(std::move(bytes)); }

std::string readToEnd(_t_QSStmRec* stream) {
  std::string all;
  std::array<char, 4096> buffer;
  while (const size_t count = stream->read(buffer.data(), buffer.size())) all.append(buffer.data(), count);
  return all;
}

void writeAll(_t_QSStmRec* stream, std::string_view bytes) {
  while (!bytes.empty()) {
    const size_t count = stream->write(bytes.data(), bytes.size());
    // A stream that takes nothing would keep this loop going forever. Taking only a part is
    // normal: the rest is offered again.
    if (count == 0) throw HostError{kErrDiskFull, "stream"};
    bytes.remove_prefix(count);
  }
}

}  // namespace host
