// Who may read and write a file: its owner and group with its mode, or with its access control list where it
// has one.
#pragma once

#include <linux/posix_acl_xattr.h>
#include <sys/types.h>

#include <string>
#include <vector>

namespace host {

class AccessRights {
 public:
  // Raises when the file can't be looked at.
  static AccessRights of(const std::string& path);
  // What the umask gives a new file, or the folder's default list. Where a run has secrets to keep, it is
  // less.
  static AccessRights ofNewFile(const std::string& path);

  // What can't be kept isn't given to others instead: the file is more private then.
  void giveTo(const std::string& path) const;

 private:
  friend void keepAsPrivateAs(const std::string& path);
  using Entry = posix_acl_xattr_entry;

  // A mode is a list of three entries.
  void setMode(mode_t mode);
  bool isMode() const { return entries_.size() == 3; }
  mode_t mode() const;
  bool readList(const std::string& path, const char* attribute);
  void writeList(const std::string& path) const;
  bool letAllRead() const;
  void hideFromOthersThan(const AccessRights& readers);
  void leaveGroup();

  uid_t owner_ = 0;
  gid_t group_ = 0;
  std::vector<Entry> entries_;
};

// From now on nobody can read a new file of this process who can't read this one.
void keepAsPrivateAs(const std::string& path);

}  // namespace host
