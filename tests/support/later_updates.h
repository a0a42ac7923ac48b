// One small signed form, and what honest people and forgers append to it.
#pragma once

#include <ostream>

#include "tests/support/hand_made.h"

// Its objects, as far as updates name them.
namespace signed_form {
// clang-format off
enum Object {
  kCatalog = 1, kPages, kPage, kSecondPage, kSpawnedPage, kContent, kResources, kForm, kSignature, kSecondContent,
  // fields and annotations
  kSigned, kFree, kTotal, kName, kBare, kUnplaced, kAddress, kAddressWidget, kComment, kSquare, kLink, kSpawnedField,
  // what they and the pages draw
  kSignedLook, kTotalLook, kNameLook, kCommentLook, kFont, kFontProgram, kDrawing, kImage, kDisguised, kState,
  kPacked, kContainer, kLength, kLayer, kTwinLayer,
  // of the document
  kScript, kFileSpec, kAttachment, kTemplate, kTemplateContent, kMetadata, kOutlines,
  // hidden, or not there at all
  kSparePage, kSpareCatalog, kSparePages, kNeverWritten, kSpare,
  kNew  // and higher
};
// clang-format on

inline std::string ref(int number) { return " " + std::to_string(number) + " 0 R"; }
// A lock of the tests names these.
inline constexpr const char* kLockedFields[] = {"total", "bare", "unplaced"};

// More entries of the signature and of the catalog, and an object that they may refer to.
struct Extras {
  std::string signature = "", catalog = "", spare = "null";
};
// Signed in the field "signed".
HandMadePdf make(HandMadePdf::Signer signer, const Extras& extras = {});
}  // namespace signed_form

// The text of a stream object whose data went through Flate.
std::string flatedStreamOf(const std::string& entries, const std::string& data);

// Only readers that prefer what is packed find the look that a field had for a time.
void lookForATime(HandMadePdf& pdf, const std::string& entries);

struct LaterUpdate {
  const char* what;
  void (*write)(HandMadePdf& pdf);
  // At the levels 1, 2 and 3, then under the lock: + allowed, - disallowed, ? nobody can tell.
  const char* verdicts;
  // Of verifying, when the signature is an ordinary one. The lines below it are joined by "; ".
  int exitStatus;
  const char* lines;
};

struct LaterUpdates {
  friend std::ostream& operator<<(std::ostream& out, const LaterUpdates& group) { return out << group.name; }
  const char* name;
  std::vector<LaterUpdate> updates;
};
const std::vector<LaterUpdates>& laterUpdates();
const LaterUpdate& laterUpdate(const std::string& what);
// The file of the form with that update.
std::string withUpdate(HandMadePdf form, const std::string& what);
