// How the places where two pages differ are marked.
#pragma once

#include <string>

#include "plugin/compare/report/report_comments.h"
#include "plugin/compare/visual/page_differences.h"

// Operators that draw a dashed hexagon around each; none for no rectangles. A colour of an unknown space is
// magenta.
std::string hexagonsAround(std::span<const PageRect> rects, const _t_PDColorValueRec& colour);

// A cloud around each on a page of the newer document, and a stamp that shows what the older page had there,
// if its document may be copied from.
class DifferenceClouds {
 public:
  DifferenceClouds(ReportComments& comments, _t_PDDoc* newer, const _t_PDColorValueRec& colour)
      : m_comments(comments), m_newer(newer), m_colour(colour) {}

  void add(const CVeranePage& older, i32 page, std::span<const PageRect> rects);
  // Around the whole page, without a stamp.
  void addFrame(i32 page);

 private:
  CosObj formOf(const CVeranePage& older, std::span<const PageRect> rects);

  ReportComments& m_comments;
  _t_PDDoc* m_newer;
  _t_PDColorValueRec m_colour;
};
