// Content-stream operators, written the same in every locale, and streams around them.
#pragma once

#include <string>
#include <string_view>

#include "host/api/types.h"

namespace host {

constexpr double toDouble(QSFixed value) { return value / 65536.0; }

// In points. Boxes of the callers' records come in either order of their sides.
struct Box {
  double left = 0, bottom = 0, right = 0, top = 0;

  Box() = default;
  Box(double left, double bottom, double right, double top)
      : left(left), bottom(bottom), right(right), top(top) {}
  explicit Box(const _t_QSFixedRect& rect);
  double width() const { return right - left; }
  double height() const { return top - bottom; }
  Box inset(double by) const;  // never turned inside out
  Box grown(double by) const { return {left - by, bottom - by, right + by, top + by}; }
  Box around(const Box& other) const;
};

enum class Paint { kFill, kStroke };

class ContentWriter {
 public:
  // op("re", left, bottom, width, height)
  template <class... Numbers>
  void op(std::string_view name, Numbers... operands) {
    (number(operands), ...);
    content_.append(name) += '\n';
  }
  void rectangle(const Box& box) { op("re", box.left, box.bottom, box.width(), box.height()); }
  void font(std::string_view resource, double size);
  void show(std::string_view bytes);
  // Black for a colour without space.
  void colour(const _t_PDColorValueRec& colour, Paint paint);

  const std::string& content() const { return content_; }

 private:
  void number(double value);

  std::string content_;
};

// A new form XObject. The resources may be null.
CosObj newFormXObject(_t_CosDoc* document, const std::string& content, const Box& box, CosObj resources);

// A new uncompressed stream with this data; the attributes, a direct dictionary, become its own.
CosObj newStream(_t_CosDoc* document, std::string_view data, CosObj attributes);

// The decoded data.
std::string readStream(CosObj stream);

}  // namespace host
