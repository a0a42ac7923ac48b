// Values written down, as tests build and read them:
//
//   map({{"a", 1}, {"b", list({2, 0.5, "c"})}})      {a: 1, b: [2, 0.5, "c"]}
#pragma once

#include <gtest/gtest.h>

#include <ostream>
#include <sstream>

#include "plugin/foundation/geometry/geometry.h"
#include "plugin/foundation/values/agg.h"

inline CEStr string(const char* utf8) { return EStrNewImpl(utf8, kESPlatform); }
inline std::string utf8(const _EStrRec* string) {
  return EStrGetBytes(EStrCopySetEncodingImpl(string, kESPlatform));
}

// A value, or the string of a literal.
struct Item : CAgg {
  // Literals choose this constructor over the template, which is an equally good match, because a
  // plain function takes precedence. They thus become strings and not some other payload.
  Item(const char* utf8) : CAgg(EStrCopySetEncodingImpl(string(utf8), kESPDFText)) {}
  template <class Payload>
  Item(Payload payload) : CAgg(std::move(payload)) {}
};
inline CAgg list(std::initializer_list<Item> items) {
  CAgg made;
  // toVector() makes the value a list even when there are no items, so list({}) is an empty list
  // and not void.
  made.toVector().assign(items.begin(), items.end());
  return made;
}
inline CAgg map(std::initializer_list<std::pair<const char*, Item>> items) {
  CAgg made;
  // Makes the value a map before anything is stored, so that map({}) isn't void.
  made.toMap();
  for (const auto& [key, item] : items) made[string(key)] = item;
  return made;
}
inline CAgg atomMap(std::initializer_list<std::pair<const char*, Item>> items) {
  CAgg made;
  // With the kind settled first, string keys are stored as atoms instead of turning the value into
  // an ordinary map.
  made.toQSAtomMap();
  for (const auto& [key, item] : items) made[string(key)] = item;
  return made;
}

inline std::ostream& operator<<(std::ostream& out, const CAgg& value) {
  // The conversions change the value they are called on, so they work on a copy and the printed
  // value keeps its kind.
  CAgg copy = value;
  const char* between = "";
  switch (value.getType()) {
    case CAgg::kVoid:
      return out << "void";
    case CAgg::kText:
      return out << "text " << utf8(copy.toEStr());
    case CAgg::kEStr:
      return out << '"' << utf8(copy.toEStr()) << '"';
    case CAgg::kAtom:
      return out << '/' << hostCore_AtomGetString(copy.toQSAtom());
    case CAgg::kInt32:
      return out << copy.toQSInt32();
    case CAgg::kBool:
      return out << (copy.toQSBool() ? "true" : "false");
    case CAgg::kDouble:
      // A whole double gets ".0" to set it apart from an integer: 1.0 against 1. Other values have
      // the stream's usual six digits.
      return out << copy.todouble() << (copy.todouble() == copy.toQSInt32() ? ".0" : "");
    case CAgg::kTime:
      return out << "time " << utf8(copy.toEStr());
    case CAgg::kMap:
      for (const auto& [key, element] : copy.toMap()) {
        // The separator also tells whether an element has been written: while it is empty the
        // opening brace is still due, and after the loop an empty one means "{}".
        out << (*between ? between : "{") << utf8(key) << ": " << element;
        between = ", ";
      }
      return out << (*between ? "}" : "{}");
    case CAgg::kAtomMap:
      return out << '/' << value.converted(CAgg::kMap);
    case CAgg::kVector:
      out << '[';
      for (const CAgg& element : copy.toVector()) {
        out << between << element;
        between = ", ";
      }
      return out << ']';
    case CAgg::kColour:
    case CAgg::kRect:
    case CAgg::kPoint:
    case CAgg::kQuad:
    case CAgg::kMatrix: {
      // The names are indexed by distance from kColour, so they must follow the order of the kinds
      // in the enumeration.
      constexpr const char* names[] = {"colour ", "", "rect ", "point ", "quad ", "matrix "};
      copy.toVector();
      // The copy is a list by now, so this call ends in the list branch and gives, for instance,
      // "point [7.0, 2.5]".
      return out << names[value.getType() - CAgg::kColour] << copy;
    }
    default:
      return out << "kind " << value.getType();
  }
}
inline std::string show(const CAgg& value) { return (std::ostringstream() << value).str(); }
