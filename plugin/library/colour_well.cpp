/*
 * Draws a colour swatch in a dialog and lets the user change it through the host's colour dialog.
 * The colour is kept as three 16-bit components, and the byte and fixed-point forms are converted
 * on the way in and out. Every setter stores its value first and then goes through announce(),
 * which calls the client's procedure and redraws if asked to. A disabled well shows a neutral
 * field in place of its colour.
 */
#include "plugin/library/colour_well.h"

#include "host/api/support.h"
#include "plugin/foundation/geometry/colour.h"

namespace {

// --- components: the largest one of each form is that of the others ---

constexpr u16 kFull = 0xFFFF;

u8 toByte(u16 component) {
  // Adding 0x8000, half of the divisor, rounds to the nearest byte: 0x8000 * 255 + 0x8000 is 128 *
  // 65536, which gives 128.
  return component == kFull ? 255 : static_cast<u8>((component * 255 + 0x8000) >> 16);
}
// Without its own case 255 would come to 65536, which doesn't fit 16 bits. Byte 51 gives 13107,
// and toByte() makes 51 of that again.
u16 fromByte(u8 byte) { return byte == 255 ? kFull : static_cast<u16>(byte / 255.0 * 65536.0 + 0.5); }
// Only full intensity is moved, to 1.0 exactly; 0x8000 stays as it is and means one half.
QSFixed toFixed(u16 component) { return component == kFull ? 0x10000 : component; }
u16 fromFixed(QSFixed value) { return value > kFull ? kFull : static_cast<u16>(value); }

bool isDark(const _t_QSRGBColor& colour) {
  // 0.3, 0.59 and 0.11.
  return hostQuenSupport_FixedMul(19661, colour.red) + hostQuenSupport_FixedMul(38666, colour.green) +
             hostQuenSupport_FixedMul(7209, colour.blue) <=
         0x8000;
}

// --- drawing ---

// Colours of the dialog manager.
enum ColourIndex : i32 { kLight = 4, kFace = 5, kShadow = 6, kSelected = 15 };
constexpr i32 kMargin = 5;
constexpr KDMRectStyle kSelectedStyle{63, 0};

_t_QSRect inset(const _t_QSRect& rect, i32 by) {
  return {rect.left + by, rect.top + by, rect.right - by, rect.bottom - by};
}

void withColourIndex(IKDMDrawer drawer, ColourIndex index, auto draw) {
  const i32 before = kdmDrawer_GetColorIndex(drawer);
  kdmDrawer_SetColorIndex(drawer, index);
  draw();
  kdmDrawer_SetColorIndex(drawer, before);
}

void drawDisabled(IKDMDrawer drawer, _t_QSRect rect) {
  // Each fill is one unit shorter at the right and bottom than the one before. With a right edge
  // of 20 they end at 20, 19 and 18, which leaves a light and a face-coloured line beside the
  // shadow-coloured field.
  for (const ColourIndex index : {kLight, kFace, kShadow}) {
    withColourIndex(drawer, index, [&] { kdmDrawer_FillRect(drawer, &rect); });
    --rect.right;
    --rect.bottom;
  }
}

}  // namespace

CColorWell::CColorWell(IKDMItem item, ChangeProc changed, void* data)
    : BaseKDMItem(item), m_changed(changed), m_data(data) {
  kdmItem_SetCustomFlag(item, 1);
}

void CColorWell::Draw(IKDMDrawer drawer) {
  const _t_QSRect rect = inset(kdmItem_GetLocalRect(*this), kMargin);
  BaseKDMItem::Draw(drawer);
  if (kdmItem_IsEnabled(*this))
    drawSwatch(drawer, rect);
  else
    drawDisabled(drawer, rect);
}

void CColorWell::drawSwatch(IKDMDrawer drawer, const _t_QSRect& rect) const {
  // The frame contrasts with the colour, so that the swatch stands out whether it is dark or
  // light.
  withColourIndex(drawer, isDark(m_colour) ? kLight : kShadow, [&] { kdmDrawer_FrameRect(drawer, &rect); });

  // The fill stays inside the frame and the mark inside the fill: for a rectangle from 0 to 20
  // they run from 1 to 19 and from 2 to 18.
  const _t_QSRect inside = inset(rect, 1), mark = inset(rect, 2);
  _t_QSRGBColor before;
  kdmDrawer_GetRGBColor(drawer, &before);
  kdmDrawer_SetRGBColor(drawer, &m_colour);
  kdmDrawer_FillRect(drawer, &inside);
  kdmDrawer_SetRGBColor(drawer, &before);

  if (m_state)
    withColourIndex(drawer, kSelected, [&] { kdmDrawer_DrawStyledRect(drawer, &mark, &kSelectedStyle); });
}

void CColorWell::Notify(IKDMNotifier notifier) {
  _t_QSRGBColor picked;
  if (isUserChange(notifier) && kdmBasic_ChooseColor({}, &m_colour, &picked)) {
    // Only the second call redraws, so the new colour and the cleared selection appear together.
    // The procedure hears of both, the colour first.
    setColor(picked, false);
    setState(0, true);
  }
  BaseKDMItem::Notify(notifier);
}

void CColorWell::setColor(const _t_QSRGBColor& colour, bool redraw) {
  m_colour = colour;
  announce(kColorChanged, redraw);
}

void CColorWell::setColor(const _t_PDColorValueRec& colour, bool redraw) {
  // The conversion works in place, so it gets a copy and the caller's value keeps its space.
  _t_PDColorValueRec rgb = colour;
  QFPDColorValueConvert(&rgb, kRGB);
  setColor(_t_QSRGBColor{fromFixed(rgb.value[0]), fromFixed(rgb.value[1]), fromFixed(rgb.value[2])}, redraw);
}

void CColorWell::getColor(_t_PDColorValueRec* out) const {
  QFPDColorValueSet(out, kRGB, toFixed(m_colour.red), toFixed(m_colour.green), toFixed(m_colour.blue), 0);
}

void CColorWell::setColor(u8 red, u8 green, u8 blue, bool redraw) {
  setColor(_t_QSRGBColor{fromByte(red), fromByte(green), fromByte(blue)}, redraw);
}

void CColorWell::getColor(u8* red, u8* green, u8* blue) const {
  *red = toByte(m_colour.red);
  *green = toByte(m_colour.green);
  *blue = toByte(m_colour.blue);
}

void CColorWell::setState(u16 state, bool redraw) {
  m_state = state;
  announce(kStateChanged, redraw);
}

void CColorWell::announce(Event event, bool redraw) {
  // Called before the redraw, so what the procedure changes in the well is drawn too. If it calls
  // a setter itself, it is entered again and must see to it that this ends.
  if (m_changed) m_changed(event, m_data);
  if (!redraw) return;
  kdmItem_Invalidate(*this);
  kdmItem_Update(*this);
}
