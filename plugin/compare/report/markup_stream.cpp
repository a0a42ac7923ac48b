/*
 * Writes the PDF operators that draw a report's marks as text, and wraps such text in a content
 * stream.
 */
#include "plugin/compare/report/markup_stream.h"

#include <charconv>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"

CosObj BuildMarkup(_t_CosDoc* document, std::string_view operators) {
  constexpr size_t kShort = 256;
  if (operators.empty()) return {};
  const CCosDoc in(document);
  CCosDict attributes;
  // Up to 256 characters the attributes stay a null dictionary and the stream is plain; from 257
  // on it names Flate as its filter.
  if (operators.size() > kShort) {
    attributes = in.newDict(1);
    attributes.put(Filter_K, in.newName(FlateDecode_K));
  }
  return in.newStream(CQSStm(operators), attributes);
}

std::string strokeAndFillColour(std::initializer_list<double> components) {
  std::string numbers;
  for (const double component : components) {
    char digits[32];
    // to_chars ignores the locale, so the separator is a point, and the fixed format avoids
    // exponents, which PDF numbers don't allow.
    numbers.append(digits,
                   std::to_chars(digits, std::end(digits), component, std::chars_format::fixed, 6).ptr);
    numbers += ' ';
  }
  if (components.size() == 1) return numbers + "G " + numbers + "g";
  if (components.size() == 3) return numbers + "RG " + numbers + "rg";
  return numbers + "K " + numbers + "k";
}

std::string markupPath(std::initializer_list<MarkupPoint> points, char paint) {
  std::string path;
  for (const auto [x, y] : points) {
    // The first point moves, later ones draw lines: (0,0) and (5,5) with 'f' give "0 0 m 5 5 l f".
    const char* const segment = path.empty() ? " m " : " l ";
    path += std::to_string(x) + ' ' + std::to_string(y) + segment;
  }
  return path + paint + '\n';
}
