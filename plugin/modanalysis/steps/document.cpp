#include "plugin/modanalysis/steps/document.h"

#include <algorithm>

#include "host/api/xfa.h"

namespace modanalysis {
namespace {

bool comparePermissions(Analysis& analysis) {
  const CCosObj now = entryOf(analysis.current.catalog, Perms_K),
                before = entryOf(analysis.revision.catalog, Perms_K);
  if (isNull(now) != isNull(before) ||
      !analysis.comparison.CompareDirect(now, before, {DocMDP_K}, false, Compared::kValue))
    return false;
  analysis.sets.settle({}, before);
  return true;
}

// A save may write the dictionary under a new number, and free the old one.
void accept(Analysis& analysis, CosObj now, CosObj before) {
  analysis.sets.examine(now);
  analysis.sets.settle({}, before);
}

miBasicString templateOf(_t_PDDoc* document) {
  constexpr i32 kTemplatePacket = 3;
  void* data = nullptr;
  i32 length = 0;
  hostXFA_DocGetPacket(document, kTemplatePacket, &data, &length);
  const HostBlock<char> block(static_cast<char*>(data));
  return block ? miBasicString(block.get(), static_cast<size_t>(length)) : miBasicString();
}

// /XFA holds one stream, or names and streams in turn.
std::vector<CCosObj> packetsBesideData(CosObj form) {
  std::vector<CCosObj> packets = oneOrMany(entryOf(form, XFA_K));
  for (auto name = packets.begin(); packets.end() - name >= 2; name += 2) {
    if (CCosString(*name).value() != "datasets") continue;
    packets.erase(name, name + 2);
    break;
  }
  return packets;
}

bool haveSameXFA(Analysis& analysis) {
  const Revision &current = analysis.current, &revision = analysis.revision;
  if (gXFAHFT) {
    const bool hasXFA = hostXFA_DocHasXFA(current.document);
    if (hasXFA != static_cast<bool>(hostXFA_DocHasXFA(revision.document))) return false;
    return !hasXFA || haveSameXFATemplate(current.document, revision.document);
  }
  return has(current.form, XFA_K) == has(revision.form, XFA_K) &&
         std::ranges::equal(packetsBesideData(current.form), packetsBesideData(revision.form),
                            [&](CosObj now, CosObj before) {
                              return analysis.comparison.CompareDirect(now, before, Compared::kExact);
                            });
}

}  // namespace

bool CompareCatalogs(Analysis& analysis) {
  const CosObj now = analysis.current.catalog, before = analysis.revision.catalog;
  bool isSame = true;
  for (const CatalogEntry& entry : kCatalogEntries) {
    const Atom key = hostCore_AtomFromString(entry.key);
    if (analysis.comparison.CompareDirect(now, before, {key}, false, entry.how)) continue;
    analysis.records.AddDocumentChange(entry.change, entryOf(now, key));
    isSame = false;
  }
  const ObjectKind kind = analysis.permissions.allowFormFill ? ObjectKind::kCatalog : ObjectKind::kFrozen;
  if (!analysis.allowedKeys.coverAllDifferences(kind, now, before)) {
    analysis.records.AddDocumentChange(DocumentChange::kSettings, now);
    isSame = false;
  }
  if (!analysis.isListing())
    isSame = isSame && analysis.comparison.CompareDirect(now, before, {Legal_K}, false, Compared::kPlain) &&
             comparePermissions(analysis);
  if (isSame) accept(analysis, now, before);
  return isSame;
}

bool CompareQuenFormDict(Analysis& analysis) {
  const CosObj now = analysis.current.form, before = analysis.revision.form;
  const auto isGainedOrKept = [&](Atom key, Compared how) {
    return !has(before, key) ||
           analysis.comparison.CompareDirect(entryOf(now, key), entryOf(before, key), how);
  };
  const bool isSame = analysis.allowedKeys.coverAllDifferences(ObjectKind::kForm, now, before) &&
                      isGainedOrKept(DA_K, Compared::kExact) &&
                      isGainedOrKept(DR_K, Compared::kFormResources);
  if (isSame)
    accept(analysis, now, before);
  else
    analysis.records.AddDocumentChange(DocumentChange::kFormSettings, now);
  return isSame;
}

bool CompareXFA(Analysis& analysis) {
  const bool hasNewData = !analysis.comparison.CompareDirect(analysis.current.form, analysis.revision.form,
                                                             {XFA_K}, false, Compared::kExact);
  if (!haveSameXFA(analysis) || (hasNewData && !analysis.permissions.allowFormFill)) {
    analysis.records.AddDocumentChange(DocumentChange::kXFA);
    return false;
  }
  // Some viewers make the pages of such a document from the data.
  const CCosBoolean needsRendering = entryOf(analysis.current.catalog, NeedsRendering_K);
  if (hasNewData && needsRendering.getType() == kCosBoolean && needsRendering.value())
    hostCore_Raise(kErrFailed);
  // Filling in replaces the data.
  analysis.sets.settleDeletedBelow(entryOf(analysis.revision.form, XFA_K));
  return true;
}

bool isDynamicXFA(_t_PDDoc* document) { return gXFAHFT && hostXFA_DocIsDynamic(document); }

bool haveSameXFATemplate(_t_PDDoc* document, _t_PDDoc* signedCopy) {
  return templateOf(document) == templateOf(signedCopy);
}

}  // namespace modanalysis
