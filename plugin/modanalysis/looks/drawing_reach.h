// How far a content draws. Some readers don't clip to the box of an appearance once they reckon that all of
// it lies inside, and for some lines, letters and places they reckon wrongly.
#pragma once

#include <algorithm>
#include <span>
#include <string_view>
#include <vector>

#include "plugin/modanalysis/looks/extent.h"
#include "plugin/modanalysis/objects/content_tokens.h"

namespace modanalysis {

// The usual limit, in widths of the line.
inline constexpr double kLargestMitre = 10;

// Lines that readers reckon too short or too thin, and so may not clip.
struct StrayLines {
  Extent mitres, curves;  // all that these cover

  void add(const StrayLines& drawn, const Placement& placement) {
    mitres.add(drawn.mitres, placement);
    curves.add(drawn.curves, placement);
  }
};

class DrawingReach {
 public:
  // Of a content that is clipped to this box.
  explicit DrawingReach(const Extent& box) : m_box(box) {}

  // Takes one operator after the other. False for one that may reach farther than readers reckon.
  bool run(std::string_view name, std::span<const ContentToken> operands);

  // From what is drawn now to the units of the content.
  const Placement& placement() const { return m_state.placement; }
  double lineWidth() const { return m_state.lineWidth; }
  // In those units; 0 when it shows no text.
  double largestLetter() const { return m_largestLetter; }
  // The same for the lines of curves.
  double thickestCurve() const { return m_thickestCurve; }
  // And for how far the origin was moved.
  double farthestOrigin() const { return m_farthestOrigin; }
  const StrayLines& strayLines() const { return m_strayLines; }
  // Whether some of these may be as thick as another content has set.
  bool takesLineWidth() const { return m_takesLineWidth; }
  // Whether this is a glyph of a Type 3 font that says how large it is, and only fills what lies there.
  bool isSoundGlyph() const { return m_isGlyph && m_staysInGlyph; }
  double glyphSize() const { return std::max(m_glyphHigh.x - m_glyphLow.x, m_glyphHigh.y - m_glyphLow.y); }

 private:
  using Numbers = std::span<const double>;
  struct Step;
  struct State {
    Placement placement;
    double letterSize = 0, stretch = 1, lineWidth = 1, mitreLimit = kLargestMitre;
    bool hasMitres = true, hasOwnLineWidth = false;
  };
  struct Mitre {
    Point corner, tip;  // from there, for a line of width 1
    bool isMissed;      // by some readers
  };

  bool save(Numbers);
  bool restore(Numbers);
  bool transform(Numbers matrix);
  bool loseLineStyle(Numbers);
  bool setLineWidth(Numbers width);
  bool limitMitres(Numbers ratio);
  bool joinLines(Numbers style);
  bool chooseTextMode(Numbers mode);
  bool setLetterSize(Numbers size);
  bool stretchText(Numbers percent);
  bool beginText(Numbers);
  bool placeText(Numbers matrix);
  bool showText(Numbers);
  bool beginGlyph(Numbers widthAndBox);
  bool beginLine(Numbers start);
  bool addPoints(Numbers points);
  bool curve(Numbers points);
  bool curveFromHere(Numbers points);
  bool curveToControl(Numbers points);
  bool addRect(Numbers rect);
  bool close(Numbers);
  bool stroke(Numbers);
  bool closeAndStroke(Numbers);
  bool endPath(Numbers);

  void add(Point point);
  void addMitre(Point corner, Point stepIn, Point stepOut, bool isMissed);

  const Extent m_box;
  State m_state;
  std::vector<State> m_saved;
  double m_textScale = 1, m_largestLetter = 0, m_thickestCurve = 0, m_farthestOrigin = 0;
  Point m_start, m_last;          // of the path
  Point m_firstStep, m_lastStep;  // from one point to the next that differs
  Point m_lastVisibleStep;
  bool m_hasRepeated = false;
  std::vector<Mitre> m_mitres;
  Extent m_curves;  // by their control points
  bool m_hasTightBend = false;
  StrayLines m_strayLines;
  bool m_takesLineWidth = false;
  bool m_isGlyph = false, m_staysInGlyph = true;
  Point m_glyphLow, m_glyphHigh;
};

}  // namespace modanalysis
