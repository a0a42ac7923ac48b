// Dialog items that show a colour and let the user pick another one.
#include <deque>

#include "host/api/userinterface.h"
#include "host/core/provide.h"
#include "host/viewer/records.h"

namespace host {
namespace {

// Nobody gives a picker back, so they stay for the run.
std::deque<ColorPickerParams>& pickers() {
  static std::deque<ColorPickerParams> all;
  return all;
}

const Provided provided{
    {hostQuenViewUserInterface_ColorPickerNew,
     [](ColorPickerParams* params) -> void* {
       return params ? &pickers().emplace_back(readRecord(params)) : nullptr;
     }},
    {hostQuenViewUserInterface_ColorPickerGetColor, [](void* picker, _t_PDColorValueRec* out) {
       if (picker && out) *out = static_cast<ColorPickerParams*>(picker)->colour;
     }}};

}  // namespace
}  // namespace host
