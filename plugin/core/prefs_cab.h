// Preferences that the host keeps, by section and key.
//
// The plug-in's own stand two levels deep: "Verane:ValidateOnOpen" is the entry "ValidateOnOpen" of the
// section's cabinet "Verane". A key is split at its first colon, so entries may have colons of their own; one
// without a colon stands in the cabinet "Main".
//
// A null key is never there, and nothing is stored under it. Errors of the host pass through.
#pragma once

#include <string>

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/foundation/values/cabinet.h"

// One section. Each reading fetches the cabinet from the host, each writing puts the whole cabinet back, with
// its other entries as they were; on disk it is after the next flush. What the administrator has locked no
// writing changes.
class CPrefsCab {
 public:
  // The name is kept as it is: a literal.
  explicit constexpr CPrefsCab(const char* section) : m_section(section) {}

  // Whether the user may change an entry; without a word from the administrator the fallback.
  bool isEditable(const char* key, bool fallback = true) const;

  // Each reads the fallback, no text, cabinet or path when the entry is missing or of another type.
  bool getBool(const char* key, bool fallback) const;
  i32 getInt32(const char* key, i32 fallback) const;
  Atom getAtom(const char* key, Atom fallback) const;
  double getDouble(const char* key, double fallback) const;
  CQSText getNewText(const char* key) const;
  CQSCab getNewCab(const char* key) const;
  // A missing entry reads as one of the host's special folders.
  CQSPathName getPath(const char* key, i32 category, i32 folder) const;
  // All zero when it is missing.
  _t_QSRect getDialogBBox(const char* key) const;
  // Only left and top.
  _t_QSRect getDialogPosition(const char* key) const;

  void setBool(const char* key, bool value) const;
  void setInt32(const char* key, i32 value) const;
  void setAtom(const char* key, Atom value) const;
  void setDouble(const char* key, double value) const;
  void setString(const char* key, const char* value) const;
  // An empty text, no cabinet, no path and no rectangle remove the entry.
  void putText(const char* key, CQSText value) const;
  void setText(const char* key, const _t_QSTextRec* value) const { putText(key, CQSText(value)); }
  void putCab(const char* key, CQSCab value) const;
  void putPath(const char* key, CQSPathName value) const;
  void setDialogBBox(const char* key, const _t_QSRect* rect) const;
  void setDialogPosition(const char* key, const _t_QSRect* rect) const;
  void remove(const char* key) const;

  // --- whole cabinets ---

  struct SubCab {
    std::string name;
    const char* entry = nullptr;  // in the key that was split
    CQSCab values;                // a copy, empty when the host has none
  };
  SubCab getSubCab(const char* key) const;
  void putSubCab(const char* name, CQSCab values) const;
  void removeSubCab(const char* name) const { putSubCab(name, CQSCab(nullptr)); }

  // Writes the section to disk, now or once the application has time.
  void flush(bool now) const;

 private:
  // One of the cabinet's own getters or setters, between fetching it and, for a change, putting it back.
  template <class Value>
  Value read(const char* key, Value (CQSCab::*getter)(CabKey, Value) const, Value fallback) const;
  template <class... Value>
  void change(const char* key, void (CQSCab::*setter)(CabKey, Value...),
              std::type_identity_t<Value>... value) const;

  const char* m_section;
};

// Any preference of the host, directly. What is read is the caller's, and no text, cabinet or path when there
// is none. No cabinet and no rectangle remove the key.
struct CQVAppPrefs {
  static constexpr auto& GetBool = hostQuenView_PrefGetBool;
  static constexpr auto& GetInt32 = hostQuenView_PrefGetInt32;
  static constexpr auto& GetAtom = hostQuenView_PrefGetAtom;
  static constexpr auto& GetDouble = hostQuenView_PrefGetDouble;
  static HostBlock<char> GetString(const char* section, const char* key) {
    return HostBlock<char>(hostQuenView_PrefGetString(section, key));
  }
  static CQSText GetText(const char* section, const char* key) {
    return CQSText::own(hostQuenView_PrefGetText(section, key));
  }
  static CQSCab GetCab(const char* section, const char* key) {
    return CQSCab::own(hostQuenView_PrefGetCab(section, key));
  }
  static CQSPathName GetPath(const char* section, const char* key);
  static _t_QSRect GetDialogBBox(const char* section, const char* key);
  static _t_QSRect GetDialogPosition(const char* section, const char* key);

  static constexpr auto& SetBool = hostQuenViewUserInterface_PrefSetBool;
  static constexpr auto& SetInt32 = hostQuenViewUserInterface_PrefSetInt32;
  static constexpr auto& SetAtom = hostQuenViewUserInterface_PrefSetAtom;
  static constexpr auto& SetDouble = hostQuenViewUserInterface_PrefSetDouble;
  static constexpr auto& SetString = hostQuenViewUserInterface_PrefSetString;
  static constexpr auto& SetText = hostQuenViewUserInterface_PrefSetText;
  static void SetCab(const char* section, const char* key, CQSCab value) {
    hostQuenViewUserInterface_PrefSetCab(section, key, value.release());
  }
  static void SetPath(const char* section, const char* key, const CQSPathName& value) {
    hostQuenViewUserInterface_PrefSetPath(section, key, value.fileSys(), value);
  }
  static void SetDialogBBox(const char* section, const char* key, const _t_QSRect* rect);
  static void SetDialogPosition(const char* section, const char* key, const _t_QSRect* rect);
};
