// What the steps of one analysis share: the two documents, what is allowed, and what has been found.
#pragma once

#include <utility>

#include "plugin/modanalysis/looks/appearances.h"
#include "plugin/modanalysis/objects/allowed_keys.h"
#include "plugin/modanalysis/permissions.h"
#include "plugin/modanalysis/records/change_records.h"
#include "plugin/modanalysis/steps/untouched.h"

namespace modanalysis {

struct Analysis {
  Analysis(_t_PDDoc* document, const Revision& revision, const Permissions& permissions, ObjectSets changed,
           ChangeRecords& records)
      : permissions(permissions),
        current(document),
        revision(revision),
        sets(std::move(changed)),
        records(records) {}

  bool isListing() const { return permissions.analysisType == ModAnalysisType::kListing; }
  // A check ends at its first disallowed change, a listing goes on.
  bool isRunning() const { return isAllowed || isListing(); }
  // The change is one of `refused`.
  void disallow(const char* change) {
    if (std::exchange(isAllowed, false)) firstRefused = change;
  }
  // Under a lock the other fields are nobody's business.
  bool judges(const CQSText& fieldName) const {
    return !permissions.fieldLevelOnly || permissions.lockedFieldNames.contains(fieldName);
  }

  const Permissions& permissions;
  const Revision current;
  const Revision& revision;
  ObjectSets sets;
  Untouched untouched{current, revision, sets};
  Comparison comparison{current, revision, sets};
  AllowedKeys allowedKeys{comparison};
  NewFonts newFonts{current, revision, sets, comparison};
  Appearances appearances{current, sets, newFonts};
  // Whether a field has the widgets that it had. Each of them asks.
  std::map<std::tuple<ObjectKind, u32, u32>, bool> sameKids;
  std::optional<miSet<CQSText>> namesLockedSince;  // by later signatures; read when a field becomes read-only
  std::optional<bool> areFormFontsAsUsable;        // as they were; what has no appearance asks
  ChangeRecords& records;
  bool isAllowed = true;
  const char* firstRefused = refused::kOther;
};

}  // namespace modanalysis
