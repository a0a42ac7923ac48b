#include "host/forms/unlisted_fields.h"

#include <unordered_set>

#include "host/api/pdmodel.h"
#include "host/cos/signed_objects.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {
namespace {

// The signatures that no field is known to hold.
class OpenSignatures {
 public:
  explicit OpenSignatures(_t_PDDoc* document) {
    for (const CosObj object : cos::objectsWithByteRange(hostPDModel_DocGetCosDoc(document)))
      objects_.insert(keyOf(object));
  }
  bool areAllTaken() const { return objects_.empty(); }
  // Whether the field holds one of them, by reference or as a part of itself.
  bool take(CosObj field) {
    return objects_.erase(keyOf(entryOf(field, "V"_name))) + objects_.erase(keyOf(field)) > 0;
  }

 private:
  std::unordered_set<u64> objects_;
};

bool isSignedWidget(CosObj annot) {
  return nameOf(entryOf(annot, "Subtype"_name)) == "Widget"_name &&
         nameOf(entryOf(annot, "FT"_name)) == "Sig"_name && isDict(entryOf(annot, "V"_name));
}

std::unordered_set<u64> keysOf(const FieldTree& tree) {
  std::unordered_set<u64> keys;
  for (const FoundField& field : tree.fields) keys.insert(keyOf(field.dict));
  return keys;
}

// By its own type, or that of the fields above it.
bool isSignature(const FieldTree& tree, const FoundField& field) {
  const FoundField* holder = &field;
  while (holder->parent >= 0 && isNull(entryOf(holder->dict, "FT"_name)))
    holder = &tree.fields[static_cast<size_t>(holder->parent)];
  return nameOf(entryOf(holder->dict, "FT"_name)) == "Sig"_name;
}

}  // namespace

void UnlistedFields::addTo(FieldTree& tree) {
  if (!found_) found_ = search(tree);
  if (found_->empty()) return;
  const std::unordered_set<u64> listed = keysOf(tree);
  for (const CosObj field : *found_)
    if (!listed.contains(keyOf(field)) && requireDocument(document_).annotationPages.indexOf(field) >= 0)
      appendWidget(tree, field);
}

// Reads no page when the form accounts for all signatures, and else as many as it needs: that takes several
// times as long as all the rest when there are thousands.
std::vector<CosObj> UnlistedFields::search(const FieldTree& tree) const {
  OpenSignatures signatures(document_);
  for (const FoundField& field : tree.fields) {
    if (signatures.areAllTaken()) return {};
    // A text field could name a signature as its value, and so hide it.
    if (!isSignature(tree, field)) continue;
    signatures.take(field.dict);
    for (const CosObj widget : field.widgets) signatures.take(widget);
  }
  std::vector<CosObj> found;
  const std::unordered_set<u64> listed = keysOf(tree);
  // A parent that the form doesn't list either is none.
  const auto hasParent = [&](CosObj annot) { return listed.contains(keyOf(entryOf(annot, "Parent"_name))); };
  std::unordered_set<u64> lists;  // pages may share one
  PageTree& pages = requireDocument(document_).pages;
  for (i32 i = 0; !signatures.areAllTaken() && !isNull(pages.page(i)); ++i) {
    const CosObj annots = entryOf(pages.page(i), "Annots"_name);
    if (!lists.insert(keyOf(annots)).second) continue;
    for (i32 j = 0, count = lengthOf(annots); j < count; ++j)
      if (const CosObj annot = elementOf(annots, j);
          isSignedWidget(annot) && !hasParent(annot) && signatures.take(annot))
        found.push_back(annot);
  }
  return found;
}

}  // namespace host
