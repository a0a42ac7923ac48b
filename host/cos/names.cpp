/*
 * Gives each distinct name an id, its index in texts_, and turns ids into atoms and back on
 * request. ids_ is keyed by views into texts_, which works because a deque that grows at its end
 * leaves its strings in place.
 */
#include "host/cos/names.h"

#include "host/api/core.h"

namespace host::cos {
namespace {

constexpr size_t kPadding = 3;

// The bytes of an atom. One that begins FE FF is UTF-16 and has zero bytes inside.
std::string_view bytesOf(Atom atom) {
  const char* text = hostCore_AtomGetString(atom);
  std::string_view bytes = text;
  if (!bytes.starts_with("\xFE\xFF")) return bytes;
  // FE FF 00 41 00 00 ends at the first zero pair, so its length is 4.
  size_t length = 2;
  while (text[length] || text[length + 1]) length += 2;
  return {text, length};
}

}  // namespace

NameId NameTable::id(std::string_view text) {
  if (auto known = ids_.find(text); known != ids_.end()) return known->second;
  const NameId id{static_cast<u32>(texts_.size())};
  std::string& kept = texts_.emplace_back(text);
  kept.append(kPadding, '\0');
  // Keyed by the kept copy, as the caller's text may not last.
  ids_.emplace(this->text(id), id);
  return id;
}

NameId NameTable::id(Atom atom) {
  auto [known, isNew] = idOfAtom_.try_emplace(atom);
  if (isNew) known->second = id(bytesOf(atom));
  return known->second;
}

std::string_view NameTable::text(NameId name) const {
  const std::string& kept = texts_[static_cast<u32>(name)];
  return {kept.data(), kept.size() - kPadding};
}

Atom NameTable::atom(NameId name) {
  auto [known, isNew] = atomOfId_.try_emplace(name);
  if (isNew) {
    known->second = hostCore_AtomFromString(text(name).data());
    idOfAtom_.try_emplace(known->second, name);
  }
  return known->second;
}

}  // namespace host::cos
