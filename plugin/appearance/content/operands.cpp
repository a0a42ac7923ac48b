#include "plugin/appearance/content/operands.h"

#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/text/strings.h"

namespace {

constexpr i32 kDecimals = 4;
constexpr int kDeepestNesting = 32;
// Shared objects are spelled out each time, so a few of them can stand for very many.
constexpr size_t kLongestObject = 1 << 20;

void appendObject(std::string& text, CCosObj object, int depth);

void appendElements(std::string& text, CCosArray array, int depth) {
  text += "[ ";
  for (i32 i = 0; i < array.size(); ++i) {
    appendObject(text, array.get(i), depth);
    text += ' ';
  }
  text += ']';
}

void appendEntries(std::string& text, CCosDict dict, int depth) {
  text += "<< ";
  dict.forEach([&](Atom key, CCosObj value) {
    text += WritePDFAtom(key) + ' ';
    appendObject(text, value, depth);
    text += ' ';
  });
  text += ">>";
}

std::string scalarText(CCosObj object) {
  switch (object.getType()) {
    case kCosNull:
      return "null";
    case kCosInteger:
      return std::to_string(CCosInteger(object).value());
    case kCosReal:
      return numberOperand(CCosFixed(object).value());
    case kCosBoolean:
      return CCosBoolean(object).value() ? "true" : "false";
    case kCosName:
      return WritePDFAtom(CCosName(object).value());
    case kCosString:
      return literalOperand(CCosString(object).value());
    default:
      hostCore_Raise(kErrBadParameter);
  }
}

void appendObject(std::string& text, CCosObj object, int depth) {
  if (depth > kDeepestNesting || text.size() > kLongestObject) hostCore_Raise(kErrBadParameter);
  if (object.getType() == kCosArray)
    appendElements(text, object, depth + 1);
  else if (object.getType() == kCosDict)
    appendEntries(text, object, depth + 1);
  else
    text += scalarText(object);
}

}  // namespace

std::string numberOperand(QSFixed number) {
  char text[33];
  hostQuenSupport_FixedToCString(number, text, sizeof text, kDecimals);
  return text;
}

std::string hexOperand(std::string_view bytes) {
  constexpr std::string_view kDigits = "0123456789ABCDEF";
  std::string text = "<";
  for (const u8 byte : bytes) text += {kDigits[byte >> 4], kDigits[byte & 15]};
  return text + '>';
}

std::string literalOperand(std::string_view bytes) {
  const auto digit = [](int value) { return static_cast<char>('0' + (value & 7)); };
  std::string text = "(";
  for (const u8 byte : bytes) {
    if (byte >= ' ' && byte <= '~' && byte != '\\' && byte != '(' && byte != ')')
      text += static_cast<char>(byte);
    else
      text += {'\\', digit(byte >> 6), digit(byte >> 3), digit(byte)};
  }
  return text + ')';
}

std::string stringOperand(const char* bytes, i32 length) {
  if (length > 0) return hexOperand({bytes, static_cast<size_t>(length)});
  return isUCS(bytes) ? hexOperand({bytes + 2, miUCSStrlen(bytes + 2)}) : literalOperand(bytes);
}

std::string objectOperand(CosObj object) {
  std::string text;
  appendObject(text, object, 0);
  return text;
}
