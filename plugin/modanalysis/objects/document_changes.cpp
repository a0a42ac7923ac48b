/*
 * Finds the words by the number of the change, so the texts must keep the order of the enum, and
 * kCount has none.
 */
#include "plugin/modanalysis/objects/document_changes.h"

namespace modanalysis {

const char* textOf(DocumentChange change) {
  static constexpr const char* kTexts[] = {
      "actions",          "scripts", "attachments", "name trees", "layers",
      "form settings",    "XFA",     "page tree",   "bookmarks",  "tags for screen readers",
      "document settings"};
  static_assert(std::size(kTexts) == static_cast<size_t>(DocumentChange::kCount));
  return kTexts[static_cast<int>(change)];
}

}  // namespace modanalysis
