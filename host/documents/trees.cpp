// Name trees and actions.
#include <unordered_set>
#include <vector>

#include "host/api/pdmodel.h"
#include "host/core/journal.h"
#include "host/core/provide.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {
namespace {

CosObj docGetNameTree(_t_PDDoc* doc, Atom name) {
  const CosObj tree = entryOf(entryOf(hostCos_DocGetRoot(requireDocument(doc).cos), "Names"_name), name);
  return isDict(tree) ? tree : CosObj{};
}

HostBool nameTreeIsValid(CosObj tree) { return isDict(tree); }
HostBool nameTreeEqual(CosObj a, CosObj b) { return a == b; }

// Each node is visited once, so that looped trees end.
HostBool nameTreeEnum(CosObj tree, Callback<HostBool(CosObj key, CosObj value, void* data)> procedure,
                      void* data) {
  std::unordered_set<u64> seen{keyOf(tree)};
  std::vector<CosObj> waiting{tree};  // next node last
  while (!waiting.empty()) {
    const CosObj node = waiting.back();
    waiting.pop_back();
    const CosObj names = entryOf(node, "Names"_name);
    for (i32 i = 0; i + 1 < lengthOf(names); i += 2) {
      const CosObj key = elementOf(names, i);
      if (hostCos_ObjGetType(key) != kCosString) continue;
      if (!procedure(key, elementOf(names, i + 1), data)) return 0;
    }
    const CosObj kids = entryOf(node, "Kids"_name);
    for (i32 i = lengthOf(kids); i-- > 0;) {
      const CosObj kid = elementOf(kids, i);
      if (isDict(kid) && seen.insert(keyOf(kid)).second) waiting.push_back(kid);
    }
  }
  return 1;
}

CosObj actionFromCosObj(CosObj value) { return value; }
HostBool actionIsValid(CosObj action) {
  return isDict(action) && hostCos_ObjGetType(hostCos_DictGet(action, "S"_name)) == kCosName;
}
void actionClipboardDataDestroy(_t_PDActionClipboardData*) { note("hostPDModel_ActionClipboardDataDestroy"); }

const Provided provided{
    {hostPDModel_DocGetNameTree, docGetNameTree},
    {hostPDModel_NameTreeIsValid, nameTreeIsValid},
    {hostPDModel_NameTreeEqual, nameTreeEqual},
    {hostPDModel_NameTreeEnum, nameTreeEnum},
    {hostPDModel_ActionFromCosObj, actionFromCosObj},
    {hostPDModel_ActionIsValid, actionIsValid},
    {hostPDModel_ActionClipboardDataDestroy, actionClipboardDataDestroy},
};

}  // namespace
}  // namespace host
