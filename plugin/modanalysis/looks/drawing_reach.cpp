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
      {"gs", 0, &DrawingReach::loseJoins},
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

double DrawingReach::scale() const {
  return std::max(std::hypot(m_state.a, m_state.b), std::hypot(m_state.c, m_state.d));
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
  const State s = m_state;
  m_state.a = m[0] * s.a + m[1] * s.c;
  m_state.b = m[0] * s.b + m[1] * s.d;
  m_state.c = m[2] * s.a + m[3] * s.c;
  m_state.d = m[2] * s.b + m[3] * s.d;
  m_state.e = m[4] * s.a + m[5] * s.c + s.e;
  m_state.f = m[4] * s.b + m[5] * s.d + s.f;
  m_farthestOrigin = std::max({m_farthestOrigin, std::abs(m_state.e), std::abs(m_state.f)});
  return std::isfinite(m_state.e) && std::isfinite(m_state.f);
}

// The graphics state that is taken over may have other ones.
bool DrawingReach::loseJoins(Numbers) {
  m_state.hasMitres = true;
  return true;
}

bool DrawingReach::setLineWidth(Numbers width) {
  m_state.lineWidth = std::abs(width[0]);
  return true;
}

bool DrawingReach::limitMitres(Numbers ratio) { return ratio[0] <= kLargestMitre; }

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
  m_largestLetter = std::max(m_largestLetter, m_state.letterSize * m_state.stretch * m_textScale * scale());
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
  m_firstStep = m_lastStep = {};
  m_start = m_last = {start[0], start[1]};
  add(m_start);
  m_hasRepeated = false;
  return true;
}

bool DrawingReach::addPoints(Numbers points) {
  for (size_t i = 0; i < points.size(); i += 2) add({points[i], points[i + 1]});
  return true;
}

bool DrawingReach::curve(Numbers points) {
  m_hasCurve = true;
  return addPoints(points);
}

bool DrawingReach::curveFromHere(Numbers points) {
  add(m_last);
  return curve(points);
}

bool DrawingReach::curveToControl(Numbers points) { return curve(points) && addPoints(points.last(2)); }

bool DrawingReach::addRect(Numbers rect) {
  const double left = rect[0], bottom = rect[1], right = left + rect[2], top = bottom + rect[3];
  return beginLine(rect.first(2)) && addPoints(std::array{right, bottom, right, top, left, top});
}

// Readers don't reckon with the corner where a path is closed.
bool DrawingReach::close(Numbers) {
  if (m_last.x != m_start.x || m_last.y != m_start.y) add(m_start);
  m_hasSpike |= isSharp(m_lastStep, m_firstStep);
  return true;
}

bool DrawingReach::stroke(Numbers none) {
  if (m_hasCurve) m_thickestCurve = std::max(m_thickestCurve, m_state.lineWidth * scale());
  return !(m_hasSpike && m_state.hasMitres) && endPath(none);
}

bool DrawingReach::closeAndStroke(Numbers none) { return close(none) && stroke(none); }

bool DrawingReach::endPath(Numbers) {
  m_hasSpike = m_hasCurve = false;
  return true;
}

void DrawingReach::add(Point point) {
  const Point placed{point.x * m_state.a + point.y * m_state.c + m_state.e,
                     point.x * m_state.b + point.y * m_state.d + m_state.f};
  m_staysInGlyph = m_staysInGlyph && placed.x >= m_glyphLow.x && placed.y >= m_glyphLow.y &&
                   placed.x <= m_glyphHigh.x && placed.y <= m_glyphHigh.y;
  const Point step{point.x - m_last.x, point.y - m_last.y};
  if (step.x == 0 && step.y == 0) {
    m_hasRepeated = true;
    return;
  }
  m_hasSpike |= isSpike(m_lastStep, step);
  m_hasRepeated = false;
  if (m_firstStep.x == 0 && m_firstStep.y == 0) m_firstStep = step;
  m_lastStep = step;
  m_last = point;
}

// Its mitre stands out by more than the width of the line. Where a line turns back on itself there is none.
bool DrawingReach::isSharp(Point in, Point out) {
  constexpr double kCosine = -0.6;
  return in.x * out.y != in.y * out.x &&
         in.x * out.x + in.y * out.y < kCosine * std::hypot(in.x, in.y) * std::hypot(out.x, out.y);
}

// Readers miss a sharp corner behind a point that is there twice, and take steps for upright that lead aside
// by less than this.
bool DrawingReach::isSpike(Point in, Point out) const {
  constexpr double kUpright = 0.05;
  const auto looksUpright = [](Point step) { return step.x != 0 && std::abs(step.x) < kUpright; };
  return isSharp(in, out) && (m_hasRepeated || looksUpright(in) || looksUpright(out));
}

}  // namespace modanalysis
