#include "host/script/given_values.h"

#include <algorithm>

#include "host/api/pdmodel.h"

namespace host::script {
namespace {

constexpr i32 kMostNumbers = 1'000'000;  // in one array
constexpr int kDeepestArray = 2;

bool collect(const Value& value, int depth, std::vector<double>& numbers) {
  if (const std::optional<double> number = numberIn(value)) {
    numbers.push_back(*number);
    return true;
  }
  if (!value.object || depth > kDeepestArray || !isArray(value.object.get())) return false;
  const i32 length = saturated<i32>(toNumber(getProperty(value.object.get(), "length")));
  for (i32 i = 0; i < std::min(length, kMostNumbers); ++i)
    if (!collect(getProperty(value.object.get(), Value::ofNumber(i)), depth + 1, numbers)) return false;
  return true;
}

}  // namespace

std::optional<double> numberIn(const Value& value) {
  if (value.type != kJVNumber && (!value.isString() || value.string.empty())) return {};
  const double number = toNumber(value);
  return std::isfinite(number) ? std::optional(number) : std::nullopt;
}

std::optional<std::vector<double>> numbersIn(const Value& value) {
  std::vector<double> numbers;
  if (!value.object || !collect(value, 0, numbers)) return {};
  return numbers;
}

i32 pageIn(_t_PDDoc* document, const Value& value, const char* name) {
  const i32 pages = hostPDModel_DocGetNumPages(document);
  const double page = numberIn(value).value_or(-1);
  if (!(page >= 0 && page < pages))
    refuse(name, "must be the number of a page, from 0 to " + std::to_string(pages - 1));
  return static_cast<i32>(page);
}

}  // namespace host::script
