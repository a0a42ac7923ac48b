#include "plugin/foundation/files/temporary_name.h"

#include <string>

HostBlock<char> GetTempPathNameForPDForFDF(char kind) {
  _t_QSFileSysRec* const fileSys = hostQuenSupport_GetDefaultFileSys();
  // The host makes an empty file of that name; ours is another one.
  const HostBlock<_t_QSPathNameRec> made(fileSys->getTempPath(nullptr));
  if (!made) return nullptr;
  hostQuenSupport_FileSysRemoveFile(fileSys, made.get());
  const std::string name = std::string(reinterpret_cast<const char*>(made.get())) + '.' + kind + "df";
  return HostBlock<char>(static_cast<char*>(miCopyMem(name.c_str(), name.size() + 1)));
}
