// What can differ outside pages, annotations and fields: what people are told of it, and which entries of the
// catalog it is about.
#pragma once

#include "plugin/modanalysis/objects/comparison.h"

namespace modanalysis {

enum class DocumentChange {
  kActions,
  kScripts,
  kAttachments,
  kNameTrees,
  kLayers,
  kFormSettings,
  kXFA,
  kPageTree,
  kBookmarks,
  kTags,
  kSettings,  // any other entry of the catalog
  kCount
};

// A word or two, for people.
const char* textOf(DocumentChange change);

// The entries that are compared one by one. Those with steps of their own, such as /Pages, stand with the
// allowed keys. Any other is compared as kValue, and a difference is kSettings.
struct CatalogEntry {
  const char* key;
  Compared how;
  DocumentChange change;
};
inline constexpr CatalogEntry kCatalogEntries[] = {
    {"AA", Compared::kLinked, DocumentChange::kActions},
    {"OpenAction", Compared::kLinked, DocumentChange::kActions},
    {"OCProperties", Compared::kTexts, DocumentChange::kLayers},
    {"Collection", Compared::kLinked, DocumentChange::kAttachments},
    {"NeedsRendering", Compared::kExact, DocumentChange::kXFA},
    {"Outlines", Compared::kBookmarks, DocumentChange::kBookmarks},
};

}  // namespace modanalysis
