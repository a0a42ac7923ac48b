// A dialog item that shows a colour, and lets the user pick another one when it is pressed.
#pragma once

#include "host/api/callback.h"
#include "plugin/ui/framework/items.h"

// Black and not selected at first.
class CColorWell : public BaseKDMItem {
 public:
  enum Event : u32 { kColorChanged = 1, kStateChanged = 2 };
  using ChangeProc = Callback<void(u32 event, void* data)>;

  // The procedure, which may be null, hears of every setting, also of one that changes nothing.
  CColorWell(IKDMItem item, ChangeProc changed, void* data);

  void Draw(IKDMDrawer drawer) override;
  void Notify(IKDMNotifier notifier) override;

  // The other two forms end here.
  virtual void setColor(const _t_QSRGBColor& colour, bool redraw);
  virtual void getColor(_t_QSRGBColor* out) const { *out = m_colour; }
  // Of any space; what comes back is RGB.
  virtual void setColor(const _t_PDColorValueRec& colour, bool redraw);
  virtual void getColor(_t_PDColorValueRec* out) const;
  virtual void setColor(u8 red, u8 green, u8 blue, bool redraw);
  virtual void getColor(u8* red, u8* green, u8* blue) const;

  // Anything but 0 marks it as selected.
  virtual void setState(u16 state, bool redraw);
  virtual u16 getState() const { return m_state; }

 private:
  void announce(Event event, bool redraw);
  void drawSwatch(IKDMDrawer drawer, const _t_QSRect& rect) const;

  _t_QSRGBColor m_colour;
  u16 m_state = 0;
  const ChangeProc m_changed;
  void* const m_data;
};
