// Appearances of annotations as page content: a text that draws them, and the resources that it needs.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "host/api/pdmodel.h"
#include "plugin/foundation/cos/cos_copy.h"

// As a file has it. Forms may be of any scale, and lie anywhere.
using PlacingMatrix = std::array<double, 6>;
inline constexpr PlacingMatrix kInPlace{1, 0, 0, 1, 0, 0};

// A form XObject, and the matrix that puts it where its annotation is seen.
struct PlacedAppearance {
  CosObj form;
  PlacingMatrix matrix = kInPlace;
};

// What viewers draw of an annotation on this page that they show, also where they make it up themselves: a
// field's value, a comment without an appearance. Nothing when there is nothing to see. Raises when a value
// can't be drawn.
std::optional<PlacedAppearance> lookInViewers(_t_PDPage* page, CosObj annotation);

class AnnotationDrawing {
 public:
  // The appearances are entered in this dictionary.
  explicit AnnotationDrawing(CosObj resources) : m_resources(resources) {}

  // Errors of the host pass through.
  void add(const PlacedAppearance& appearance);
  // A value that can't be drawn is shown as its field brings it, a text without the letters that no font here
  // has, and what can't be copied is left out.
  void addOrLeaveOut(_t_PDPage* page, CosObj annotation);
  // The line that viewers draw around a link, or below it, unless its border has no width or colour.
  void addFrameOfLink(CosObj link);
  // A content stream that draws them in the order in which they were added; the null object when there is
  // nothing to draw.
  CosObj stream() const;

 private:
  CosObj copyOf(CosObj appearance);
  std::string enter(CosObj appearance);

  const CCosDict m_resources;
  CosObjTrack m_copies;
  std::string m_text;
};
