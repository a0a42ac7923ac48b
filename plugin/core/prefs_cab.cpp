#include "plugin/core/prefs_cab.h"

#include <cstring>

#include "plugin/core/guard.h"

namespace {

constexpr char kMainCabinet[] = "Main";
constexpr u32 kFlushPeriod = 30;

_t_QSRect positionOf(const _t_QSRect& rect) { return {.left = rect.left, .top = rect.top}; }

// The data is the name of the section, and one registration serves all who ask for it meanwhile.
void iFlushIdleProc(void* section) {
  if (hostQuenView_AppIsBusy()) return;
  guard([&] { hostQuenViewUserInterface_PrefFlushSection(static_cast<const char*>(section)); }, swallow);
  guard([&] { hostQuenView_UnregisterIdleProc(iFlushIdleProc, section); }, swallow);
}

}  // namespace

// --- whole cabinets ---

CPrefsCab::SubCab CPrefsCab::getSubCab(const char* key) const {
  if (!key) return {};
  const char* colon = std::strchr(key, ':');
  const std::string name = colon ? std::string(key, colon) : kMainCabinet;
  SubCab found{name, colon ? colon + 1 : key, CQVAppPrefs::GetCab(m_section, name.c_str())};
  found.values.ensure();
  return found;
}

void CPrefsCab::putSubCab(const char* name, CQSCab values) const {
  CQVAppPrefs::SetCab(m_section, name, std::move(values));
}

void CPrefsCab::flush(bool now) const {
  if (now)
    hostQuenViewUserInterface_PrefFlushSection(m_section);
  else
    hostQuenView_RegisterIdleProc(iFlushIdleProc, const_cast<char*>(m_section), kFlushPeriod);
}

// --- reading ---

template <class Value>
Value CPrefsCab::read(const char* key, Value (CQSCab::*getter)(CabKey, Value) const, Value fallback) const {
  const SubCab cab = getSubCab(key);
  return (cab.values.*getter)(cab.entry, fallback);
}

bool CPrefsCab::getBool(const char* key, bool fallback) const {
  return read(key, &CQSCab::getBool, fallback);
}
i32 CPrefsCab::getInt32(const char* key, i32 fallback) const {
  return read(key, &CQSCab::getInt32, fallback);
}
Atom CPrefsCab::getAtom(const char* key, Atom fallback) const {
  return read(key, &CQSCab::getAtom, fallback);
}
double CPrefsCab::getDouble(const char* key, double fallback) const {
  return read(key, &CQSCab::getDouble, fallback);
}

CQSText CPrefsCab::getNewText(const char* key) const {
  SubCab cab = getSubCab(key);
  return cab.values.detachText(cab.entry);
}

CQSCab CPrefsCab::getNewCab(const char* key) const {
  SubCab cab = getSubCab(key);
  return cab.values.detachCab(cab.entry);
}

CQSPathName CPrefsCab::getPath(const char* key, i32 category, i32 folder) const {
  const SubCab cab = getSubCab(key);
  CQSPathName path;
  if (cab.values.known(cab.entry))
    path = cab.values.getPath(cab.entry);
  else
    path.initSpecialFolder(category, folder, false);
  return path;
}

_t_QSRect CPrefsCab::getDialogBBox(const char* key) const { return getNewCab(key).getRect(); }
_t_QSRect CPrefsCab::getDialogPosition(const char* key) const { return positionOf(getDialogBBox(key)); }

// --- writing ---

bool CPrefsCab::isEditable(const char* key, bool fallback) const {
  if (!key) return fallback;
  return CPrefsCab("FeatureLockdown").getBool((std::string(m_section) + ":" + key).c_str(), fallback);
}

template <class... Value>
void CPrefsCab::change(const char* key, void (CQSCab::*setter)(CabKey, Value...),
                       std::type_identity_t<Value>... value) const {
  if (!key || !isEditable(key)) return;
  SubCab cab = getSubCab(key);
  (cab.values.*setter)(cab.entry, std::move(value)...);
  putSubCab(cab.name.c_str(), std::move(cab.values));
}

void CPrefsCab::setBool(const char* key, bool value) const { change(key, &CQSCab::setBool, value); }
void CPrefsCab::setInt32(const char* key, i32 value) const { change(key, &CQSCab::setInt32, value); }
void CPrefsCab::setAtom(const char* key, Atom value) const { change(key, &CQSCab::setAtom, value); }
void CPrefsCab::setDouble(const char* key, double value) const { change(key, &CQSCab::setDouble, value); }
void CPrefsCab::setString(const char* key, const char* value) const {
  change(key, &CQSCab::setString, value);
}
void CPrefsCab::putText(const char* key, CQSText value) const {
  change(key, &CQSCab::putText, std::move(value));
}
void CPrefsCab::putCab(const char* key, CQSCab value) const {
  change(key, &CQSCab::putCab, std::move(value));
}
void CPrefsCab::putPath(const char* key, CQSPathName value) const {
  change(key, &CQSCab::putPath, std::move(value));
}
void CPrefsCab::remove(const char* key) const { change(key, &CQSCab::remove); }

void CPrefsCab::setDialogBBox(const char* key, const _t_QSRect* rect) const {
  if (!rect) return remove(key);
  CQSCab box;
  box.setRect(*rect);
  putCab(key, std::move(box));
}

void CPrefsCab::setDialogPosition(const char* key, const _t_QSRect* rect) const {
  if (!rect) return remove(key);
  const _t_QSRect position = positionOf(*rect);
  setDialogBBox(key, &position);
}

// --- any preference ---

CQSPathName CQVAppPrefs::GetPath(const char* section, const char* key) {
  _t_QSFileSysRec* fileSys = nullptr;
  _t_QSPathNameRec* path = nullptr;
  hostQuenView_PrefGetPath(section, key, &fileSys, &path);
  return CQSPathName::own(path, fileSys);
}

_t_QSRect CQVAppPrefs::GetDialogBBox(const char* section, const char* key) {
  return GetCab(section, key).getRect();
}
_t_QSRect CQVAppPrefs::GetDialogPosition(const char* section, const char* key) {
  return positionOf(GetDialogBBox(section, key));
}

void CQVAppPrefs::SetDialogBBox(const char* section, const char* key, const _t_QSRect* rect) {
  CQSCab box = rect ? GetCab(section, key) : CQSCab(nullptr);
  if (rect) box.setRect(*rect);
  SetCab(section, key, std::move(box));
}
void CQVAppPrefs::SetDialogPosition(const char* section, const char* key, const _t_QSRect* rect) {
  const _t_QSRect position = rect ? positionOf(*rect) : _t_QSRect{};
  SetDialogBBox(section, key, rect ? &position : nullptr);
}
