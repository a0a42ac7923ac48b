// Files and folders of the local disk.
#include <dirent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstddef>
#include <cstdio>
#include <memory>

#include "host/core/files.h"
#include "host/core/journal.h"
#include "host/core/paths.h"
#include "host/core/provide.h"

namespace host {
namespace {

// The code that fileCodeOf gives is dropped here, so a caller sees failure as a null handle. With
// a sibling the file is made in the sibling's folder, which normally lets it be renamed over the
// sibling later, as a rename can't cross file systems.
_t_QSPathNameRec* getTempPath(_t_QSFileSysRec*, _t_QSPathNameRec* sibling) {
  _t_QSPathNameRec* path = nullptr;
  fileCodeOf([&] {
    const std::string made = makeTemporaryFile(sibling ? parentPath(pathText(sibling)) : temporaryFolder());
    // The file is already on the disk here. If newPath raises, nobody would learn the file's name,
    // so it is removed again and path stays null.
    try {
      path = newPath(made);
    } catch (...) {
      unlink(made.c_str());
    }
  });
  return path;
}

_t_QSFileSysRec* getDefaultFileSys() {
  // One record serves all callers and lives until the program ends, so its address may be kept.
  static _t_QSFileSysRec localDisk{
      .getTempPath = [](_t_QSPathNameRec* sibling) { return getTempPath(nullptr, sibling); }};
  return &localDisk;
}

i32 openFile(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, u16 mode, _t_QSFileRec** out) {
  *out = nullptr;
  if (!path) return kErrImpossiblePath;
  // When the constructor raises, the assignment doesn't happen and out keeps the null from above.
  // Otherwise the new record goes to the caller.
  return fileCodeOf([&] { *out = new _t_QSFileRec(pathText(path), mode, fileSys); });
}

i32 getItemProps(_t_QSFileSysRec*, _t_QSPathNameRec* path, QSFileSysItemProps* out) {
  if (!path) return kErrImpossiblePath;
  // Filled only when stat succeeds, so st_mode may be read only after isThere has been checked.
  struct stat status;
  // Links are followed: a link to a folder counts as a folder, and one that leads nowhere as not
  // there.
  const bool isThere = stat(pathText(path), &status) == 0;
  // A missing item is an answer, not an error. ENOTDIR belongs to it: "/a.txt/b" gives that when
  // "/a.txt" is a file. After other errors, such as a folder that may not be searched, nobody can
  // tell whether the item exists.
  if (!isThere && errno != ENOENT && errno != ENOTDIR) return fileErrorCode(errno);
  // The caller's size says how much of the record it has. A field is written when the size reaches
  // at least the offset of the next one, so a shorter record is not overrun.
  if (out->size >= offsetof(QSFileSysItemProps, type)) out->isThere = isThere;
  if (out->size >= offsetof(QSFileSysItemProps, rest))
    out->type = isThere && S_ISDIR(status.st_mode) ? kItemFolder : kItemFile;
  return 0;
}

i32 removeFile(_t_QSFileSysRec*, _t_QSPathNameRec* path) {
  if (!path) return kErrImpossiblePath;
  // For a link this removes the link itself and leaves what it leads to.
  return unlink(pathText(path)) == 0 ? 0 : fileErrorCode(errno);
}

i32 renameFile(_t_QSFileSysRec*, _t_QSPathNameRec* from, _t_QSPathNameRec* to) {
  if (!from || !to) return kErrImpossiblePath;
  // A file that already has the new name is replaced in one step.
  return std::rename(pathText(from), pathText(to)) == 0 ? 0 : fileErrorCode(errno);
}

// Tries the whole path first and climbs only while a parent is missing. With just "/a" there,
// "/a/b/c" fails with ENOENT, the inner call makes "/a/b", and the second mkdir makes "/a/b/c". A
// path that exists already is an error, with parents too.
i32 makeFolder(const std::string& path, bool parents) {
  if (mkdir(path.c_str(), 0700) == 0) return 0;
  if (errno != ENOENT || !parents) return fileErrorCode(errno);
  const i32 code = makeFolder(parentPath(path), true);
  // Parents made before a failure stay on the disk.
  if (code != 0) return code;
  return mkdir(path.c_str(), 0700) == 0 ? 0 : fileErrorCode(errno);
}

i32 createFolder(_t_QSFileSysRec*, _t_QSPathNameRec* path, HostBool parents) {
  return path ? makeFolder(pathText(path), parents) : i32(kErrImpossiblePath);
}

i32 removeFolder(_t_QSFileSysRec*, _t_QSPathNameRec* path) {
  if (!path) return kErrImpossiblePath;
  // Succeeds only for an empty folder; the contents are never removed along with it.
  return rmdir(pathText(path)) == 0 ? 0 : fileErrorCode(errno);
}

// --- the items of a folder -----------------------------------------------------------------------

// Holds the names found at the beginning, so that items may be removed on the way.
struct FolderItems {
  std::string folder;
  std::vector<std::string> names;  // last one first
};

_t_QSPathNameRec* takeItem(FolderItems* items) {
  if (items->names.empty()) return nullptr;
  const std::string name = std::move(items->names.back());
  items->names.pop_back();
  // The name has left the list by now, so each call moves on by one. For the root the joined text
  // is "//etc", which absolutePath turns into "/etc".
  return newPath(absolutePath(items->folder + "/" + name));
}

// Null means an empty folder as well as one that can't be opened; in both cases there is no
// iterator to destroy. Otherwise the caller owns the iterator and gives it back to
// destroyFolderIterator.
void* firstFolderItem(_t_QSFileSysRec*, _t_QSPathNameRec* folder, void*, _t_QSPathNameRec** item) {
  *item = nullptr;
  if (!folder) return nullptr;
  const std::unique_ptr<DIR, int (*)(DIR*)> open(opendir(pathText(folder)), closedir);
  if (!open) return nullptr;
  auto items = std::make_unique<FolderItems>(FolderItems{pathText(folder), {}});
  while (const dirent* entry = readdir(open.get())) {
    const std::string_view name = entry->d_name;
    if (name != "." && name != "..") items->names.emplace_back(name);
  }
  // Descending, because takeItem takes from the end: b, a, c is stored as c, b, a and handed out
  // as a, b, c.
  std::ranges::sort(items->names, std::greater());
  *item = takeItem(items.get());
  return *item ? items.release() : nullptr;
}

HostBool nextFolderItem(_t_QSFileSysRec*, void* iterator, void*, _t_QSPathNameRec** item) {
  *item = iterator ? takeItem(static_cast<FolderItems*>(iterator)) : nullptr;
  // The iterator outlives its last item; reaching the end doesn't free it.
  return *item != nullptr;
}

void destroyFolderIterator(_t_QSFileSysRec*, void* iterator) { delete static_cast<FolderItems*>(iterator); }

// --- types and creators, which this platform has not ---------------------------------------------

void setTypeAndCreator(_t_QSFileSysRec*, _t_QSPathNameRec* path, u32 type, u32 creator) {
  note(std::string("hostQuenSupport_FileSysSetTypeAndCreator ") + (path ? pathText(path) : "") + " " +
       std::to_string(type) + " " + std::to_string(creator));
}

void getTypeAndCreator(_t_QSFileSysRec*, _t_QSPathNameRec* path, u32* type, u32* creator) {
  note(std::string("hostQuenSupport_FileSysGetTypeAndCreator ") + (path ? pathText(path) : ""));
  *type = *creator = 0;
}

const Provided provided{
    {hostQuenSupport_GetDefaultFileSys, getDefaultFileSys},
    {hostQuenSupport_FileSysGetTempPath, getTempPath},
    {hostQuenSupport_FileSysOpenFile, openFile},
    {hostQuenSupport_FileSysGetItemProps, getItemProps},
    {hostQuenSupport_FileSysRemoveFile, removeFile},
    {hostQuenSupport_FileSysRenameFile, renameFile},
    {hostQuenSupport_FileSysCreateFolder, createFolder},
    {hostQuenSupport_FileSysRemoveFolder, removeFolder},
    {hostQuenSupport_FileSysFirstFolderItem, firstFolderItem},
    {hostQuenSupport_FileSysNextFolderItem, nextFolderItem},
    {hostQuenSupport_FileSysDestroyFolderIterator, destroyFolderIterator},
    {hostQuenSupport_FileSysSetTypeAndCreator, setTypeAndCreator},
    {hostQuenSupport_FileSysGetTypeAndCreator, getTypeAndCreator},
};

}  // namespace
}  // namespace host
