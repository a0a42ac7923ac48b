// Where a file or a folder is: CQSPathName owns a path of the host and knows its file system. It takes paths
// apart, puts new ones together and looks up what is there.
#pragma once

#include <string>
#include <utility>

#include "host/api/support.h"
#include "plugin/foundation/text/text.h"

// The device-independent form, which cabinets and files store. Paths are equal when these strings are.
std::string miQSPathNameToString(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys = nullptr);

// Holds a path or none, on the default file system where no other one is named. Without a path every question
// is answered with false, an empty string or no text. Making a path touches nothing on disk; one that can't
// be made is none. Where a _t_QSPathNameRec* is wanted, a CQSPathName fits: it lends its path and stays the
// owner.
class CQSPathName {
 public:
  enum pathType : i32 {
    kDisplay = 0,    // whole path, for people
    kText = 1,       // whole path
    kPlatform = 2,   // whole path, as the operating system takes it
    kURL = 3,        // "file://…"
    kItemName = 4,   // last item with its extension
    kBaseName = 5,   // last item without it
    kExtension = 6,  // without its dot
  };
  enum fileKind : i32 { kPDFFile = 0, kFDFFile = 1, kPDFOrFDFFile = 2 };

  // --- making ---

  CQSPathName() = default;
  // A copy of the path.
  explicit CQSPathName(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys = nullptr);
  // A platform path, or a device-independent one. Null and "" are none.
  explicit CQSPathName(const char* path, bool isDIPath = false) { set(path, isDIPath); }
  // Where an open file is; null gives none.
  explicit CQSPathName(_t_QSFileRec* file);
  CQSPathName(const CQSPathName& other);
  CQSPathName(CQSPathName&&) = default;
  CQSPathName& operator=(CQSPathName other) {
    std::swap(m_fileSys, other.m_fileSys);
    m_path.swap(other.m_path);
    return *this;
  }

  // Takes over a path that the caller owns.
  static CQSPathName own(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys = nullptr);
  // Hands the path to the caller; the file system stays known.
  _t_QSPathNameRec* detachPath() { return m_path.release(); }
  operator _t_QSPathNameRec*() const { return m_path.get(); }
  _t_QSFileSysRec* fileSys() const;

  // These keep the file system.
  void set(const char* path, bool isDIPath = false);
  void set(const _t_QSTextRec* path, bool isDIPath = false);
  // Any kind that hostQuenSupport_FileSysCreatePath knows. kNoAtom or a null description leave no path.
  void set(Atom kind, const void* description, const void* relative);

  // --- well-known places; they answer the host's code, 0 when found ---

  // (1, 0) is the folder of the installation whose parent holds "Resource", (0, 2) this user's data of
  // plug-ins.
  i32 initSpecialFolder(i32 category, i32 folder, bool create);
  // The file need not exist.
  i32 initSpecialFile(i32 category, i32 folder, const char* name);
  i32 initSpecialFile(i32 category, i32 folder, const _t_QSTextRec* name);

  // A file of this user; true when found.
  bool initUserDataFile(i32 folder, const _t_QSTextRec* name);
  // A new empty file for temporary use, which the caller removes. False when none can be made.
  bool makeTemp();

  // --- reading ---

  // No text when there is nothing to say.
  CQSText getNewQSText(pathType type) const;
  std::string diPath() const { return miQSPathNameToString(m_path.get(), fileSys()); }
  std::string urlPath() const;
  std::string getFilename() const;
  // False, and both empty, when the name can't be taken apart.
  bool getBaseNameAndExtension(std::string& base, std::string& extension) const;
  bool getBaseNameAndExtension(CQSText& base, std::string& extension) const;
  std::string getBaseName() const;
  std::string getExtension() const;
  // No path at the top.
  CQSPathName getParent() const;
  friend bool operator==(const CQSPathName& a, const CQSPathName& b) {
    return !a.m_path == !b.m_path && a.diPath() == b.diPath();
  }

  // --- looking at what is there ---

  bool getProps(QSFileSysItemProps& out) const;
  bool isExistingFile() const;
  bool isExistingFolder() const;
  // Not on the web and not inside another document.
  bool isLocalPath() const;
  // Paths know of no rights; opening the file tells.
  bool haveFullAccess() const { return true; }
  // By the extension, and with `header` also by the first 1,024 bytes of the file.
  bool isPDF(bool header, fileKind kind) const;

  // --- naming something else; the name is one item, never a way out of the folder ---

  void appendFolder(const char* name) { append(name ? name : ""); }
  void appendFolder(const _t_QSTextRec* name);
  // The dot between name and extension is added. Nothing without a name.
  void appendFile(const char* name, const char* extension);
  // The extension brings its own dot. Nothing without a name.
  void appendFile(const _t_QSTextRec* name, const char* extension);
  // The same folder with another base name, another extension or both; null keeps the old part. For an
  // existing folder it is the file of that name in it, "*" without a base name.
  void replaceParts(const char* base, const char* extension);
  void replaceParts(const _t_QSTextRec* base, const char* extension);

  // --- changing what is there ---

  bool createFolder(bool parents) const;
  // 0 or a file error.
  i32 rmFile() const;
  // Four-character codes. Files have none here: setting does nothing, both read as 0.
  void setMacTypeAndCreator(u32 type, u32 creator) const;
  void getMacTypeAndCreator(u32* type, u32* creator) const;

 private:
  void adopt(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys);
  // Takes what an operation of the host finds, and answers what it answers.
  template <class Find, class... Place>
  auto init(const Find& find, Place... place);
  void append(const std::string& name);

  _t_QSFileSysRec* m_fileSys = nullptr;
  HostBlock<_t_QSPathNameRec> m_path;
};
