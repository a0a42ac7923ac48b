// Dialog items that show a colour and let the user pick another one.
#include <deque>

#include "host/api/userinterface.h"
#include "host/core/provide.h"
#include "host/dialogs/objects.h"
#include "host/viewer/records.h"

namespace host::dialogs {
namespace {

// A picker is its colour. Nobody gives one back, so they stay for the run.
std::deque<_t_PDColorValueRec> pickers;

void* newPicker(ColorPickerParams* given) {
  if (!given) return nullptr;
  const ColorPickerParams params = readRecord(given);
  return behind<Element>(params.item).pickedColour = &pickers.emplace_back(params.colour);
}

void getColor(void* picker, _t_PDColorValueRec* out) {
  if (picker && out) *out = *static_cast<_t_PDColorValueRec*>(picker);
}

const Provided provided{{hostQuenViewUserInterface_ColorPickerNew, newPicker},
                        {hostQuenViewUserInterface_ColorPickerGetColor, getColor}};

}  // namespace
}  // namespace host::dialogs
