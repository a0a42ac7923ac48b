/*
 * Reads one line of a layout by recursive descent. `rest_` holds what is still unread, and
 * `advance` is what shortens it, dropping the blanks behind what it takes, so that a reader starts
 * at a sign that counts. The optional readers leave `rest_` alone when something else comes next;
 * the others throw LayoutFault. In expressions, `expression` calls `term`, `term` calls `factor`,
 * and `factor` comes back to `expression` through `call` for brackets.
 */
#include "host/dialogs/layout_line.h"

#include <algorithm>
#include <charconv>

#include "host/api/dialogs.h"
#include "host/dialogs/text_measure.h"

namespace host::dialogs {
namespace {

constexpr std::string_view kBlanks = " \r";
constexpr std::string_view kNameCharacters =
    "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ_0123456789";
constexpr i32 kDeepestNesting = 32;
constexpr i64 kLargestNumber = 1'000'000;

// Keeps every intermediate result within a million either way. So a sum of two fits an i32, while
// a product, up to 10^12, needs the i64 that `term` works in.
i32 checked(i64 number) {
  if (number < -kLargestNumber || number > kLargestNumber) throw LayoutFault{"a number is too large"};
  return static_cast<i32>(number);
}

template <class Value>
Value needed(std::optional<Value> value, const char* what) {
  if (!value) throw LayoutFault{std::string(what) + " is missing"};
  return *value;
}

}  // namespace

LayoutLine::LayoutLine(std::string_view text) : rest_(text) {
  // Takes nothing but the leading blanks, whose number is the indentation: two for "  row". A tab
  // is no blank and stays in `rest_`.
  advance(0);
  indentation_ = text.size() - rest_.size();
}

// Leaves the blanks behind it too.
std::string_view LayoutLine::advance(size_t length) {
  const std::string_view taken = rest_.substr(0, length);
  rest_.remove_prefix(taken.size());
  // With nothing but blanks left the search gives npos, which the minimum turns into the whole
  // rest.
  rest_.remove_prefix(std::min(rest_.find_first_not_of(kBlanks), rest_.size()));
  return taken;
}

bool LayoutLine::take(char sign) { return rest_.starts_with(sign) && !advance(1).empty(); }

std::optional<std::string_view> LayoutLine::takeQuoted(char quote) {
  if (!rest_.starts_with(quote)) return std::nullopt;
  const size_t end = rest_.find(quote, 1);
  if (end == rest_.npos) throw LayoutFault{"a quotation mark is missing"};
  // For "Ask" in its quotes `end` is 4: five characters are taken and the three inside returned.
  // The view points into the layout's text, which must outlive it.
  return advance(end + 1).substr(1, end - 1);
}

std::optional<i32> LayoutLine::takeInteger() {
  i32 number = 0;
  // Reads a leading minus but no plus. A number beyond i32 counts as none, and `rest_` stays as it
  // was.
  const auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), number);
  if (error != std::errc()) return std::nullopt;
  advance(end - rest_.data());
  return number;
}

std::optional<i32> LayoutLine::takeID() {
  const std::optional<std::string_view> code = takeQuoted('\'');
  if (!code) return takeInteger();
  if (code->size() != 4) throw LayoutFault{"an id has four characters"};
  return itemIDOf(*code);
}

std::optional<std::string_view> LayoutLine::takeLabel() { return takeQuoted('"'); }

void LayoutLine::sign(char wanted) {
  if (!take(wanted)) throw LayoutFault{std::string(1, wanted) + " is missing"};
}

std::string_view LayoutLine::name() {
  // A name that reaches the end of the line gives npos here, which `advance` cuts to what is left.
  const std::string_view taken = advance(rest_.find_first_not_of(kNameCharacters));
  if (taken.empty()) throw LayoutFault{"a name is missing"};
  return taken;
}

i32 LayoutLine::id() { return needed(takeID(), "an id"); }
std::string_view LayoutLine::label() { return needed(takeLabel(), "a label"); }

i32 LayoutLine::expression(const LayoutScope& scope) {
  // Bounds the recursion, so that a line full of brackets can't exhaust the stack. The count falls
  // again at the end, since a line may hold several expressions.
  if (++nesting_ > kDeepestNesting) throw LayoutFault{"too many brackets"};
  i32 sum = term(scope);
  while (rest_.starts_with('+') || rest_.starts_with('-'))
    sum = checked(advance(1) == "+" ? sum + term(scope) : sum - term(scope));
  --nesting_;
  return sum;
}

i32 LayoutLine::term(const LayoutScope& scope) {
  i64 product = factor(scope);
  // Works from left to right and cuts off fractions: 7/2*2 is 6.
  while (rest_.starts_with('*') || rest_.starts_with('/')) {
    const bool divides = advance(1) == "/";
    const i32 operand = factor(scope);
    if (divides && operand == 0) throw LayoutFault{"division by 0"};
    product = checked(divides ? product / operand : product * operand);
  }
  return static_cast<i32>(product);
}

i32 LayoutLine::factor(const LayoutScope& scope) {
  if (const std::optional<i32> number = takeInteger()) return checked(*number);
  // An opening bracket without a name passes the empty word on to `call`.
  const std::string_view word = rest_.starts_with('(') ? "" : name();
  if (take('(')) {
    const i32 value = call(word, scope);
    sign(')');
    return value;
  }
  const auto found = scope.names.find(word);
  if (found == scope.names.end()) throw LayoutFault{"unknown name " + std::string(word)};
  return found->second;
}

// Brackets alone have no function.
i32 LayoutLine::call(std::string_view function, const LayoutScope& scope) {
  if (function == "text") return checked(textWidth(scope.textOf(label())));
  if (function != "" && function != "max") throw LayoutFault{"unknown function " + std::string(function)};
  i32 value = expression(scope);
  while (function == "max" && take(',')) value = std::max(value, expression(scope));
  return value;
}

}  // namespace host::dialogs
