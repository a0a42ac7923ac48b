#include "plugin/compare/text/matching/edit_search.h"

#include <algorithm>

EditSearch::EditSearch(WordSpan a, WordSpan b, SearchBound& bound) : m_a(a), m_b(b), m_bound(bound) {
  const DiffPoint end{static_cast<i32>(a.size()), static_cast<i32>(b.size())};
  m_parts.push_back({{}, end});
  for (Front* front : {&m_forward, &m_reverse}) {
    front->reached.resize(a.size() + b.size() + 3);
    front->offset = end.b + 1;
  }
}

i32 EditSearch::CompareCallback() {
  Part part = m_parts.back();
  m_parts.pop_back();
  const i32 words = part.words();
  stripCommonEnds(part);
  if (part.low.a < part.high.a && part.low.b < part.high.b) {
    split(part);
    return words - part.words();
  }
  for (i32 a = part.low.a; a < part.high.a; ++a) m_script.deleted.push_back(a);
  for (i32 b = part.low.b; b < part.high.b; ++b) m_script.inserted.push_back(b);
  return words;
}

void EditSearch::stripCommonEnds(Part& part) const {
  DiffPoint &low = part.low, &high = part.high;
  while (low.a < high.a && low.b < high.b && areEqual(low.a, low.b)) ++low.a, ++low.b;
  while (low.a < high.a && low.b < high.b && areEqual(high.a - 1, high.b - 1)) --high.a, --high.b;
}

// No point is a corner of the part, so each new one is smaller.
void EditSearch::split(Part part) {
  std::vector<DiffPoint> points;
  if (const std::optional<DiffPoint> middle = Myers(part)) {
    points = {*middle};
  } else {
    m_bound.steps = m_bound.stepsWhenHard;
    if (part.mayHaveUniqueRuns) points = uniqueRunsIn(part);
    part.mayHaveUniqueRuns = !points.empty();
    if (points.empty()) points = {furthestPoint(part)};
  }
  for (auto point = points.rbegin(); point != points.rend(); ++point) {
    m_parts.push_back({*point, part.high, part.mayHaveUniqueRuns});
    part.high = *point;
  }
  m_parts.push_back(part);
}

// --- the search ---

// Where both fronts meet; empty beyond the bound.
std::optional<DiffPoint> EditSearch::Myers(const Part& part) {
  m_forward.beginAt(part.low);
  m_reverse.beginAt(part.high);
  m_steps = 0;
  do {
    if (const auto meeting = ExtendFore(part)) return meeting;
    if (const auto meeting = ExtendRev(part)) return meeting;
  } while (m_steps < m_bound.steps);
  return {};
}

// One edit more on each diagonal, and then along the words that are equal.
std::optional<DiffPoint> EditSearch::ExtendFore(const Part& part) {
  Front& front = m_forward;
  const i32 first = --front.first, last = ++front.last;
  for (i32 k = first; k <= last; k += 2) {
    const bool inserts = k == first || (k != last && front[k - 1] < front[k + 1]);
    const i32 from = inserts ? front[k + 1] : front[k - 1] + 1;
    i32 a = from;
    while (a < part.high.a && a - k < part.high.b && areEqual(a, a - k)) ++a;
    front[k] = a;
    m_steps += 1 + a - from;
    if (m_reverse.has(k) && a >= m_reverse[k] && part.holds({a, a - k})) return DiffPoint{a, a - k};
  }
  front.keepInside(part);
  return {};
}

std::optional<DiffPoint> EditSearch::ExtendRev(const Part& part) {
  Front& front = m_reverse;
  const i32 first = --front.first, last = ++front.last;
  for (i32 k = first; k <= last; k += 2) {
    const bool inserts = k == last || (k != first && front[k - 1] < front[k + 1]);
    const i32 from = inserts ? front[k - 1] : front[k + 1] - 1;
    i32 a = from;
    while (a > part.low.a && a - k > part.low.b && areEqual(a - 1, a - k - 1)) --a;
    front[k] = a;
    m_steps += 1 + from - a;
    if (m_forward.has(k) && a <= m_forward[k] && part.holds({a, a - k})) return DiffPoint{a, a - k};
  }
  front.keepInside(part);
  return {};
}

// Without this a few words against many would cost the square of the many.
void EditSearch::Front::keepInside(const Part& part) {
  while (first < last && !part.holds(pointOn(first))) first += 2;
  while (first < last && !part.holds(pointOn(last))) last -= 2;
}

// --- beyond the bound ---

std::vector<DiffPoint> EditSearch::uniqueRunsIn(const Part& part) const {
  std::vector<DiffPoint> points = uniqueRunsInOrder({m_a.begin() + part.low.a, m_a.begin() + part.high.a},
                                                    {m_b.begin() + part.low.b, m_b.begin() + part.high.b});
  for (DiffPoint& point : points) point = {part.low.a + point.a, part.low.b + point.b};
  return points;
}

DiffPoint EditSearch::furthestPoint(const Part& part) {
  DiffPoint furthest{part.low.a + 1, part.low.b};
  i32 most = 0;
  const auto search = [&](Front& front, DiffPoint from) {
    for (i32 k = front.first; k <= front.last; k += 2) {
      const DiffPoint point = front.pointOn(k);
      const i32 words = std::abs(point.a - from.a + point.b - from.b);
      if (words <= most || !part.holds(point)) continue;
      most = words;
      furthest = point;
    }
  };
  search(m_forward, part.low);
  search(m_reverse, part.high);
  return furthest;
}
