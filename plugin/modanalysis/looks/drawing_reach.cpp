#include "plugin/modanalysis/looks/drawing_reach.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <utility>

namespace modanalysis {
namespace {

// NaN for what is no number, or may be taken for another one.
double numberIn(std::string_view written) {
  if (written.starts_with('+')) written.remove_prefix(1);
  double number = 0;
  const char* const end = written.data() + written.size();
  const auto [rest, error] = std::from_chars(written.data(), end, number, std::chars_format::fixed);
  return rest == end && error == std::errc() ? number : NAN;
}

bool turnsBack(Point in, Point out) {
  constexpr double kCosine = -0.6;
  return in.x * out.x + in.y * out.y < kCosine * std::hypot(in.x, in.y) * std::hypot(out.x, out.y);
}

// Readers take it for upright, and miss the sharp corners at its ends.
bool looksUpright(Point step) {
  constexpr double kUpright = 0.05;
  return step.x != 0 && std::abs(step.x) < kUpright;
}

// In single precision it may be nothing, and its ends one corner.
bool isInvisible(Point step, Point end) {
  constexpr double kPrecision = 0x1p-22;
  return std::hypot(step.x, step.y) < kPrecision * std::hypot(end.x, end.y);
}

// A mitre this far away from its corner. Readers that miss it when they reckon still keep to the limit when
// they draw, so what is cut off can't leave a box either.
bool isCutOff(Point tip, double limit) {
  constexpr double kRounding = 1.01;
  return 2 * std::hypot(tip.x, tip.y) > kRounding * limit;
}

// Whether a curve with these control points has no bend so tight that readers draw it as a corner.
bool isGentle(const std::array<Point, 4>& points) {
  std::array<Point, 3> steps;
  for (size_t i = 0; i < steps.size(); ++i)
    steps[i] = {points[i + 1].x - points[i].x, points[i + 1].y - points[i].y};
  const auto& [first, middle, last] = steps;
  const auto lead = [](Point a, Point b) { return a.x * b.x + a.y * b.y >= 0; };
  const auto length = [](Point step) { return std::hypot(step.x, step.y); };
  return lead(first, middle) && lead(middle, last) &&
         (lead(first, last) || length(middle) >= std::max(length(first), length(last)));
}

}  // namespace

struct DrawingReach::Step {
  std::string_view name;
  size_t operands;
  bool (DrawingReach::*run)(Numbers);
  bool isOfGlyphs = false;  // that only fill
};

bool DrawingReach::run(std::string_view name, std::span<const ContentToken> operands) {
  static constexpr Step kSteps[] = {
      {"q", 0, &DrawingReach::save, true},
      {"Q", 0, &DrawingReach::restore, true},
      {"cm", 6, &DrawingReach::transform, true},
      {"gs", 0, &DrawingReach::loseLineStyle},
      {"w", 1, &DrawingReach::setLineWidth},
      {"M", 1, &DrawingReach::limitMitres},
      {"j", 1, &DrawingReach::joinLines},
      {"Tr", 1, &DrawingReach::chooseTextMode},
      {"Tf", 1, &DrawingReach::setLetterSize},
      {"Tz", 1, &DrawingReach::stretchText},
      {"BT", 0, &DrawingReach::beginText},
      {"Tm", 6, &DrawingReach::placeText},
      {"Tj", 0, &DrawingReach::showText},
      {"TJ", 0, &DrawingReach::showText},
      {"'", 0, &DrawingReach::showText},
      {"\"", 0, &DrawingReach::showText},
      {"d1", 6, &DrawingReach::beginGlyph, true},
      {"m", 2, &DrawingReach::beginLine, true},
      {"l", 2, &DrawingReach::addPoints, true},
      {"c", 6, &DrawingReach::curve, true},
      {"v", 4, &DrawingReach::curveFromHere, true},
      {"y", 4, &DrawingReach::curveToControl, true},
      {"re", 4, &DrawingReach::addRect, true},
      {"h", 0, &DrawingReach::close, true},
      {"S", 0, &DrawingReach::stroke},
      {"B", 0, &DrawingReach::stroke},
      {"B*", 0, &DrawingReach::stroke},
      {"s", 0, &DrawingReach::closeAndStroke},
      {"b", 0, &DrawingReach::closeAndStroke},
      {"b*", 0, &DrawingReach::closeAndStroke},
      {"f", 0, &DrawingReach::endPath, true},
      {"F", 0, &DrawingReach::endPath, true},
      {"f*", 0, &DrawingReach::endPath, true},
      {"n", 0, &DrawingReach::endPath, true},
  };
  const Step* const step = std::ranges::find(kSteps, name, &Step::name);
  const bool isKnown = step != std::end(kSteps);
  m_staysInGlyph = m_staysInGlyph && isKnown && step->isOfGlyphs;
  if (!isKnown) return true;
  // Of too many, readers take the last.
  if (operands.size() < step->operands) return false;
  std::array<double, 6> numbers = {};
  const Numbers taken(numbers.begin(), step->operands);
  std::ranges::transform(operands.last(step->operands), numbers.begin(), numberIn, &ContentToken::text);
  return std::ranges::none_of(taken, [](double number) { return std::isnan(number); }) &&
         (this->*step->run)(taken);
}

bool DrawingReach::save(Numbers) {
  constexpr size_t kDeepest = 1000;
  m_saved.push_back(m_state);
  return m_saved.size() <= kDeepest;
}

bool DrawingReach::restore(Numbers) {
  if (m_saved.empty()) return false;
  m_state = m_saved.back();
  m_saved.pop_back();
  return true;
}

bool DrawingReach::transform(Numbers m) {
  m_state.placement = Placement{m[0], m[1], m[2], m[3], m[4], m[5]}.within(m_state.placement);
  const auto [x, y] = m_state.placement({0, 0});
  m_farthestOrigin = std::max({m_farthestOrigin, std::abs(x), std::abs(y)});
  return std::isfinite(x) && std::isfinite(y);
}

// The graphics state that is taken over may have other ones.
bool DrawingReach::loseLineStyle(Numbers) {
  m_state.hasMitres = true;
  m_state.mitreLimit = kLargestMitre;
  m_state.hasOwnLineWidth = false;
  return true;
}

bool DrawingReach::setLineWidth(Numbers width) {
  m_state.lineWidth = std::abs(width[0]);
  m_state.hasOwnLineWidth = true;
  return true;
}

bool DrawingReach::limitMitres(Numbers ratio) {
  m_state.mitreLimit = ratio[0];
  return ratio[0] <= kLargestMitre;
}

bool DrawingReach::joinLines(Numbers style) {
  m_state.hasMitres = style[0] != 1 && style[0] != 2;
  return true;
}

// What is outlined reaches farther than its letters.
bool DrawingReach::chooseTextMode(Numbers mode) {
  constexpr double kFilled = 0, kInvisible = 3;
  return mode[0] == kFilled || mode[0] == kInvisible;
}

bool DrawingReach::setLetterSize(Numbers size) {
  m_state.letterSize = std::abs(size[0]);
  return true;
}

bool DrawingReach::stretchText(Numbers percent) {
  m_state.stretch = std::max(std::abs(percent[0]) / 100, 1.);
  return true;
}

bool DrawingReach::beginText(Numbers) {
  m_textScale = 1;
  return true;
}

bool DrawingReach::placeText(Numbers m) {
  m_textScale = std::max(std::hypot(m[0], m[1]), std::hypot(m[2], m[3]));
  return true;
}

bool DrawingReach::showText(Numbers) {
  m_largestLetter = std::max(m_largestLetter,
                             m_state.letterSize * m_state.stretch * m_textScale * m_state.placement.scale());
  return true;
}

// Of several boxes, readers take the last.
bool DrawingReach::beginGlyph(Numbers widthAndBox) {
  if (std::exchange(m_isGlyph, true)) return false;
  m_glyphLow = {widthAndBox[2], widthAndBox[3]};
  m_glyphHigh = {widthAndBox[4], widthAndBox[5]};
  return true;
}

// --- paths ---

bool DrawingReach::beginLine(Numbers start) {
  m_firstStep = m_lastStep = m_lastVisibleStep = {};
  m_start = m_last = {start[0], start[1]};
  add(m_start);
  m_hasRepeated = false;
  return true;
}

bool DrawingReach::addPoints(Numbers points) {
  for (size_t i = 0; i < points.size(); i += 2) add({points[i], points[i + 1]});
  return true;
}

// Its control points have no mitres that readers could reckon with.
bool DrawingReach::curve(Numbers points) {
  const std::array corners{m_last, Point{points[0], points[1]}, Point{points[2], points[3]},
                           Point{points[4], points[5]}};
  m_hasTightBend |= !isGentle(corners);
  for (const Point corner : corners) m_curves.add(corner);
  add(corners[1]);
  const auto mitresBefore = static_cast<std::ptrdiff_t>(m_mitres.size());
  add(corners[2]);
  add(corners[3]);
  const auto isOfControlPoint = [](const Mitre& mitre) { return !mitre.isMissed; };
  m_mitres.erase(std::remove_if(m_mitres.begin() + mitresBefore, m_mitres.end(), isOfControlPoint),
                 m_mitres.end());
  return true;
}

bool DrawingReach::curveFromHere(Numbers points) {
  return curve(std::array{m_last.x, m_last.y, points[0], points[1], points[2], points[3]});
}

bool DrawingReach::curveToControl(Numbers points) {
  return curve(std::array{points[0], points[1], points[2], points[3], points[2], points[3]});
}

bool DrawingReach::addRect(Numbers rect) {
  const double left = rect[0], bottom = rect[1], right = left + rect[2], top = bottom + rect[3];
  return beginLine(rect.first(2)) && addPoints(std::array{right, bottom, right, top, left, top});
}

// Readers don't reckon with the corner where a path is closed.
bool DrawingReach::close(Numbers) {
  if (m_last.x != m_start.x || m_last.y != m_start.y) add(m_start);
  addMitre(m_start, m_lastStep, m_firstStep, true);
  return true;
}

// Some readers place the points of a path only now. They clip all of it once a mitre that they don't miss
// leaves the box, even one that is cut off.
bool DrawingReach::stroke(Numbers none) {
  const State& now = m_state;
  Extent reckoned, mitres, curves;
  for (const auto& [corner, tip, isMissed] : m_mitres) {
    const Point end = now.placement({corner.x + now.lineWidth * tip.x, corner.y + now.lineWidth * tip.y});
    if (!isMissed)
      reckoned.add(end);
    else if (now.hasMitres && !isCutOff(tip, now.mitreLimit))
      mitres.add(end);
  }
  if (!m_curves.isEmpty()) {
    const double reach = m_hasTightBend && now.hasMitres ? kLargestMitre : 1;
    curves.add(m_curves.widened(reach * now.lineWidth / 2), now.placement);
    m_thickestCurve = std::max(m_thickestCurve, now.lineWidth * now.placement.scale());
  }
  const bool isClipped = !reckoned.liesIn(m_box);
  if (!mitres.isEmpty()) m_strayLines.mitres.add(isClipped ? m_box : mitres, {});
  if (!curves.isEmpty()) m_strayLines.curves.add(isClipped ? m_box : curves, {});
  m_takesLineWidth |= !now.hasOwnLineWidth && !(mitres.isEmpty() && curves.isEmpty());
  return endPath(none);
}

bool DrawingReach::closeAndStroke(Numbers none) { return close(none) && stroke(none); }

bool DrawingReach::endPath(Numbers) {
  m_mitres.clear();
  m_curves = {};
  m_hasTightBend = false;
  return true;
}

void DrawingReach::add(Point point) {
  const auto [x, y] = m_state.placement(point);
  m_staysInGlyph =
      m_staysInGlyph && x >= m_glyphLow.x && y >= m_glyphLow.y && x <= m_glyphHigh.x && y <= m_glyphHigh.y;
  const Point step{point.x - m_last.x, point.y - m_last.y};
  if (step.x == 0 && step.y == 0) {
    m_hasRepeated = true;
    return;
  }
  const bool isBehindInvisible = isInvisible(m_lastStep, m_last);
  addMitre(m_last, m_lastStep, step,
           m_hasRepeated || isBehindInvisible || isInvisible(step, point) || looksUpright(m_lastStep) ||
               looksUpright(step));
  if (isBehindInvisible) addMitre(m_last, m_lastVisibleStep, step, true);
  m_hasRepeated = false;
  if (m_firstStep.x == 0 && m_firstStep.y == 0) m_firstStep = step;
  m_lastStep = step;
  if (!isInvisible(step, point)) m_lastVisibleStep = step;
  m_last = point;
}

// Unless it stands out by less than the width of the line. Where a line turns back on itself there is none.
void DrawingReach::addMitre(Point corner, Point in, Point out, bool isMissed) {
  const double area = std::abs(in.x * out.y - in.y * out.x);
  if (area == 0 || !turnsBack(in, out)) return;
  const double lengthIn = std::hypot(in.x, in.y), lengthOut = std::hypot(out.x, out.y);
  // Readers take lines for parallel whose slopes hardly differ, and round short ones.
  constexpr double kParallel = 0.06, kShort = 1e-4;
  const bool isReckoned = area >= kParallel * std::abs(in.x * out.x) &&
                          std::min(lengthIn, lengthOut) >= kShort * std::hypot(corner.x, corner.y);
  if (!isMissed && !isReckoned) return;
  const Point tip{(in.x * lengthOut - out.x * lengthIn) / (2 * area),
                  (in.y * lengthOut - out.y * lengthIn) / (2 * area)};
  m_mitres.push_back({corner, tip, isMissed});
}

}  // namespace modanalysis
