#include "handler/appearance.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "handler/host_values.h"
#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/api/verane.h"

namespace {

constexpr QSFixed kPoint = 0x10000;

// --- what the widget's author chose ---

struct Frame {
  QSFixed width = 0, height = 0;
  i32 turn = 0;  // counterclockwise: 0, 90, 180 or 270
  _QFPDWidgetBorderRec border;
  _t_PDColorValueRec background, borderColour;
};

QSFixed distance(QSFixed a, QSFixed b) {
  return static_cast<QSFixed>(std::min<i64>(std::abs(i64{a} - b), INT32_MAX));
}

i32 turnOf(CosObj characteristics) {
  const CosObj entry = entryOf(characteristics, "R", kCosInteger);
  const i32 degrees = entry == CosObj() ? 0 : hostCos_IntegerValue(entry);
  return degrees % 90 == 0 ? (degrees % 360 + 360) % 360 : 0;
}

enum ColourSpace : u8 { kGray = 0, kRGB = 1, kCMYK = 2, kNone = 127 };

// The number of components tells the colour space. Anything else there is no colour.
_t_PDColorValueRec colourOf(CosObj characteristics, const char* key) {
  const CosObj components = entryOf(characteristics, key, kCosArray);
  const i32 count = hostCos_ArrayLength(components);
  _t_PDColorValueRec colour{.space = count == 1 ? kGray : count == 3 ? kRGB : count == 4 ? kCMYK : kNone};
  for (i32 i = 0; i < count && colour.space != kNone; ++i) {
    const CosObj component = hostCos_ArrayGet(components, i);
    const i32 type = hostCos_ObjGetType(component);
    if (type != kCosInteger && type != kCosReal) return {.space = kNone};
    colour.value[i] = hostCos_FixedValue(component);
  }
  return colour;
}

Frame frameOf(CosObj widget) {
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(widget, &rect);
  _QFPDWidgetBorderRec border;
  hostQuenForm_WidgetGetBorder(widget, &border);
  const CosObj characteristics = entryOf(widget, "MK", kCosDict);
  return {.width = distance(rect.right, rect.left),
          .height = distance(rect.top, rect.bottom),
          .turn = turnOf(characteristics),
          .border = border,
          .background = colourOf(characteristics, "BG"),
          .borderColour = colourOf(characteristics, "BC")};
}

// --- the words ---

// No line begins with the time's zone.
std::string withItsZone(std::string date) {
  constexpr char kNoBreakSpace[] = "\u00A0";
  if (const size_t zone = date.rfind(' '); zone != date.npos) date.replace(zone, 1, kNoBreakSpace);
  return date;
}

std::string linesOf(const Statement& statement) {
  std::string lines;
  const auto add = [&](const char* label, const std::string& words) {
    if (!words.empty()) lines += (lines.empty() ? "" : "\n") + (label + words);
  };
  add("Digitally signed by ", statement.name);
  add("Date: ", withItsZone(statement.shownDate));
  add("Reason: ", statement.reason);
  add("Location: ", statement.location);
  return lines;
}

// Clear of the border that is drawn, as far as a small field can afford that.
QSFixed marginOf(const Frame& frame) {
  enum { kBeveled = 2, kInset = 3 };
  const bool isDouble = frame.border.style == kBeveled || frame.border.style == kInset;
  const i64 borders = isDouble ? 2 : frame.borderColour.space != kNone ? 1 : 0;
  const QSFixed side = std::min(frame.width, frame.height);
  return static_cast<QSFixed>(
      std::min<i64>(borders * frame.border.width + std::min(2 * kPoint, side / 12), side / 4));
}

// One text, so that all its words get the same size: the largest that fits. It is laid out upright.
CosObj drawWords(_t_CosDoc* document, CosObj field, const Frame& frame, const std::string& lines) {
  const Text text = makeText(lines);
  _t_VRAPXObjEntryRec entry;
  entry.text = text.get();
  entry.rect = {.left = 0, .top = frame.height, .right = frame.width, .bottom = 0};
  if (frame.turn % 180 != 0) std::swap(entry.rect.top, entry.rect.right);
  TextAppearance_t style;
  hostQuenForm_FieldGetTextAppearance(hostQuenForm_FieldFromCosObj(field), &style);
  _QFPDWidgetBorderRec margin{.width = marginOf(frame)};
  return hostVerane_VRAPXObjectFromXObjList(document, &entry.rect, &entry, &style, sizeof style, &margin, 0);
}

// --- the whole ---

// There is no status icon: in a signed file it would show a question mark for ever.
CosObj drawFramed(_t_CosDoc* document, Frame frame, CosObj words) {
  CosObj layers[4] = {{}, words, {}, {}};  // status icon, main, overlay, option
  u16 mayBeEmpty[4] = {1, 0, 1, 0};
  const _t_VRAPCreateLayeredStreamExParams whole{.doc = document,
                                                 .layers = layers,
                                                 .border = &frame.border,
                                                 .first = &frame.background,
                                                 .second = &frame.borderColour,
                                                 .width = frame.width,
                                                 .height = frame.height,
                                                 .rotation = static_cast<i16>((360 - frame.turn) % 360),
                                                 .flags = mayBeEmpty};
  return hostVerane_VRAPCreateLayeredStreamEx(&whole);
}

}  // namespace

void drawAppearance(CosObj field, CosObj widget, const Statement& statement) {
  if (hostCos_ObjGetType(widget) != kCosDict) return;
  const Frame frame = frameOf(widget);
  if (frame.width == 0 || frame.height == 0) {
    // The field's other widgets get what this one has, and that must not be the author's drawing.
    if (widget != field) hostCos_DictRemove(widget, atom("AP"));
    return;
  }

  _t_CosDoc* const document = hostCos_ObjGetDoc(widget);
  const CosObj form = drawFramed(document, frame, drawWords(document, field, frame, linesOf(statement)));
  if (form == CosObj()) return;
  const CosObj appearances = hostCos_NewDict(document, 0, 1);
  hostCos_DictPut(appearances, atom("N"), form);
  hostCos_DictPut(widget, atom("AP"), appearances);
}
