#include "plugin/compare/run/object_digests.h"

#include <glib.h>

#include <algorithm>
#include <cmath>
#include <memory>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/text/text.h"

namespace {

constexpr i32 kDeepestObject = 200;

class Checksum {
 public:
  void add(std::string_view bytes) {
    g_checksum_update(m_state.get(), reinterpret_cast<const guchar*>(bytes.data()),
                      static_cast<gssize>(bytes.size()));
  }
  Sha256 finish() {
    Sha256 digest;
    gsize length = digest.size();
    g_checksum_get_digest(m_state.get(), reinterpret_cast<guint8*>(digest.data()), &length);
    return digest;
  }

 private:
  std::unique_ptr<GChecksum, void (*)(GChecksum*)> m_state{g_checksum_new(G_CHECKSUM_SHA256),
                                                           g_checksum_free};
};

// Everything has a tag and a known length, so that no two descriptions read alike.
template <class Plain>
void append(std::string& to, char tag, const Plain& value) {
  to += tag;
  to.append(reinterpret_cast<const char*>(&value), sizeof value);
}
void appendNone(std::string& to) { to += '0'; }
void appendBytes(std::string& to, char tag, std::string_view bytes) {
  append(to, tag, bytes.size());
  to += bytes;
}

// In the same encoding for every program. What can't be read in its own stays as it is.
void appendText(std::string& to, CCosString string) {
  constexpr char16_t kUnreadable = 0xFFFD;
  const CQSText text(string);
  if (text.isEmpty()) return appendNone(to);
  i32 length = 0;
  const char* const bytes = text.getString(&length);
  const bool isRead = text.units().find(kUnreadable) == std::u16string_view::npos;
  appendBytes(to, '(', isRead ? std::string_view(bytes, static_cast<size_t>(length)) : string.value());
}

u64 identityOf(CosObj object) { return u64{object.document} << 32 | object.slot; }

bool areNames(CCosObj filters) {
  if (filters.getType() != kCosArray) return filters.getType() == kCosNull || filters.getType() == kCosName;
  for (i32 i = 0; i < CCosArray(filters).size(); ++i)
    if (CCosArray(filters).get(i).getType() != kCosName) return false;
  return true;
}

// Decoded data is the same however a file packs it. Pictures are seldom packed anew, and slow to decode.
CQSStm openDecoded(CCosStream stream) {
  const CCosObj filters = stream.get(Filter_K);
  const bool isPackedPicture = filters.getType() != kCosNull && isName(stream.get(Subtype_K), Image_K);
  return isPackedPicture || !areNames(filters) ? CQSStm() : stream.openStream(CCosStream::kDecodedWholly);
}

// Without the line end behind it, which some programs take for the file's own and drop. Data that needs that
// byte has a length that its dictionary tells.
Sha256 digestOfData(const CQSStm& data) {
  Checksum checksum;
  char piece[8192];
  bool endedLine = false;
  while (const i32 count = data.read(piece, 1, sizeof piece)) {
    if (endedLine) checksum.add("\n");
    std::string_view bytes(piece, static_cast<size_t>(count));
    endedLine = bytes.ends_with('\n');
    if (endedLine) bytes.remove_suffix(1);
    checksum.add(bytes);
  }
  return checksum.finish();
}

}  // namespace

Sha256 sha256Of(std::string_view bytes) {
  Checksum checksum;
  checksum.add(bytes);
  return checksum.finish();
}

void ObjectDigests::describe(std::string& to, CosObj object) {
  m_open.clear();  // after a failure
  m_positions.clear();
  Description description;
  add(description, object);
  to += description.text;
}

void ObjectDigests::add(Description& to, CCosObj object) {
  switch (object.getType()) {
    case kCosNull:
      return appendNone(to.text);
    case kCosInteger:
    case kCosReal: {
      const double value = hostCos_DoubleValue(object);
      const double said = m_strictness == kLoose ? std::round(value * 100) : value;
      return append(to.text, '#', said + 0.0);  // which drops the minus of a zero
    }
    case kCosBoolean:
      return append(to.text, '?', CCosBoolean(object).value());
    case kCosName:
      return appendBytes(to.text, '/', hostCore_AtomGetString(CCosName(object).value()));
    case kCosString:
      return m_strictness == kExact ? appendBytes(to.text, '(', CCosString(object).value())
                                    : appendText(to.text, object);
    default:
      return addContainer(to, object);
  }
}

void ObjectDigests::addContainer(Description& to, CCosObj container) {
  const u64 identity = identityOf(container);
  if (const auto known = m_known.find(identity); known != m_known.end())
    return append(to.text, '=', known->second);
  if (const auto open = m_positions.find(identity); open != m_positions.end()) {
    to.reach = std::min(to.reach, open->second);
    return append(to.text, '^', to.position - open->second);
  }
  if (to.depth == kDeepestObject) hostCore_Raise(kErrBadParameter);

  Description own{.text = {}, .position = m_open.size(), .reach = m_open.size(), .depth = to.depth + 1};
  m_open.push_back(identity);
  m_positions[identity] = own.position;
  append(own.text, '<', container.getType());
  if (container.getType() == kCosArray) {
    const CCosArray array(container);
    for (i32 i = 0, size = array.size(); i < size; ++i) add(own, array.get(i));
  } else if (container.getType() == kCosDict) {
    addEntries(own, container, {});
  } else {
    addStream(own, container);
  }

  const Sha256 digest = sha256Of(own.text);
  append(to.text, '=', digest);
  to.reach = std::min(to.reach, own.reach);
  if (own.reach == own.position) close(own.position, digest);
}

void ObjectDigests::addEntries(Description& to, CCosDict dict, std::initializer_list<Atom> without) {
  std::vector<std::pair<std::string_view, CosObj>> entries;
  dict.forEach([&](Atom key, CCosObj value) {
    if (std::ranges::find(without, key) == without.end())
      entries.emplace_back(hostCore_AtomGetString(key), value);
  });
  std::ranges::sort(entries, {}, &decltype(entries)::value_type::first);
  for (const auto& [key, value] : entries) {
    appendBytes(to.text, ':', key);
    add(to, value);
  }
}

void ObjectDigests::addStream(Description& to, CCosStream stream) {
  if (const CQSStm decoded = openDecoded(stream)) {
    append(to.text, 'd', digestOfData(decoded));
    addEntries(to, stream, {Length_K, Filter_K, DecodeParms_K});
  } else {
    append(to.text, 'e', digestOfData(stream.openStream(CCosStream::kEncoded)));
    addEntries(to, stream, {Length_K});
  }
}

// The digest of the first of a circle covers all of it; the others are known by their place in it.
void ObjectDigests::close(size_t position, const Sha256& digest) {
  for (size_t i = position; i < m_open.size(); ++i) {
    std::string member;
    append(member, '@', digest);
    append(member, '+', i - position);
    m_known[m_open[i]] = i == position ? digest : sha256Of(member);
    m_positions.erase(m_open[i]);
  }
  m_open.resize(position);
}
