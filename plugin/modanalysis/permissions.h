// What an analysis is for, and which changes it lets pass.
#pragma once

#include "host/api/verane.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"

enum class ModAnalysisType : i32 {
  kDocMDP = 0,    // by the level of a certification
  kListing = 2,   // only to say what changed; judges as level 2 does
  kFieldMDP = 3,  // by the fields that are locked
};

namespace modanalysis {

struct Permissions {
  // Any level but 2 and 3 allows only validation data and time stamps.
  Permissions(VRMDPType level, ModAnalysisType type) : analysisType(type) {
    if (type == ModAnalysisType::kListing) level = kMDPFillAndSign;
    allowFormFill = allowSigning = allowSpawnPages = level == kMDPFillAndSign || level == kMDPComments;
    allowAnnotations = level == kMDPComments;
  }
  Permissions(miSet<CQSText> locked, ModAnalysisType type)
      : analysisType(type),
        fieldLevelOnly(true),
        allowSpawnPages(true),
        allowAnnotations(true),
        lockedFieldNames(std::move(locked)) {}

  ModAnalysisType analysisType;
  bool allowFormFill = false, allowSigning = false;
  bool fieldLevelOnly = false;  // pages themselves aren't judged
  bool allowSpawnPages = false;
  bool allowAnnotations = false;  // other than widgets
  miSet<CQSText> lockedFieldNames;
};

}  // namespace modanalysis
