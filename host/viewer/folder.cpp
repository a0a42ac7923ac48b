// Special folders, names of files, and the dialog that asks for one.
#include <sys/stat.h>

#include <algorithm>
#include <cstring>
#include <string>

#include "host/api/extra.h"
#include "host/api/support.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/memory.h"
#include "host/core/paths.h"
#include "host/core/provide.h"
#include "host/core/settings.h"
#include "host/values/text.h"
#include "host/viewer/noted.h"
#include "host/viewer/user.h"

namespace host {
namespace {

bool exists(const std::string& path) {
  struct stat ignored;
  return ::stat(path.c_str(), &ignored) == 0;
}

// 0 when there is such a path; both come out null otherwise.
i32 give(const std::string& path, _t_QSFileSysRec** fs, _t_QSPathNameRec** out) {
  if (fs) *fs = path.empty() ? nullptr : hostQuenSupport_GetDefaultFileSys();
  if (out) *out = path.empty() ? nullptr : newPath(path);
  return path.empty() ? kErrFileNotFound : 0;
}

i32 getSpecialFolder(i32 category, i32 folder, HostBool create, _t_QSFileSysRec** fs,
                     _t_QSPathNameRec** out) {
  std::string path = specialFolder(category, folder);
  if (!path.empty() && create && !exists(path)) {
    hostQuenSupport_FileSysCreateFolder(nullptr, OwnedPath(newPath(path)).get(), 1);
    if (!exists(path)) path.clear();
  }
  return give(path, fs, out);
}

// One item of the folder: a name never leads out of it.
std::string inFolder(i32 category, i32 folder, const std::string& name) {
  const std::string path = specialFolder(category, folder);
  const bool isOneItem = !name.empty() && name != "." && name != ".." && name.find('/') == std::string::npos;
  return path.empty() || !isOneItem ? "" : path + '/' + name;
}

i32 getSpecialFile(i32 category, i32 folder, const char* name, _t_QSFileSysRec** fs, _t_QSPathNameRec** out) {
  return give(inFolder(category, folder, name ? name : ""), fs, out);
}
i32 getSpecialFileText(i32 category, i32 folder, const _t_QSTextRec* name, _t_QSFileSysRec** fs,
                       _t_QSPathNameRec** out) {
  return give(inFolder(category, folder, utf8(name)), fs, out);
}

HostBool getUserDataFile(i32 folder, const _t_QSTextRec* name, _t_QSFileSysRec** fs, _t_QSPathNameRec** out) {
  const std::string path = inFolder(0, folder, utf8(name));
  return give(exists(path) ? path : "", fs, out) == 0;
}

struct SplitName {
  std::string base;
  std::optional<std::string> extension;
};

// At the last dot; with a list of extensions only at one of these.
SplitName splitName(_t_QSPathNameRec* path, i32 count, const char* const* extensions) {
  std::string name = pathText(path);
  name.erase(0, name.rfind('/') + 1);
  const size_t dot = name.rfind('.');
  if (dot == std::string::npos) return {name, std::nullopt};
  const std::string extension = name.substr(dot + 1);
  const auto isIt = [&](const char* known) { return strcasecmp(known, extension.c_str()) == 0; };
  if (count > 0 && std::none_of(extensions, extensions + count, isIt)) return {name, std::nullopt};
  return {name.substr(0, dot), extension};
}

HostBool getBaseNameAndExtension(_t_QSFileSysRec*, _t_QSPathNameRec* path, i32 count,
                                 const char* const* extensions, char** base, char** extension) {
  if (base) *base = nullptr;
  if (extension) *extension = nullptr;
  if (!path) return 0;
  const SplitName name = splitName(path, count, extensions);
  if (base) *base = newBlock(name.base);
  if (extension && name.extension) *extension = newBlock(*name.extension);
  return 1;
}
HostBool getBaseNameAndExtensionText(_t_QSFileSysRec*, _t_QSPathNameRec* path, i32 count,
                                     const char* const* extensions, _t_QSTextRec* base, char** extension) {
  if (extension) *extension = nullptr;
  if (!path) return 0;
  const SplitName name = splitName(path, count, extensions);
  if (base) hostQSExtra_TextSetEncoded(base, name.base.c_str(), kPlatformEncoding);
  if (extension && name.extension) *extension = newBlock(*name.extension);
  return 1;
}

HostBool openDialog(QVOpenSaveDialogParamsRec*, _t_QSFileSysRec** fs, _t_QSPathNameRec*** paths, i32* count,
                    i32* filter) {
  if (fs) *fs = nullptr;
  if (paths) *paths = nullptr;
  if (count) *count = 0;
  if (filter) *filter = 0;
  const std::optional<std::string> answer = nextAnswer();
  noteCall("open dialog", answer ? answer->c_str() : nullptr);
  if (!answer) return 0;
  if (fs) *fs = hostQuenSupport_GetDefaultFileSys();
  if (count) *count = 1;
  if (paths) {
    *paths = static_cast<_t_QSPathNameRec**>(hostQuenSupport_Malloc(sizeof **paths));
    if (!*paths) throw HostError{kErrOutOfMemory, "open dialog"};
    **paths = newPath(absolutePath(*answer));
  }
  return 1;
}

const Provided view{{hostQuenView_GetSpecialFolderPath, getSpecialFolder},
                    {hostQuenView_GetSpecialFilePath, getSpecialFile},
                    {hostQuenView_GetSpecialFilePathQSText, getSpecialFileText},
                    {hostQuenView_GetBaseNameAndExtension, getBaseNameAndExtension},
                    {hostQuenView_GetBaseNameAndExtensionQSText, getBaseNameAndExtensionText},
                    {hostQuenView_OpenDialog, openDialog}};
const Provided userInterface{{hostQuenViewUserInterface_GetUserDataFilePath, getUserDataFile}};

}  // namespace
}  // namespace host
