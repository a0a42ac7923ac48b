#include "host/cos/document_state.h"

#include <algorithm>

#include "host/api/error.h"
#include "host/core/files.h"
#include "host/cos/parser.h"

using namespace host::cos;

namespace {

// By number, which is never given again.
std::vector<_t_CosDoc*>& documents() {
  static auto& all = *new std::vector<_t_CosDoc*>{nullptr};
  return all;
}

u32 registerDocument(_t_CosDoc* doc) {
  documents().push_back(doc);
  return static_cast<u32>(documents().size() - 1);
}

Version parseVersion(std::string_view text) {
  const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
  if (text.size() < 3 || !isDigit(text[0]) || !isDigit(text[2])) return {1, 0};
  return {static_cast<i16>(text[0] - '0'), static_cast<i16>(text[2] - '0')};
}

constexpr Version kVersionOfNewDocuments{1, 6};

// Entries of a trailer that describe one section of a file, not the document.
constexpr std::string_view kSectionEntries[] = {"Size",  "Prev",   "XRefStm",     "Type",  "W",
                                                "Index", "Filter", "DecodeParms", "Length"};

}  // namespace

// --- opening ----------------------------------------------------------------------------

_t_CosDoc::_t_CosDoc() : number(registerDocument(this)) { readTrailer("<<>>"); }

_t_CosDoc::~_t_CosDoc() { documents()[number] = nullptr; }

void _t_CosDoc::load(const char* path, const OpenOptions& options) {
  reader.open(std::make_shared<FileBytes>(path), options.header, options.repair);
  begin(options);
  if (!isComplete() && options.repair && !reader.isRebuilt()) {
    reader.rebuild();
    begin(options);
  }
  if (!isComplete()) throw HostError{kErrCannotOpen, "no catalog, or encrypted without a key"};
  fileLength = reader.file()->size();
}

void _t_CosDoc::load(const _t_CosDoc& whole, const ReaderView& view) {
  reader.openView(whole.reader, view);
  readTrailer(reader.trailer());
  reader.setCatalog(objects.unread(root()).number);
  fileLength = reader.file()->size();
  updates = whole.updates;  // they have judged all bytes
}

// Whether there is a catalog, and what the file needs to be decrypted.
bool _t_CosDoc::isComplete() {
  const bool isEncrypted = objects.value(trailer, "Encrypt") != 0;
  return objects[root()].as<Dict>() && (!isEncrypted || reader.encryption());
}

void _t_CosDoc::begin(const OpenOptions& options) {
  reader.setEncryption(nullptr, 0);
  readTrailer(reader.trailer());
  if (objects[objects.value(trailer, "Encrypt")].as<Dict>()) unlock(options);
  if (reader.isRebuilt()) {
    reader.rebuildContainers();
    readTrailer(reader.trailer());
    const Entry* catalog = root() ? nullptr : reader.searchCatalog();
    if (catalog)
      objects.put(trailer, names.id("Root"), objects.reference(catalog->number, catalog->generation));
  }
  reader.setCatalog(objects.unread(root()).number);
}

// Nobody has a handle yet: what was read for an earlier trailer goes.
void _t_CosDoc::readTrailer(const std::string& text) {
  objects.clear();
  trailer = objects.add();
  objects.unread(trailer).isAttached = true;
  Parser(text, objects).object(trailer);
  Dict* dict = objects.unread(trailer).as<Dict>();
  if (!dict) dict = &objects.unread(trailer).value.emplace<Dict>();
  reader.meet(i64{objects.integer(trailer, "Size").value_or(0)} - 1);
  std::erase_if(dict->entries, [&](const auto& entry) {
    return std::ranges::find(kSectionEntries, names.text(entry.first)) != std::end(kSectionEntries);
  });
}

void _t_CosDoc::unlock(const OpenOptions& options) {
  std::shared_ptr<const Encryption> encryption;
  const Encryption* other = options.like ? options.like->reader.encryption() : nullptr;
  if (other) encryption = Encryption::unlock(objects, trailer, other->password());
  if (!encryption) encryption = Encryption::unlock(objects, trailer, "");
  while (!encryption) {
    const std::optional<std::string> password = options.askPassword ? options.askPassword() : std::nullopt;
    if (!password) throw HostError{kErrCannotOpen, "locked with a password"};
    encryption = Encryption::unlock(objects, trailer, *password);
  }
  reader.setEncryption(std::move(encryption), objects.unread(objects.value(trailer, "Encrypt")).number);
}

// --- handles ------------------------------------------------------------------------------

bool host::cos::isOpen(const _t_CosDoc* doc) {
  // From the newest on: documents come and go, but only a few are open.
  return doc && std::ranges::find(documents().rbegin(), documents().rend(), doc) != documents().rend();
}

void host::cos::requireOpen(const _t_CosDoc* doc) {
  if (!isOpen(doc)) throw HostError{kErrBadParameter, "no open document"};
}

_t_CosDoc* host::cos::documentOf(CosObj obj) {
  return obj.document < documents().size() ? documents()[obj.document] : nullptr;
}

CosObj _t_CosDoc::handle(Slot slot) { return objects[slot].isNull() ? CosObj{} : CosObj{number, slot}; }

// --- who holds what --------------------------------------------------------------------------

Slot _t_CosDoc::owner(Slot slot) const {
  for (const Object* object = &objects.unread(slot); !object->number && object->holder;
       object = &objects.unread(slot))
    slot = object->holder;
  return slot;
}

bool _t_CosDoc::holds(Slot outer, Slot inner) const {
  while (inner != outer && !objects.unread(inner).number && objects.unread(inner).holder)
    inner = objects.unread(inner).holder;
  return inner == outer;
}

u32 _t_CosDoc::takeNumber() {
  nextNumber = std::max(nextNumber, reader.highestNumber() + 1);
  if (nextNumber > static_cast<u32>(INT32_MAX)) throw HostError{kErrFailed, "no object number left"};
  return nextNumber++;
}

void _t_CosDoc::makeNumbered(Slot slot) {
  const u32 number = takeNumber();
  Object& object = objects.unread(slot);
  const Slot holder = std::exchange(object.holder, 0);
  objects.setNumber(slot, number);
  object.isChanged = true;
  if (holder) touch(holder);
}

Slot _t_CosDoc::add(decltype(Object::value) value, bool isNumbered) {
  const Slot slot = objects.add();
  Object& object = objects.unread(slot);
  object.value = std::move(value);
  object.isChanged = true;
  if (isNumbered) makeNumbered(slot);
  return slot;
}

void _t_CosDoc::attach(Slot container, Slot value) {
  Object& object = objects.unread(value);
  if (!object.number && object.isContainer() && (object.holder || holds(value, container))) {
    // The file holds it once, so both places have to refer to it.
    makeNumbered(value);
  } else if (!object.number) {
    if (object.holder) object.hasSeveralHolders = true;
    object.holder = object.holder ? object.holder : container;
  }
  if (objects.unread(owner(container)).isAttached) join(value);
}

void _t_CosDoc::detach(Slot container, Slot value) {
  Object& object = objects.unread(value);
  if (!object.number && object.holder == container && !object.hasSeveralHolders) object.holder = 0;
}

// The document leads to this object now, and with it to all that it refers to.
void _t_CosDoc::join(Slot value) {
  std::vector<Slot> found{value};
  while (!found.empty()) {
    const Slot slot = found.back();
    found.pop_back();
    Object& object = objects.unread(slot);
    if (object.isAttached || !object.isRead) continue;
    if (object.number) object.isAttached = true;
    objects.eachMember(slot, [&](Slot member) { found.push_back(member); });
  }
}

// --- changes ------------------------------------------------------------------------------

void _t_CosDoc::touch(Slot container) {
  objects.unread(container).isChanged = true;
  const Slot owner = this->owner(container);
  if (!objects.unread(owner).isAttached) return;
  if (objects.unread(owner).isInFile) changed.insert(owner);
  isDirty = true;
  if (onChange) onChange(handle(container));
}

void _t_CosDoc::put(Slot dict, NameId key, Slot value) {
  const Slot old = objects[dict].as<Dict>()->get(key);
  if (old == value && !value) return;
  if (old != value) {
    if (old) detach(dict, old);
    if (value) attach(dict, value);
    if (value) {
      objects.put(dict, key, value);
    } else {
      std::erase_if(objects[dict].as<Dict>()->entries, [&](const auto& entry) { return entry.first == key; });
    }
  }
  touch(dict);
}

void _t_CosDoc::replaceItem(Slot array, size_t index, Slot value) {
  const Slot old = objects[array].as<Array>()->items[index];
  if (old != value) {
    if (old) detach(array, old);
    if (value) attach(array, value);
    objects[array].as<Array>()->items[index] = value;
  }
  touch(array);
}

void _t_CosDoc::insertItem(Slot array, size_t index, Slot value) {
  if (value) attach(array, value);
  std::vector<Slot>& items = objects[array].as<Array>()->items;
  items.insert(items.begin() + static_cast<std::ptrdiff_t>(index), value);
  touch(array);
}

void _t_CosDoc::removeItem(Slot array, size_t index) {
  std::vector<Slot>& items = objects[array].as<Array>()->items;
  if (const Slot old = items[index]) detach(array, old);
  items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
  touch(array);
}

void _t_CosDoc::touchHolders(Slot slot) {
  if (!objects.unread(slot).hasSeveralHolders) return touch(objects.unread(slot).holder);
  for (Slot other = 1; other < objects.size(); ++other) {
    bool isHolder = false;
    objects.eachMember(other, [&](Slot member) { isHolder |= member == slot; });
    if (isHolder) touch(other);
  }
}

void _t_CosDoc::destroy(Slot slot) {
  Object& object = objects[slot];
  const bool isStreamDict = objects.unread(object.holder).as<Stream>();
  if (object.isNull() || object.isKeyName || isStreamDict || slot == trailer) return;
  if (object.number) {
    touch(slot);
    changed.erase(slot);
  } else if (object.holder) {
    touchHolders(slot);
  }
  if (object.isInFile) freed.push_back({.number = object.number, .generation = object.generation});
  objects.eachMember(slot, [&](Slot member) { detach(slot, member); });
  object.value = std::monostate{};
  object.isDestroyed = true;
  object.isInFile = false;
}

// --- the file's version of an object ------------------------------------------------------------

// What the file has in the place of this object, in a slot of its own; 0 when it has nothing there.
Slot _t_CosDoc::readAnew(Slot slot) {
  const Object& object = objects.unread(slot);
  if (object.number) {
    if (!object.isInFile) return 0;
    const Slot fresh = objects.add();
    objects.unread(fresh).number = object.number;
    objects.unread(fresh).generation = object.generation;
    reader.read(objects, fresh);
    objects.unread(fresh).number = 0;
    return fresh;
  }
  const Slot holder = object.holder ? readAnew(object.holder) : 0;
  if (const Dict* dict = objects.unread(object.holder).as<Dict>()) {
    for (const auto& [key, value] : dict->entries) {
      const Dict* now = objects.unread(holder).as<Dict>();
      if (value == slot) return now ? now->get(key) : 0;
    }
  } else if (const Array* array = objects.unread(object.holder).as<Array>()) {
    const size_t index = static_cast<size_t>(std::ranges::find(array->items, slot) - array->items.begin());
    const Array* now = objects.unread(holder).as<Array>();
    return now && index < now->items.size() ? now->items[index] : 0;
  } else if (const Stream* stream = objects.unread(holder).as<Stream>()) {
    return stream->dict;
  }
  return 0;
}

bool _t_CosDoc::hasChanges(Slot slot) const {
  bool found = objects.unread(slot).isChanged;
  objects.eachMember(slot, [&](Slot member) {
    if (!objects.unread(member).number) found = found || hasChanges(member);
  });
  return found;
}

void _t_CosDoc::revert(Slot slot) {
  const Slot fresh = objects.unread(slot).isDestroyed ? 0 : readAnew(slot);
  if (objects[fresh].isNull() || objects.unread(fresh).number)
    throw HostError{kErrFailed, "the file has no such object"};
  objects.eachMember(slot, [&](Slot member) { detach(slot, member); });
  objects.moveValue(fresh, slot);
  objects.unread(slot).isChanged = false;
  const Slot owner = this->owner(slot);
  if (!hasChanges(owner)) changed.erase(owner);
}

// --- facts ------------------------------------------------------------------------------------

Version _t_CosDoc::version() {
  const Version header = reader.file() ? parseVersion(reader.headerVersion()) : kVersionOfNewDocuments;
  const NameId* name = objects[objects.value(root(), "Version")].as<NameId>();
  return name ? std::max(header, parseVersion(names.text(*name))) : header;
}

std::vector<Slot> _t_CosDoc::newObjects() {
  std::vector<Slot> found, queue(changed.begin(), changed.end());
  queue.push_back(trailer);
  std::set<Slot> seen;
  while (!queue.empty()) {
    const Slot slot = queue.back();
    queue.pop_back();
    objects.eachMember(slot, [&](Slot member) {
      const Object& object = objects.unread(member);
      if (object.isInFile || object.isNull() || (object.number && !seen.insert(member).second)) return;
      if (object.number) found.push_back(member);
      queue.push_back(member);
    });
  }
  return found;
}
