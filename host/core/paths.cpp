/*
 * Turns texts into path handles and handles back into texts, names and URLs. Handles are made by
 * newPath, as host blocks holding the text itself, so releasing one is a plain free. Texts pass
 * through absolutePath or inside first, which drop empty and "." items. lastItem and parentPath
 * count on the result: they cut at the last "/" and would go wrong with a trailing one.
 */
#include "host/core/paths.h"

#include <algorithm>
#include <filesystem>
#include <optional>

#include "host/api/core.h"
#include "host/api/extra.h"
#include "host/api/support.h"
#include "host/core/files.h"
#include "host/core/memory.h"
#include "host/core/provide.h"

namespace host {
namespace {

// The items of a path text, empty and "." ones left out.
template <class Visit>
void forEachItem(std::string_view path, Visit visit) {
  // "a//./b" visits "a" and "b". ".." is passed on, and each visitor decides about it.
  while (!path.empty()) {
    const std::string_view item = path.substr(0, path.find('/'));
    if (!item.empty() && item != ".") visit(item);
    // Skips the item and the "/" after it. The last item has no "/", and removing more than is
    // left is undefined.
    path.remove_prefix(std::min(path.size(), item.size() + 1));
  }
}

// Without any "/", rfind gives npos, and adding 1 wraps to 0: the whole text is the item.
std::string_view lastItem(std::string_view path) { return path.substr(path.rfind('/') + 1); }

// Never leaves the folder, whatever the text says.
std::optional<std::string> inside(const char* folder, std::string_view text) {
  // Each item brings its own "/", so the root has to start empty or "/a" would come out as "//a".
  std::string path = folder == std::string_view("/") ? "" : folder;
  bool leaves = false;
  bool empty = true;
  forEachItem(text, [&](std::string_view item) {
    // Refuses ".." at any place, even in "a/../b": if "a" is a link, that may lead elsewhere. A
    // leading "/" does no such thing; "/b" in "/a" is "/a/b".
    leaves |= item == "..";
    empty = false;
    path.append("/").append(item);
  });
  // A text without items, such as "./", would name the folder itself and gives no path.
  if (leaves || empty) return std::nullopt;
  return path;
}

bool isItemName(std::string_view name) {
  return !name.empty() && name != "." && name != ".." && name.find('/') == name.npos;
}

_t_QSPathNameRec* pathFromText(const char* text, const char* folder) {
  if (!text || !*text) return nullptr;
  // Without a folder, the text may be absolute or start at the working folder, and ".." is
  // allowed. With one, inside keeps the result below it.
  if (!folder) return newPath(absolutePath(text));
  const std::optional<std::string> path = inside(folder, text);
  return path ? newPath(*path) : nullptr;
}

_t_QSPathNameRec* itemInFolder(const char* folder, const char* name) {
  return folder && name && isItemName(name) ? pathFromText(name, folder) : nullptr;
}

// A deleted one has no name any more, but "../a.pdf" still leads out of it, and any other name to nothing.
// One below a folder that is closed to this user has a name that leads nowhere.
std::string workingFolder() {
  std::error_code isNowhere;
  const std::filesystem::path folder = std::filesystem::current_path(isNowhere);
  // Compares the folders themselves, not their texts, and is false on an error too. The fallback
  // is a link that the kernel keeps pointed at the working folder, whatever its name.
  const bool isReached = !isNowhere && std::filesystem::equivalent(folder, ".", isNowhere);
  return isReached ? folder.string() : "/proc/self/cwd";
}

// The platform bytes of a text, given back to the host's memory at the end.
class EncodedText {
 public:
  // A null text stays null, which pathFromText and itemInFolder answer with a null path.
  explicit EncodedText(const _t_QSTextRec* text)
      : bytes_(text ? hostQSExtra_TextGetEncodedCopy(text, nullptr) : nullptr) {}
  ~EncodedText() {
    if (bytes_) hostQuenSupport_Free(bytes_);
  }
  // A copy would free the same bytes twice.
  EncodedText(const EncodedText&) = delete;
  EncodedText& operator=(const EncodedText&) = delete;
  const char* get() const { return bytes_; }

 private:
  char* bytes_;
};

// --- operations ----------------------------------------------------------------------------------

_t_QSPathNameRec* createPath(_t_QSFileSysRec*, Atom kind, const void* spec, const void* relative) {
  // The kind decides what the two pointers mean, and their roles swap: for "DIPath" spec is the
  // text and relative the folder, for the "FolderPathName" kinds spec is the folder and relative
  // the name. An unknown kind gives null.
  const std::string_view name = hostCore_AtomGetString(kind);
  const auto text = static_cast<const char*>(spec);
  const auto other = static_cast<const char*>(relative);
  if (name == "Cstring") return pathFromText(text, nullptr);
  if (name == "DIPath") return pathFromText(text, other);
  if (name == "FolderPathName") return itemInFolder(text, other);
  // The temporary EncodedText lives until the whole expression ends, so its bytes outlast the call
  // that reads them.
  if (name == "FolderPathNameWithQSText")
    return itemInFolder(text, EncodedText(static_cast<const _t_QSTextRec*>(relative)).get());
  return nullptr;
}

_t_QSPathNameRec* pathFromDIPathText(_t_QSFileSysRec*, _t_QSTextRec* text, _t_QSPathNameRec* relative) {
  // pathText merely casts, so a null relative stays null and the text is then read without a
  // folder.
  return pathFromText(EncodedText(text).get(), pathText(relative));
}

_t_QSPathNameRec* copyPath(_t_QSFileSysRec*, _t_QSPathNameRec* path) {
  return path ? newPath(pathText(path)) : nullptr;
}

void releasePath(_t_QSFileSysRec*, _t_QSPathNameRec* path) { hostQuenSupport_Free(path); }

_t_QSPathNameRec* getParent(_t_QSFileSysRec*, _t_QSPathNameRec* path) {
  // No path and the root both end as an empty text, hence as null.
  const std::string parent = path ? parentPath(pathText(path)) : "";
  return parent.empty() ? nullptr : newPath(parent);
}

char* diPathFromPath(_t_QSFileSysRec*, _t_QSPathNameRec* path, _t_QSPathNameRec*) {
  return path ? newBlock(pathText(path)) : nullptr;
}

char* urlFromPath(_t_QSFileSysRec*, _t_QSPathNameRec* path) {
  if (!path) return nullptr;
  constexpr std::string_view kPlain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~/";
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string url = "file://";
  for (const char c : std::string_view(pathText(path))) {
    if (kPlain.find(c) != kPlain.npos) {
      url += c;
    } else {
      // char may be signed; without u8 a byte from 0x80 up would give a negative index.
      url += {'%', kDigits[u8(c) >> 4], kDigits[u8(c) & 15]};
    }
  }
  return newBlock(url);
}

i32 getFileName(_t_QSFileSysRec*, _t_QSPathNameRec* path, char* buffer, i32 size) {
  if (!path || !buffer || size < 1) return kErrImpossiblePath;
  const std::string_view name = lastItem(pathText(path));
  // A name that is too long is cut to size - 1 bytes, and the call still returns 0.
  buffer[name.copy(buffer, size - 1)] = 0;
  return 0;
}

i32 setText(_t_QSPathNameRec* path, _t_QSTextRec* out, bool whole) {
  if (!path || !out) return kErrImpossiblePath;
  return fileCodeOf([&] {
    const std::string_view text = pathText(path);
    // No length is passed. That works because both views reach to the end of the handle's text,
    // where its zero bytes follow.
    hostQSExtra_TextSetEncoded(out, (whole ? text : lastItem(text)).data(), nullptr);
  });
}
i32 getNameAsText(_t_QSFileSysRec*, _t_QSPathNameRec* path, _t_QSTextRec* out) {
  return setText(path, out, false);
}
i32 displayTextFromPath(_t_QSFileSysRec*, _t_QSPathNameRec* path, _t_QSTextRec* out) {
  return setText(path, out, true);
}
i32 pathToText(_t_QSFileSysRec*, _t_QSPathNameRec* path, u32, _t_QSTextRec* out) {
  return setText(path, out, true);
}

const Provided provided{
    {hostQuenSupport_FileSysCreatePath, createPath},
    {hostQuenSupport_FileSysPathFromDIPathText, pathFromDIPathText},
    {hostQuenSupport_FileSysCopyPath, copyPath},
    {hostQuenSupport_FileSysReleasePath, releasePath},
    {hostQuenSupport_FileSysGetParent, getParent},
    {hostQuenSupport_FileSysDIPathFromPath, diPathFromPath},
    {hostQuenSupport_FileSysURLFromPath, urlFromPath},
    {hostQuenSupport_FileSysGetFileName, getFileName},
    {hostQuenSupport_FileSysGetNameAsText, getNameAsText},
    {hostQuenSupport_FileSysDisplayTextFromPath, displayTextFromPath},
    {hostQuenSupport_FileSysPathToText, pathToText},
};

}  // namespace

// With "/home" as working folder, "docs/./a.pdf" gives "/home/docs/a.pdf" and "../a.pdf" gives
// "/home/../a.pdf". A text with no items left is the root.
std::string absolutePath(std::string_view path) {
  std::string absolute;
  const auto append = [&](std::string_view item) { absolute.append("/").append(item); };
  if (!path.starts_with('/')) forEachItem(workingFolder(), append);
  forEachItem(path, append);
  return absolute.empty() ? "/" : absolute;
}

// The folder of "a/.." is "a/../..": only the disk knows where ".." leads.
std::string parentPath(const std::string& path) {
  if (path == "/") return {};
  if (lastItem(path) == "..") return path + "/..";
  // "/a/b" gives "/a". In "/a" the only "/" is the first character, and cutting there would leave
  // nothing, so the root is named outright.
  return path.rfind('/') == 0 ? "/" : path.substr(0, path.rfind('/'));
}

// Raises when the link can't be read.
std::string programPath() { return std::filesystem::read_symlink("/proc/self/exe"); }

_t_QSPathNameRec* newPath(std::string_view path) {
  return reinterpret_cast<_t_QSPathNameRec*>(newBlock(path));
}

}  // namespace host
