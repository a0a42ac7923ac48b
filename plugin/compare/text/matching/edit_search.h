// The fewest deletions and insertions that turn one text into another, by the method of E. W. Myers: a search
// from both ends finds a point on a shortest way, and the two parts are solved in their turn. Texts that
// differ too much for that get a good answer instead of the best.
#pragma once

#include <optional>

#include "plugin/compare/text/matching/unique_runs.h"

// How many steps one search may take. Once the first bound has been too small the texts are known to be hard,
// and no further search gets that much.
struct SearchBound {
  i64 steps = i64{1} << 27;
  i64 stepsWhenHard = i64{1} << 15;
};

// Positions in rising order.
struct EditScript {
  std::vector<i32> deleted, inserted;
};

class EditSearch {
 public:
  // All three must live as long.
  EditSearch(WordSpan a, WordSpan b, SearchBound& bound);

  bool isDone() const { return m_parts.empty(); }
  // Solves or splits one part. Answers how many words of both texts that has settled.
  i32 CompareCallback();
  const EditScript& script() const { return m_script; }

 private:
  struct Part {
    DiffPoint low, high;
    bool mayHaveUniqueRuns = true;

    bool holds(DiffPoint point) const {
      return point.a >= low.a && point.a <= high.a && point.b >= low.b && point.b <= high.b;
    }
    i32 words() const { return high.a - low.a + high.b - low.b; }
  };
  // How far a search has come on every second diagonal from `first` to `last`. On diagonal k, a - b = k.
  struct Front {
    i32& operator[](i32 diagonal) { return reached[static_cast<size_t>(diagonal + offset)]; }
    DiffPoint pointOn(i32 diagonal) { return {(*this)[diagonal], (*this)[diagonal] - diagonal}; }
    bool has(i32 diagonal) const {
      return diagonal >= first && diagonal <= last && (diagonal - first) % 2 == 0;
    }
    void beginAt(DiffPoint point) { (*this)[first = last = point.a - point.b] = point.a; }
    void keepInside(const Part& part);

    std::vector<i32> reached;
    i32 offset = 0, first = 0, last = 0;
  };

  bool areEqual(i32 a, i32 b) const { return m_a[static_cast<size_t>(a)] == m_b[static_cast<size_t>(b)]; }
  void stripCommonEnds(Part& part) const;
  void split(Part part);
  std::optional<DiffPoint> Myers(const Part& part);
  std::optional<DiffPoint> ExtendFore(const Part& part);
  std::optional<DiffPoint> ExtendRev(const Part& part);
  std::vector<DiffPoint> uniqueRunsIn(const Part& part) const;
  DiffPoint furthestPoint(const Part& part);

  WordSpan m_a, m_b;
  SearchBound& m_bound;
  i64 m_steps = 0;
  Front m_forward, m_reverse;
  std::vector<Part> m_parts;  // the next one last
  EditScript m_script;
};
