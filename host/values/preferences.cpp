#include "host/values/preferences.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <map>

#include "host/api/coretool.h"
#include "host/api/extra.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/extensions.h"
#include "host/core/files.h"
#include "host/core/journal.h"
#include "host/core/paths.h"
#include "host/core/provide.h"
#include "host/core/settings.h"
#include "host/core/unfinished_file.h"
#include "host/values/cabinet.h"

namespace host {
namespace {

constexpr std::string_view kAdministrators = "FeatureLockdown";
constexpr char kAlerts[] = "SavedAlerts";

bool administratorWrites = false;

void report(const std::string& what) {
  note("preferences: " + what);
  std::fprintf(stderr, "verane: preferences: %s\n", what.c_str());
}

// --- files

// Empty when there is no place for it.
std::string fileOf(const std::string& section) {
  std::string name;
  for (u8 byte : section) {
    char code[4];
    std::snprintf(code, sizeof code, std::isalnum(byte) ? "%c" : "_%02X", byte);
    name += code;
  }
  const bool isUsers = section != kAdministrators;
  const std::string folder = specialFolder(isUsers ? 0 : 1, isUsers ? 2 : 0);
  return folder.empty() ? folder : folder + "/" + name + ".preferences";
}

std::unique_ptr<_t_QSCabinet> read(const std::string& section) {
  const std::string path = fileOf(section);
  if (path.empty()) return std::make_unique<_t_QSCabinet>();
  try {
    const _t_QSFileRec file(path, kFileRead);
    std::string bytes(size_t(file.length()), '\0');
    bytes.resize(file.readAt(0, bytes.data(), bytes.size()));
    return cabinetOf(bytes);
  } catch (const HostError& error) {
    if (error.code == kErrOutOfMemory) throw;
    if (error.code != kErrFileNotFound) {
      // The next flush would write over what somebody may still want to rescue. The administrator's file
      // stays: nobody else may take his locks away.
      const std::string aside = path + ".damaged";
      const bool moved = section != kAdministrators && std::rename(path.c_str(), aside.c_str()) == 0;
      report(path + " can't be read" + (moved ? ", now " + aside : ""));
    }
  }
  return std::make_unique<_t_QSCabinet>();
}

// The new file is complete before it takes the old one's place.
void write(const std::string& section, const _t_QSCabinet& values) {
  const std::string path = fileOf(section);
  if (path.empty()) return;
  const std::string folder = parentPath(path);
  hostQuenSupport_FileSysCreateFolder(nullptr, OwnedPath(newPath(folder)).get(), 1);
  const std::string bytes = bytesOf(values);
  _t_QSFileRec file(makeTemporaryFile(folder), kFileWrite);
  file.temporaryFiles.push_back(file.path());  // goes if anything fails
  file.writeAt(0, bytes.data(), bytes.size());
  if (section == kAdministrators)  // every user's program reads it
    std::filesystem::permissions(file.path(), std::filesystem::perms(0644));
  Place(path).fill(file.path());
}

// --- sections

struct Section {
  std::unique_ptr<_t_QSCabinet> values;
  bool changed = false;
};

std::map<std::string, Section, std::less<>>& sections() {
  static std::map<std::string, Section, std::less<>> all;
  return all;
}

Section& sectionNamed(std::string_view name) {
  auto at = sections().find(name);
  if (at == sections().end()) at = sections().emplace(name, Section{read(std::string(name))}).first;
  return at->second;
}

void flush(const std::string& name, Section& section) {
  if (!section.changed) return;
  write(name, *section.values);
  section.changed = false;
}

// Where a preference stands. A key with a colon names a nested cabinet and the entry in it, which may have
// colons of its own.
struct Place {
  _t_QSCabinet* cabinet = nullptr;
  const char* key = "";
};

Place find(const char* section, const char* key) {
  if (!section || !key) return {};
  _t_QSCabinet* values = sectionNamed(section).values.get();
  const char* colon = std::strchr(key, ':');
  if (!colon) return {values, key};
  return {hostQSExtra_CabGetCab(values, std::string(key, colon).c_str()), colon + 1};
}

// The same for a change; without a cabinet when it must not be made.
Place findToChange(const char* section, const char* key) {
  if (!section || !key || (section == kAdministrators && !administratorWrites)) return {};
  sectionNamed(section).changed = true;
  Place place = find(section, key);
  if (!place.cabinet) {
    place.cabinet = hostQSExtra_CabNew();
    hostQSExtra_CabPutCab(sectionNamed(section).values.get(), std::string(key, place.key - 1).c_str(),
                          place.cabinet);
  }
  return place;
}

// --- reading

template <const auto& read, class Value>
Value get(const char* section, const char* key, Value fallback) {
  const Place place = find(section, key);
  return read(place.cabinet, place.key, fallback);
}

// A copy of the handle's object, or null.
template <const auto& read, const auto& copy, class Value>
Value* getCopy(const char* section, const char* key) {
  const Place place = find(section, key);
  return copy(read(place.cabinet, place.key));
}

char* getString(const char* section, const char* key) {
  const Place place = find(section, key);
  const char* string = hostQSExtra_CabGetString(place.cabinet, place.key);
  return string ? newBlock(terminatedPdfString(string)) : nullptr;
}

HostBool getPath(const char* section, const char* key, _t_QSFileSysRec** fileSystem,
                 _t_QSPathNameRec** path) {
  const Place place = find(section, key);
  return hostCoreTool_CabGetPathName(place.cabinet, place.key, path, fileSystem, 0);
}

// --- writing

template <const auto& put, class Value>
void set(const char* section, const char* key, Value value) {
  const Place place = findToChange(section, key);
  if (place.cabinet) put(place.cabinet, place.key, value);
}

void setString(const char* section, const char* key, const char* value) {
  const Place place = findToChange(section, key);
  if (place.cabinet)
    place.cabinet->put(place.key, Block(value ? newBlock(terminatedPdfString(value)) : nullptr));
}

void setText(const char* section, const char* key, const _t_QSTextRec* value) {
  const Place place = findToChange(section, key);
  if (place.cabinet) place.cabinet->put(place.key, std::make_unique<_t_QSTextRec>(orEmpty(value)));
}

void setCab(const char* section, const char* key, _t_QSCabinet* value) {
  std::unique_ptr<_t_QSCabinet> owned(value);
  if (!value && !find(section, key).cabinet) return;
  const Place place = findToChange(section, key);
  if (place.cabinet) hostQSExtra_CabPutCab(place.cabinet, place.key, owned.release());
}

void setPath(const char* section, const char* key, _t_QSFileSysRec* fileSystem, _t_QSPathNameRec* path) {
  const Place place = findToChange(section, key);
  if (place.cabinet)
    hostQSExtra_CabPutPathName(place.cabinet, place.key, fileSystem,
                               hostQuenSupport_FileSysCopyPath(fileSystem, path));
}

void flushSection(const char* name) {
  const auto at = name ? sections().find(std::string_view(name)) : sections().end();
  if (at != sections().end()) flush(at->first, at->second);
}

// --- answers that alerts remember, under keys of any form

i32 getSavedReturnValue(const char* key) {
  return key ? hostQSExtra_CabGetInt(sectionNamed(kAlerts).values.get(), key, 0) : 0;
}

void setSavedReturnValue(const char* key, i32 value) {
  if (!key) return;
  Section& alerts = sectionNamed(kAlerts);
  alerts.values->put(key, value);
  alerts.changed = true;
}

const Provided provided{
    {hostQuenView_PrefGetBool, get<hostQSExtra_CabGetBool, HostBool>},
    {hostQuenView_PrefGetInt32, get<hostQSExtra_CabGetInt, i32>},
    {hostQuenView_PrefGetAtom, get<hostQSExtra_CabGetAtom, Atom>},
    {hostQuenView_PrefGetDouble, get<hostQSExtra_CabGetDouble, double>},
    {hostQuenView_PrefGetString, getString},
    {hostQuenView_PrefGetText, getCopy<hostQSExtra_CabGetText, hostQSExtra_TextDup, _t_QSTextRec>},
    {hostQuenView_PrefGetCab, getCopy<hostQSExtra_CabGetCab, hostQSExtra_CabDup, _t_QSCabinet>},
    {hostQuenView_PrefGetPath, getPath},
    {hostQuenViewUserInterface_PrefSetBool, set<hostQSExtra_CabPutBool, HostBool>},
    {hostQuenViewUserInterface_PrefSetInt32, set<hostQSExtra_CabPutInt, i32>},
    {hostQuenViewUserInterface_PrefSetAtom, set<hostQSExtra_CabPutAtom, Atom>},
    {hostQuenViewUserInterface_PrefSetDouble, set<hostQSExtra_CabPutDouble, double>},
    {hostQuenViewUserInterface_PrefSetString, setString},
    {hostQuenViewUserInterface_PrefSetText, setText},
    {hostQuenViewUserInterface_PrefSetCab, setCab},
    {hostQuenViewUserInterface_PrefSetPath, setPath},
    {hostQuenViewUserInterface_PrefFlushSection, flushSection},
    {hostQuenView_AlertGetSavedReturnValue, getSavedReturnValue},
    {hostQuenView_AlertSetSavedReturnValue, setSavedReturnValue},
};
const AtEnd atEnd(EndStep::kPreferences, flushPreferences);

}  // namespace

void letAdministratorWrite(bool on) { administratorWrites = on; }

void flushPreferences() {
  for (auto& [name, section] : sections()) {
    try {
      flush(name, section);
    } catch (const std::exception& error) {
      report(fileOf(name) + " can't be written: " + error.what());
    } catch (const HostError& error) {
      char message[200];
      report(fileOf(name) +
             " can't be written: " + hostQuenSupport_GetErrorString(error.code, message, sizeof message));
    }
  }
}

}  // namespace host
