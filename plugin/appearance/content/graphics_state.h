// What a content stream has set so far, as its writer remembers it. A new record holds the values with which
// every content begins.
#pragma once

#include <limits>

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/geometry/geometry.h"

inline constexpr QSFixed kNoFontSize = std::numeric_limits<QSFixed>::min();
// For an opacity that stays as it is; any negative number does.
inline constexpr QSFixed kNoOpacity = -1;

inline Atom normalBlendMode() { return hostCore_AtomFromString("Normal"); }

// Lengths of dashes and gaps in turn; without any the line is solid.
struct _DashRec {
  miVector<QSFixed> entries;
  QSFixed phase = 0;
  friend bool operator==(const _DashRec&, const _DashRec&) = default;
};

struct _GStateRec {
  // What filling and stroking have one each of.
  struct Paint {
    _t_PDColorValueRec colour;
    bool isColourKnown = true;   // not after a colour space, or a colour in one, was chosen
    Atom colourSpace = kNoAtom;  // none after a colour value, which brings its own
    QSFixed opacity = kFixedOne;
  };

  _t_QSFixedMatrix matrix = kIdentityMatrix;
  _t_QSFixedPoint currentPoint, subpathStart;

  QSFixed flatness = 0;
  i32 lineCap = 0;
  _DashRec dash;
  i32 lineJoin = 0;
  QSFixed lineWidth = kFixedOne;
  QSFixed miterLimit = 10 * kFixedOne;

  Paint fill, stroke;
  Atom blendMode = normalBlendMode();

  QSFixed characterSpacing = 0, wordSpacing = 0;
  QSFixed horizontalScaling = 100 * kFixedOne;
  QSFixed leading = 0;
  Atom font = kNoAtom;
  QSFixed fontSize = kNoFontSize;
  _t_QSFixedMatrix textMatrix = kIdentityMatrix;
  i32 textRender = 0;
  QSFixed textRise = 0;
};
