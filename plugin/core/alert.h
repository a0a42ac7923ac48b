// One alert of the host: a message with up to three buttons and a check box. What the plug-in reports to the
// user goes through the error handler; dialogs that need another icon or a beep build an alert themselves.
#pragma once

#include "host/api/view_records.h"
#include "plugin/foundation/text/estring.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/foundation/text/text.h"

// A text to show, or none. Whoever takes one takes all of these: one of the plug-in's own texts by its id
// (0 is none), a text that the caller lends until the alert is over, one that he gives away.
class AlertText {
 public:
  AlertText() = default;
  AlertText(StrIDS id);
  AlertText(const _t_QSTextRec* lent) : m_lent(lent) {}
  AlertText(const CQSText& lent) : m_lent(lent) {}
  AlertText(CQSText&& given) : m_own(std::move(given)) {}
  AlertText(const CEStr& string);

  // Null when there is none.
  operator const _t_QSTextRec*() const { return m_own ? m_own : m_lent; }
  // A text of one's own; none stays none.
  CQSText take() && { return m_own ? std::move(m_own) : CQSText(m_lent); }

 private:
  CQSText m_own{nullptr};
  const _t_QSTextRec* m_lent = nullptr;
};

class CAlert {
 public:
  enum iconType : i32 { kError = 1, kRejected = 2, kNotice = 3 };

  // As new: no texts, no buttons.
  void clear() { *this = {}; }
  void setIcon(iconType icon) { m_record.icon = icon; }
  void setBeep(bool beep) { m_record.beep = beep; }
  void setTitle(AlertText title) { m_title = std::move(title); }
  void setMessage(AlertText message) { m_message = std::move(message); }
  // Shows button 1, 2 or 3; any other number means 1. Without a label it has the host's.
  void setButton(i32 number, AlertText label = {});
  // Shows the check box; without a label it is the one for not showing the alert again.
  void setCheckBox(bool isChecked, AlertText label = {});
  // What the user left it at, before the alert what it was set to.
  bool getCheckBox() const { return m_record.checkBoxValue; }

  // Shows the alert above a window and answers the number of the button pressed, 0 when the host could not
  // show it. Button 1 confirms.
  i32 execute(_t_QVDoc* parent);
  i32 execute(_t_PDDoc* document);

  // Shows the alert unless the user doesn't want to see it again: with a key there is a check box for that,
  // and the host keeps under the key that he ticked it when he confirmed. True when he confirms, now or then.
  // Errors of the host pass through.
  bool confirm(_t_QVDoc* parent, const char* key);

  // --- whole alerts; the key may be null ---

  static void Message(_t_QVDoc* parent, AlertText message, const char* key, iconType icon, bool beep);
  // False also when the host could not show it.
  static bool Confirm(_t_QVDoc* parent, AlertText message, const char* key, iconType icon, bool beep);

  // What the host keeps under a key: 1 to skip the alert, 0 for nothing, for a null key and after an error.
  static i32 GetSavedReturnValue(const char* key);
  // Nothing for a null key. Errors of the host are no matter.
  static void SetSavedReturnValue(const char* key, i32 value);

 private:
  i32 show(_t_QVDoc* parent);

  AlertParams m_record;
  AlertText m_title, m_message, m_labels[3], m_checkBoxLabel;
};
