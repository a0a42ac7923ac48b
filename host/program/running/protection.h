// What a script can't write over, whatever place it names for a save.
#pragma once

#include "host/api/pdmodel.h"
#include "host/program/output_file.h"

// Every save is held to it as long as it lives. One at a time.
class Protection {
 public:
  // The given files stay as they are. Others that exist are only replaced if they may be, or if they are the
  // run's own: these here, and all that it saves from now on.
  Protection(KeptFiles given, bool mayReplace, KeptFiles own);
  ~Protection();
  Protection(const Protection&) = delete;

 private:
  using Save = void(_t_PDDoc*, _t_PDDocSaveParams*);
  void save(_t_PDDoc* document, _t_PDDocSaveParams* params);

  const KeptFiles given_;
  const bool mayReplace_;
  KeptFiles own_;
  Callback<Save> saveAnywhere_;
};
