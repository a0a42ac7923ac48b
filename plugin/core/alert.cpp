#include "plugin/core/alert.h"

#include "host/api/view.h"
#include "plugin/core/guard.h"

AlertText::AlertText(StrIDS id) {
  if (id <= 0) return;
  m_own.ensure();
  m_own.set(id);
}

AlertText::AlertText(const CEStr& string) {
  if (string) m_own = QSTextFromEStr(string);
}

// --- building ---

void CAlert::setButton(i32 number, AlertText label) {
  const i32 index = number == 2 || number == 3 ? number - 1 : 0;
  m_record.button[index].shown = 1;
  m_labels[index] = std::move(label);
}

void CAlert::setCheckBox(bool isChecked, AlertText label) {
  m_record.checkBoxShown = 1;
  m_record.checkBoxValue = isChecked;
  m_checkBoxLabel = std::move(label);
}

// --- showing ---

i32 CAlert::show(_t_QVDoc* parent) {
  m_record.parent = parent;
  m_record.title = m_title;
  m_record.message = m_message;
  for (i32 i = 0; i < 3; ++i) m_record.button[i].label = m_labels[i];
  m_record.checkBoxLabel = m_checkBoxLabel;
  return hostQuenView_AlertWithParams(&m_record);
}

i32 CAlert::execute(_t_QVDoc* parent) {
  return guard([&] { return show(parent); }, fail(0));
}

i32 CAlert::execute(_t_PDDoc* document) {
  return execute(guard([&] { return hostQuenView_DocFromPDDoc(document); }, fail<_t_QVDoc*>(nullptr)));
}

bool CAlert::confirm(_t_QVDoc* parent, const char* key) {
  if (GetSavedReturnValue(key) == 1) return true;
  if (key) setCheckBox(false);
  if (show(parent) != 1) return false;
  if (getCheckBox()) SetSavedReturnValue(key, 1);
  return true;
}

// --- whole alerts ---

void CAlert::Message(_t_QVDoc* parent, AlertText message, const char* key, iconType icon, bool beep) {
  CAlert alert;
  alert.setMessage(std::move(message));
  alert.setIcon(icon);
  alert.setBeep(beep);
  alert.setButton(1);
  guard([&] { alert.confirm(parent, key); }, swallow);
}

bool CAlert::Confirm(_t_QVDoc* parent, AlertText message, const char* key, iconType icon, bool beep) {
  CAlert alert;
  alert.setMessage(std::move(message));
  alert.setIcon(icon);
  alert.setBeep(beep);
  alert.setButton(1);
  alert.setButton(2);
  return guard([&] { return alert.confirm(parent, key); }, fail(false));
}

i32 CAlert::GetSavedReturnValue(const char* key) {
  if (!key) return 0;
  return guard([&] { return hostQuenView_AlertGetSavedReturnValue(key); }, fail(0));
}

void CAlert::SetSavedReturnValue(const char* key, i32 value) {
  if (key) guard([&] { hostQuenView_AlertSetSavedReturnValue(key, value); }, swallow);
}
