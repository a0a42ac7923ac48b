// Appearances of annotations as page content: a text that draws them, and the resources that it needs.
#pragma once

#include <string>

#include "plugin/foundation/cos/cos_copy.h"

class AnnotationDrawing {
 public:
  // The appearances are entered in this dictionary.
  explicit AnnotationDrawing(CosObj resources) : m_resources(resources) {}

  // Nothing for one without an appearance or without extent. Errors of the host pass through.
  void add(CosObj annotation);
  // The same, but one whose appearance can't be copied is left out.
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
