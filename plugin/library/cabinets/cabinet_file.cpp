/*
 * Turns a folder name and a file name into a path among the user's data, and reads, writes or
 * removes the one cabinet kept there. The names are encoded once, at construction, while path()
 * works out the location anew for each call. For a cabinet with entries, saveCab() first compares
 * it with what loadCab() gives, and goes on to write() only when they differ.
 */
#include "plugin/library/cabinets/cabinet_file.h"

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/files/file.h"
#include "plugin/foundation/values/agg_cabinet.h"

namespace {

constexpr i32 kUserCategory = 0, kPluginDataFolder = 2;

std::string encoded(const char* name) {
  return std::string(EStrGetContent(QSCabEncodeName(EStrNewImpl(name ? name : "", kESPDFText))));
}

void writeFile(const CQSPathName& path, const _t_QSCabinet* cabinet) {
  CQSFile file;
  file.open(path, CQSFile::kWrite);
  // The temporary stream ends with this statement, so it is gone before the flush, whose code is
  // the last chance to notice a failed write.
  hostQSExtra_CabWriteToStream(cabinet, CQSStm(hostQuenSupport_FileStreamWriteOpen(file, 0)));
  if (const i32 code = file.flush()) hostCore_Raise(code);
}

}  // namespace

CabinetFile::CabinetFile(const char* folder, const char* file)
    : m_folder(encoded(folder)), m_file(encoded(file)) {}

// None when there is no folder for it.
CQSPathName CabinetFile::path(bool createFolder) const {
  CQSPathName path;
  if (path.initSpecialFolder(kUserCategory, kPluginDataFolder, createFolder) != 0) return {};
  path.appendFolder(m_folder.c_str());
  // Without createFolder a missing folder gives an empty path, so reading never makes one.
  if (!path.isExistingFolder() && !(createFolder && path.createFolder(true))) return {};
  path.appendFile(m_file.c_str(), nullptr);
  return path;
}

CQSCab CabinetFile::loadCab() const {
  CQSFile file;
  // Only the opening is guarded: its failure ends in a null cabinet, while an error in reading the
  // stream reaches the caller.
  guard([&] { file.open(path(false), CQSFile::kRead); }, swallow);
  return CQSCab::own(file ? hostQSExtra_CabReadFromStream(file.streamReadOpen()) : nullptr);
}

void CabinetFile::saveCab(const _t_QSCabinet* cabinet) const {
  if (hostQSExtra_CabNumEntries(cabinet) == 0) {
    const CQSPathName stored = path(false);
    if (stored.isExistingFile() && stored.rmFile() != 0) hostCore_Raise(kErrFailed);
    return;
  }
  // A stored file that can't be read counts as different, so a damaged one is replaced and doesn't
  // block the save.
  const bool isStored = guard([&] { return hostQSExtra_CabEqual(loadCab(), cabinet) != 0; }, fail(false));
  if (!isStored) write(cabinet);
}

// Beside the file first, so that a full disk doesn't cost what was stored.
void CabinetFile::write(const _t_QSCabinet* cabinet) const {
  const CQSPathName target = path(true);
  if (!target) hostCore_Raise(kErrFailed);
  const CQSPathName draft =
      CQSPathName::own(hostQuenSupport_FileSysGetTempPath(target.fileSys(), target), target.fileSys());
  const bool isReplaced = guard(
      [&] {
        writeFile(draft, cabinet);
        return hostQuenSupport_FileSysRenameFile(target.fileSys(), draft, target) == 0;
      },
      fail(false));
  if (isReplaced) return;
  draft.rmFile();
  hostCore_Raise(kErrFailed);
}
