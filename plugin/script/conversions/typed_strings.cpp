/*
 * Finds out what a string stands for and makes the script value of that meaning. meaningOf tries
 * truth value, number and date in this order, with the two tests passed in: lenient ones for 8-bit
 * texts, strict ones for UCS. meantBy then converts. Plain texts, and dates that can't be parsed,
 * become strings with the text as it came. UCS texts are judged and converted through an ASCII
 * copy, but a string value is made from the full text.
 */
#include "plugin/script/conversions/typed_strings.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>
#include <string_view>

#include "plugin/foundation/text/text.h"
#include "plugin/foundation/time/time_record.h"
#include "plugin/script/conversions/dates.h"

namespace {

constexpr std::string_view kSpace = " \t\n\v\f\r";
constexpr std::string_view kDigits = "0123456789";
constexpr char kDateCharacters[] = "-+'0123456789Z";
// The length of a full PDF date, D:20040305134510+01'00' with its last apostrophe.
constexpr size_t kLongestDate = 23;

std::string_view withoutSpaceInFront(std::string_view text) {
  // For a text of nothing but blanks the search gives npos, where substr would throw; the minimum
  // makes it the end, and the result is empty.
  return text.substr(std::min(text.find_first_not_of(kSpace), text.size()));
}
std::string_view withoutSpace(std::string_view text) {
  // Here npos + 1 wraps to 0, which leaves an empty text when all is blank.
  return withoutSpaceInFront(text.substr(0, text.find_last_not_of(kSpace) + 1));
}
std::string_view withoutSign(std::string_view text) {
  return text.substr(text.starts_with('-') || text.starts_with('+') ? 1 : 0);
}

bool isNumber(std::string_view text) {
  const std::string_view number = withoutSign(text);
  // An empty text passes too, as do "." and "+". Exponents don't: "1e5" is no number, nor is "12"
  // with a blank behind it.
  return std::ranges::count(number, '.') < 2 && number.find_first_not_of("0123456789.") == number.npos;
}

bool isStrictNumber(std::string_view text) {
  // Asking for a digit at the end rules out "5." and a sign alone, while ".5" passes. The test for
  // empty comes first because back() needs a character.
  return isNumber(text) && !text.empty() && kDigits.find(text.back()) != kDigits.npos;
}

bool hasOnly(std::string_view text, std::string_view allowed) {
  return text.find_first_not_of(allowed) == text.npos;
}

// Blanks may surround its digits.
bool isDate(std::string_view text) {
  // Checks length and characters, not the calendar; whether it can be parsed shows in meantBy.
  // Blanks count towards the length. "D: 2004" passes here but not in isStrictDate.
  return text.starts_with("D:") && text.size() > 2 && text.size() <= kLongestDate &&
         hasOnly(withoutSpace(text.substr(2)), kDateCharacters);
}

bool isStrictDate(std::string_view text) { return isDate(text) && hasOnly(text.substr(2), kDateCharacters); }

using Test = bool (*)(std::string_view);

StringMeaning meaningOf(std::string_view text, Test isNumber, Test isDate) {
  // Drops blanks in front only: " true" is a truth value, "true " a plain string.
  text = withoutSpaceInFront(text);
  if (text.empty()) return kPlainString;
  if (text == "true" || text == "false") return kBooleanString;
  if (isNumber(text)) {
    const double value = mdAtof(std::string(text).c_str());
    // The value decides, not the spelling: "3.0" is an integer, "1.50" a float.
    return value == std::trunc(value) ? kIntegerString : kFloatString;
  }
  return isDate(text) ? kDateString : kPlainString;
}

// Null when the text doesn't mean anything but itself.
_s_JVValRec* meantBy(_s_JVContextRec* context, StringMeaning meaning, const std::string& text) {
  switch (meaning) {
    case kIntegerString:
    case kFloatString:
      // Integers become doubles as well; the two meanings differ just for those who ask for the
      // type.
      return hostJV_ValCreateDouble(context, 1, mdAtof(text.c_str()));
    case kBooleanString:
      // The text still has its blanks in front, so it is searched and not compared; by now it can
      // be nothing but "true" or "false".
      return hostJV_ValCreateBoolean(context, 1, text.find("true") != text.npos);
    case kDateString: {
      _t_QSTimeRec record;
      // A date that doesn't parse gives null, and the caller falls back to a string.
      if (!miTimeStringToTimeRec(std::string(withoutSpace(text)).c_str(), &record)) return nullptr;
      _s_JVValRec* const date = hostJV_ValCreate(context, 1);
      JVValSetTime(date, &record);
      return date;
    }
    default:
      return nullptr;
  }
}

// All that means something else than itself is ASCII; any other character becomes one that means nothing.
std::string asciiOf(const char* text) {
  CQSText units;
  units.set(text, CQSText::kPDFText);
  std::string ascii;
  // One character for each unit, and no test accepts a question mark: "é12" becomes "?12" and
  // stays plain.
  for (const char16_t unit : units.units()) ascii += unit < 0x80 ? static_cast<char>(unit) : '?';
  return ascii;
}

}  // namespace

StringMeaning QJVUtilGetValueType(const char* text) {
  return text ? meaningOf(text, isNumber, isDate) : kPlainString;
}
StringMeaning QJVUtilGetValueTypeUCS(const char* text) {
  return text ? meaningOf(asciiOf(text), isStrictNumber, isStrictDate) : kPlainString;
}

_s_JVValRec* QJVUtilStringToValue(_s_JVContextRec* context, const char* text) {
  const StringMeaning meaning = QJVUtilGetValueType(text);
  // A null text counts as plain, so it isn't turned into a std::string, which can't be made from
  // null.
  _s_JVValRec* const value = meaning == kPlainString ? nullptr : meantBy(context, meaning, text);
  return value ? value : hostJV_ValCreateString(context, 1, text);
}
_s_JVValRec* QJVUtilStringToValueUCS(_s_JVContextRec* context, const char* marked, i32 format) {
  CQSText units;
  // Skips the two bytes of the mark, as the format is given apart; for null the text stays empty.
  if (marked) units.set(marked + 2, CQSText::kUnicode, format);
  // Owns the bytes that `text` points to, so it has to live until the value is made.
  const HostBlock<char> bigEndian = units.getStringCopy(nullptr, CQSText::kUCS);
  const char* const text = bigEndian.get();
  const StringMeaning meaning = QJVUtilGetValueTypeUCS(text);
  _s_JVValRec* const value = meaning == kPlainString ? nullptr : meantBy(context, meaning, asciiOf(text));
  return value ? value : hostJV_ValCreateString(context, 1, text);
}

bool QJVUtilIsNumber(const char* text) { return isNumber(text); }
bool QJVUtilIsNumberUCS(const char* text) { return isStrictNumber(asciiOf(text)); }
bool QJVUtilHasOnly(const char* text, const char* allowed) { return hasOnly(withoutSpace(text), allowed); }
bool QJVUtilHasOnlyUCS(const char* text, const char* allowed) { return hasOnly(asciiOf(text), allowed); }

i32 ExtractPrecision(const char* format) {
  // For "%.10f" the digits behind the point are read up to the f, which gives 10. When the format
  // ends at the point, the zero there is no digit and the answer is 0.
  const char* const point = std::strchr(format, '.');
  // A number with a sign or a blank in front is no precision.
  return point && kDigits.find(point[1]) != kDigits.npos ? miAtoi(point + 1) : 0;
}
