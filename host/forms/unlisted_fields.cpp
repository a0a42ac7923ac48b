#include "host/forms/unlisted_fields.h"

#include <unordered_set>

#include "host/api/pdmodel.h"
#include "host/cos/signature_gaps.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {
namespace {

// Each signature is known by the gap in which it stands, whatever object holds it.
class Gaps {
 public:
  explicit Gaps(_t_PDDoc* document) : open_(cos::signatureGaps(hostPDModel_DocGetCosDoc(document))) {}
  // Whether some field shows the signature in each of them.
  bool areAllTaken() const { return open_.empty(); }
  // False when there is nothing to show, or another field shows it already.
  bool take(CosObj signature) {
    if (isNull(entryOf(signature, "Contents"_name))) return false;
    const std::optional<i32> gap = integerOf(elementOf(entryOf(signature, "ByteRange"_name), 1));
    if (!gap) return true;
    open_.erase(*gap);
    return taken_.insert(*gap).second;
  }

 private:
  std::unordered_set<i64> open_, taken_;
};

std::unordered_set<u64> keysOf(const FieldTree& tree) {
  std::unordered_set<u64> keys;
  for (const FoundField& field : tree.fields) {
    keys.insert(keyOf(field.dict));
    for (const CosObj widget : field.widgets) keys.insert(keyOf(widget));
  }
  return keys;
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
  Gaps gaps(document_);
  for (const FoundField& field : tree.fields) {
    if (gaps.areAllTaken()) return {};
    gaps.take(signatureOf(field.dict));
  }
  std::vector<CosObj> found;
  const std::unordered_set<u64> listed = keysOf(tree);
  std::unordered_set<u64> lists;  // pages may share one
  PageTree& pages = requireDocument(document_).pages;
  for (i32 i = 0; !gaps.areAllTaken() && !isNull(pages.page(i)); ++i) {
    const CosObj annots = entryOf(pages.page(i), "Annots"_name);
    if (!lists.insert(keyOf(annots)).second) continue;
    for (i32 j = 0, count = lengthOf(annots); j < count; ++j) {
      const CosObj annot = elementOf(annots, j);
      if (nameOf(entryOf(annot, "Subtype"_name)) == "Widget"_name && !listed.contains(keyOf(annot)) &&
          gaps.take(signatureOf(annot)))
        found.push_back(annot);
    }
  }
  return found;
}

}  // namespace host
