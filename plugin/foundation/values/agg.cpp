/*
 * Keeps one payload out of many kinds in a variant and gives it copying, comparing, access to
 * elements and set operations on maps. Methods that need a certain kind first convert the value in
 * place, so a reference taken earlier may end with the call; the const ones read the variant
 * directly and convert nothing. Host objects are shared through counted pointers whose deleters
 * swallow errors.
 */
#include "plugin/foundation/values/agg.h"

#include <algorithm>
#include <cstring>

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/values/agg_keys.h"

namespace {

// Runs as a deleter, also inside destructors and noexcept assignments, where an error that got out
// would end the program.
void releasePage(_t_PDPage* page) {
  guard([&] { hostPDModel_PageRelease(page); }, swallow);
}

void destroyActionData(_t_PDActionClipboardData* data) {
  guard([&] { hostPDModel_ActionClipboardDataDestroy(data); }, swallow);
}

// --- maps as sets ---

template <class AnyMap>
void combineMaps(AnyMap& mine, const AnyMap& other, bool deep) {
  // With {a: {x: 1}} here and {a: {y: 2}} there, deep gives {a: {x: 1, y: 2}}, shallow {a: {y:
  // 2}}. If this side has no map under the key, the nested combine() converts it to one.
  for (const auto& [key, value] : other) {
    const auto found = mine.find(key);
    if (found == mine.end())
      mine.emplace(key, value);
    else if (deep && CAgg::isCollectionType(value.getType()))
      found->second.combine(value, deep);
    else
      found->second = value;
  }
}

template <class AnyMap>
void intersectMaps(AnyMap& mine, const AnyMap& other) {
  std::erase_if(mine, [&](const auto& entry) {
    const auto match = other.find(entry.first);
    return match == other.end() || !(entry.second == match->second);
  });
}

template <class AnyMap>
void subtractMap(AnyMap& mine, const AnyMap& other, bool deep) {
  for (auto next = mine.begin(); next != mine.end();) {
    const auto entry = next++;
    const auto match = other.find(entry->first);
    if (match == other.end()) continue;
    CAgg& value = entry->second;
    bool isEqual = value == match->second;
    // Maps under the same key are judged by what is left: {x: 1, y: 2} less {x: 1, y: 3} stays as
    // {y: 2}, while {x: 1} less {x: 1, z: 3} is emptied and goes, though the two aren't equal.
    if (deep && CAgg::isCollectionType(value.getType()) && value.getType() == match->second.getType()) {
      value.difference(match->second, deep);
      isEqual = value.isCollectionTypeEmpty();
    }
    if (isEqual) mine.erase(entry);
  }
}

// Calls action(mine, other) with both as maps of the other one's kind.
template <class Action>
void withMaps(CAgg& mine, CAgg& other, Action action) {
  // The other value decides the kind, and is itself converted when it is no map. The callers pass
  // their by-value parameter, so their argument keeps its kind.
  if (other.getType() == CAgg::kAtomMap)
    action(mine.toQSAtomMap(), other.toQSAtomMap());
  else
    action(mine.toMap(), other.toMap());
}

}  // namespace

// --- making and comparing ---

CAgg::Stream::~Stream() {
  if (close) guard([&] { hostQuenSupport_StreamClose(handle); }, swallow);
}

// Written once here: for so many kinds they are long, and every file that uses values would compile them.
CAgg::CAgg(const CAgg& other) = default;
// A defaulted move would keep the old kind with its payload moved out, such as a map without its
// container, which toMap() would then dereference.
CAgg::CAgg(CAgg&& other) noexcept : m_value(std::exchange(other.m_value, {})) {}
// The copy is made before this runs, so a value may be assigned one of its own elements; the old
// payload goes with the parameter.
CAgg& CAgg::operator=(CAgg other) noexcept {
  m_value.swap(other.m_value);
  return *this;
}
CAgg::~CAgg() = default;

CAgg::CAgg(_t_PDPage* page) {
  // A shared pointer made from null with a deleter would still call the deleter, so null is stored
  // without one.
  if (!page) {
    m_value.emplace<kPage>();
    return;
  }
  hostPDModel_PageAddRef(page);
  m_value.emplace<kPage>(page, releasePage);
}

CAgg::CAgg(CEStr string) : m_value(string ? std::move(string) : EStrNewImpl(nullptr, kESPDFDoc)) {}

// Only copies of a value share its Stream. Values made separately from one handle are counted
// apart, so no more than one of them may have `close` set.
CAgg::CAgg(_t_QSStmRec* stream, bool close) : m_value(std::shared_ptr<Stream>(new Stream{stream, close})) {}

CAgg::CAgg(_t_PDActionClipboardData* data) : m_value(std::shared_ptr<_t_PDActionClipboardData>()) {
  if (data) std::get<kActionData>(m_value).reset(data, destroyActionData);
}

struct CAgg::Equality {
  template <class Payload>
  bool operator()(const Payload& a, const Payload& b) const {
    // Shared pointers without an overload below, as for action data, are equal only when they
    // point to the same object.
    if constexpr (requires { a == b; })
      return a == b;
    else
      return sameBytes(a, b);
  }
  bool operator()(const CEStr& a, const CEStr& b) const { return a && b ? EStrCmp(a, b) == 0 : !a && !b; }
  bool operator()(const Annot& a, const Annot& b) const { return hostPDModel_AnnotEqual(a, b); }
  bool operator()(const std::shared_ptr<_t_PDPage>& a, const std::shared_ptr<_t_PDPage>& b) const {
    return hostPDModel_PageGetDoc(a.get()) == hostPDModel_PageGetDoc(b.get()) &&
           hostPDModel_PageGetNumber(a.get()) == hostPDModel_PageGetNumber(b.get());
  }
  bool operator()(const _t_PDColorValueRec& a, const _t_PDColorValueRec& b) const {
    return QFPDColorValueEqual(&a, &b);
  }
  bool operator()(const CCosObjShadow& a, const CCosObjShadow& b) const {
    return a.getCosObj() == b.getCosObj();
  }
  bool operator()(const Boxed<Vector>& a, const Boxed<Vector>& b) const { return *a == *b; }
  template <class AnyMap>
  bool operator()(const Boxed<AnyMap>& a, const Boxed<AnyMap>& b) const {
    // Both maps are sorted by the same rule, so a walk side by side finds each difference in keys,
    // values or length.
    return std::ranges::equal(*a, *b, [this](const auto& x, const auto& y) {
      return (*this)(x.first, y.first) && x.second == y.second;
    });
  }
  bool operator()(const std::shared_ptr<Stream>& a, const std::shared_ptr<Stream>& b) const {
    return (a ? a->handle : nullptr) == (b ? b->handle : nullptr);
  }

 private:
  template <class Record>
  static bool sameBytes(const Record& a, const Record& b) {
    static_assert(std::has_unique_object_representations_v<Record>);
    return std::memcmp(&a, &b, sizeof a) == 0;
  }
};

bool CAgg::operator==(const CAgg& other) const {
  // The kinds must be compared first: std::get would throw for a payload of another kind.
  return getType() == other.getType() &&
         std::visit(
             [&](const auto& mine) {
               return Equality()(mine, std::get<std::remove_cvref_t<decltype(mine)>>(other.m_value));
             },
             m_value);
}

// --- becoming another kind ---

void CAgg::convert(Kinds wanted, _t_CosDoc* document) {
  // With a document even a value of the right kind is converted, as its PDF object may belong to
  // another document. The result is complete before it is assigned, so an error leaves the old
  // value.
  if (document || !wanted.has(getType())) *this = converted(wanted, document);
}

void CAgg::makeIndependent() {
  if (getType() == kMap)
    for (auto& [key, value] : toMap()) value.makeIndependent();
  else if (getType() == kAtomMap)
    for (auto& [key, value] : toQSAtomMap()) value.makeIndependent();
  else if (getType() == kVector)
    for (CAgg& element : toVector()) element.makeIndependent();
  else
    convertAway({kCosObj, kStream});
}

_t_QSStmRec* CAgg::toQSStm() {
  const std::shared_ptr<Stream>& stream = to<kStream>();
  return stream ? stream->handle : nullptr;
}

_t_QSStmRec* CAgg::toQSStm(bool close) {
  if (const std::shared_ptr<Stream>& stream = to<kStream>()) stream->close = close;
  return toQSStm();
}

CAgg::Vector& CAgg::toVectorOf(Kinds wanted) {
  for (CAgg& element : toVector()) element.convert(wanted);
  return toVector();
}

CAgg::Map& CAgg::toMapOf(Kinds wanted) {
  for (auto& [key, value] : toMap()) value.convert(wanted);
  return toMap();
}

CAgg::AtomMap& CAgg::toQSAtomMapOf(Kinds wanted) {
  for (auto& [key, value] : toQSAtomMap()) value.convert(wanted);
  return toQSAtomMap();
}

// --- elements ---

CAgg& CAgg::operator[](i32 index) {
  if (index < 0) hostCore_Raise(kErrBadParameter);
  Vector& elements = toVector();
  const size_t place = static_cast<size_t>(index);
  // Counted from the present length: an empty vector takes index 1048575 at most, one of three
  // elements 1048578. The value has become a vector by now, even if this raises.
  if (place >= elements.size() + kMaxGap) hostCore_Raise(kErrOutOfMemory);
  if (place >= elements.size()) elements.resize(place + 1);
  return elements[place];
}

// A map by string stays one and the atom is translated; anything else, a vector too, becomes a map
// by atom. String keys do the reverse.
CAgg& CAgg::operator[](Atom key) { return getType() == kMap ? toMap()[keyOf(key)] : toQSAtomMap()[key]; }

CAgg& CAgg::operator[](const _EStrRec* key) {
  return getType() == kAtomMap ? toQSAtomMap()[atomOf(key)] : toMap()[keyOf(key)];
}

CAgg& CAgg::operator[](const char* key) { return (*this)[EStrNewImpl(key, kESPDFText)]; }

const CAgg* CAgg::find(Atom key) const {
  if (getType() == kMap) return find(keyOf(key));
  if (getType() != kAtomMap) return nullptr;
  const AtomMap& map = *std::get<kAtomMap>(m_value);
  const auto found = map.find(key);
  return found == map.end() ? nullptr : &found->second;
}

const CAgg* CAgg::find(const _EStrRec* key) const {
  // A name without an atom can't be a key here, and asking first keeps atomOf() from making one.
  if (getType() == kAtomMap)
    return hostCore_AtomExistsForString(EStrGetBytes(nameOf(key))) ? find(atomOf(key)) : nullptr;
  if (getType() != kMap) return nullptr;
  const Map& map = *std::get<kMap>(m_value);
  const auto found = map.find(keyOf(key));
  return found == map.end() ? nullptr : &found->second;
}

bool CAgg::has(const char* key) const { return has(EStrNewImpl(key, kESPDFText)); }

bool CAgg::hasSameValue(Atom key, const CAgg& value) const {
  const CAgg* const element = find(key);
  return element && *element == value;
}

CAgg::AtomMap& CAgg::remove(Atom key) {
  toQSAtomMap().erase(key);
  return toQSAtomMap();
}

// Unlike operator[], this doesn't keep the kind of map: the type of the key decides, so a map by
// atom becomes one by string.
CAgg::Map& CAgg::remove(const _EStrRec* key) {
  toMap().erase(keyOf(key));
  return toMap();
}

bool CAgg::isCollectionTypeEmpty() const {
  return getType() == kMap ? std::get<kMap>(m_value)->empty()
                           : getType() == kAtomMap && std::get<kAtomMap>(m_value)->empty();
}

// --- lists ---

CAgg::Vector& CAgg::map2VectorPERLStyle() {
  Vector list;
  const auto add = [&list](const auto& map) {
    for (const auto& [key, value] : map) {
      list.emplace_back(key);
      list.push_back(value);
    }
  };
  if (getType() == kAtomMap)
    add(toQSAtomMap());
  else
    add(toMap());
  return hold(std::move(list));
}

CAgg::Map& CAgg::vector2MapPERLStyle() {
  Map map;
  const Vector& list = toVector();
  // Takes pairs by the index of their value: of five elements 0/1 and 2/3 are used, and the fifth
  // is dropped. The list stays untouched until hold() replaces it.
  for (size_t i = 1; i < list.size(); i += 2) map[keyOf(list[i - 1].converted(kEStr).toEStr())] = list[i];
  return hold(std::move(map));
}

CAgg::AtomMap& CAgg::vector2QSAtomMapPERLStyle() {
  AtomMap map;
  const Vector& list = toVector();
  for (size_t i = 1; i < list.size(); i += 2) map[list[i - 1].converted(kAtom).toQSAtom()] = list[i];
  return hold(std::move(map));
}

CAgg::Vector& CAgg::splitVector(i32 count) {
  // With 0 the loop below would never advance.
  if (count < 1) hostCore_Raise(kErrBadParameter);
  Vector groups;
  const Vector& elements = toVector();
  for (auto next = elements.begin(); next != elements.end();) {
    // Seven elements by three give groups of 3, 3 and 1; an empty list gives no groups.
    const auto end = next + std::min<std::ptrdiff_t>(count, elements.end() - next);
    groups.emplace_back().hold(Vector(next, end));
    next = end;
  }
  return hold(std::move(groups));
}

CAgg::Vector& CAgg::joinVector() {
  Vector all;
  for (const CAgg& group : toVector()) {
    // The group is copied because toVector() may convert it. Only one level is opened: [[1, 2],
    // [3, [4]]] becomes [1, 2, 3, [4]].
    CAgg elements = group;
    std::ranges::move(elements.toVector(), std::back_inserter(all));
  }
  return hold(std::move(all));
}

// --- maps as sets ---

void CAgg::combine(CAgg other, bool deep) {
  // `other` is a copy, so a value can be combined with itself or with one of its own elements.
  withMaps(*this, other, [deep](auto& mine, const auto& theirs) { combineMaps(mine, theirs, deep); });
}

void CAgg::intersect(CAgg other) {
  withMaps(*this, other, [](auto& mine, const auto& theirs) { intersectMaps(mine, theirs); });
}

void CAgg::difference(CAgg other, bool deep) {
  withMaps(*this, other, [deep](auto& mine, const auto& theirs) { subtractMap(mine, theirs, deep); });
}
