#include "host/program/running/protection.h"

#include <utility>

#include "host/core/paths.h"
#include "host/core/tables.h"

// The entry of a table has no data of its own.
static Protection* current = nullptr;

Protection::Protection(KeptFiles given, bool mayReplace, KeptFiles own)
    : given_(std::move(given)), mayReplace_(mayReplace), own_(std::move(own)) {
  current = this;
  const Callback<Save> saveElsewhere = [](_t_PDDoc* document, _t_PDDocSaveParams* params) {
    current->save(document, params);
  };
  saveAnywhere_ = host::replaceOwn(hostPDModel_DocSaveWithParams, saveElsewhere).as<Save>();
}

Protection::~Protection() { host::replaceOwn(hostPDModel_DocSaveWithParams, saveAnywhere_); }

void Protection::save(_t_PDDoc* document, _t_PDDocSaveParams* params) {
  const std::string place = params && params->newPath ? host::pathText(params->newPath) : "";
  if (findKept(given_, place)) throw HostError{kErrFileAccess, "a file that the run was given to read"};
  if (params && !mayReplace_ && !findKept(own_, place)) params->flags |= kSaveNew;
  saveAnywhere_(document, params);
  if (!place.empty()) own_.push_back(place);
}
