// Appearances of annotations as page content: a text that draws them, and the resources that it needs.
#pragma once

#include <optional>
#include <string>

#include "plugin/foundation/cos/cos_copy.h"

// A form XObject, and the matrix that puts it over its annotation's rectangle.
struct PlacedAppearance {
  CosObj form;
  _t_QSFixedMatrix matrix;
};

// What the annotation has to show now; the null object when it has nothing.
CCosObj normalAppearanceOf(CCosDict annotation);
// Nothing for the null object or without extent. Errors of the host pass through.
std::optional<PlacedAppearance> placeAppearance(CosObj annotation, CosObj appearance);

class AnnotationDrawing {
 public:
  // The appearances are entered in this dictionary.
  explicit AnnotationDrawing(CosObj resources) : m_resources(resources) {}

  // Errors of the host pass through.
  void add(const PlacedAppearance& appearance);
  // Nothing for one without an appearance or without extent, or whose appearance can't be copied.
  void addOrLeaveOut(CosObj annotation);
  // A content stream that draws them in the order in which they were added; the null object when there is
  // nothing to draw.
  CosObj stream() const;

 private:
  std::string enter(CosObj appearance);

  const CCosDict m_resources;
  CosObjTrack m_copies;
  std::string m_text;
};
