// The kinds of element, by what layouts and the dialog manager call them.
#pragma once

#include "host/dialogs/objects.h"
#include "host/dialogs/text_measure.h"

namespace host::dialogs {

inline constexpr i32 kEditHeight = 22, kButtonHeight = 24, kRadioIndent = 20, kGap = 8, kPad = 10;

// Where the label of an element is shown.
enum class LabelPlace { kNowhere, kInside, kInFront };

struct KindInfo {
  Kind kind;
  const char* keyword;
  const char* typeName;
  LabelPlace label;
  i32 width, height;  // besides its children and a label inside
};

inline constexpr KindInfo kKinds[] = {
    {Kind::kColumn, "column", kKDMItemGroupType, LabelPlace::kNowhere, 0, 0},
    {Kind::kRow, "row", kKDMItemGroupType, LabelPlace::kNowhere, 0, 0},
    {Kind::kCluster, "cluster", "KDM Cluster Type", LabelPlace::kInside, 2 * kPad, 2 * kPad + kLineHeight},
    {Kind::kText, "text", "KDM Static Text Type", LabelPlace::kInside, 0, kLineHeight},
    {Kind::kPicture, "picture", "KDM Picture Type", LabelPlace::kNowhere, 32, 32},
    {Kind::kButton, "button", "KDM Button Type", LabelPlace::kInside, 2 * kWidestCharacter, kButtonHeight},
    {Kind::kPictureButton, "picbutton", "KDM Picture Button Type", LabelPlace::kInFront, 22, 20},
    {Kind::kCheck, "check", "KDM Check Box Type", LabelPlace::kInside, kRadioIndent, kLineHeight},
    {Kind::kRadio, "radio", "KDM Radio Button Type", LabelPlace::kInside, kRadioIndent, kLineHeight},
    {Kind::kPopup, "popup", "KDM Popup List Type", LabelPlace::kInFront, 10 * kWidestCharacter, kEditHeight},
    {Kind::kEditPopup, "editpopup", "KDM Text Edit Popup Type", LabelPlace::kInFront, 10 * kWidestCharacter,
     kEditHeight},
    {Kind::kEdit, "edit", "KDM Text Edit Type", LabelPlace::kInFront, 10 * kWidestCharacter, kEditHeight},
    {Kind::kProgress, "progress", "KDM Progress Bar Type", LabelPlace::kInFront, 10 * kWidestCharacter,
     kEditHeight},
    {Kind::kList, "list", kKDMListBoxType, LabelPlace::kNowhere, 20 * kWidestCharacter, 6 * kLineHeight},
    {Kind::kTree, "tree", "KDM Hierarchy List Box Type", LabelPlace::kNowhere, 20 * kWidestCharacter,
     6 * kLineHeight},
    {Kind::kTabs, "tabs", "KDM Tab Group Type", LabelPlace::kNowhere, 450, 450},
};

// A pane counts as a column.
inline const KindInfo& infoOf(Kind kind) {
  for (const KindInfo& info : kKinds)
    if (info.kind == kind) return info;
  return kKinds[0];
}

}  // namespace host::dialogs
