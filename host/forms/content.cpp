/*
 * Writes content-stream operators as text and wraps data in streams and form XObjects.
 * ContentWriter puts operands, each with a blank behind it, before their operator, and whoever
 * draws passes the finished text to newFormXObject. That builds the dictionary, makes the stream
 * through newStream and then has the device colours defined.
 */
#include "host/forms/content.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "host/api/support.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/claimed_standards.h"

namespace host {

Box::Box(const _t_QSFixedRect& rect)
    : Box(toDouble(std::min(rect.left, rect.right)), toDouble(std::min(rect.top, rect.bottom)),
          toDouble(std::max(rect.left, rect.right)), toDouble(std::max(rect.top, rect.bottom))) {}

// Each side gives way by half the size at most: a box 4 wide, inset by 3, shrinks to width 0 in
// its middle.
Box Box::inset(double by) const {
  const double x = std::min(by, width() / 2), y = std::min(by, height() / 2);
  return {left + x, bottom + y, right - x, top - y};
}

Box Box::around(const Box& other) const {
  return {std::min(left, other.left), std::min(bottom, other.bottom), std::max(right, other.right),
          std::max(top, other.top)};
}

// Content streams know no exponents, hence the fixed notation. NaN and infinity become 0, and the
// clamp keeps the longest text, -1000000000.0000, at 16 characters, well within the buffer.
void ContentWriter::number(double value) {
  value = std::isfinite(value) ? std::clamp(value, -1e9, 1e9) : 0;
  char text[32];
  char* end = std::to_chars(text, std::end(text), value, std::chars_format::fixed, 4).ptr;
  while (end[-1] == '0') --end;
  // The zeros end at the point at the latest, as there are always four decimals: 2.5000 becomes
  // 2.5, and 3.0000 becomes 3.
  if (end[-1] == '.') --end;
  const std::string_view written(text, end);
  // -0.00001 is rounded to -0.0000 and trimmed to -0.
  content_.append(written == "-0" ? "0" : written) += ' ';
}

void ContentWriter::font(std::string_view resource, double size) {
  content_ += '/';
  for (char c : resource) {
    // Blanks, delimiters and bytes outside ASCII would end or garble the name, so they are written
    // in hex: a blank as #20.
    if (u8(c) > 0x20 && u8(c) < 0x7F && std::string_view("()<>[]{}/%#").find(c) == std::string_view::npos) {
      content_ += c;
    } else {
      const char* digits = "0123456789ABCDEF";
      content_.append({'#', digits[u8(c) >> 4], digits[u8(c) & 15]});
    }
  }
  content_ += ' ';
  op("Tf", size);
}

// Codes outside ASCII are escaped, so that the operators survive any conversion of texts.
void ContentWriter::show(std::string_view bytes) {
  content_ += '(';
  for (char c : bytes) {
    if (u8(c) < 0x20 || u8(c) > 0x7E) {
      // Three octal digits, even for small codes, so that a digit behind them isn't taken for a
      // part of the escape: 0xE9 becomes \351.
      content_.append(
          {'\\', char('0' + (u8(c) >> 6)), char('0' + (u8(c) >> 3 & 7)), char('0' + (u8(c) & 7))});
      continue;
    }
    if (c == '(' || c == ')' || c == '\\') content_ += '\\';
    content_ += c;
  }
  content_ += ") Tj\n";
}

void ContentWriter::colour(const _t_PDColorValueRec& colour, Paint paint) {
  const bool isFill = paint == Paint::kFill;
  const auto value = [&](int i) { return toDouble(colour.value[i]); };
  if (colour.space == 1)
    op(isFill ? "rg" : "RG", value(0), value(1), value(2));
  else if (colour.space == 2)
    op(isFill ? "k" : "K", value(0), value(1), value(2), value(3));
  else
    op(isFill ? "g" : "G", colour.space == 0 ? value(0) : 0);
}

std::string readStream(CosObj stream) {
  std::string data;
  _t_QSStmRec* source = hostCos_StreamOpen(stream, 2);
  char buffer[8192];
  while (const i32 count = hostQuenSupport_StreamRead(buffer, 1, sizeof buffer, source))
    data.append(buffer, size_t(count));
  hostQuenSupport_StreamClose(source);
  return data;
}

CosObj newStream(_t_CosDoc* document, std::string_view data, CosObj attributes) {
  _t_QSStmRec* source = hostQuenSupport_MemReadStreamOpen(data.data(), u32(data.size()));
  const CosObj stream = hostCos_NewStream(document, 1, source, 0, 1, attributes, {}, -1);
  hostQuenSupport_StreamClose(source);
  return stream;
}

CosObj newFormXObject(_t_CosDoc* document, const std::string& content, const Box& box, CosObj resources) {
  // Rounds to the nearest 1/65536; saturated gets what may lie beyond the range.
  const auto fixed = [](double value) { return saturated(std::llround(value * 65536)); };
  const CosObj dict = hostCos_NewDict(document, 0, 5);
  hostCos_DictPut(dict, "Type"_name, hostCos_NewName(document, 0, "XObject"_name));
  hostCos_DictPut(dict, "Subtype"_name, hostCos_NewName(document, 0, "Form"_name));
  hostCos_DictPut(dict, "BBox"_name,
                  newRect(document, {fixed(box.left), fixed(box.top), fixed(box.right), fixed(box.bottom)}));
  hostCos_DictPut(dict, "Resources"_name, isNull(resources) ? hostCos_NewDict(document, 0, 0) : resources);
  const CosObj form = newStream(document, content, dict);
  // This comes last because it looks for the /Subtype set above and adds to the form's resources.
  // Empty content uses no colours, so it needs none of that.
  if (!content.empty()) defineDeviceColours(form);
  return form;
}

}  // namespace host
