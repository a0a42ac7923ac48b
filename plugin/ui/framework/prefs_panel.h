// A page in the host's preferences dialog. The host knows it for as long as the object lives, and loads it
// anew in each run of that dialog.
#pragma once

#include "host/api/view_records.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/ui/framework/suite_calls.h"

class CQuenKDMPrefsPanel {
 public:
  // The name is what the host lists it as.
  CQuenKDMPrefsPanel(StrIDS name, i32 layout, Atom id);
  CQuenKDMPrefsPanel(const char* name, const char* layoutName, i32 layout, Atom id);
  CQuenKDMPrefsPanel(const CQuenKDMPrefsPanel&) = delete;
  CQuenKDMPrefsPanel& operator=(const CQuenKDMPrefsPanel&) = delete;
  virtual ~CQuenKDMPrefsPanel();

  const char* GetName() const { return m_name.c_str(); }

 protected:
  // Puts its items into the parent, and gives the rectangle its size.
  virtual void Load(UITItem parent, _t_QSRect* rect);
  virtual void Show();
  virtual void Hide();
  virtual void InitSelf() = 0;
  // False keeps the dialog open.
  virtual bool Validate() = 0;
  virtual void Save() = 0;
  // The items are still there. Also called when InitSelf didn't finish.
  virtual void DestroySelf() = 0;
  virtual void Notify(IKDMNotifier) {}

  // Null when it has none, or isn't loaded.
  IKDMItem GetItem(i32 id) const { return kdmUITConversion_FindItem(m_root, id); }

 private:
  void InitPrefsPanel(Atom id);
  void dispose();

  const miBasicString m_name;
  const miBasicString m_layoutName;
  const i32 m_layout;
  _t_PrefsPanelRec m_record;
  UITItem m_root = nullptr;
  bool m_loaded = false;
};
