// The suites of the dialog manager (KDM, host/api/dialogs.h) and of the toolkit (UIT, host/api/toolkit.h).
// A suite is a record of procedures, acquired by name and version through
// hostQuenViewTansyrel_GetSuiteAccess.
#pragma once

#include <string_view>

#include "host/api/types.h"

struct SuiteName {
  const char* name;
  i32 version;
};

// In the order in which plug-ins acquire them. Those without a record have no operations yet.
inline constexpr SuiteName kDialogSuites[] = {
    {"KDM Basic Suite", 8},
    {"KDM Host Suite", 6},
    {"KDM Dialog Suite", 9},
    {"KDM Item Suite", 9},
    {"KDM List Suite", 4},
    {"KDM Entry Suite", 6},
    {"KDM Image Suite", 2},
    {"KDM Drawer Suite", 5},
    {"KDM Notifier Suite", 2},
    {"KDM Tracker Suite", 1},
    {"KDM Hierarchy List Suite", 5},
    {"KDM List Entry Suite", 4},
    {"UIT CheckBox Suite", 3},
    {"UIT Environ Suite", 1},
    {"UIT Event Suite", 2},
    {"UIT GroupBox Suite", 2},
    {"UIT HierarchyListBox Suite", 3},
    {"UIT ID Suite", 1},
    {"UIT Image Suite", 2},
    {"UIT Item Suite", 3},
    {"UIT Multi Column List View Suite", 3},
    {"UIT Pane Suite", 2},
    {"UIT PicturePushButton Suite", 3},
    {"UIT PictureStatic Suite", 2},
    {"UIT PopupList Suite", 2},
    {"UIT PushButton Suite", 2},
    {"UIT RadioButtonGroup Suite", 1},
    {"UIT RadioButton Suite", 2},
    {"UIT ScrollingView Suite", 2},
    {"UIT Slider Suite", 2},
    {"UIT TabGroup Suite", 2},
    {"UIT Tab Suite", 2},
    {"UIT TextControl Suite", 3},
    {"UIT TextEditPopup Suite", 2},
    {"UIT Version Suite", 2},
    {"UIT VisualObject Suite", 1},
    {"UIT Window Suite", 3},
    {"KDM UIT Conversion Suite", 2},
    {"KDM Icon Suite", 2},
    {"KDM Unix Host Suite", 1},
};

// The place of a suite in that table; an unknown name doesn't compile.
consteval size_t suiteRow(std::string_view name) {
  size_t row = 0;
  while (kDialogSuites[row].name != name) ++row;
  return row;
}
