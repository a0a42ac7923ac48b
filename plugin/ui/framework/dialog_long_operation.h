// Progress of a long operation, shown in a bar and a text of one of the plug-in's dialogs.
#pragma once

#include "plugin/model/workflow/long_operation.h"
#include "plugin/ui/framework/kdm_texts.h"

class CVeraneKDMDialogLongOp : public CVeraneDialogLongOp {
 public:
  // Nothing may be reported once the items have gone; the object itself may outlive them.
  CVeraneKDMDialogLongOp(IKDMItem bar, IKDMItem text) : m_bar(bar), m_text(text) {}

 protected:
  void SetProgressBarQSText(_t_QSTextRec* text) override { KDMUtils::SetQSText(m_text, text); }
  void SetProgressBarMinIntValue(i32 value) override { kdmItem_SetMinIntValue(m_bar, value); }
  void SetProgressBarMaxIntValue(i32 value) override { kdmItem_SetMaxIntValue(m_bar, value); }
  i32 GetProgressBarIntValue() override { return kdmItem_GetIntValue(m_bar); }
  void SetProgressBarIntValue(i32 value) override { kdmItem_SetIntValue(m_bar, value); }

 private:
  const IKDMItem m_bar;
  const IKDMItem m_text;
};
