/*
 * Makes one SHA-256 of forms data by walking their objects from the catalog, then the signature
 * dictionary. The constructor of DataDigest does the whole walk: add() writes simple values itself
 * and hands the others to addContainer(), which comes back to add() for what they hold. A change
 * to the letters, the lengths or the order gives other digests, and signatures over the old ones
 * no longer match.
 */
#include "handler/signed_data.h"

#include <limits>
#include <map>
#include <string>

#include "handler/host_values.h"
#include "handler/refusal.h"

namespace {

// The catalog is level 1, so 400 containers may lie in one another. The next one is refused,
// before the recursion uses up the stack.
constexpr int kDeepest = 400;

using Entries = std::map<std::string, CosObj>;

// Sorted by key, so the order in which the file has the entries doesn't matter.
Entries entriesIn(CosObj dict) {
  Entries entries;
  const auto add = [](CosObj key, CosObj value, void* all) -> HostBool {
    static_cast<Entries*>(all)->emplace(hostCore_AtomGetString(hostCos_NameValue(key)), value);
    return 1;
  };
  hostCos_ObjEnum(dict, add, &entries);
  return entries;
}

// The host has reals in 16.16, and cuts off what is larger: it could be changed unseen.
std::string realText(CosObj real) {
  using Limits = std::numeric_limits<QSFixed>;
  const QSFixed value = hostCos_FixedValue(real);
  if (value == Limits::min() || value == Limits::max())
    throw Refusal{"The data hold a number that is too large to be signed."};
  // The fixed-point number as an integer: 1.5 is written as 98304.
  return std::to_string(value);
}

// Every value is written with its type and its length, so that no two documents give the same bytes.
class DataDigest {
 public:
  DataDigest(CosObj catalog, CosObj signature) : m_catalog(catalog), m_signature(signature) {
    add(catalog);
    add(signature);
  }
  Digest finish() { return m_hash.finish(); }

 private:
  // The name /Type comes out as n4:Type, and an array of two begins with a2:. The lengths keep /AB
  // /C apart from /A /BC.
  void announce(char type, i64 size) {
    const std::string start = type + std::to_string(size) + ':';
    m_hash.update(start.data(), start.size());
  }
  void write(char type, std::string_view bytes) {
    announce(type, std::ssize(bytes));
    m_hash.update(bytes.data(), bytes.size());
  }

  void add(CosObj object) {
    switch (hostCos_ObjGetType(object)) {
      case kCosNull:
        return write('0', {});
      case kCosInteger:
        return write('i', std::to_string(hostCos_IntegerValue(object)));
      case kCosReal:
        return write('r', realText(object));
      case kCosBoolean:
        return write('b', hostCos_BooleanValue(object) ? "1" : "0");
      case kCosName:
        return write('n', hostCore_AtomGetString(hostCos_NameValue(object)));
      case kCosString:
        return write('s', bytesOf(object));
      default:
        return addContainer(object);
    }
  }

  // Those that are met again are named by their number: they may contain themselves.
  void addContainer(CosObj object) {
    // The catalog gets 0, the next container 1, and so on. A later meeting with the catalog is
    // written as m1:0, and the walk goes no deeper there.
    const auto [met, isNew] = m_met.emplace(object, m_met.size());
    if (!isNew) return write('m', std::to_string(met->second));
    if (m_depth == kDeepest) throw Refusal{"The data are nested too deeply."};
    ++m_depth;
    const i32 type = hostCos_ObjGetType(object);
    if (type == kCosArray) {
      const i32 length = hostCos_ArrayLength(object);
      announce('a', length);
      for (i32 i = 0; i < length; ++i) add(hostCos_ArrayGet(object, i));
    } else {
      addEntries(object);
    }
    if (type == kCosStream) addStreamData(object);
    --m_depth;
  }

  void addEntries(CosObj object) {
    Entries entries = entriesIn(object);
    // Left out before the count is announced. /Sig leads to the signature, which gets its own
    // turn, and /Contents can't cover itself. In other dictionaries entries of these names stay
    // in.
    if (object == m_catalog) entries.erase("Sig");
    if (object == m_signature) entries.erase("Contents");
    // Files may say it wrongly, and are put right when they are saved.
    if (hostCos_ObjGetType(object) == kCosStream) entries.erase("Length");
    announce('d', std::ssize(entries));
    for (const auto& [key, value] : entries) {
      write('n', key);
      add(value);
    }
  }

  void addStreamData(CosObj stream) {
    const std::unique_ptr<_t_QSStmRec, HostRelease<hostQuenSupport_StreamClose>> data(
        hostCos_StreamOpen(stream, 1));
    announce('p', hostCos_StreamLength(stream));
    char piece[4096];
    while (const i32 count = hostQuenSupport_StreamRead(piece, 1, sizeof piece, data.get()))
      m_hash.update(piece, static_cast<size_t>(count));
  }

  const CosObj m_catalog, m_signature;
  Sha256 m_hash;
  std::map<CosObj, size_t, ByValue> m_met;
  int m_depth = 0;
};

}  // namespace

// The signature's entries other than /Contents are covered, so they have to stand before this is
// called to sign.
Digest digestOfData(_t_CosDoc* data, CosObj signature) {
  return DataDigest(hostCos_DocGetRoot(data), signature).finish();
}
