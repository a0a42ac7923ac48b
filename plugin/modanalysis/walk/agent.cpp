#include "plugin/modanalysis/walk/agent.h"

namespace modanalysis {
namespace {

constexpr u32 kTraverseOptions = 23;

struct DestroyWalker {
  void operator()(void* walker) const {
    guard([&] { hostAuditor_Destroy(walker); }, swallow);
  }
};

}  // namespace

AuditorAgentObj::AuditorAgentObj() {
  m_record.postProcess = DoPostProcess;
  m_record.objFound = DoObjFound;
  m_record.self = this;
}

void AuditorAgentObj::DoPostProcess(tagAuditorAgent* record) { agentOf(record).PostProcess(); }

u32 AuditorAgentObj::DoObjFound(tagAuditorAgent* record, CosObj object, const u32* typeCodes, u32,
                                tagAuditorStack* stack, CosObj*) {
  return agentOf(record).ObjFound(object, typeCodes[0], stack);
}

AuditorObjIDAgentObj::AuditorObjIDAgentObj() { m_record.objIDFound = DoObjIDFound; }

u32 AuditorObjIDAgentObj::DoObjIDFound(tagAuditorAgent* record, CosObj object, const u32* typeCodes, u32,
                                       tagAuditorStack* stack, CosObj*) {
  return static_cast<AuditorObjIDAgentObj&>(agentOf(record)).ObjIDFound(object, typeCodes[0], stack);
}

void AuditorObjIDAgentObj::walk(CosObj start, const ObjectIDs& wanted, AuditorWalk kind) {
  if (!gAuditorHFT) hostCore_Raise(kErrNotAvailable);
  miVector<ObjId> ids;
  for (const CPDFObjID& id : wanted) ids.push_back({id.objectNumber, id.generation});
  m_record.ids = ids.data();
  m_record.numIds = static_cast<u32>(ids.size());
  const std::unique_ptr<void, DestroyWalker> walker(hostAuditor_Create(0));
  m_walker = walker.get();
  hostAuditor_RegisterAgent(m_walker, &m_record, kind);
  hostAuditor_Traverse(m_walker, &start, kTraverseOptions);
}

}  // namespace modanalysis
