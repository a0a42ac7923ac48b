// One line of a layout, read from left to right. The language is described in host/dialogs/layout.h.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "host/api/types.h"

namespace host::dialogs {

// Thrown by whatever reads a layout.
struct LayoutFault {
  std::string what;
};

// What the names and labels in an expression mean.
struct LayoutScope {
  std::map<std::string, i32, std::less<>> names;
  std::function<std::u16string(std::string_view label)> textOf;
};

class LayoutLine {
 public:
  explicit LayoutLine(std::string_view text);

  size_t indentation() const { return indentation_; }
  // Empty, or a comment.
  bool saysNothing() const { return rest_.empty() || rest_.front() == '#'; }
  bool atEnd() const { return rest_.empty(); }

  // These take what they name if it comes next, and nothing otherwise.
  bool take(char sign);
  std::optional<i32> takeID();
  std::optional<std::string_view> takeLabel();

  // These find fault when it doesn't.
  void sign(char wanted);
  std::string_view name();
  i32 id();
  std::string_view label();
  i32 expression(const LayoutScope& scope);

 private:
  std::string_view advance(size_t length);
  std::optional<std::string_view> takeQuoted(char quote);
  std::optional<i32> takeInteger();
  i32 term(const LayoutScope& scope);
  i32 factor(const LayoutScope& scope);
  i32 call(std::string_view function, const LayoutScope& scope);

  std::string_view rest_;
  size_t indentation_ = 0;
  i32 nesting_ = 0;
};

}  // namespace host::dialogs
