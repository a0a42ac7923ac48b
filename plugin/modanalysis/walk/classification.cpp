#include "plugin/modanalysis/walk/classification.h"

#include <algorithm>
#include <span>

#include "plugin/modanalysis/steps/annotations.h"
#include "plugin/modanalysis/steps/pages.h"
#include "plugin/modanalysis/walk/agent.h"
#include "plugin/modanalysis/walk/path.h"

namespace modanalysis {
namespace {

enum ModAnalysisState { kModStateDisallowed, kModStateAllowed, kModStateUndecided };

// Whether filling in, signing and saving drop such objects.
bool isDeletable(u32 typeCode) {
  constexpr u32 kDeletable[] = {kAuditorAppearanceDict, kAuditorAppearanceStream, kAuditorValue,
                                kAuditorFont,           kAuditorStreamLength,     kAuditorRewritten,
                                kTypeCodeOfSteps};
  const auto isAmong = [&](std::span<const u32> codes) {
    return std::ranges::find(codes, typeCode) != codes.end();
  };
  return isAmong(kDeletable) || isAmong(kAuditorDroppedElsewhere);
}

class CVeraneDocModAnalysisAgent : public AuditorObjIDAgentObj {
 public:
  explicit CVeraneDocModAnalysisAgent(Analysis& analysis) : m_analysis(analysis) {}
  bool hasDisallowed() const { return m_hasDisallowed; }

 private:
  void PostProcess() override {}
  u32 ObjFound(CosObj, u32, tagAuditorStack*) override { return 0; }

  AuditorAnswer ObjIDFound(CosObj object, u32 typeCode, tagAuditorStack* stack) override {
    const ModAnalysisState verdict = ObjectIDFound(object, typeCode, stack);
    if (verdict == kModStateDisallowed) {
      m_hasDisallowed = true;
      if (m_analysis.isListing()) stop();
    }
    return verdict == kModStateUndecided ? kAuditorUndecided : kAuditorSettled;
  }

  ModAnalysisState ObjectIDFound(CosObj object, u32 typeCode, tagAuditorStack* stack) {
    ObjectSets& sets = m_analysis.sets;
    const CPDFObjID id(object);
    if (sets.classifiedObjects.contains(id)) return kModStateAllowed;
    if (sets.deletedObjects.contains(id))
      return isDeletable(typeCode) ? kModStateAllowed : kModStateDisallowed;

    const Path path(m_analysis.current, m_holders, object, stack);
    const ModDetail change{object, sets.modifiedObjects.contains(id) ? kModModified : kModCreated,
                           path.AuditorStackCreateScrubberPathStr(), typeCode};
    const ModAnalysisState verdict = classify(path, change);
    if (verdict == kModStateAllowed) sets.classifiedObjects.insert(id);
    if (verdict == kModStateUndecided) sets.pendingObjects.insert(id);
    return verdict;
  }

  // What fields, annotations and pages show was judged by their own steps.
  ModAnalysisState classify(const Path& path, const ModDetail& change) {
    ChangeRecords& records = m_analysis.records;
    const auto kindFor = [&](const Path::Container& container) {
      return container.position == path.depth() ? change.changedObjModType : kModModified;
    };
    if (const auto field = path.GetContainingField()) {
      const bool isValue = path.keyAt(field->position) == V_K;
      if (!field->inWidget)
        records.AddFormFieldModDetails(field->object, isValue ? kModFilledIn : kindFor(*field),
                                       pageIndexOfField(field->object), change);
      return kModStateAllowed;
    }
    if (const auto annot = path.GetContainingNonWidgetAnnot()) {
      // Where its comment is on a page, that has been found.
      if (!isPlainPopup(annot->object))
        records.AddAnnotModDetails(annot->object, kindFor(*annot),
                                   m_analysis.current.pageIndexOf(annot->object), change);
      return unlessFrozen();
    }
    if (const auto page = path.GetContainingPage()) {
      records.AddPageModDetails(page->object, kindFor(*page), templateNameOf(page->object), change);
      return kModStateAllowed;
    }
    // Attachments have records of their own.
    if (!path.InEmbeddedFilesSubtree()) records.AddMiscModDetails(change);
    return judgeElsewhere(path, change.typeCode);
  }

  ModAnalysisState judgeElsewhere(const Path& path, u32 typeCode) const {
    const Permissions& permissions = m_analysis.permissions;
    bool viaAction = false, viaDocMDP = false;
    if (path.InQuenformSubtree() || path.InStructSubTree() || path.InPieceInfoSubtree() ||
        typeCode == kAuditorCatalog || typeCode == kTypeCodeOfSteps)
      return kModStateAllowed;
    if (path.InNamesSubtree() || (path.InOutlinesSubtree(viaAction) && !viaAction)) return unlessFrozen();
    if (path.InPermsSubTree(viaDocMDP) && permissions.analysisType == ModAnalysisType::kDocMDP && !viaDocMDP)
      return unlessFrozen();
    switch (typeCode) {
      case kAuditorFormXObject:
        return path.OnFormXObject(permissions.allowAnnotations) ? kModStateAllowed : kModStateUndecided;
      case kAuditorUnknownAnnotation:
        return permissions.allowAnnotations ? kModStateAllowed : kModStateDisallowed;
      case kAuditorRewritten:
      case kAuditorValidationData:
      case kAuditorMetadata:
      case kAuditorPageTree:
        return kModStateAllowed;
      default:
        return path.isStreamLength() ? kModStateAllowed : kModStateUndecided;
    }
  }

  // Where an author allows no changes, only what validation data and time stamps need may change.
  ModAnalysisState unlessFrozen() const {
    return m_analysis.permissions.allowFormFill ? kModStateAllowed : kModStateDisallowed;
  }

  i32 pageIndexOfField(CosObj dict) const {
    CPDField* const field = hostQuenForm_FieldFromCosObj(dict);
    if (!hostQuenForm_FieldIsTerminal(field) || !hostQuenForm_FieldIsValid(field)) return -1;
    return std::max(0, m_analysis.current.pageIndexOf(dict));
  }

  Analysis& m_analysis;
  Holders m_holders{m_analysis.current};
  bool m_hasDisallowed = false;
};

// The walker needn't find a way to what is settled.
ObjectIDs unsettled(const ObjectSets& sets, std::initializer_list<const ObjectIDs*> lists) {
  ObjectIDs ids;
  for (const ObjectIDs* list : lists)
    std::ranges::set_difference(*list, sets.classifiedObjects, std::inserter(ids, ids.end()));
  return ids;
}

}  // namespace

void AnalyzeInterestingObjectsTypes(Analysis& analysis) {
  const ObjectSets& sets = analysis.sets;
  CVeraneDocModAnalysisAgent agent(analysis);
  agent.walk(analysis.current.catalog, unsettled(sets, {&sets.newObjects, &sets.modifiedObjects}),
             kAuditorChangedObjects);
  if (!agent.hasDisallowed())
    agent.walk(analysis.revision.catalog, unsettled(sets, {&sets.deletedObjects}), kAuditorDeletedObjects);
  if (agent.hasDisallowed()) analysis.disallow(refused::kOther);
}

}  // namespace modanalysis
