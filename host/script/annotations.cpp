#include "host/script/annotations.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <unordered_map>
#include <utility>

#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/documents/annotations.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/pages.h"
#include "host/script/context.h"
#include "host/script/host_objects.h"
#include "host/script/strings.h"
#include "host/values/encodings.h"

namespace host::script {
namespace {

constexpr i32 kMostNumbers = 1'000'000;  // in one place or gesture
constexpr double kNoteSize = 20;

enum class Place { Point, Rect, Quads, Gestures };
struct Kind {
  const char* type;
  const char* subtype;
  Place place;
};
constexpr Kind kKinds[] = {
    {"Text", "Text", Place::Point},           {"FreeText", "FreeText", Place::Rect},
    {"Highlight", "Highlight", Place::Quads}, {"Strikeout", "StrikeOut", Place::Quads},
    {"Underline", "Underline", Place::Quads}, {"Squiggly", "Squiggly", Place::Quads},
    {"Square", "Square", Place::Rect},        {"Circle", "Circle", Place::Rect},
    {"Ink", "Ink", Place::Gestures},          {"Stamp", "Stamp", Place::Rect},
};

[[noreturn]] void refuse(const char* property) { throw ScriptError{kScriptBadArgument, property}; }

QSFixed fixed(double number) { return script::saturated<QSFixed>(std::round(number * 0x10000)); }

// The numbers in an array, those in arrays inside it too, as points and quads are given.
std::vector<double> numbersIn(const Value& value, int depth = 0) {
  if (value.type == kJVNumber && std::isfinite(value.number)) return {value.number};
  std::vector<double> numbers;
  if (!value.object || depth > 2 || !script::isArray(value.object.get())) return numbers;
  const i32 length = script::saturated<i32>(toNumber(getProperty(value.object.get(), "length")));
  for (i32 i = 0; i < std::min(length, kMostNumbers); ++i) {
    const std::vector<double> inner =
        numbersIn(getProperty(value.object.get(), Value::ofNumber(i)), depth + 1);
    numbers.insert(numbers.end(), inner.begin(), inner.end());
  }
  return numbers;
}

_t_QSFixedRect rectAround(std::span<const double> points) {
  _t_QSFixedRect rect{fixed(points[0]), fixed(points[1]), fixed(points[0]), fixed(points[1])};
  for (std::size_t i = 0; i + 1 < points.size(); i += 2) {
    rect.left = std::min(rect.left, fixed(points[i]));
    rect.right = std::max(rect.right, fixed(points[i]));
    rect.bottom = std::min(rect.bottom, fixed(points[i + 1]));
    rect.top = std::max(rect.top, fixed(points[i + 1]));
  }
  return rect;
}

// Builds the annotation's dictionary from the properties that a script gave.
class Builder {
 public:
  Builder(_t_PDDoc* document, _s_JVObjectRec* properties)
      : properties_(properties),
        document_(hostPDModel_DocGetCosDoc(document)),
        annotation_(hostCos_NewDict(document_, 1, 16)) {}

  CosObj annotation() const { return annotation_; }

  void build(const Kind& kind, CosObj page) {
    putName(annotation_, "Type"_name, "Annot");
    putName(annotation_, "Subtype"_name, kind.subtype);
    hostCos_DictPut(annotation_, "P"_name, page);
    putPlace(kind.place);
    putIdentifier();
    putFlags();
    putText("Contents"_name, "contents");
    putText("T"_name, "title");
    putColour("C"_name, "strokeColor");
    putColour("IC"_name, "fillColor");
    putBorder();
    if (const Value icon = get("noteIcon"); icon.isGiven())
      putName(annotation_, "Name"_name, utf8Of(toString(icon)).c_str());
    if (kind.subtype == std::string_view("FreeText")) putTextAppearance();
    putAppearance();
  }

  // The null object unless the annotation has one.
  CosObj buildPopup(CosObj page) {
    const std::vector<double> corners = numbersIn(get("popupRect"));
    if (corners.size() != 4) return {};
    const CosObj popup = hostCos_NewDict(document_, 1, 8);
    putName(popup, "Type"_name, "Annot");
    putName(popup, "Subtype"_name, "Popup");
    hostCos_DictPut(popup, "P"_name, page);
    hostCos_DictPut(popup, "Rect"_name, newRect(document_, rectAround(corners)));
    hostCos_DictPut(popup, "Parent"_name, annotation_);
    hostCos_DictPut(popup, "Open"_name, hostCos_NewBoolean(document_, 0, isOn("popupOpen")));
    hostCos_DictPut(annotation_, "Popup"_name, popup);
    return popup;
  }

 private:
  Value get(const char* property) const { return getProperty(properties_, property); }
  bool isOn(const char* property) const { return toBoolean(get(property)); }

  void putName(CosObj dict, Atom key, const char* name) {
    hostCos_DictPut(dict, key, hostCos_NewName(document_, 0, hostCore_AtomFromString(name)));
  }

  CosObj newNumbers(std::span<const double> numbers) {
    const CosObj array = hostCos_NewArray(document_, 0, static_cast<i32>(numbers.size()));
    for (std::size_t i = 0; i < numbers.size(); ++i)
      hostCos_ArrayPut(array, static_cast<i32>(i), hostCos_NewFixed(document_, 0, fixed(numbers[i])));
    return array;
  }

  void putPlace(Place place) {
    std::vector<double> points;
    if (place == Place::Quads) {
      points = numbersIn(get("quads"));
      if (points.empty() || points.size() % 8 != 0) refuse("quads");
      hostCos_DictPut(annotation_, "QuadPoints"_name, newNumbers(points));
    } else if (place == Place::Gestures) {
      points = putGestures();
    } else if (points = numbersIn(get("rect")); points.size() != 4) {
      points = numbersIn(get("point"));
      if (points.size() != 2) refuse(place == Place::Point ? "point" : "rect");
      points.insert(points.end(), {points[0] + kNoteSize, points[1] - kNoteSize});
    }
    hostCos_DictPut(annotation_, "Rect"_name, newRect(document_, rectAround(points)));
  }

  std::vector<double> putGestures() {
    const Value gestures = get("gestures");
    std::vector<double> points;
    if (!gestures.object) refuse("gestures");
    const CosObj list = hostCos_NewArray(document_, 0, 1);
    const i32 count = script::saturated<i32>(toNumber(getProperty(gestures.object.get(), "length")));
    for (i32 i = 0; i < std::min(count, kMostNumbers); ++i) {
      const std::vector<double> gesture = numbersIn(getProperty(gestures.object.get(), Value::ofNumber(i)));
      if (gesture.empty() || gesture.size() % 2 != 0) refuse("gestures");
      hostCos_ArrayPut(list, i, newNumbers(gesture));
      points.insert(points.end(), gesture.begin(), gesture.end());
    }
    if (points.empty()) refuse("gestures");
    hostCos_DictPut(annotation_, "InkList"_name, list);
    return points;
  }

  // What isn't shown isn't printed either.
  void putFlags() {
    constexpr i32 kPrint = 0x4, kNoView = 0x20, kReadOnly = 0x40, kToggleNoView = 0x100;
    const i32 flags = (isOn("noView") ? kNoView : kPrint) | (isOn("readOnly") ? kReadOnly : 0) |
                      (isOn("toggleNoView") ? kToggleNoView : 0);
    hostCos_DictPut(annotation_, "F"_name, hostCos_NewInteger(document_, 0, flags));
  }

  void putString(Atom key, const std::string& bytes) {
    hostCos_DictPut(annotation_, key,
                    hostCos_NewString(document_, 0, bytes.data(), static_cast<i32>(bytes.size())));
  }

  void putIdentifier() {
    _t_QSUniqueId id;
    char name[37] = "";
    if (!hostQuenSupport_NewUniqueId(&id)) throw ScriptError{};
    hostQuenSupport_UniqueIdToString(&id, name);
    putString("NM"_name, name);
  }

  void putText(Atom key, const char* property) {
    const Value text = get(property);
    if (text.isGiven()) putString(key, writePdfString(unitsOf(toString(text)), 0, 0));
  }

  // ["G", g], ["RGB", r, g, b], ["CMYK", c, m, y, k] or ["T"], no colour: the numbers say which it is.
  void putColour(Atom key, const char* property) {
    const Value colour = get(property);
    if (!colour.object || !script::isArray(colour.object.get())) return;
    const std::vector<double> components = numbersIn(colour);
    if (components.size() == 2 || components.size() > 4) refuse(property);
    hostCos_DictPut(annotation_, key, newNumbers(components));
  }

  void putBorder() {
    if (const Value width = get("width"); width.isGiven()) {
      const CosObj style = hostCos_NewDict(document_, 0, 1);
      hostCos_DictPut(style, "W"_name, hostCos_NewFixed(document_, 0, fixed(toNumber(width))));
      hostCos_DictPut(annotation_, "BS"_name, style);
    }
    if (const Value effect = get("borderEffectStyle"); effect.isGiven()) {
      const CosObj border = hostCos_NewDict(document_, 0, 2);
      putName(border, "S"_name, utf8Of(toString(effect)).c_str());
      if (const Value intensity = get("borderEffectIntensity"); intensity.isGiven())
        hostCos_DictPut(border, "I"_name, hostCos_NewFixed(document_, 0, fixed(toNumber(intensity))));
      hostCos_DictPut(annotation_, "BE"_name, border);
    }
  }

  void putTextAppearance() {
    const Value font = get("textFont"), size = get("textSize"), alignment = get("alignment");
    char number[32] = "";
    hostQuenSupport_FixedToCString(size.isGiven() ? fixed(toNumber(size)) : 12 * 0x10000, number,
                                   sizeof number, 4);
    putString("DA"_name,
              "0 g " + nameToken(font.isGiven() ? utf8Of(toString(font)) : "Helv") + " " + number + " Tf");
    if (alignment.isGiven())
      hostCos_DictPut(annotation_, "Q"_name,
                      hostCos_NewInteger(document_, 0, script::saturated<i32>(toNumber(alignment))));
  }

  // As content streams write it, so that no name ends early.
  static std::string nameToken(const std::string& name) {
    std::string token = "/";
    for (const char c : name) {
      if (std::isalnum(static_cast<u8>(c)) || std::strchr("+-_.,", c)) {
        token += c;
      } else {
        char code[4];
        std::snprintf(code, sizeof code, "#%02X", static_cast<u8>(c));
        token += code;
      }
    }
    return token;
  }

  // Given by native code alone: the class name proves nothing, the datum does.
  void putAppearance() {
    const Value shadow = get("APCosObj");
    if (!shadow.object || context().classOf(shadow.object.get())->name != "CosObjShadow") return;
    CosObj* const* object = static_cast<CosObj* const*>(shadow.object->datum("*"));
    if (!object || !*object || host::isNull(**object)) return;
    CosObj appearance = **object;
    if (hostCos_ObjGetType(appearance) != kCosStream) refuse("APCosObj");
    if (hostCos_ObjGetDoc(appearance) != document_) appearance = hostCos_ObjCopy(appearance, document_, 1);
    const CosObj appearances = hostCos_NewDict(document_, 0, 1);
    hostCos_DictPut(appearances, "N"_name, appearance);
    hostCos_DictPut(annotation_, "AP"_name, appearances);
  }

  _s_JVObjectRec* properties_;
  _t_CosDoc* document_;
  CosObj annotation_;
};

Value annotationObject(i32 page, const std::string& name) {
  const ObjectRef object = newClassObject("Annot");
  setProperty(object.get(), "page", Value::ofNumber(page));
  setProperty(object.get(), "name", Value::ofString(name));
  return Value::ofObject(object);
}

std::string nameOfAnnotation(CosObj annotation) {
  return engineString(readPdfString(bytesOf(entryOf(annotation, "NM"_name)).value_or("")).units);
}

// Of the document that was searched last, since a list of changes asks for thousands of annotations.
class NamedAnnotations {
 public:
  // The first on the page, else the null object.
  CosObj find(_t_PDDoc* document, i32 page, const std::string& name) {
    const u64 changes = requireDocument(document).changes;
    if (std::exchange(document_, document) != document || std::exchange(changes_, changes) != changes)
      pages_.clear();
    auto known = pages_.find(page);
    if (known == pages_.end()) known = pages_.emplace(page, read(document, page)).first;
    const auto at = known->second.find(name);
    return at == known->second.end() ? CosObj() : at->second;
  }

 private:
  using ByName = std::unordered_map<std::string, CosObj>;

  static ByName read(_t_PDDoc* document, i32 index) {
    const OwnedPage page(hostPDModel_DocAcquirePage(document, index));
    ByName annotations;
    for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page.get()); ++i)
      if (const CosObj annotation = hostPDModel_PageGetAnnot(page.get(), i); !host::isNull(annotation))
        annotations.emplace(nameOfAnnotation(annotation), annotation);
    return annotations;
  }

  _t_PDDoc* document_ = nullptr;
  u64 changes_ = 0;
  std::unordered_map<i32, ByName> pages_;
};

}  // namespace

Value newAnnotation(_t_PDDoc* document, _s_JVObjectRec* properties) {
  const std::string type = toString(getProperty(properties, "type"));
  const auto kind =
      std::find_if(std::begin(kKinds), std::end(kKinds), [&](const Kind& kind) { return type == kind.type; });
  if (kind == std::end(kKinds)) refuse("type");
  const double number = toNumber(getProperty(properties, "page"));
  if (!(number >= 0 && number < hostPDModel_DocGetNumPages(document))) refuse("page");

  const OwnedPage page(hostPDModel_DocAcquirePage(document, static_cast<i32>(number)));
  const CosObj pageDict = hostPDModel_PageGetCosObj(page.get());
  Builder builder(document, properties);
  CosObj popup;
  try {
    builder.build(*kind, pageDict);
    popup = builder.buildPopup(pageDict);
  } catch (...) {
    hostCos_ObjDestroy(builder.annotation());
    throw;
  }
  const CosObj annotation = builder.annotation();
  addAnnot(page.get(), -2, annotation);
  if (!host::isNull(popup)) addAnnot(page.get(), -2, popup);
  return annotationObject(static_cast<i32>(number), nameOfAnnotation(annotation));
}

Value findAnnotation(_t_PDDoc* document, i32 index, const std::string& name) {
  static NamedAnnotations annotations;
  return host::isNull(annotations.find(document, index, name)) ? Value::null()
                                                               : annotationObject(index, name);
}

}  // namespace host::script
