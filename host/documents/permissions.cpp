#include "host/documents/permissions.h"

#include <algorithm>
#include <cstring>

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "host/core/journal.h"
#include "host/core/provide.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {

void refusePermission(_t_PDDoc* doc, u32 object, u32 operation) {
  requireDocument(doc).permissions.refused.insert({object, operation});
}

bool userMay(_t_PDDoc* doc, u32 object, u32 operation) {
  enum : u32 { kModify = 1 << 3, kAnnotate = 1 << 5, kFillInOnly = 1 << 8, kAssemble = 1 << 10 };
  const u32 rights = cos::permissions(requireDocument(doc).cos);
  const auto has = [&](u32 bits) { return (rights & bits) == bits; };
  const bool changes = operation == kCreate || operation == kDelete || operation == kChange;
  switch (object) {
    case kPages:
      return !changes || has(kModify) || (operation != kChange && has(kAssemble));
    case kComments:
      return !changes || has(kAnnotate);
    case kFormFields:
    case kSignatureFields:
      return operation == kFillIn ? has(kAnnotate) || has(kFillInOnly) : !changes || has(kModify | kAnnotate);
    default:
      return true;
  }
}

namespace {

constexpr i16 kAllowed = 0, kRefused = -1;
constexpr Permissions::Pair kEverything{1, 1};

_t_PermHandlerRec& certificationHandler() {
  static _t_PermHandlerRec record;
  return record;
}

// The certifying signature; the null object when the document is not certified.
CosObj certificationOf(_t_PDDoc* doc) {
  const CosObj perms = entryOf(hostCos_DocGetRoot(requireDocument(doc).cos), "Perms"_name);
  const CosObj signature = entryOf(perms, "DocMDP"_name);
  return isDict(signature) ? signature : CosObj{};
}

i16 docPermRequest(_t_PDDoc* doc, u32 object, u32 operation, void*) {
  const Permissions& permissions = requireDocument(doc).permissions;
  const Permissions::Pair pair{object, operation};
  if (permissions.granted.count(pair)) return kAllowed;
  if (permissions.refused.count(pair) || !userMay(doc, object, operation)) return kRefused;
  const CosObj certification = certificationOf(doc);
  const auto& authorize = certificationHandler().auth;
  if (isNull(certification) || !authorize) return kAllowed;
  return authorize(doc, object, operation, certification, nullptr);
}

void registerPermHandler(const _t_PermHandlerRec* record, const char* name, u32) {
  if (!record || !name || std::strcmp(name, "DocMDP"))
    throw HostError{kErrBadParameter, "permission handler"};
  certificationHandler() = {};
  std::memcpy(static_cast<void*>(&certificationHandler()), record,
              std::min<std::size_t>(record->size, sizeof(_t_PermHandlerRec)));
}

void docGrantPermission(_t_PDDoc* doc, u32 object, u32 operation) {
  requireDocument(doc).permissions.granted.insert({object, operation});
}

void docRevokePermission(_t_PDDoc* doc, u32 object, u32 operation) {
  requireDocument(doc).permissions.granted.erase({object, operation});
}

// Off takes the certification back, on ends the grant of everything: the one that is given without a revoke.
void docSetCertifiedState(_t_PDDoc* doc, HostBool on) {
  if (on)
    requireDocument(doc).permissions.granted.erase(kEverything);
  else
    hostCoreTool_DocRemovePermsEntry(doc, "DocMDP"_name);
}

HostBool docPermStatusReady(_t_PDDoc* doc) {
  const auto& statusReady = certificationHandler().statusReady;
  return isNull(certificationOf(doc)) || !statusReady || statusReady(doc, nullptr) != 0;
}

void docRefreshPermHandler(_t_PDDoc*, Atom handler) {
  note(std::string("hostCoreTool_DocRefreshPermHandler ") + hostCore_AtomGetString(handler));
}

void docSetSignedState(_t_PDDoc*, HostBool isSigned) {
  note(std::string("hostCoreTool_DocSetSignedState ") + (isSigned ? "1" : "0"));
}

const Provided provided{
    {hostPDModel_DocPermRequest, docPermRequest},
    {hostCoreTool_RegisterPermHandler, registerPermHandler},
    {hostCoreTool_DocGrantPermission, docGrantPermission},
    {hostCoreTool_DocRevokePermission, docRevokePermission},
    {hostCoreTool_DocSetCertifiedState, docSetCertifiedState},
    {hostCoreTool_DocRefreshPermHandler, docRefreshPermHandler},
    {hostCoreTool_DocPermStatusReady, docPermStatusReady},
    {hostCoreTool_DocSetSignedState, docSetSignedState},
};

}  // namespace
}  // namespace host
