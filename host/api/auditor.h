// "PDFAuditor": walks a document's object graph and reports listed objects to one agent.
//
// The path stack is valid during a report. Position 0 is the catalog, depth - 1 the container of the reported
// object; direct containers have positions of their own.
#pragma once

#include "host/api/table.h"

HOST_TABLE(Auditor, "PDFAuditor", 0x20000, gAuditorHFT, gAuditorVersion);
// Has no operations; its presence says that the walker can be used.
HOST_TABLE(AuditorUI, "AuditorUI", 0x10000, gAuditorUIHFT, gAuditorUIVersion);

struct tagAuditorStack;

// Number and generation of an indirect object.
struct ObjId;

// The agent's own object stands right behind the record: the walker hands this very address back.
struct tagAuditorAgent {
  using Report = u32(tagAuditorAgent* agent, CosObj object, const u32* typeCodes, u32 numTypeCodes,
                     tagAuditorStack* stack, CosObj* out);

  u32 size = sizeof(tagAuditorAgent);
  u32 zero1[2] = {};
  Callback<void(tagAuditorAgent* agent)> postProcess;
  Callback<Report> objFound;
  u16 zero2 = 0;
  ObjId* ids = nullptr;
  u32 numIds = 0;
  Callback<Report> objIDFound;
};

// What an agent's list holds.
enum AuditorWalk : u32 {
  kAuditorChangedObjects = 256,  // added and changed ones of the current document
  // Those of a revision copy that are gone. Comments, arrays of annotations and fields, metadata, validation
  // data and the structure tree count as kAuditorRewritten here.
  kAuditorDeletedObjects = 128,
};

// Answers of objIDFound.
enum AuditorAnswer : u32 {
  kAuditorUndecided = 4,  // reported again when another path reaches the object
  kAuditorSettled = 8,
};

// The first type code of a report.
enum AuditorTypeCode : u32 {
  kAuditorOther = 0x01,
  kAuditorUnknownAnnotation = 0x0E,
  kAuditorPage = 0x10,
  kAuditorAnnotation = 0x11,
  kAuditorFormField = 0x12,
  kAuditorAction = 0x13,
  kAuditorImage = 0x14,
  kAuditorCatalog = 0x17,
  kAuditorPageTree = 0x27,
  kAuditorFormXObject = 0x30,
  kAuditorMetadata = 0x44,
  kAuditorValidationData = 0x5E,
  // These alone may vanish from a certified document: filling in, signing and saving drop them.
  kAuditorAppearanceDict = 0x2B,
  kAuditorAppearanceStream = 0x2C,
  kAuditorValue = 0x2D,
  kAuditorFont = 0x2E,
  kAuditorStreamLength = 0x2F,
  kAuditorRewritten = 0xEA,
};

// So may what has one of these. This host's walker never gives them, but others do.
inline constexpr u32 kAuditorDroppedElsewhere[] = {0x3F, 0x7E, 0x7F, 0x80,  0xAE,  0xAF,  0xC2,  0xC9,
                                                   0xCA, 0xCB, 0xCC, 0x116, 0x11D, 0x11E, 0x11F, 0x120};

// A walker for one walk.
HOST_OPERATION(Auditor, 1, Create, void*(u32 zero));
HOST_OPERATION(Auditor, 2, Destroy, void(void* walker));
// The kind is an AuditorWalk.
HOST_OPERATION(Auditor, 3, RegisterAgent, void(void* walker, tagAuditorAgent* agent, u32 kind));
// Reports each object of the agent's list that the start leads to, then calls postProcess. Ends on cyclic
// graphs; errors of the agent pass through.
HOST_OPERATION(Auditor, 4, Traverse, void(void* walker, const CosObj* start, u32 options));
// From inside a report: the walk ends after it.
HOST_OPERATION(Auditor, 5, StopTraverse, void(void* walker));
// 0 when the start itself is reported.
HOST_OPERATION(Auditor, 6, StackGetDepth, u32(tagAuditorStack* stack));
// The container at a position; the null object outside the stack.
HOST_OPERATION(Auditor, 7, StackGetObj, CosObj(tagAuditorStack* stack, u32 position));
// How the path leaves the container at a position; 0 outside the stack.
HOST_OPERATION(Auditor, 8, StackEntryIsDictKey, HostBool(tagAuditorStack* stack, u32 position));
HOST_OPERATION(Auditor, 9, StackEntryIsArrayIndex, HostBool(tagAuditorStack* stack, u32 position));
HOST_OPERATION(Auditor, 10, StackEntryGetKey, Atom(tagAuditorStack* stack, u32 position));
HOST_OPERATION(Auditor, 11, StackEntryGetIndex, u32(tagAuditorStack* stack, u32 position));
