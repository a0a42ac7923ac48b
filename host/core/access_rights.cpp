#include "host/core/access_rights.h"

#include <linux/posix_acl.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "host/core/files.h"
#include "host/core/paths.h"

namespace host {
namespace {

constexpr char kList[] = "system.posix_acl_access", kDefaultList[] = "system.posix_acl_default";
constexpr mode_t kReadAndWrite = ACL_READ | ACL_WRITE;
constexpr uid_t kUnchanged = static_cast<uid_t>(-1);

// A file, and who could read it at first.
std::vector<std::pair<std::string, AccessRights>>& secrets() {
  static std::vector<std::pair<std::string, AccessRights>> all;
  return all;
}

}  // namespace

void AccessRights::setMode(mode_t mode) {
  const auto entry = [&](int kind, int shift) {
    return Entry{static_cast<u16>(kind), static_cast<u16>(mode >> shift & 7), static_cast<u32>(-1)};
  };
  entries_ = {entry(ACL_USER_OBJ, 6), entry(ACL_GROUP_OBJ, 3), entry(ACL_OTHER, 0)};
}

mode_t AccessRights::mode() const {
  return static_cast<mode_t>(entries_[0].e_perm << 6 | entries_[1].e_perm << 3 | entries_[2].e_perm);
}

// False when there is none.
bool AccessRights::readList(const std::string& path, const char* attribute) {
  std::vector<char> bytes(1 << 16);  // the most that an attribute can have
  const ssize_t size = getxattr(path.c_str(), attribute, bytes.data(), bytes.size());
  constexpr size_t kHeader = sizeof(posix_acl_xattr_header);
  if (size <= ssize_t{kHeader}) return false;
  entries_.resize((static_cast<size_t>(size) - kHeader) / sizeof(Entry));
  std::memcpy(entries_.data(), bytes.data() + kHeader, entries_.size() * sizeof(Entry));
  return true;
}

void AccessRights::writeList(const std::string& path) const {
  const posix_acl_xattr_header header{POSIX_ACL_XATTR_VERSION};
  std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
  bytes.append(reinterpret_cast<const char*>(entries_.data()), entries_.size() * sizeof(Entry));
  setxattr(path.c_str(), kList, bytes.data(), bytes.size(), 0);
}

AccessRights AccessRights::of(const std::string& path) {
  struct stat status;
  if (stat(path.c_str(), &status) != 0) raiseFileError("rights");
  AccessRights rights;
  rights.owner_ = status.st_uid;
  rights.group_ = status.st_gid;
  if (!rights.readList(path, kList)) rights.setMode(status.st_mode);
  return rights;
}

AccessRights AccessRights::ofNewFile(const std::string& path) {
  AccessRights rights = of(path);
  if (rights.readList(parentPath(path), kDefaultList)) {
    for (Entry& entry : rights.entries_) entry.e_perm &= kReadAndWrite;
  } else {
    const mode_t mask = umask(0);
    umask(mask);
    rights.setMode(0666 & ~mask);
  }
  for (const auto& [secret, readers] : secrets()) {
    rights.hideFromOthersThan(readers);
    fileCodeOf([&] { rights.hideFromOthersThan(of(secret)); });  // they may be fewer by now
  }
  return rights;
}

bool AccessRights::letAllRead() const {
  return std::ranges::all_of(entries_, [](const Entry& entry) { return entry.e_perm & ACL_READ; });
}

// Who is in which group can't be told. So only lists that name the same ones are compared, entry by entry,
// and otherwise nobody but the owner is sure to be a reader.
void AccessRights::hideFromOthersThan(const AccessRights& readers) {
  if (readers.letAllRead()) return;
  const auto isSame = [](const Entry& a, const Entry& b) { return a.e_tag == b.e_tag && a.e_id == b.e_id; };
  if (group_ != readers.group_ || !std::ranges::equal(entries_, readers.entries_, isSame))
    return setMode(kReadAndWrite << 6);
  for (size_t i = 0; i < entries_.size(); ++i)
    if (entries_[i].e_tag != ACL_USER_OBJ && !(readers.entries_[i].e_perm & ACL_READ)) entries_[i].e_perm = 0;
}

// Its members are like all others now, and others get its place: both may do what everybody could.
void AccessRights::leaveGroup() {
  u16 common = 7;
  for (const Entry& entry : entries_)
    if (entry.e_tag != ACL_USER_OBJ) common &= entry.e_perm;
  for (Entry& entry : entries_)
    if (entry.e_tag == ACL_GROUP_OBJ || entry.e_tag == ACL_OTHER) entry.e_perm = common;
}

// What the file system refuses is left out: until now the file is for its owner only.
void AccessRights::giveTo(const std::string& path) const {
  AccessRights given = *this;
  // Only root can give a file away, and others can only choose among their own groups.
  if (chown(path.c_str(), owner_, group_) != 0 && chown(path.c_str(), kUnchanged, group_) != 0)
    given.leaveGroup();

  if (given.isMode()) {
    removexattr(path.c_str(), kList);  // inherited from the folder
    chmod(path.c_str(), given.mode());
  } else {
    given.writeList(path);
  }
}

void keepAsPrivateAs(const std::string& path) { secrets().emplace_back(path, AccessRights::of(path)); }

}  // namespace host
