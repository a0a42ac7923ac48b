// What each kind of value becomes when it is asked for as another. The procedures convert one payload into
// another, family by family; the table at the end says which of them a value takes.
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/time/time_record.h"
#include "plugin/foundation/values/agg.h"
#include "plugin/foundation/values/agg_keys.h"

namespace {

using enum CAgg::CAggType;

// --- defaults, where they aren't zero or empty; what has no image in a kind leaves them as they are ---

template <class Payload>
void setDefault(Payload&) {}
void setDefault(CEStr& string) { string = EStrNewImpl(nullptr, kESPDFDoc); }
void setDefault(Atom& atom) { atom = kNoAtom; }
void setDefault(_t_QSTimeRec& time) { miTimeGetTime(&time, 0); }
void setDefault(_t_QSFixedMatrix& matrix) { matrix = kIdentityMatrix; }

// --- strings, atoms and numbers ---

// What somebody put into a value may be no string at all.
CEStr encoded(const CEStr& string, ESEncoding encoding) {
  return string ? EStrCopySetEncodingImpl(string, encoding) : EStrNewImpl(nullptr, encoding);
}

void translate(const CQSText& from, CEStr& to) { to = EStrNewFromQSText(from); }

void translate(const CEStr& from, CQSText& to) { to = QSTextFromEStr(from); }
void translate(const CEStr& from, i32& to) { to = miAtoi(EStrGetBytes(encoded(from, kESHost))); }
void translate(const CEStr& from, double& to) { to = mdAtof(EStrGetBytes(encoded(from, kESHost))); }
void translate(const CEStr& from, Atom& to) { to = atomOf(from); }
void translate(const CEStr& from, bool& to) {
  const CEStr string = encoded(from, kESHost);
  to = miStricmp(EStrGetBytes(string), "1") == 0 || miStricmp(EStrGetBytes(string), "true") == 0;
}
void translate(const CEStr& from, _t_QSTimeRec& to) {
  to = {};
  miTimeStringToTimeRec(EStrGetBytes(encoded(from, kESPDFDoc)), &to);
}

void translate(Atom from, CEStr& to) { to = keyOf(from); }
void translate(Atom from, i32& to) { to = miAtoi(hostCore_AtomGetString(from)); }
void translate(Atom from, bool& to) { to = from != kNoAtom; }

void translate(i32 from, double& to) { to = from; }
void translate(i32 from, CEStr& to) { to = EStrNewFromIntImpl(from); }
void translate(i32 from, bool& to) { to = from != 0; }
void translate(i32 from, _t_QSTimeRec& to) { miTimeGetTime(&to, from); }

void translate(bool from, CEStr& to) { to = EStrNewImpl(from ? "true" : "false", kESHost); }
void translate(bool from, i32& to) { to = from; }
void translate(bool from, double& to) { to = from; }

void translate(double from, CEStr& to) {
  char digits[400];
  *std::to_chars(digits, std::end(digits) - 1, from, std::chars_format::fixed, 6).ptr = '\0';
  to = EStrNewImpl(digits, kESHost);
}
void translate(double from, i32& to) { to = saturate<i32>(from); }
void translate(double from, bool& to) { to = from != 0; }
void translate(double from, _t_QSTimeRec& to) {
  constexpr double kYear1 = -62135596800, kYear9999 = 253402300799;
  miTimeGetTime(&to, static_cast<i64>(std::fmin(std::fmax(from, kYear1), kYear9999)));
}

void translate(const _t_QSTimeRec& from, CEStr& to) {
  if (CEStr date = EStrNewFromTimeRec(&from, kPDFDate)) to = std::move(date);
}

void translate(_t_QSStmRec* from, CEStr& to) {
  const miBasicString data = restOf(from);
  EStrSetBytesWithSize(to, data.data(), kESPDFText, static_cast<u32>(data.size()));
}

// --- documents, pages, annotations and icons ---

// All handles but atoms.
void translate(const void* from, bool& to) { to = from; }

void translate(_t_CosDoc* from, _t_PDDoc*& to) { to = hostPDModel_DocFromCosDoc(from); }
void translate(_t_PDDoc* from, _t_CosDoc*& to) { to = hostPDModel_DocGetCosDoc(from); }

void translate(CosObj from, _t_CosDoc*& to) { to = hostCos_ObjGetDoc(from); }
void translate(CosObj from, _t_PDDoc*& to) { to = hostPDModel_DocFromCosDoc(hostCos_ObjGetDoc(from)); }
void translate(CosObj from, CAgg::Annot& to) { to = {hostPDModel_AnnotFromCosObj(from)}; }
void translate(const CAgg::Annot& from, bool& to) { to = hostPDModel_AnnotIsValid(from); }

void translate(_t_PDPage* from, i32& to) { to = hostPDModel_PageGetNumber(from); }
template <class Document>
void translate(_t_PDPage* from, Document*& to) {
  translate(hostPDModel_PageGetCosObj(from), to);
}

CSmartPDPage pageOf(CosObj object) {
  _t_PDDoc* const document = hostPDModel_DocFromCosDoc(hostCos_ObjGetDoc(object));
  const i32 index = document ? hostPDModel_PageNumFromCosObj(object) : -1;
  return CSmartPDPage(index < 0 ? nullptr : hostPDModel_DocAcquirePage(document, index));
}
CSmartPDPage pageOf(const CAgg::Annot& annot) {
  return pageOf(CCosDict(hostPDModel_AnnotGetCosObj(annot)).get(P_K));
}

// --- PDF objects ---

void translate(CosObj from, CEStr& to) {
  to = CCosObj(from).getType() == kCosName ? keyOf(hostCos_NameValue(from)) : EStrNewFromCosObjImpl(from);
}
void translate(CosObj from, i32& to) {
  const CosType type = CCosObj(from).getType();
  if (type == kCosInteger) to = hostCos_IntegerValue(from);
  // Halves go upward.
  if (type == kCosReal) to = static_cast<i32>((i64{hostCos_FixedValue(from)} + kFixedOne / 2) >> 16);
}
void translate(CosObj from, bool& to) {
  if (CCosObj(from).getType() == kCosBoolean) to = hostCos_BooleanValue(from);
}
void translate(CosObj from, double& to) {
  const CosType type = CCosObj(from).getType();
  if (type == kCosInteger) to = hostCos_IntegerValue(from);
  if (type == kCosReal) to = fixedToSingle(hostCos_FixedValue(from));
}
void translate(CosObj from, Atom& to) {
  if (CCosObj(from).getType() == kCosName) to = hostCos_NameValue(from);
}
void translate(CosObj from, _t_PDColorValueRec& to) { QFPDColorValueFromCosObj(from, &to); }
// Elements stay objects until somebody asks for more.
void translate(CosObj from, CAgg::Map& to) {
  if (CCosObj(from).getType() == kCosDict)
    CCosDict(from).forEach([&](Atom key, CosObj value) { to[keyOf(key)] = value; });
}
void translate(CosObj from, CAgg::AtomMap& to) {
  if (CCosObj(from).getType() == kCosDict)
    CCosDict(from).forEach([&](Atom key, CosObj value) { to[key] = value; });
}
void translate(CosObj from, CAgg::Vector& to) {
  const CCosArray array = from;
  if (array.getType() != kCosArray) return;
  to.reserve(static_cast<size_t>(array.size()));
  for (i32 i = 0; i < array.size(); ++i) to.emplace_back(array.get(i));
}

// --- geometry, in the order in which PDF arrays have the numbers ---

auto numbersOf(auto& record) {
  if constexpr (requires { record.tl; })
    return std::array{&record.tl.h, &record.tl.v, &record.tr.h, &record.tr.v,
                      &record.bl.h, &record.bl.v, &record.br.h, &record.br.v};
  else if constexpr (requires { record.left; })
    return std::array{&record.left, &record.bottom, &record.right, &record.top};
  else if constexpr (requires { record.a; })
    return std::array{&record.a, &record.b, &record.c, &record.d, &record.h, &record.v};
  else
    return std::array{&record.h, &record.v};
}
template <class Record>
concept Geometry = std::same_as<Record, _t_QSFixedPoint> || std::same_as<Record, _t_QSFixedRect> ||
    std::same_as<Record, _t_QSFixedQuad> || std::same_as<Record, _t_QSFixedMatrix>;

void translate(const Geometry auto& from, CAgg::Vector& to) {
  for (const QSFixed* number : numbersOf(from)) to.emplace_back(fixedToSingle(*number));
}
void translate(const CAgg::Vector& from, Geometry auto& to) {
  auto next = from.begin();
  for (QSFixed* number : numbersOf(to)) {
    if (next == from.end()) return;
    *number = fixedFromDouble(next++->converted(kDouble).todouble());
  }
}

void translate(const _t_QSFixedPoint& from, _t_QSFixedRect& to) { to = {from.h, from.v, from.h, from.v}; }
void translate(const _t_QSFixedRect& from, _t_QSFixedPoint& to) {
  to = {static_cast<QSFixed>((i64{from.left} + from.right) / 2),
        static_cast<QSFixed>((i64{from.top} + from.bottom) / 2)};
}
void translate(const _t_QSFixedRect& from, _t_QSFixedQuad& to) {
  to = {{from.left, from.top}, {from.right, from.top}, {from.left, from.bottom}, {from.right, from.bottom}};
}
void translate(const _t_QSFixedQuad& from, _t_QSFixedRect& to) {
  const auto [left, right] = std::minmax({from.tl.h, from.tr.h, from.bl.h, from.br.h});
  const auto [bottom, top] = std::minmax({from.tl.v, from.tr.v, from.bl.v, from.br.v});
  to = {left, top, right, bottom};
}

// --- colours: the name of the space, then the components ---

struct ColourName {
  u8 space;
  const char* name;
  size_t components;
};
constexpr ColourName kColourNames[] = {
    {kGray, "G", 1}, {kRGB, "RGB", 3}, {kCMYK, "CMYK", 4}, {kNoColour, "T", 0}};

void translate(const _t_PDColorValueRec& from, CAgg::Vector& to) {
  const auto known = std::ranges::find(kColourNames, from.space, &ColourName::space);
  const ColourName colour = known == std::end(kColourNames) ? ColourName{0, "", 0} : *known;
  to.emplace_back(EStrNewImpl(colour.name, kESPDFText));
  for (size_t i = 0; i < colour.components; ++i) to.emplace_back(fixedToSingle(from.value[i]));
}

u8 colourSpaceOf(const CAgg& element) {
  CAgg name = element.converted({kInt32, kEStr});
  if (name.getType() == kInt32) {
    const u8 space = static_cast<u8>(name.toQSInt32());
    return space > kCMYK ? u8{kNoColour} : space;
  }
  const CEStr string = encoded(name.toEStr(), kESHost);
  for (const ColourName& colour : kColourNames)
    if (miStricmp(EStrGetBytes(string), colour.name) == 0) return colour.space;
  return kGray;
}

void translate(const CAgg::Vector& from, _t_PDColorValueRec& to) {
  if (from.empty()) return;
  to.space = colourSpaceOf(from.front());
  for (size_t i = 1; i < std::min<size_t>(from.size(), 5); ++i)
    to.value[i - 1] = fixedFromDouble(from[i].converted(kDouble).todouble());
}

// --- maps and vectors ---

void translate(const CAgg::Map& from, CAgg::AtomMap& to) {
  for (const auto& [key, value] : from) to[atomOf(key)] = value;
}
void translate(const CAgg::AtomMap& from, CAgg::Map& to) {
  for (const auto& [key, value] : from) to[keyOf(key)] = value;
}

template <class AnyMap>
void fill(CAgg::Vector& vector, const AnyMap& map) {
  const size_t most = map.size() + CAgg::kMaxGap;
  for (const auto& [key, value] : map) {
    i32 number = 0;
    translate(key, number);
    if (number < 0) continue;
    const size_t index = static_cast<size_t>(number);
    if (index >= most) hostCore_Raise(kErrOutOfMemory);
    if (index >= vector.size()) vector.resize(index + 1);
    vector[index] = value;
  }
}
void translate(const CAgg::Map& from, CAgg::Vector& to) { fill(to, from); }
void translate(const CAgg::AtomMap& from, CAgg::Vector& to) { fill(to, from); }

void translate(const CAgg::Vector& from, CAgg::Map& to) {
  char digits[12];
  for (i32 i = 0; const CAgg& element : from) to[EStrNewImpl(miItoa(i++, digits), kESPDFDoc)] = element;
}
void translate(const CAgg::Vector& from, CAgg::AtomMap& to) {
  char digits[12];
  for (i32 i = 0; const CAgg& element : from) to[hostCore_AtomFromString(miItoa(i++, digits))] = element;
}

// --- new PDF objects; maps are indirect, all others direct ---

CosObj newObject(_t_CosDoc* document, const CEStr& from) {
  const CEStr string = keyOf(from);
  // The language stands in front of the characters.
  if (string->encoding == kESUCS2 && string->language) return EStrNewCosString(string, document);
  return hostCos_NewString(document, 0, string->bytes, static_cast<i32>(string->length));
}
CosObj newObject(_t_CosDoc* document, Atom from) { return hostCos_NewName(document, 0, from); }
CosObj newObject(_t_CosDoc* document, i32 from) { return hostCos_NewInteger(document, 0, from); }
CosObj newObject(_t_CosDoc* document, bool from) { return hostCos_NewBoolean(document, 0, from); }
CosObj newObject(_t_CosDoc* document, double from) {
  // The host's reals end at 32768.
  if (std::abs(from) >= 32768) return hostCos_NewInteger(document, 0, saturate<i32>(from));
  return hostCos_NewFixed(document, 0, fixedFromDouble(from));
}
CosObj newObject(_t_CosDoc* document, const Geometry auto& from) {
  const auto numbers = numbersOf(from);
  const CCosArray array = hostCos_NewArray(document, 0, static_cast<i32>(numbers.size()));
  for (const QSFixed* number : numbers) array.put(array.size(), hostCos_NewFixed(document, 0, *number));
  return array;
}

CosObj elementIn(_t_CosDoc* document, const CAgg& element) {
  return element.converted(kCosObj, document).toCosObj(nullptr);
}
CosObj newObject(_t_CosDoc* document, const CAgg::Vector& from) {
  const CCosArray array = hostCos_NewArray(document, 0, static_cast<i32>(from.size()));
  guard(
      [&] {
        for (const CAgg& element : from) array.put(array.size(), elementIn(document, element));
      },
      swallow);
  return array;
}
template <class AnyMap>
CosObj newDict(_t_CosDoc* document, const AnyMap& from, auto nameOf) {
  const CCosDict dict = hostCos_NewDict(document, 1, static_cast<i32>(from.size()));
  guard(
      [&] {
        for (const auto& [key, value] : from) dict.put(nameOf(key), elementIn(document, value));
      },
      swallow);
  return dict;
}
CosObj newObject(_t_CosDoc* document, const CAgg::Map& from) {
  return newDict(document, from, [](const CEStr& key) { return atomOf(key); });
}
CosObj newObject(_t_CosDoc* document, const CAgg::AtomMap& from) {
  return newDict(document, from, [](Atom key) { return key; });
}

// --- any value as a PDF object of the document, which may be null ---

CosObj objectOf(CosObj from, _t_CosDoc* document) {
  if (!document) return from;
  const bool isShared = hostCos_ObjIsIndirect(from) || hostCos_ObjGetType(from) >= kCosString;
  return isShared && hostCos_ObjGetDoc(from) == document ? from : hostCos_ObjCopy(from, document, 1);
}
CosObj objectOf(const CCosObjShadow& from, _t_CosDoc* document) {
  return objectOf(from.getCosObj(), document);
}
// A copy always.
CosObj objectOf(const CAgg::Annot& from, _t_CosDoc* document) {
  const CosObj dict = hostPDModel_AnnotGetCosObj(from);
  return document ? hostCos_ObjCopy(dict, document, 1) : dict;
}
CosObj objectOf(_t_PDPage* from, _t_CosDoc* document) {
  const CosObj dict = hostPDModel_PageGetCosObj(from);
  return document ? hostCos_ObjCopy(dict, document, 1) : dict;
}
template <class Payload>
CosObj objectOf(const Payload& from, _t_CosDoc* document) {
  return document ? newObject(document, from) : CosObj();
}

}  // namespace

struct CAgg::Conversions {
  // A way on from a kind. It is taken when one of the kinds in `to` is wanted. When it leads to another one,
  // the value that was made goes on from there.
  struct Route {
    Kinds to{};
    CAgg (*make)(const CAgg& from, _t_CosDoc* document) = nullptr;
  };
  // In order of preference.
  using Row = std::array<Route, 24>;
  static const Row kRows[];

  static CAgg follow(const CAgg& from, Kinds wanted, _t_CosDoc* document) {
    // What has no way to any wanted kind becomes its default, as a void value does.
    for (const Row* row : {&kRows[from.getType()], &kRows[kVoid]}) {
      for (const Route& route : *row) {
        const Kinds reached = route.to & wanted;
        if (reached.isEmpty()) continue;
        CAgg made = route.make(from, document);
        return reached.has(made.getType()) ? made : follow(made, wanted, document);
      }
    }
    return {};
  }

 private:
  template <class Payload>
  static Payload& plain(Payload& payload) {
    return payload;
  }
  template <class Container>
  static Container& plain(Boxed<Container>& box) {
    return *box;
  }
  template <class Container>
  static const Container& plain(const Boxed<Container>& box) {
    return *box;
  }
  static _t_PDPage* plain(const std::shared_ptr<_t_PDPage>& page) { return page.get(); }
  static _t_QSStmRec* plain(const std::shared_ptr<Stream>& stream) {
    return stream ? stream->handle : nullptr;
  }

  template <CAggType from, CAggType into>
  static CAgg make(const CAgg& source, _t_CosDoc* document) {
    CAgg made;
    auto& result = plain(made.m_value.emplace<into>());
    setDefault(result);
    if constexpr (from == kVoid)
      return made;
    else if constexpr (into == kPage)
      return CAgg(pageOf(plain(std::get<from>(source.m_value))));
    else if constexpr (into == kCosObj || into == kShadow)
      result = objectOf(plain(std::get<from>(source.m_value)), document);
    else
      translate(plain(std::get<from>(source.m_value)), result);
    return made;
  }

  template <CAggType kind>
  struct Step {
    Kinds to = kind;
  };
  // To a kind, and by way of a kind to others.
  template <CAggType kind>
  static constexpr Step<kind> to{};
  template <CAggType kind, CAggType... others>
  static constexpr Step<kind> by{{others...}};
  static constexpr Kinds kAnything = ~Kinds(kVoid);

  template <CAggType from, CAggType... kinds>
  static constexpr Row row(Step<kinds>... steps) {
    return {Route{steps.to, make<from, kinds>}...};
  }
};

// clang-format off
const CAgg::Conversions::Row CAgg::Conversions::kRows[] = {
    row<kVoid>(to<kCosObj>, to<kShadow>, to<kCosDoc>, to<kAnnot>, to<kPage>, to<kPDDoc>, to<kStream>, to<kText>,
               to<kEStr>, to<kInt32>, to<kAtom>, to<kBool>, to<kDouble>, to<kColour>, to<kTime>, to<kPoint>,
               to<kRect>, to<kQuad>, to<kMatrix>, to<kAtomMap>, to<kMap>, to<kVector>, to<kActionData>, to<kIcon>),
    row<kCosObj>(to<kCosObj>, to<kShadow>, to<kAnnot>, to<kPage>, by<kEStr, kText>, to<kEStr>, to<kInt32>,
                 to<kBool>, to<kDouble>, to<kColour>, by<kEStr, kTime>, by<kVector, kPoint>, by<kVector, kRect>,
                 by<kVector, kMatrix>, to<kAtomMap>, to<kMap>, to<kVector>, to<kPDDoc>, to<kCosDoc>, to<kAtom>),
    row<kCosDoc>(to<kPDDoc>, to<kBool>),
    row<kAnnot>(to<kCosObj>, to<kShadow>, to<kPage>, to<kCosDoc>, to<kPDDoc>, to<kBool>),
    row<kPage>(to<kCosObj>, to<kShadow>, to<kInt32>, to<kPDDoc>, to<kCosDoc>, to<kBool>),
    row<kPDDoc>(to<kCosDoc>, to<kBool>),
    row<kText>(to<kEStr>, by<kEStr, kCosObj, kShadow, kInt32, kBool, kAtom, kDouble, kTime>),
    row<kEStr>(to<kText>, to<kCosObj>, to<kShadow>, to<kInt32>, to<kBool>, to<kAtom>, to<kDouble>, to<kTime>),
    row<kAtom>(by<kEStr, kText>, to<kEStr>, to<kCosObj>, to<kShadow>, to<kInt32>, to<kBool>),
    row<kInt32>(to<kDouble>, by<kEStr, kText>, to<kEStr>, to<kCosObj>, to<kShadow>, to<kBool>, to<kTime>),
    row<kBool>(by<kEStr, kText>, to<kEStr>, to<kInt32>, to<kDouble>, to<kCosObj>, to<kShadow>),
    row<kDouble>(by<kEStr, kText>, to<kEStr>, to<kInt32>, to<kBool>, to<kTime>, to<kCosObj>, to<kShadow>),
    row<kColour>(to<kVector>),
    row<kTime>(by<kEStr, kText>, to<kEStr>, by<kEStr, kCosObj, kShadow>),
    row<kRect>(to<kVector>, to<kCosObj>, to<kShadow>, to<kQuad>, to<kPoint>),
    row<kPoint>(to<kVector>, to<kCosObj>, to<kShadow>, to<kRect>, by<kRect, kQuad>),
    row<kQuad>(to<kVector>, to<kCosObj>, to<kShadow>, to<kRect>, by<kRect, kPoint>),
    row<kMatrix>(to<kVector>, to<kCosObj>, to<kShadow>),
    row<kShadow>(to<kShadow>, to<kCosObj>, Step<kCosObj>{kAnything}),
    row<kMap>(to<kAtomMap>, to<kVector>, to<kCosObj>, to<kShadow>),
    row<kAtomMap>(to<kMap>, to<kVector>, to<kCosObj>, to<kShadow>),
    row<kVector>(to<kMap>, to<kAtomMap>, to<kCosObj>, to<kShadow>, to<kColour>, to<kPoint>, to<kQuad>, to<kRect>,
                 to<kMatrix>),
    row<kStream>(to<kEStr>, Step<kEStr>{kAnything}),
    row<kActionData>(),
    row<kIcon>(to<kBool>),
};
// clang-format on

CAgg CAgg::converted(Kinds wanted, _t_CosDoc* document) const {
  if (wanted.has(getType()) && !document) return *this;
  CAgg made = Conversions::follow(*this, wanted, document);
  // Members of an object that a shadow keeps would end with the shadow.
  if (getType() == kShadow && !Kinds{kCosObj, kStream}.has(made.getType())) made.makeIndependent();
  return made;
}
