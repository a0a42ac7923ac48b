// What may be done with a document: grants first, then what a test refuses, then what an encrypted file
// forbids its user, then the certified document's handler.
#pragma once

#include <set>
#include <utility>

#include "host/api/types.h"

namespace host {

// In the numbers of hostPDModel_DocPermRequest.
enum PermissionObject : u32 { kPages = 2, kComments = 6, kFormFields = 7, kSignatureFields = 8 };
enum PermissionOperation : u32 { kCreate = 2, kDelete = 3, kChange = 4, kFillIn = 12 };

struct Permissions {
  using Pair = std::pair<u32, u32>;  // object, operation
  std::set<Pair> granted, refused;
};

// Refused for this document while no grant holds.
void refusePermission(_t_PDDoc* doc, u32 object, u32 operation);

// Whether an encrypted file lets its user do that, and not only its owner. Reading is always allowed.
bool userMay(_t_PDDoc* doc, u32 object, u32 operation);

}  // namespace host
