// Objects that the host's walker calls back.
#pragma once

#include "host/api/auditor.h"
#include "plugin/modanalysis/objects/object_sets.h"

namespace modanalysis {

class AuditorAgentObj {
 public:
  AuditorAgentObj(const AuditorAgentObj&) = delete;
  virtual ~AuditorAgentObj() = default;

 protected:
  AuditorAgentObj();
  virtual void PostProcess() = 0;
  virtual u32 ObjFound(CosObj object, u32 typeCode, tagAuditorStack* stack) = 0;

  // The walker hands the record back, and the object is found from what stands behind it.
  struct Record : tagAuditorAgent {
    AuditorAgentObj* self = nullptr;
  };
  static AuditorAgentObj& agentOf(tagAuditorAgent* record) { return *static_cast<Record*>(record)->self; }
  Record m_record;

 private:
  static void DoPostProcess(tagAuditorAgent* record);
  static tagAuditorAgent::Report DoObjFound;
};

// Hears of the objects that it asks for.
class AuditorObjIDAgentObj : public AuditorAgentObj {
 public:
  // Raises kErrNotAvailable when the host has no walker.
  void walk(CosObj start, const ObjectIDs& wanted, AuditorWalk kind);

 protected:
  AuditorObjIDAgentObj();
  virtual AuditorAnswer ObjIDFound(CosObj object, u32 typeCode, tagAuditorStack* stack) = 0;
  // From inside a report.
  void stop() const { hostAuditor_StopTraverse(m_walker); }

 private:
  static tagAuditorAgent::Report DoObjIDFound;

  void* m_walker = nullptr;
};

}  // namespace modanalysis
