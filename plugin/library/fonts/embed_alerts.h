// Warns the user of fonts that may not be embedded. Symbolic fonts have a warning of their own, and he can
// switch each of the two off for good.
#pragma once

#include "host/api/view_records.h"
#include "plugin/library/fonts/css_font_data.h"

// An alert of the host with a check box for not showing it again.
class CQVAlert {
 public:
  explicit CQVAlert(_t_QVDoc* parent) { m_params.parent = parent; }

  // Labels may be null. Answers the button, 0 when the host raises.
  i32 IDisplayOld(i32 icon, u16 buttonSet, const _t_QSTextRec* message, const _t_QSTextRec* label1,
                  const _t_QSTextRec* label2, const _t_QSTextRec* label3, bool beep);
  bool isBoxTicked() const { return m_params.checkBoxValue; }

 private:
  AlertParams m_params;
};

void AlertMessageForFontEmbed(_t_QSTextRec* message, bool symbolic, bool several);

// --- true when all may be embedded; else the flags are set and the message is filled in ---

bool CanEmbedAlertInfoForSysFont(_t_PDSysFont* font, _t_QSTextRec* message, bool* symbolic, bool* several);
// A list of descriptions.
bool CanEmbedAlertInfoForCAgg(const CAgg& fonts, CosObj store, _t_QSTextRec* message, bool* symbolic,
                              bool* several);
bool CanEmbedAlertInfoForQSCab(_t_QSCabinet* fonts, CosObj store, _t_QSTextRec* message, bool* symbolic,
                               bool* several);
// This one makes their fonts in the store.
bool CanEmbedAlertInfoForVector(miVector<CSSFontData>& fonts, CosObj store, _t_QSTextRec* message,
                                bool* symbolic, bool* several);

// --- the warning, if one is due and not switched off ---

void ShowEmbedAlertForSysFont(_t_PDSysFont* font, _t_QVDoc* parent);
void ShowEmbedAlertForCAgg(const CAgg& fonts, _t_QVDoc* parent, CosObj store);
void ShowEmbedAlertForQSCab(_t_QSCabinet* fonts, _t_QVDoc* parent, CosObj store);
void ShowEmbedAlert(_t_QVDoc* parent, const _t_QSTextRec* message, bool symbolic);
