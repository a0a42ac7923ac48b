// Page contents as a list: the elements that paint, and between them the operators that only set how.
#pragma once

#include <list>
#include <optional>
#include <string>

#include "host/api/pdfedit.h"
#include "host/forms/content.h"
#include "host/forms/counted.h"

namespace host {

// Maps (x, y) to (a x + c y + e, b x + d y + f).
struct Matrix {
  double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

  // This map first, then the other.
  Matrix then(const Matrix& next) const;
  // The box around the mapped one.
  Box map(const Box& box) const;
  // No length grows more than this.
  double largestScale() const;
};
// Empty for anything but six numbers.
std::optional<Matrix> matrixOf(CosObj array);

enum class ElementType : i32 { kText = 1, kPath = 2, kImage = 3, kForm = 4, kShading = 5 };

}  // namespace host

struct _t_PDEColorSpace : host::CountedObject {
  Atom name = kNoAtom;
};

struct _t_PDEElement : host::CountedObject {
  host::ElementType kind = host::ElementType::kPath;
  host::Box box;                // in page space
  std::string operators;        // with those that paint
  std::string withoutPainting;  // what later operators still need of it

  // Of a path that was made here.
  std::string segments;
  u32 paintOp = 0;
  std::string colour;

  i32 type() const override { return i32(kind); }
};

struct _t_PDEContent : host::CountedObject {
  struct Part {
    std::string operators;
    host::Counting<_t_PDEElement> element;  // empty between elements
  };
  std::list<Part> parts;
  CosObj resources;
};

namespace host {

// Reads a stream or an array of streams. Broken operators are kept as they are.
void readContent(CosObj contents, CosObj resources, _t_PDEContent& out);
HostStateBalance stateBalanceOf(CosObj contents);

}  // namespace host
