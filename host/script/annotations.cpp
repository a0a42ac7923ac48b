/*
 * Makes PDF annotations from the properties that a script gives, and finds them again by page and
 * name. newAnnotation checks the type, the property names and the page, has a Builder fill the
 * annotation's dictionary and perhaps a popup's, and adds them to the page. What a script gives
 * wrongly ends in `refuse`, which throws, and the unfinished dictionary is then destroyed. Scripts
 * get an object with the page and the name, and findAnnotation looks these up in an index by page
 * that is thrown away as soon as the document changes.
 */
#include "host/script/annotations.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <span>
#include <unordered_map>
#include <utility>

#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/documents/annotations.h"
#include "host/documents/document.h"
#include "host/documents/drawing.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/pages.h"
#include "host/forms/claimed_standards.h"
#include "host/forms/free_text.h"
#include "host/forms/page_content.h"
#include "host/script/context.h"
#include "host/script/given_values.h"
#include "host/script/host_objects.h"
#include "host/script/strings.h"
#include "host/values/encodings.h"

namespace host::script {
namespace {

// Width and height of an annotation for which only a point is given.
constexpr double kNoteSize = 20;
// The Print flag of an annotation's F entry.
constexpr i32 kPrint = 0x4;
// The count of numbers says which colour space it is: one is grey, three are red, green and blue.
constexpr double kBlack[] = {0}, kYellow[] = {1, 1, 0};
constexpr char kFourSides[] = "must be four numbers: [left, bottom, right, top]";

// Says which property places the annotation: Quads and Gestures need their own, the other two take
// a rectangle or a point, as putPlace decides.
enum class Place { Point, Rect, Quads, Gestures };
struct Kind {
  const char* type;
  const char* subtype;
  Place place;
  // Without one many viewers don't show it, or draw it in black over the text that is highlighted.
  std::span<const double> usualColour = {};
  // Without one some viewers draw no border.
  std::optional<double> usualWidth = {};
};
// `type` is what scripts write and `subtype` what the file holds. They differ only for Strikeout.
// Comparison is exact, so upper and lower case count.
constexpr Kind kKinds[] = {
    {"Text", "Text", Place::Point},
    {"FreeText", "FreeText", Place::Rect},
    {"Highlight", "Highlight", Place::Quads, kYellow},
    {"Strikeout", "StrikeOut", Place::Quads},
    {"Underline", "Underline", Place::Quads},
    {"Squiggly", "Squiggly", Place::Quads},
    {"Square", "Square", Place::Rect, kBlack, 1},
    {"Circle", "Circle", Place::Rect, kBlack, 1},
    {"Ink", "Ink", Place::Gestures, kBlack, 1},
    {"Stamp", "Stamp", Place::Rect},
};

// Whatever else a script gives is a mistake that it should hear of.
constexpr std::string_view kProperties[] = {
    // clang-format off
    "type", "page", "rect", "point", "quads", "gestures",
    "contents", "title", "strokeColor", "fillColor", "width", "borderEffectStyle", "borderEffectIntensity",
    "readOnly", "noView", "toggleNoView", "popupRect", "popupOpen",
    "noteIcon", "textFont", "textSize", "alignment", "APCosObj"
    // clang-format on
};

// A property that Builder is to read must be in kProperties too, or the script is refused before
// Builder gets to see it.
void requireKnownProperties(_s_JVObjectRec* properties) {
  for (const std::string& name : propertyNames(properties))
    if (std::ranges::find(kProperties, name) == std::end(kProperties))
      refuse(name, "is no property of a comment");
}

// Fixed numbers have 16 bits after the point: 1.5 becomes 98304. What is too large for the type
// ends at its limit instead of wrapping around.
QSFixed fixed(double number) { return script::saturated<QSFixed>(std::round(number * 0x10000)); }

// The smallest rectangle around points given as across, up, across, up. It needs at least one
// point. From 100, 700, 80, 720 come left 80, bottom 700, right 100 and top 720, so corners may be
// given in either order.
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

struct ColourSpace {
  std::string_view name;
  i32 components;
};
// A space is found by its count of components, so no two may have the same.
constexpr ColourSpace kColourSpaces[] = {{"T", 0}, {"G", 1}, {"RGB", 3}, {"CMYK", 4}};

// Of ["G", g], ["RGB", r, g, b], ["CMYK", c, m, y, k] or ["T"], no colour. The name may be left out, as the
// numbers say which it is.
std::optional<std::vector<double>> componentsOf(const Value& colour) {
  // No value means that it is no colour, whereas an empty list is the colour "none", from [\"T\"].
  // Callers must keep these apart.
  if (!colour.object || !isArray(colour.object.get())) return {};
  const auto at = [&](i32 index) { return getProperty(colour.object.get(), Value::ofNumber(index)); };
  const i32 length = script::saturated<i32>(toNumber(getProperty(colour.object.get(), "length")));
  const Value name = at(0);
  // The number of entries to skip: 1 when the list begins with a name, otherwise 0.
  const i32 first = name.isString() ? 1 : 0;
  // [1, 0, 0] has three numbers and is taken as RGB. ["G", 1, 0, 0] has three as well, but its
  // name isn't RGB, so it is refused. Two numbers fit no space. The match also keeps the loop
  // below to four rounds at most, however long the list claims to be.
  const auto space = std::ranges::find(kColourSpaces, length - first, &ColourSpace::components);
  if (space == std::end(kColourSpaces) || (first && name.string != space->name)) return {};
  std::vector<double> components;
  for (i32 i = first; i < length; ++i) {
    const double component = numberIn(at(i)).value_or(-1);
    // Written as a negation so that NaN, which fails both comparisons, is refused too. An entry
    // that is no number has become -1.
    if (!(component >= 0 && component <= 1)) return {};
    components.push_back(component);
  }
  return components;
}

// The comments that are added to a document share them.
DrawnFonts& fontsFor(_t_CosDoc* document) {
  // Keeps the fonts of one document at a time. A call for another document replaces them, so the
  // reference must not be kept beyond that.
  static std::optional<DrawnFonts> fonts;
  if (!fonts || fonts->document() != document) fonts.emplace(document);
  return *fonts;
}

// Builds the annotation's dictionary from the properties that a script gave.
class Builder {
 public:
  // The dictionary exists from here on, before any property has been checked. The Builder doesn't
  // destroy it, so its user must do so when building throws.
  Builder(_t_PDDoc* document, _s_JVObjectRec* properties)
      : properties_(properties),
        document_(hostPDModel_DocGetCosDoc(document)),
        annotation_(hostCos_NewDict(document_, 1, 16)) {}

  CosObj annotation() const { return annotation_; }

  // The order counts. The drawing functions read the annotation's dictionary, so the place, the
  // texts, the border and the colours are put in first. The given appearance follows, and
  // needsLook comes after it, since it asks whether there is an appearance by then.
  void build(const Kind& kind, CosObj page) {
    putName(annotation_, "Type"_name, "Annot");
    putName(annotation_, "Subtype"_name, kind.subtype);
    putPlace(kind.place);
    putIdentifier();
    putFlags();
    putText("Contents"_name, "contents");
    putText("T"_name, "title");
    putBorder(kind.usualWidth);
    if (const Value icon = get("noteIcon"); icon.isGiven())
      putName(annotation_, "Name"_name, utf8Of(toString(icon)).c_str());
    // As a string_view, because comparing the two pointers wouldn't compare the text.
    if (kind.subtype == std::string_view("FreeText")) {
      putTextAppearance();
      // In a FreeText annotation C is the background, so the script's fillColor goes there. Its
      // strokeColor has no entry of its own and shows only in the drawn border.
      putColour("C"_name, "fillColor");
      if (const CosObj colour = newColour("strokeColor"); !host::isNull(colour)) drawTextBox(colour);
    } else {
      // The usual colour goes in first and a given one replaces it. [\"T\"] replaces it as well,
      // with an empty array, which means no colour.
      if (!kind.usualColour.empty()) hostCos_DictPut(annotation_, "C"_name, newNumbers(kind.usualColour));
      putColour("C"_name, "strokeColor");
      putColour("IC"_name, "fillColor");
    }
    // Replaces a text box that was drawn above, so an appearance that is given wins over one made
    // from strokeColor.
    putGivenAppearance();
    if (needsLook()) kind.subtype == std::string_view("FreeText") ? drawTextBox({}) : drawAsViewersDo();
    hostCos_DictPut(annotation_, "P"_name, page);
  }

  // The null object unless the annotation has one.
  CosObj buildPopup(CosObj page) {
    // Refusals come before the popup's dictionary is made, so they leave only the annotation to be
    // destroyed.
    if (!get("popupRect").isGiven()) return {};
    const std::vector<double> corners = numbers("popupRect");
    if (corners.size() != 4) refuse("popupRect", kFourSides);
    const CosObj popup = hostCos_NewDict(document_, 1, 8);
    putName(popup, "Type"_name, "Annot");
    putName(popup, "Subtype"_name, "Popup");
    hostCos_DictPut(popup, "P"_name, page);
    hostCos_DictPut(popup, "Rect"_name, newRect(document_, rectAround(corners)));
    hostCos_DictPut(popup, "F"_name, hostCos_NewInteger(document_, 0, kPrint));
    // The two refer to each other: Parent leads from the popup to its annotation, and Popup below
    // leads back.
    hostCos_DictPut(popup, "Parent"_name, annotation_);
    hostCos_DictPut(popup, "Open"_name, hostCos_NewBoolean(document_, 0, isOn("popupOpen")));
    hostCos_DictPut(annotation_, "Popup"_name, popup);
    return popup;
  }

 private:
  Value get(const char* property) const { return getProperty(properties_, property); }
  bool isOn(const char* property) const { return toBoolean(get(property)); }
  // None for what is no list of numbers.
  std::vector<double> numbers(const char* property) const {
    return numbersIn(get(property)).value_or(std::vector<double>());
  }
  // Nothing when the script gives none.
  std::optional<double> size(const char* property) const {
    const Value value = get(property);
    if (!value.isGiven()) return {};
    const std::optional<double> number = numberIn(value);
    if (!number || *number < 0) refuse(property, "must be a number, 0 or more");
    return number;
  }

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
    // Eight numbers are the four corners of one place, so 16 mark two places and 12 are refused.
    // The Rect below then goes around all of them.
    if (place == Place::Quads) {
      points = numbers("quads");
      if (points.empty() || points.size() % 8 != 0) refuse("quads", "must have eight numbers for each place");
      hostCos_DictPut(annotation_, "QuadPoints"_name, newNumbers(points));
    } else if (place == Place::Gestures) {
      points = putGestures();
    } else if (points = numbers("rect"); points.size() != 4) {
      // A point will do instead, for a kind placed by a rectangle too. But a rect that was given
      // and is wrong is refused, not passed over in favour of the point.
      points = numbers("point");
      if (get("rect").isGiven() || (place == Place::Rect && points.empty())) refuse("rect", kFourSides);
      if (points.size() != 2) refuse("point", "must be two numbers: [across, up]");
      // The point is the upper left corner: [100, 700] gets the opposite corner 120, 680, and so a
      // Rect from 100, 680 to 120, 700.
      points.insert(points.end(), {points[0] + kNoteSize, points[1] - kNoteSize});
    }
    hostCos_DictPut(annotation_, "Rect"_name, newRect(document_, rectAround(points)));
  }

  // Writes the InkList and returns the points of all strokes in one flat list, from which putPlace
  // takes the rectangle.
  std::vector<double> putGestures() {
    constexpr char kWanted[] = "must be lists of points: [[[across, up], ...], ...]";
    std::vector<double> points = numbers("gestures");
    if (points.empty()) refuse("gestures", kWanted);
    const ObjectRef gestures = get("gestures").object;
    const i32 count = script::saturated<i32>(toNumber(getProperty(gestures.get(), "length")));
    const CosObj list = hostCos_NewArray(document_, 0, 1);
    // Goes through the strokes one by one, as the flat list no longer tells where one ends. [[10,
    // 10], [20, 30]] becomes the array 10 10 20 30. An empty stroke, or one with an odd count of
    // numbers, is refused.
    for (i32 i = 0; i < count; ++i) {
      const auto gesture = numbersIn(getProperty(gestures.get(), Value::ofNumber(i)));
      if (!gesture || gesture->empty() || gesture->size() % 2 != 0) refuse("gestures", kWanted);
      hostCos_ArrayPut(list, i, newNumbers(*gesture));
    }
    hostCos_DictPut(annotation_, "InkList"_name, list);
    return points;
  }

  // What isn't shown isn't printed either.
  void putFlags() {
    constexpr i32 kNoView = 0x20, kReadOnly = 0x40, kToggleNoView = 0x100;
    // noView takes the place of the Print flag instead of joining it: noView with readOnly gives
    // 0x60, and nothing at all gives 0x4.
    const i32 flags = (isOn("noView") ? kNoView : kPrint) | (isOn("readOnly") ? kReadOnly : 0) |
                      (isOn("toggleNoView") ? kToggleNoView : 0);
    hostCos_DictPut(annotation_, "F"_name, hostCos_NewInteger(document_, 0, flags));
  }

  // The length goes along, so a zero byte, as UTF-16 text has, doesn't end the string early.
  void putString(Atom key, const std::string& bytes) {
    hostCos_DictPut(annotation_, key,
                    hostCos_NewString(document_, 0, bytes.data(), static_cast<i32>(bytes.size())));
  }

  // NM is the name by which findAnnotation finds the annotation later, so each new one gets an
  // identifier of its own.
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

  // The null object when the script gives none.
  CosObj newColour(const char* property) {
    const Value colour = get(property);
    if (!colour.isGiven()) return {};
    const std::optional<std::vector<double>> components = componentsOf(colour);
    // A colour that can't be read is refused rather than left out, since the script would
    // otherwise get another look than it asked for.
    if (!components)
      refuse(property, "must be a colour such as [\"RGB\", 1, 0.5, 0], of numbers from 0 to 1");
    return newNumbers(*components);
  }

  void putColour(Atom key, const char* property) {
    if (const CosObj colour = newColour(property); !host::isNull(colour))
      hostCos_DictPut(annotation_, key, colour);
  }

  void putBorder(std::optional<double> usualWidth) {
    const std::optional<double> given = size("width");
    // Asks whether a width was given, not whether it is 0: a width of 0 is kept and replaces the
    // usual one, which leaves no border.
    if (const std::optional<double> width = given ? given : usualWidth) {
      const CosObj style = hostCos_NewDict(document_, 0, 1);
      hostCos_DictPut(style, "W"_name, hostCos_NewFixed(document_, 0, fixed(*width)));
      hostCos_DictPut(annotation_, "BS"_name, style);
    }
    // Read before the style is asked for, so a wrong intensity is refused in any case. Without a
    // style a right one isn't written.
    const auto intensity = size("borderEffectIntensity");
    if (const Value effect = get("borderEffectStyle"); effect.isGiven()) {
      const CosObj border = hostCos_NewDict(document_, 0, 2);
      putName(border, "S"_name, utf8Of(toString(effect)).c_str());
      if (intensity) hostCos_DictPut(border, "I"_name, hostCos_NewFixed(document_, 0, fixed(*intensity)));
      hostCos_DictPut(annotation_, "BE"_name, border);
    }
  }

  void putTextAppearance() {
    const Value font = get("textFont");
    char number[32] = "";
    hostQuenSupport_FixedToCString(fixed(size("textSize").value_or(12)), number, sizeof number, 4);
    // The default appearance is a piece of content stream: "0 g" makes the text black, then come
    // the font's name, its size and the operator Tf. Without a font and size from the script these
    // are Helv and 12.
    putString("DA"_name,
              "0 g " + nameToken(font.isGiven() ? utf8Of(toString(font)) : "Helv") + " " + number + " Tf");
    if (const auto alignment = size("alignment")) {
      // `size` has already refused what is below 0, so the upper limit is all that is left to
      // check.
      if (*alignment > 2) refuse("alignment", "must be 0 (left), 1 (in the middle) or 2 (right)");
      hostCos_DictPut(annotation_, "Q"_name, hostCos_NewInteger(document_, 0, static_cast<i32>(*alignment)));
    }
  }

  // Viewers give the border the colour of the text, so one in another colour must be drawn. A text that
  // can't be shown whole is left to the viewers all the same.
  void drawTextBox(CosObj borderColour) {
    try {
      putAppearance(drawFreeText(fontsFor(document_), annotation_, borderColour));
    } catch (const HostError& error) {
      // Any other error goes on to newAnnotation, which destroys the dictionary.
      if (error.code != kErrFailed) throw;
    }
  }

  // Documents for the archive hold what viewers would make up, since the second part of the standard. In the
  // first its colours and its transparency may be forbidden.
  bool needsLook() const {
    // The second condition keeps an appearance that was given or drawn before.
    return claimedStandardsOf(document_).pdfA >= 2 && !hostCos_DictKnown(annotation_, "AP"_name);
  }

  // Draws from what the dictionary holds by now, so it must come after the entries for the place,
  // the border and the colours. If nothing could be drawn, the annotation stays without an
  // appearance.
  void drawAsViewersDo() {
    const CosObj look = host::drawNewComment(annotation_);
    if (host::isNull(look)) return;
    defineDeviceColours(look);
    putAppearance(look);
    // Viewers stretch it to the rectangle.
    const Box box = matrixOf(entryOf(look, "Matrix"_name))
                        .value_or(Matrix())
                        .map(Box(rectOf(entryOf(look, "BBox"_name)).value_or(_t_QSFixedRect{})));
    // Replaces the Rect from putPlace by the box of the drawing after its matrix, so that
    // stretching one to the other changes nothing.
    hostCos_DictPut(
        annotation_, "Rect"_name,
        newRect(document_, {fixed(box.left), fixed(box.top), fixed(box.right), fixed(box.bottom)}));
  }

  // As content streams write it, so that no name ends early.
  static std::string nameToken(const std::string& name) {
    // Letters, digits and a few signs stay, and other bytes are written as # and two hexadecimal
    // digits: "My Font" becomes "/My#20Font".
    std::string token = "/";
    for (const char c : name) {
      // Through u8, because isalnum isn't defined for the negative values that a plain char may
      // have.
      if (std::isalnum(static_cast<u8>(c)) || std::strchr("+-_.,", c)) {
        token += c;
      } else {
        // Room for #, two digits and the ending zero.
        char code[4];
        std::snprintf(code, sizeof code, "#%02X", static_cast<u8>(c));
        token += code;
      }
    }
    return token;
  }

  // Given by native code alone: the class name proves nothing, the datum does.
  void putGivenAppearance() {
    const Value shadow = get("APCosObj");
    if (!shadow.object || context().classOf(shadow.object.get())->name != "CosObjShadow") return;
    // The datum is a pointer to a pointer, so both are checked before the object itself is looked
    // at.
    CosObj* const* object = static_cast<CosObj* const*>(shadow.object->datum("*"));
    if (!object || !*object || host::isNull(**object)) return;
    CosObj appearance = **object;
    if (hostCos_ObjGetType(appearance) != kCosStream) refuse("APCosObj", "must be a stream");
    // A dictionary can't refer to an object of another document, so a stream from elsewhere is
    // copied into this one first.
    if (hostCos_ObjGetDoc(appearance) != document_) appearance = hostCos_ObjCopy(appearance, document_, 1);
    putAppearance(appearance);
  }

  // Makes a new AP dictionary with the normal look alone, so an earlier one is replaced as a
  // whole.
  void putAppearance(CosObj normal) {
    const CosObj appearances = hostCos_NewDict(document_, 0, 1);
    hostCos_DictPut(appearances, "N"_name, normal);
    hostCos_DictPut(annotation_, "AP"_name, appearances);
  }

  _s_JVObjectRec* properties_;
  _t_CosDoc* document_;
  CosObj annotation_;
};

// The object is given no handle of the annotation, only its page and name. The datum IsLink is the
// flag itself in the shape of a pointer: null for anything but a link.
Value annotationObject(i32 page, const std::string& name, CosObj annotation) {
  const bool isLink = hostPDModel_AnnotGetSubtype(annotation) == "Link"_name;
  const ObjectRef object = newClassObject("Annot", {{"IsLink", reinterpret_cast<void*>(isLink)}});
  setProperty(object.get(), "page", Value::ofNumber(page));
  setProperty(object.get(), "name", Value::ofString(name));
  return Value::ofObject(object);
}

// An annotation without NM gets the empty name, so several of these on a page share one entry in
// the index.
std::string nameOfAnnotation(CosObj annotation) {
  return engineString(readPdfString(bytesOf(entryOf(annotation, "NM"_name)).value_or("")).units);
}

// Of the document that was searched last, since a list of changes asks for thousands of annotations.
class NamedAnnotations {
 public:
  // The first on the page, else the null object.
  CosObj find(_t_PDDoc* document, i32 page, const std::string& name) {
    // The catalog tells documents apart, and the counter tells the states of one document apart.
    const std::pair now(hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document)),
                        requireDocument(document).changes);
    // Remembers the new state and compares the old one in one step. After any change all pages are
    // forgotten, since the handles in the index may be out of date.
    if (std::exchange(readFrom_, now) != now) pages_.clear();
    auto known = pages_.find(page);
    // A page is read only when it is first asked for, and then all its annotations at once.
    if (known == pages_.end()) known = pages_.emplace(page, read(document, page)).first;
    const auto at = known->second.find(name);
    return at == known->second.end() ? CosObj() : at->second;
  }

 private:
  using ByName = std::unordered_map<std::string, CosObj>;

  static ByName read(_t_PDDoc* document, i32 index) {
    const OwnedPage page(hostPDModel_DocAcquirePage(document, index));
    ByName annotations;
    // emplace leaves an entry alone that is already there, so of several annotations with one name
    // the first stays.
    for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page.get()); ++i)
      if (const CosObj annotation = hostPDModel_PageGetAnnot(page.get(), i); !host::isNull(annotation))
        annotations.emplace(nameOfAnnotation(annotation), annotation);
    return annotations;
  }

  std::pair<CosObj, u64> readFrom_;  // the catalog, which no other document ever has, and its changes
  std::unordered_map<i32, ByName> pages_;
};

}  // namespace

// The type, the property names and the page are checked before the Builder makes its dictionary,
// so a refusal up to there leaves nothing behind in the document.
Value newAnnotation(_t_PDDoc* document, _s_JVObjectRec* properties) {
  const std::string type = toString(getProperty(properties, "type"));
  const auto kind =
      std::find_if(std::begin(kKinds), std::end(kKinds), [&](const Kind& kind) { return type == kind.type; });
  if (kind == std::end(kKinds)) {
    std::string known;
    for (const Kind& each : kKinds) known += (known.empty() ? "" : ", ") + std::string(each.type);
    refuse("type", "must be one of " + known);
  }
  requireKnownProperties(properties);
  const i32 index = pageIn(document, getProperty(properties, "page"), "page");

  const OwnedPage page(hostPDModel_DocAcquirePage(document, index));
  const CosObj pageDict = hostPDModel_PageGetCosObj(page.get());
  Builder builder(document, properties);
  CosObj popup;
  try {
    builder.build(*kind, pageDict);
    popup = builder.buildPopup(pageDict);
  } catch (...) {
    // No page refers to the dictionary yet, so it can go without a trace on any page.
    hostCos_ObjDestroy(builder.annotation());
    throw;
  }
  const CosObj annotation = builder.annotation();
  // Only now, with both dictionaries complete, is the page changed.
  addAnnot(page.get(), -2, annotation);
  if (!host::isNull(popup)) addAnnot(page.get(), -2, popup);
  // The name is read back from the dictionary in the way the index reads it, so the script's
  // object and a later search agree.
  return annotationObject(index, nameOfAnnotation(annotation), annotation);
}

Value findAnnotation(_t_PDDoc* document, i32 index, const std::string& name) {
  // Lives on between calls, so that many searches in an unchanged document read each page once.
  static NamedAnnotations annotations;
  const CosObj found = annotations.find(document, index, name);
  // A script gets null for a name that isn't on the page, not an exception.
  return host::isNull(found) ? Value::null() : annotationObject(index, name, found);
}

}  // namespace host::script
