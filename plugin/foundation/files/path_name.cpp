/*
 * Wraps the host's path calls in an object that owns one path and remembers its file system. Paths
 * made by the host come in through adopt, while set builds one from a description and replaces
 * what was held. The naming methods end in append, which hands the present path to set as the
 * folder for the new name. Questions go to the host with path and file system, and its codes and
 * memory blocks come back as bools and strings. A null file system stands for the default one;
 * fileSys() resolves it where a real one is needed.
 */
#include "plugin/foundation/files/path_name.h"

#include <algorithm>

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/files/file.h"
#include "plugin/foundation/text/strings.h"

namespace {

// The text is copied out, so a caller may pass a temporary block that ends with the statement.
std::string stringOf(const HostBlock<char>& block) { return block ? block.get() : ""; }

// As the operating system takes it; "" for null.
const char* platformBytes(const _t_QSTextRec* text) {
  return text ? hostQSExtra_TextGetEncoded(text, kPlatformEncoding) : "";
}

}  // namespace

std::string miQSPathNameToString(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys) {
  if (!path) return "";
  return stringOf(HostBlock<char>(hostQuenSupport_FileSysDIPathFromPath(fileSys, path, nullptr)));
}

// --- making ---

CQSPathName::CQSPathName(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys) {
  // The host's copy is what gets adopted, so the caller keeps its own path. A null path still
  // records the file system.
  adopt(path ? hostQuenSupport_FileSysCopyPath(fileSys, path) : nullptr, fileSys);
}

CQSPathName::CQSPathName(_t_QSFileRec* file) {
  if (file) adopt(hostQuenSupport_FileAcquirePath(file), hostQuenSupport_FileGetFileSys(file));
}

// Goes through the copying constructor, so that two objects don't own the same path.
CQSPathName::CQSPathName(const CQSPathName& other) : CQSPathName(other.m_path.get(), other.m_fileSys) {}

// Unlike the constructor with the same parameters this makes no copy, so the caller must not
// release the path afterwards.
CQSPathName CQSPathName::own(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys) {
  CQSPathName result;
  result.adopt(path, fileSys);
  return result;
}

void CQSPathName::adopt(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys) {
  m_path.reset(path);
  // Null means "not told", not "default": a file system known from before stays.
  if (fileSys) m_fileSys = fileSys;
}

_t_QSFileSysRec* CQSPathName::fileSys() const {
  return m_fileSys ? m_fileSys : hostQuenSupport_GetDefaultFileSys();
}

// Null and "" both end as a null description, which clears the path that was held.
void CQSPathName::set(const char* path, bool isDIPath) {
  set(isDIPath ? DIPath_K : Cstring_K, path && *path ? path : nullptr, nullptr);
}

void CQSPathName::set(const _t_QSTextRec* path, bool isDIPath) { set(platformBytes(path), isDIPath); }

void CQSPathName::set(Atom kind, const void* description, const void* relative) {
  const bool isGiven = kind != kNoAtom && description;
  // The new path is made before reset lets go of the old one. append depends on this, as its
  // description is the very path held here. With no path to append to, the description is null and
  // the result is none.
  m_path.reset(isGiven ? hostQuenSupport_FileSysCreatePath(m_fileSys, kind, description, relative) : nullptr);
}

// --- well-known places ---

template <class Find, class... Place>
auto CQSPathName::init(const Find& find, Place... place) {
  _t_QSFileSysRec* fileSys = nullptr;
  _t_QSPathNameRec* path = nullptr;
  // Both results start as null, so when the host finds nothing adopt drops the old path and keeps
  // the file system.
  const auto answer = find(place..., &fileSys, &path);
  adopt(path, fileSys);
  return answer;
}

// init has a deduced return type, so its definition must stay above this and its other callers.
i32 CQSPathName::initSpecialFolder(i32 category, i32 folder, bool create) {
  return init(hostQuenView_GetSpecialFolderPath, category, folder, create);
}

i32 CQSPathName::initSpecialFile(i32 category, i32 folder, const char* name) {
  return init(hostQuenView_GetSpecialFilePath, category, folder, name);
}

i32 CQSPathName::initSpecialFile(i32 category, i32 folder, const _t_QSTextRec* name) {
  return initSpecialFile(category, folder, platformBytes(name));
}

// Here the host's answer is a truth value, not a code with 0 for success as for the special
// folders and files.
bool CQSPathName::initUserDataFile(i32 folder, const _t_QSTextRec* name) {
  return init(hostQuenViewUserInterface_GetUserDataFilePath, folder, name);
}

bool CQSPathName::makeTemp() {
  // The old path goes first, so that none is left if the host fails to give a new one.
  m_path.reset();
  return guard(
      [&] {
        m_path.reset(hostQuenSupport_FileSysGetTempPath(m_fileSys, nullptr));
        return m_path != nullptr;
      },
      fail(false));
}

// --- reading ---

CQSText CQSPathName::getNewQSText(pathType type) const {
  CQSText text;
  const auto setBytes = [&](const char* bytes) { text.set(bytes, CQSText::kEncoded, kPlatformEncoding); };
  i32 code = 0;
  // Without a path the switch gets -1, which fits no case, and the text stays empty.
  switch (m_path ? type : -1) {
    case kDisplay:
      code = hostQuenSupport_FileSysDisplayTextFromPath(m_fileSys, m_path.get(), text);
      break;
    case kText:
      code = hostQuenSupport_FileSysPathToText(m_fileSys, m_path.get(), 0, text);
      break;
    case kPlatform:
      // The path record itself is read as zero-terminated platform bytes; the host converts
      // nothing here.
      setBytes(reinterpret_cast<const char*>(m_path.get()));
      break;
    case kURL:
      setBytes(urlPath().c_str());
      break;
    case kItemName:
      code = hostQuenSupport_FileSysGetNameAsText(m_fileSys, m_path.get(), text);
      break;
    case kBaseName:
      setBytes(getBaseName().c_str());
      break;
    case kExtension:
      setBytes(getExtension().c_str());
      break;
  }
  // A host call that failed may have left part of a text behind, which must not pass for an
  // answer.
  if (code != 0 || text.isEmpty()) text.erase();
  return text;
}

std::string CQSPathName::urlPath() const {
  if (!m_path) return "";
  return stringOf(HostBlock<char>(hostQuenSupport_FileSysURLFromPath(m_fileSys, m_path.get())));
}

std::string CQSPathName::getFilename() const {
  char name[1022] = "";
  if (!m_path || hostQuenSupport_FileSysGetFileName(m_fileSys, m_path.get(), name, sizeof name) != 0)
    return "";
  return name;
}

bool CQSPathName::getBaseNameAndExtension(std::string& base, std::string& extension) const {
  base.clear();
  extension.clear();
  if (!m_path) return false;
  char* parts[2] = {};
  const bool isSplit =
      hostQuenView_GetBaseNameAndExtension(fileSys(), m_path.get(), 0, nullptr, &parts[0], &parts[1]);
  // Both blocks get their owner before the answer is looked at, so they are released when the
  // split fails too.
  const HostBlock<char> baseBlock(parts[0]), extensionBlock(parts[1]);
  if (!isSplit) return false;
  base = stringOf(baseBlock);
  extension = stringOf(extensionBlock);
  return true;
}

bool CQSPathName::getBaseNameAndExtension(CQSText& base, std::string& extension) const {
  base = CQSText();
  extension.clear();
  if (!m_path) return false;
  char* bytes = nullptr;
  const bool isSplit =
      hostQuenView_GetBaseNameAndExtensionQSText(fileSys(), m_path.get(), 0, nullptr, base, &bytes);
  extension = stringOf(HostBlock<char>(bytes));
  return isSplit;
}

std::string CQSPathName::getBaseName() const {
  std::string base, extension;
  // The answer can be ignored, because both strings are empty when it is false.
  getBaseNameAndExtension(base, extension);
  return base;
}

std::string CQSPathName::getExtension() const {
  std::string base, extension;
  getBaseNameAndExtension(base, extension);
  return extension;
}

CQSPathName CQSPathName::getParent() const {
  return own(m_path ? hostQuenSupport_FileSysGetParent(m_fileSys, m_path.get()) : nullptr, m_fileSys);
}

// --- looking at what is there ---

bool CQSPathName::getProps(QSFileSysItemProps& out) const {
  // Cleared first, so that a failure doesn't leave the caller with old properties.
  out = {};
  return m_path && hostQuenSupport_FileSysGetItemProps(m_fileSys, m_path.get(), &out) == 0;
}

bool CQSPathName::isExistingFile() const {
  QSFileSysItemProps props;
  // Success of getProps alone is not enough: the properties themselves tell whether there is an
  // item, and of which type.
  return getProps(props) && props.isThere && props.type == kItemFile;
}

bool CQSPathName::isExistingFolder() const {
  QSFileSysItemProps props;
  return getProps(props) && props.isThere && props.type == kItemFolder;
}

bool CQSPathName::isLocalPath() const {
  if (!m_path) return false;
  return guard(
      [&] {
        const auto getName = fileSys()->getName;
        // A file system need not supply getName. One without it gets kNoAtom, which differs from
        // both names below and so counts as local.
        const Atom name = getName ? getName() : kNoAtom;
        return name != EWHFileSys_K && name != OLE_K;
      },
      fail(false));
}

bool CQSPathName::isPDF(bool header, fileKind kind) const {
  constexpr struct {
    fileKind kind;
    const char* extension;
    std::string_view mark;
  } kForms[] = {{kPDFFile, "pdf", "%PDF-"}, {kFDFFile, "fdf", "%FDF-"}};
  // Runs a test on the forms that `kind` admits and is true when one passes; kPDFOrFDFFile admits
  // both rows of the table.
  const auto isAccepted = [kind, &kForms](auto hasForm) {
    return std::ranges::any_of(kForms, [&](const auto& form) {
      return (kind == form.kind || kind == kPDFOrFDFFile) && hasForm(form);
    });
  };

  const std::string extension = getExtension();
  // The extension is tested first, as that needs no access to the file.
  if (!isAccepted([&](const auto& form) { return miStricmp(extension.c_str(), form.extension) == 0; }))
    return false;
  if (!header) return true;
  if (!isExistingFile()) return false;

  return guard(
      [&] {
        CQSFile file;
        file.open(*this, CQSFile::kRead);
        char bytes[1024];
        // The view covers just the bytes that were read, so a short file isn't searched beyond its
        // end.
        const std::string_view start(bytes, static_cast<size_t>(file.read(bytes, sizeof bytes)));
        return isAccepted([&](const auto& form) {
          const size_t mark = start.find(form.mark);
          // The mark may stand anywhere in these bytes, but something must follow it. A file of
          // just "%PDF-" fails, as 0 + 5 < 5 is false; with "%PDF-1" it is 5 < 6.
          return mark != start.npos && mark + form.mark.size() < start.size();  // a version follows
        });
      },
      fail(false));
}

// --- naming something else ---

void CQSPathName::append(const std::string& name) { set(FolderPathName_K, m_path.get(), name.c_str()); }

void CQSPathName::appendFolder(const _t_QSTextRec* name) { append(platformBytes(name)); }

void CQSPathName::appendFile(const char* name, const char* extension) {
  if (!name || !*name) return;
  // "report" and "pdf" give "report.pdf"; a null or empty extension gives "report" without a dot.
  append(extension && *extension ? std::string(name) + "." + extension : name);
}

void CQSPathName::appendFile(const _t_QSTextRec* name, const char* extension) {
  if (hostQSExtra_TextIsEmpty(name)) return;
  // No dot is put in between, so ".pdf" is what makes "report.pdf" here.
  append(std::string(platformBytes(name)) + (extension ? extension : ""));
}

void CQSPathName::replaceParts(const char* base, const char* extension) {
  if (!m_path || (!base && !extension)) return;
  // The folder stays and gets an item: null and "pdf" name "*.pdf" in it.
  if (isExistingFolder()) return appendFile(base ? base : "*", extension);

  std::string name, ending;
  getBaseNameAndExtension(name, ending);
  if (base) name = base;
  if (extension) ending = extension;
  // For "report.pdf", a null base and "fdf" give "report" + "." + "fdf". An extension of ""
  // removes the old one together with its dot.
  if (!ending.empty()) name += "." + ending;
  // The new name is put onto the parent. Where there is no parent, append has nothing to build on
  // and the result is no path.
  CQSPathName renamed = getParent();
  renamed.append(name);
  *this = std::move(renamed);
}

void CQSPathName::replaceParts(const _t_QSTextRec* base, const char* extension) {
  // An empty text counts as null and keeps the old base name.
  replaceParts(hostQSExtra_TextIsEmpty(base) ? nullptr : platformBytes(base), extension);
}

// --- changing what is there ---

bool CQSPathName::createFolder(bool parents) const {
  return m_path && hostQuenSupport_FileSysCreateFolder(m_fileSys, m_path.get(), parents) == 0;
}

i32 CQSPathName::rmFile() const {
  // Having no path is reported as an error, so 0 still means that the host removed the file.
  return m_path ? hostQuenSupport_FileSysRemoveFile(m_fileSys, m_path.get()) : kErrFileNotFound;
}

void CQSPathName::setMacTypeAndCreator(u32 type, u32 creator) const {
  if (m_path) hostQuenSupport_FileSysSetTypeAndCreator(m_fileSys, m_path.get(), type, creator);
}

void CQSPathName::getMacTypeAndCreator(u32* type, u32* creator) const {
  *type = *creator = 0;
  if (m_path) hostQuenSupport_FileSysGetTypeAndCreator(m_fileSys, m_path.get(), type, creator);
}
