// What signature fields look like: one appearance for all widgets of a field.
#pragma once

#include "host/api/pdmodel.h"

class CVeraneAppearance {
 public:
  // Gives the other widgets of the field what this one shows, fitted to each. The document doesn't need
  // saving for it.
  static void UpdateChildren(_t_PDDoc* document, CosObj field, CosObj widget);
};
