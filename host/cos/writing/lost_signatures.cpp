#include "host/cos/writing/lost_signatures.h"

#include <algorithm>

#include "host/cos/parser.h"

namespace host::cos {
namespace {

constexpr size_t kLongestHead = 64;  // of an empty object, with its end

}  // namespace

void LostSignatures::note(const Entry& entry) {
  if (!old_.hasObject()) return;
  seen_.insert(entry.number);
  hasSeenOne_ |= old_.object().hasByteRange();
}

bool LostSignatures::mayBeAny() {
  const CrossReferences& references = doc_.reader.references();
  const auto isUnseen = [&](const Entry& entry) {
    return entry.isInUse() && !seen_.contains(entry.number) && references.find(entry.number) == &entry;
  };
  return hasSeenOne_ || std::ranges::any_of(references.entries(), [&](const Entry& entry) {
           return isUnseen(entry) && mayBeSignature(entry);
         });
}

bool LostSignatures::mayBeSignature(const Entry& entry) {
  old_.find(entry);
  if (old_.hasObject()) return old_.object().hasByteRange();
  ObjectStore store(doc_.names, &doc_.reader);
  const Slot slot = store.reference(entry.number, entry.generation);
  if (store[slot].isNull()) return isUnreadable(entry);
  const NameId range = doc_.names.id("ByteRange");
  for (Slot each = slot; each < store.size(); ++each) {
    const Dict* const dict = store.unread(each).as<Dict>();
    if (dict && dict->get(range)) return true;
  }
  return false;
}

// Whether anything stands there, which then can't be told. What is packed is never signed by its bytes.
bool LostSignatures::isUnreadable(const Entry& entry) {
  if (entry.kind != Entry::Kind::kPlain) return false;
  Scanner text(old_.bytesAt(entry.place, kLongestHead));
  return text.integer() && text.integer() && text.take("obj") && !text.take("endobj");
}

}  // namespace host::cos
