// The file in which the local store keeps one cabinet.
#pragma once

#include <compare>

#include "plugin/foundation/values/cabinet.h"

class CabinetFile {
 public:
  // Null is the empty name.
  CabinetFile(const char* folder, const char* file);
  friend auto operator<=>(const CabinetFile&, const CabinetFile&) = default;

  // No cabinet when there is no file that can be opened. Raises when it is damaged.
  CQSCab loadCab() const;
  // Leaves a file alone that has these entries already, and removes it when there are none. Raises kErrFailed
  // when it can't, and the file is as it was.
  void saveCab(const _t_QSCabinet* cabinet) const;

 private:
  CQSPathName path(bool createFolder) const;
  void write(const _t_QSCabinet* cabinet) const;

  std::string m_folder, m_file;  // encoded
};
