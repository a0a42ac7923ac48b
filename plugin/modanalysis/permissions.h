// What an analysis is for, which changes it lets pass, and what people are told of one that it doesn't.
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

// Where one of these is told, nothing of its kind is allowed. Changes that are about no page, annotation or
// field have their words in document_changes.h.
namespace refused {
inline constexpr char kRevision[] = "a later revision without validation data";
inline constexpr char kCertification[] = "a change to the certification itself";
inline constexpr char kPermissions[] = "a change to its permissions";
inline constexpr char kPages[] = "a change to its pages";
inline constexpr char kComments[] = "a change to its comments or links";
inline constexpr char kMoreThanComment[] = "an annotation that is more than a comment";
inline constexpr char kNewField[] = "a new field";
inline constexpr char kVisibleSignature[] = "a visible signature in a new field";
inline constexpr char kRemovedField[] = "a removed field";
inline constexpr char kFilledInField[] = "a field filled in or signed";
inline constexpr char kChangedField[] = "a field changed by more than filling it in";
inline constexpr char kOther[] = "";  // nobody has words for it
}  // namespace refused

// Why nobody can tell whether changes are allowed.
inline constexpr char kShownElsewhere[] = "Some programs may show something else.";

}  // namespace modanalysis
