// The base of the dialogs around signing: most explain something beside an icon, and accept any answer.
#pragma once

#include "plugin/appearance/icon_bundles.h"
#include "plugin/ui/framework/dialog.h"
#include "plugin/ui/framework/icon_item.h"
#include "plugin/ui/framework/kdm_resizing.h"

class ExplainingDialog : public CVeraneDialog {
 protected:
  static constexpr const char* kAlertIcon = "C_Alert_Xl_N.png";
  static constexpr const char* kInformationIcon = "C_iBubble_Xl_N.png";
  static constexpr const char* kQuestionIcon = "C_QuestionBubble_Xl_N.png";

  bool Validate() override { return true; }

  // The dialog makes room for it.
  void explain(i32 item, StrIDS text) const { KDMUtils::SetTextAndResize(GetItem(item), localised(text)); }
  // In the picture 'icon'.
  void showIcon(const char* name) { m_icon.Init(GetItem("icon"_item), miGetIconBundle6FromName(name)); }
  void hideItem(i32 item) const { kdmItem_Show(GetItem(item), false); }

 private:
  CUITIconItem m_icon;
};
