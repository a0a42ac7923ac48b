// Values of any kind: numbers, strings, PDF objects, geometry, and maps and lists of further values. They
// carry what has no fixed type, between scripts, cabinets and PDF objects.
//
//   CAgg note;
//   note["contents"].toEStr() = contents;
//   note["rect"] = rect;
//   annots.put(n, note.toCosObj(document));
//
// Whoever asks for a value as another kind changes it in place. Each kind prefers some kinds to others, and
// what it can't become is replaced by the default of the kind that was asked for: 0, "", an empty map … An
// error of the host passes through and leaves the value as it was.
#pragma once

#include <concepts>
#include <initializer_list>
#include <memory>
#include <utility>
#include <variant>

#include "host/api/pdmodel.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_shadow.h"
#include "plugin/foundation/text/estring.h"

// Copies are deep; they share only what belongs to the host: pages, streams, action data. That is released
// with the last value that holds it.
class CAgg {
 public:
  enum CAggType : u32 {
    kVoid = 0,
    kCosObj = 1,
    kCosDoc = 2,
    kAnnot = 3,
    kPage = 4,
    kPDDoc = 5,
    kText = 6,
    kEStr = 7,
    kAtom = 8,
    kInt32 = 9,
    kBool = 10,
    kDouble = 11,
    kColour = 12,
    kTime = 13,
    kRect = 14,
    kPoint = 15,
    kQuad = 16,
    kMatrix = 17,
    kShadow = 18,
    kMap = 19,      // by string
    kAtomMap = 20,  // by atom
    kVector = 21,
    kStream = 22,
    kActionData = 23,
    kIcon = 24,
  };
  // One kind, or several in braces, in any order.
  class Kinds {
   public:
    constexpr Kinds(CAggType kind) : m_bits(1u << kind) {}
    constexpr Kinds(std::initializer_list<CAggType> kinds) {
      for (const CAggType kind : kinds) m_bits |= 1u << kind;
    }
    constexpr bool has(CAggType kind) const { return m_bits >> kind & 1; }
    constexpr bool isEmpty() const { return !m_bits; }
    constexpr Kinds operator&(Kinds other) const { return Kinds(m_bits & other.m_bits); }
    constexpr Kinds operator~() const { return Kinds(~m_bits); }

   private:
    constexpr explicit Kinds(u32 bits) : m_bits(bits) {}
    u32 m_bits = 0;
  };

  // Numeric keys come first, by value. Keys that the operations below put there are in PDFDocEncoding when
  // every character fits, else in UCS-2.
  using Map = miMap<CEStr, CAgg, CEStrLessNumbersFirst>;
  using AtomMap = miMap<Atom, CAgg>;
  using Vector = miVector<CAgg>;

  // The dictionary of an annotation.
  struct Annot : CosObj {};

  // --- making ---

  CAgg() = default;
  CAgg(CosObj object) : m_value(object) {}
  CAgg(_t_CosDoc* document) : m_value(document) {}
  CAgg(_t_PDDoc* document) : m_value(document) {}
  // Takes a reference of its own.
  CAgg(_t_PDPage* page);
  CAgg(CQSText text) : m_value(std::move(text)) {}
  CAgg(CEStr string);
  // A copy.
  CAgg(const _EStrRec* string) : CAgg(CEStr(string)) {}
  CAgg(Atom atom) : m_value(atom) {}
  CAgg(i32 number) : m_value(number) {}
  CAgg(std::same_as<bool> auto truth) : m_value(truth) {}
  CAgg(double number) : m_value(number) {}
  CAgg(const _t_PDColorValueRec& colour) : m_value(colour) {}
  CAgg(const _t_QSTimeRec& time) : m_value(time) {}
  CAgg(const _t_QSFixedRect& rect) : m_value(rect) {}
  CAgg(const _t_QSFixedPoint& point) : m_value(point) {}
  CAgg(const _t_QSFixedQuad& quad) : m_value(quad) {}
  CAgg(const _t_QSFixedMatrix& matrix) : m_value(matrix) {}
  CAgg(CCosObjShadow shadow) : m_value(std::move(shadow)) {}
  // With `close` the stream is closed when no value holds it any more.
  CAgg(_t_QSStmRec* stream, bool close);
  // Takes over the data.
  CAgg(_t_PDActionClipboardData* data);
  // An icon of the viewer.
  explicit CAgg(void* icon) : m_value(icon) {}

  CAgg(const CAgg& other);
  // Leaves a void value behind.
  CAgg(CAgg&& other) noexcept;
  CAgg& operator=(CAgg other) noexcept;
  ~CAgg();

  CAggType getType() const { return static_cast<CAggType>(m_value.index()); }
  // Values of different kinds differ, whatever they could become.
  bool operator==(const CAgg& other) const;

  // --- becoming another kind ---

  // One of these kinds; nothing happens when it is one already.
  void convert(Kinds wanted) { convert(wanted, nullptr); }
  // Any kind but these.
  void convertAway(Kinds unwanted) { convert(~(unwanted & ~Kinds(kVoid))); }
  // The same for a copy. With a document, PDF objects are made in it, or copied there from elsewhere.
  CAgg converted(Kinds wanted, _t_CosDoc* document = nullptr) const;
  // PDF objects become shadows and streams strings, in maps and vectors too.
  void makeIndependent();

  // Each converts the value and lends what it holds, which may be replaced there. It stays until the value is
  // assigned or becomes another kind.

  // An object of this document. Maps become indirect dictionaries, vectors direct arrays; both end before an
  // element that can't be written. Without a document only what is a PDF object has one, all others become
  // the null object; and one that only the value's own shadow kept ends with it.
  CosObj& toCosObj(_t_CosDoc* document) { return to<kCosObj>(document); }
  CCosObjShadow& toCCosObjShadow(_t_CosDoc* document = nullptr) { return to<kShadow>(document); }
  _t_CosDoc*& toCosDoc() { return to<kCosDoc>(); }
  Annot& toPDAnnot() { return to<kAnnot>(); }
  _t_PDPage* toPDPage() { return to<kPage>().get(); }
  _t_PDDoc*& toPDDoc() { return to<kPDDoc>(); }
  CQSText& toCQSText() { return to<kText>(); }
  CEStr& toEStr() { return to<kEStr>(); }
  Atom& toQSAtom() { return to<kAtom>(); }
  i32& toQSInt32() { return to<kInt32>(); }
  bool& toQSBool() { return to<kBool>(); }
  double& todouble() { return to<kDouble>(); }
  _t_PDColorValueRec& toPDColorValueRec() { return to<kColour>(); }
  _t_QSTimeRec& toQSTimeRec() { return to<kTime>(); }
  _t_QSFixedRect& toFixedRect() { return to<kRect>(); }
  _t_QSFixedPoint& toFixedPoint() { return to<kPoint>(); }
  _t_QSFixedQuad& toFixedQuad() { return to<kQuad>(); }
  _t_QSFixedMatrix& toFixedMatrix() { return to<kMatrix>(); }
  Map& toMap() { return *to<kMap>(); }
  AtomMap& toQSAtomMap() { return *to<kAtomMap>(); }
  Vector& toVector() { return *to<kVector>(); }
  _t_QSStmRec* toQSStm();
  // From now on the values that hold the stream close it in the end, or leave that to the caller.
  _t_QSStmRec* toQSStm(bool close);
  // Whoever keeps a copy of the pointer keeps the data.
  std::shared_ptr<_t_PDActionClipboardData>& toPDActionClipboardData() { return to<kActionData>(); }
  void*& toQVIcon() { return to<kIcon>(); }

  // The same with every element as one of these kinds.
  Vector& toVectorOf(Kinds wanted);
  Map& toMapOf(Kinds wanted);
  AtomMap& toQSAtomMapOf(Kinds wanted);

  // --- elements ---

  // A vector may be longer than what fills it by this many void elements. More raises error 2: an index from
  // a script or a file would take all memory.
  static constexpr i32 kMaxGap = 1 << 20;

  // Elements that aren't there are made, void. Anything but a vector, or a map for the keys, is converted
  // first. The answer is good until the value gets other elements.
  CAgg& operator[](i32 index);
  CAgg& operator[](Atom key);
  CAgg& operator[](const _EStrRec* key);
  CAgg& operator[](const char* key);

  // False for anything but a map; makes neither elements nor atoms.
  bool has(Atom key) const { return find(key); }
  bool has(const _EStrRec* key) const { return find(key); }
  bool has(const char* key) const;
  bool hasSameValue(Atom key, const CAgg& value) const;
  bool hasSameAtomValue(Atom key, Atom value) const { return hasSameValue(key, value); }

  // Each makes a map of the value first.
  AtomMap& remove(Atom key);
  Map& remove(const _EStrRec* key);

  // Maps only, not vectors.
  static constexpr bool isCollectionType(CAggType kind) { return kind == kMap || kind == kAtomMap; }
  bool isCollectionTypeEmpty() const;

  // --- lists ---

  // A map as [key, value, key, value, …] and back. Of equal keys the last one counts; a key without a value
  // is left out.
  Vector& map2VectorPERLStyle();
  Map& vector2MapPERLStyle();
  AtomMap& vector2QSAtomMapPERLStyle();

  // Groups of `count` elements, the last one of what is left, and all elements of all groups.
  Vector& splitVector(i32 count);
  Vector& joinVector();

  // --- maps as sets; this value becomes a map as the other one is, by atom or else by string ---

  // Adds the entries of the other one or replaces those of the same key. With `deep`, maps are combined into
  // what this map has under their key.
  void combine(CAgg other, bool deep);
  // Keeps entries that the other one has too, with an equal value.
  void intersect(CAgg other);
  // Removes them. With `deep`, maps in maps lose what is equal, and go when nothing is left.
  void difference(CAgg other, bool deep);

 private:
  struct Stream {
    _t_QSStmRec* handle = nullptr;
    bool close = false;
    ~Stream();
  };
  // Holds a container of values, which aren't complete here.
  template <class Container>
  class Boxed {
   public:
    Boxed() : m_contents(new Container) {}
    Boxed(const Boxed& other) : m_contents(new Container(*other)) {}
    Boxed(Boxed&&) = default;
    Boxed& operator=(Boxed other) {
      m_contents.swap(other.m_contents);
      return *this;
    }
    Container& operator*() { return *m_contents; }
    const Container& operator*() const { return *m_contents; }
    const Container* operator->() const { return m_contents.get(); }

   private:
    std::unique_ptr<Container> m_contents;
  };
  // In the order of the kinds.
  using Value = std::variant<std::monostate, CosObj, _t_CosDoc*, Annot, std::shared_ptr<_t_PDPage>, _t_PDDoc*,
                             CQSText, CEStr, Atom, i32, bool, double, _t_PDColorValueRec, _t_QSTimeRec,
                             _t_QSFixedRect, _t_QSFixedPoint, _t_QSFixedQuad, _t_QSFixedMatrix, CCosObjShadow,
                             Boxed<Map>, Boxed<AtomMap>, Boxed<Vector>, std::shared_ptr<Stream>,
                             std::shared_ptr<_t_PDActionClipboardData>, void*>;

  template <CAggType kind>
  std::variant_alternative_t<kind, Value>& to(_t_CosDoc* document = nullptr) {
    convert(kind, document);
    return std::get<kind>(m_value);
  }
  void convert(Kinds wanted, _t_CosDoc* document);
  // A new container as the value.
  template <class Container>
  Container& hold(Container contents) {
    Boxed<Container> box;
    *box = std::move(contents);
    return *m_value.emplace<Boxed<Container>>(std::move(box));
  }
  // Null when there is no such element.
  const CAgg* find(Atom key) const;
  const CAgg* find(const _EStrRec* key) const;

  struct Equality;
  struct Conversions;

  Value m_value;
};
