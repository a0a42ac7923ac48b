// What the file alone tells about the signatures of a document.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <variant>

#include "host/api/verane.h"
#include "host/program/changes.h"
#include "host/program/documents.h"

struct Judgement {
  VRSigStatus status = kSigNotValidated;
  std::string reason;  // why it isn't valid, or what limits a valid one
  ObjectRef info;      // as `signatureInfo` answers; null for an unsigned field
  i64 signedEnd = 0;   // 0 when it has no range
};

// Checks each signature once, however many fields hold it, and lists the changes once for all signatures that
// end at one place. The document must stay as it is meanwhile. Throws a Failure when the system lacks what is
// needed for that.
class Judge {
 public:
  const Judgement& judge(const ObjectRef& field);
  // Of a signed field. Throws MemberError when they can't be listed.
  const LaterChanges& changesSince(const ObjectRef& field);

 private:
  using Listing = std::variant<LaterChanges, MemberError>;

  std::map<u64, Judgement> judgements_;  // by the signature
  std::map<std::pair<i64, bool>, Listing> listings_;
  Namesakes namesakes_;
};
