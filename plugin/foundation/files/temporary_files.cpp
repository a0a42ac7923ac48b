/*
 * Gives each temporary file a folder of its own, named after a unique temporary file, so that it
 * can keep the wanted name; destroying removes the file first and then that folder.
 */
#include "plugin/foundation/files/temporary_files.h"

CQSPathName miCreateQSTempFile(const _t_QSTextRec* name) {
  const CQSText whole(name);
  const std::u16string_view units = whole.units();
  CQSText item;
  // Without a "/" rfind gives npos, and npos + 1 wraps to 0, which keeps the whole name.
  item.set(units.substr(units.rfind(u'/') + 1));
  CQSPathName unique;
  if (item.isEmpty() || !unique.makeTemp()) return {};
  // The host made a file to claim the name; the folder is named after it.
  unique.rmFile();
  CQSPathName folder = unique.getParent();
  folder.appendFolder((unique.getFilename() + ".dir").c_str());
  CQSPathName path = folder;
  path.appendFolder(item);
  return path && folder.createFolder(false) ? path : CQSPathName();
}

CQSPathName miCreateTempFile(const char* name) {
  CQSText text;
  text.set(name, CQSText::kPlatform);
  return miCreateQSTempFile(text);
}

void miDestroyTempFile(CQSPathName path) {
  path.rmFile();
  const CQSPathName folder = path.getParent();
  hostQuenSupport_FileSysRemoveFolder(folder.fileSys(), folder);
}
