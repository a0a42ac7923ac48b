// The types that the host, its plug-ins and every table operation are written in:
// integers of exact width, values that travel by copy, and opaque handles.
#pragma once

#include <cstddef>
#include <cstdint>

using i8 = std::int8_t;
using i16 = std::int16_t;
using i32 = std::int32_t;
using i64 = std::int64_t;
using u8 = std::uint8_t;
using u16 = std::uint16_t;
using u32 = std::uint32_t;
using u64 = std::uint64_t;

// 0 is false, anything else is true; the host answers 0 or 1.
using HostBool = u16;

// Identifies an extension; given to it at set-up.
using ExtID = u32;

// Fixed-point number with 16 bits behind the point.
using QSFixed = i32;

// A name in the process-wide atom table. A type of its own, so that no number passes for one.
enum class Atom : u32 {};
inline constexpr Atom kNoAtom{0xFFFF};

// Name of a text encoding. Modules hold copies of their own: compare the texts, never the pointers.
// Null means the platform encoding, UTF-8.
using HostEncoding = const char*;

// Names one PDF object by value; all zero is the null object. A handle of a closed document reads as null.
struct CosObj {
  u32 document = 0;
  u32 slot = 0;
  friend bool operator==(const CosObj&, const CosObj&) = default;
};

struct _t_QSFixedPoint {
  QSFixed h = 0, v = 0;
};
struct _t_QSFixedRect {
  QSFixed left = 0, top = 0, right = 0, bottom = 0;
};
struct _t_QSFixedQuad {
  _t_QSFixedPoint tl, tr, bl, br;
};
struct _t_QSFixedMatrix {
  QSFixed a = 0, b = 0, c = 0, d = 0, h = 0, v = 0;
};

// Device or dialog pixels, y downward.
struct QVRect {
  i32 left = 0, top = 0, right = 0, bottom = 0;
};
using _t_QSRect = QVRect;

// Space 0 gray, 1 RGB, 2 CMYK, 127 none; components from 0 to 1.0. Unused ones and the padding are 0.
struct _t_PDColorValueRec {
  u8 space = 0;
  QSFixed value[4] = {};
};
struct _t_QSRGBColor {
  u16 red = 0, green = 0, blue = 0;
};

// Month from 1, weekday 0 = Sunday, zone in half hours, positive east of UTC.
struct _t_QSTimeRec {
  i16 year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, millisecond = 0, weekday = 0, zone = 0;
};
struct HostCalendarSpan {
  i32 years = 0, months = 0, days = 0, hours = 0, minutes = 0, seconds = 0;
};

// Opaque handles of the host that more than one table works with.
struct _t_QSTextRec;
struct _t_QSCabinet;
struct _t_QSDateRec;
struct _t_QSStmRec;
struct _t_QSFileRec;
struct _t_QSPathNameRec;
struct _t_QSFileSysRec;
struct _t_CosDoc;
struct _t_PDDoc;
struct _t_PDPage;
struct _t_PDFont;
struct _t_PDEFont;
struct _t_PDSysFont;
struct CPDField;
struct _t_QVDoc;
struct _t_QVPageView;
struct _s_JVObjectRec;
struct ProgressMonitor;
