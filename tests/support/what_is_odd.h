// Asks the host whether it can tell what changed.
#pragma once

#include <string>

#include "host/api/coretool.h"
#include "host/api/error.h"
#include "host/api/support.h"

// Why it can't, since the revision that ends there; empty when it can.
inline std::string whatIsOdd(_t_CosDoc* doc, size_t end) {
  ChangedObjects record;
  record.revisionEOF = static_cast<i64>(end);
  try {
    hostCoreTool_CosDocGetChangedObjects(doc, &record);
  } catch (const HostError& error) {
    return error.detail;
  }
  for (ObjId* ids : {record.added, record.changed, record.deleted}) hostQuenSupport_Free(ids);
  return "";
}
