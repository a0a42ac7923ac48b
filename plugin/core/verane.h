// The one object that holds the plug-in together. It lives from the host's export step to terminate, owns
// everything that lives as long, and hands it out; callers reach it through gpMain.
//
// An owned object is a std::unique_ptr member that ~CVerane resets in its turn, so that what goes later can
// still be asked for, and what is gone is null.
#pragma once

#include "plugin/core/verane_base.h"

class CVerane : public CVeraneBase {
 public:
  CVerane();

  // Without a user interface nothing may be shown, and no object of the user interface exists.
  bool IsHeadless() const { return m_headless; }

 private:
  bool m_headless = false;
};

// Null before export and after terminate.
inline CVerane* gpMain = nullptr;
