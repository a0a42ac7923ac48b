// The cabinet that stands behind a handle: typed values under C-string keys, in a fixed order.
#pragma once

#include <limits>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <variant>
#include <vector>

#include "host/api/types.h"
#include "host/core/memory.h"
#include "host/values/text.h"

namespace host {

struct CabinetBytes {
  Block bytes;
  i32 size = 0;
};
// Copies of an entry share the pointer; the last one destroys it.
struct CabinetPointer {
  std::string type;
  std::shared_ptr<void> pointer;
};

// The place of an alternative is its CabinetType: boolean, integer, atom, double, string, text, bytes,
// pointer, cabinet, null, unsigned integer.
using CabinetValue =
    std::variant<HostBool, i32, Atom, double, Block, std::unique_ptr<_t_QSTextRec>, CabinetBytes,
                 CabinetPointer, std::unique_ptr<_t_QSCabinet>, std::monostate, u32>;

struct CabinetEntry {
  std::string_view key() const { return {terminatedKey.data(), terminatedKey.size() - 2}; }
  void setKey(std::string_view key) { terminatedKey = std::string(key).append(2, '\0'); }

  std::string terminatedKey;  // ends for whoever takes it for UTF-16 too
  CabinetValue value;
  u64 number = 0;  // counts first puts
  bool removed = false;
};

}  // namespace host

struct _t_QSCabinet {
 public:
  _t_QSCabinet() = default;
  _t_QSCabinet(const _t_QSCabinet& other) { add(other); }
  ~_t_QSCabinet() { clear(); }
  _t_QSCabinet& operator=(const _t_QSCabinet&) = delete;

  size_t size() const { return inOrder_.size(); }
  // Null when absent.
  const host::CabinetValue* find(std::string_view key) const;
  // A value that is replaced keeps its place. What goes is released last, when the cabinet is in order again:
  // a destroy procedure may look at it.
  void put(std::string_view key, host::CabinetValue value);
  // The value removed; null entries come for absent keys too.
  host::CabinetValue remove(std::string_view key);
  void rename(std::string_view oldKey, std::string_view newKey);
  void clear();
  // Puts deep copies of all entries of the other one.
  void add(const _t_QSCabinet& other);
  // Holds the entries of this moment, whatever happens to the cabinet.
  std::vector<std::shared_ptr<host::CabinetEntry>> entries() const;

  friend bool operator==(const _t_QSCabinet& a, const _t_QSCabinet& b);

 private:
  // Plain decimal numbers by value, then the other keys by first put.
  using Place = std::tuple<size_t, std::string, u64>;
  static Place placeOf(const host::CabinetEntry& entry);
  void insert(std::shared_ptr<host::CabinetEntry> entry);
  std::shared_ptr<host::CabinetEntry> take(std::string_view key);

  std::map<Place, std::shared_ptr<host::CabinetEntry>> inOrder_;
  std::map<std::string_view, host::CabinetEntry*> byKey_;  // keys stand in the entries
  u64 puts_ = 0;
};

namespace host {

// Everything but pointers as bytes, in a form that tells damage. Raises kErrFailed for what could not be read
// back: too many levels, or 4 GiB.
std::string bytesOf(const _t_QSCabinet& cabinet);
// Raises kErrFailed for damaged or foreign bytes.
std::unique_ptr<_t_QSCabinet> cabinetOf(std::string_view bytes);

}  // namespace host
