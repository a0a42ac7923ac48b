// Cabinets as bytes: a mark, the length and a checksum of what follows, then the entries in order. Numbers
// are big-endian.
#include <algorithm>
#include <bit>

#include "host/api/core.h"
#include "host/api/extra.h"
#include "host/core/provide.h"
#include "host/core/streams.h"
#include "host/values/cabinet.h"

namespace host {
namespace {

constexpr std::string_view kMark = "QCB1";
// Four bytes each for the mark, the length and the checksum.
constexpr size_t kHeaderSize = 12;
// Writer and reader share this limit, so what can be written isn't too deep to be read. The
// outermost cabinet counts as level 1.
constexpr int kMostLevels = 100;
constexpr u32 kNoString = 0xFFFFFFFF;  // in the place of a length
// An atom is stored by name; these two have none.
enum AtomForm : u8 { kZeroAtom, kNoneAtom, kNamedAtom };

[[noreturn]] void fail(const char* why) { throw HostError{kErrFailed, why}; }

// This is 32-bit FNV-1a. The sum wraps around on purpose, and the multiplication after each byte
// makes the order of the bytes count.
u32 checksum(std::string_view bytes) {
  u32 sum = 2166136261;
  for (u8 byte : bytes) sum = (sum ^ byte) * 16777619;
  return sum;
}

// --- writing

class Writer {
 public:
  template <class Number>
  void number(Number value) {
    // Starts with the highest byte: for a u32 the shifts are 24, 16, 8 and 0. The type alone
    // decides how many bytes are written, so the reader must ask for the same width.
    for (int shift = int(sizeof value) * 8; (shift -= 8) >= 0;) bytes_ += char(value >> shift);
  }
  void sized(std::string_view bytes) {
    // The greatest length is refused too, because it marks a null string.
    if (bytes.size() >= kNoString) fail("cabinet too large");
    number(u32(bytes.size()));
    bytes_ += bytes;
  }

  void cabinet(const _t_QSCabinet& cabinet) {
    if (++level_ > kMostLevels) fail("cabinet too deep");
    const auto entries = cabinet.entries();
    const auto isPointer = [](const auto& entry) { return entry->value.index() == kCabPointer; };
    // Pointers are left out of the count as they are skipped below; otherwise the reader would
    // look for entries that aren't there.
    number(u32(entries.size() - std::count_if(entries.begin(), entries.end(), isPointer)));
    for (const auto& entry : entries) {
      if (isPointer(entry)) continue;
      sized(entry->key());
      // The index in the variant is stored as the type, so a new order of its alternatives would
      // change the meaning of bytes already written.
      number(u8(entry->value.index()));
      std::visit([this](const auto& value) { write(value); }, entry->value);
    }
    --level_;
  }

  std::string bytes_;

 private:
  void write(HostBool value) { number(u8(value)); }
  void write(i32 value) { number(u32(value)); }
  void write(u32 value) { number(value); }
  void write(double value) { number(std::bit_cast<u64>(value)); }
  void write(Atom atom) {
    const AtomForm form = atom == Atom{} ? kZeroAtom : atom == kNoAtom ? kNoneAtom : kNamedAtom;
    number(u8(form));
    if (form == kNamedAtom) sized(terminatedPdfString(hostCore_AtomGetString(atom)));
  }
  // A null string is the mark alone, while an empty one has the length 0, so the reader can tell
  // them apart.
  void write(const Block& string) {
    if (string) {
      sized(terminatedPdfString(string.get()));
    } else {
      number(kNoString);
    }
  }
  void write(const std::unique_ptr<_t_QSTextRec>& text) {
    // The reader takes two bytes each for language and country.
    number(text->language());
    number(text->country());
    sized(encode(text->units(), Encoding::Utf16BE));
  }
  void write(const CabinetBytes& binary) { sized({binary.bytes.get(), size_t(binary.size)}); }
  void write(const std::unique_ptr<_t_QSCabinet>& nested) { cabinet(*nested); }
  void write(std::monostate) {}
  // Never called, as cabinet skips pointers, but std::visit needs an overload for each
  // alternative.
  void write(const CabinetPointer&) {}

  int level_ = 0;
};

// --- reading

class Reader {
 public:
  explicit Reader(std::string_view bytes) : rest_(bytes) {}

  template <class Number>
  Number number() {
    Number value = 0;
    // Shifts in 64 bits and narrows afterwards, so one loop serves each width: the bytes 01 02
    // give 0x0102.
    for (u8 byte : take(sizeof value)) value = Number(u64(value) << 8 | byte);
    return value;
  }
  std::string_view sized() { return take(number<u32>()); }

  std::unique_ptr<_t_QSCabinet> cabinet() {
    if (++level_ > kMostLevels) fail("cabinet too deep");
    auto cabinet = std::make_unique<_t_QSCabinet>();
    // Nothing is reserved by this count. One that is too high ends in take, when the bytes run
    // out.
    for (u32 left = number<u32>(); left > 0; --left) {
      // Read in a statement of its own, because the order in which arguments are evaluated isn't
      // fixed and the key stands before the value.
      const std::string_view key = sized();
      // Callers look keys up as C strings, which end at the first null character.
      if (key.find('\0') != key.npos) fail("cabinet key");
      cabinet->put(key, value(number<u8>()));
    }
    --level_;
    return cabinet;
  }

  bool atEnd() const { return rest_.empty(); }

 private:
  // Returns a view into the input without copying, so the input must outlive the reader. The
  // length is tested first, since the view can't be cut beyond its end.
  std::string_view take(size_t length) {
    if (length > rest_.size()) fail("cabinet breaks off");
    const std::string_view taken = rest_.substr(0, length);
    rest_.remove_prefix(length);
    return taken;
  }

  CabinetValue value(u8 type) {
    switch (type) {
      case kCabBool:
        return HostBool(number<u8>() != 0);
      case kCabInt:
        // The conversion brings the sign back: 0xFFFFFFFF becomes -1.
        return i32(number<u32>());
      case kCabAtom:
        return atom();
      case kCabDouble:
        return std::bit_cast<double>(number<u64>());
      case kCabString:
        return string();
      case kCabText:
        return text();
      case kCabBinary:
        return binary();
      case kCabCabinet:
        return cabinet();
      case kCabNull:
        return std::monostate();
      case kCabUns32:
        return number<u32>();
      default:
        fail("cabinet value type");
    }
  }

  Atom atom() {
    const u8 form = number<u8>();
    if (form == kZeroAtom) return Atom{};
    if (form == kNoneAtom) return kNoAtom;
    // Two zero bytes end the name for a reader of UTF-16 as well.
    return hostCore_AtomFromString(std::string(sized()).append(2, '\0').c_str());
  }
  Block string() {
    const u32 length = number<u32>();
    return Block(length == kNoString ? nullptr : newBlock(take(length)));
  }
  std::unique_ptr<_t_QSTextRec> text() {
    PdfText content;
    content.language = number<u16>();
    content.country = number<u16>();
    content.units = decode(sized(), Encoding::Utf16BE);
    return std::make_unique<_t_QSTextRec>(std::move(content));
  }
  CabinetBytes binary() {
    const std::string_view bytes = sized();
    // The size is kept as an i32, and this is its greatest value.
    if (bytes.size() > 0x7FFFFFFF) fail("cabinet value size");
    if (bytes.empty()) return {};
    return {Block(newBlock(bytes)), i32(bytes.size())};
  }

  std::string_view rest_;
  int level_ = 0;
};

struct Header {
  explicit Header(std::string_view bytes) {
    // The reader below counts on the mark being there and on eight bytes after it.
    if (bytes.size() < kHeaderSize || !bytes.starts_with(kMark)) fail("no cabinet");
    Reader reader(bytes.substr(kMark.size()));
    length = reader.number<u32>();
    sum = reader.number<u32>();
  }
  u32 length = 0;
  u32 sum = 0;
};

void writeToStream(const _t_QSCabinet* cabinet, _t_QSStmRec* stream) {
  // A null cabinet is written as an empty one.
  writeAll(stream, bytesOf(cabinet ? *cabinet : _t_QSCabinet()));
}

// Reads no byte behind the cabinet, and takes memory only for what is there, whatever the length says.
_t_QSCabinet* readFromStream(_t_QSStmRec* stream) {
  std::string bytes;
  const auto read = [&](size_t count) {
    const size_t had = bytes.size();
    bytes.resize(had + count);
    if (hostQuenSupport_StreamRead(bytes.data() + had, 1, i32(count), stream) != i32(count))
      fail("cabinet breaks off");
  };
  read(kHeaderSize);
  // The header is read once, before the loop, so the growing buffer doesn't disturb it.
  for (size_t left = Header(bytes).length; left > 0;) {
    // Memory grows by at most 65,536 bytes before each read: a length of 100,000 is read as 65,536
    // and 34,464.
    const size_t part = std::min<size_t>(left, 1 << 16);
    read(part);
    left -= part;
  }
  return cabinetOf(bytes).release();
}

const Provided provided{
    {hostQSExtra_CabWriteToStream, writeToStream},
    {hostQSExtra_CabReadFromStream, readFromStream},
};

}  // namespace

std::string bytesOf(const _t_QSCabinet& cabinet) {
  // The body has to be complete before the header, which states its length and checksum.
  Writer body;
  body.cabinet(cabinet);
  Writer whole;
  whole.bytes_ = kMark;
  if (body.bytes_.size() > 0xFFFFFFFF) fail("cabinet too large");
  whole.number(u32(body.bytes_.size()));
  whole.number(checksum(body.bytes_));
  return whole.bytes_ + body.bytes_;
}

std::unique_ptr<_t_QSCabinet> cabinetOf(std::string_view bytes) {
  const Header header(bytes);
  bytes.remove_prefix(kHeaderSize);
  if (bytes.size() != header.length || checksum(bytes) != header.sum) fail("damaged cabinet");
  Reader reader(bytes);
  auto cabinet = reader.cabinet();
  // Bytes left over mean that the entry count doesn't fit the length, even though the checksum was
  // right.
  if (!reader.atEnd()) fail("damaged cabinet");
  return cabinet;
}

}  // namespace host
