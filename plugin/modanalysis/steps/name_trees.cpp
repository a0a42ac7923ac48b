#include "plugin/modanalysis/steps/name_trees.h"

#include <map>
#include <string>

namespace modanalysis {
namespace {

struct Named {
  std::string name;
  CCosObj value;
};

// In the order of the tree. A name may stand there twice.
std::vector<Named> entriesOf(const Revision& revision, Atom tree) {
  std::vector<Named> entries;
  const auto collect = [](CosObj key, CosObj value, void* entries) -> HostBool {
    static_cast<std::vector<Named>*>(entries)->push_back({std::string(CCosString(key).value()), value});
    return 1;
  };
  enumNameTree(revision.document, tree, collect, &entries);
  return entries;
}

// Direct file specifications have no number, and go by their name.
std::pair<u32, std::string> keyOf(const Named& file) {
  return {CPDFObjID(file.value).objectNumber, file.value.isIndirect() ? "" : file.name};
}

}  // namespace

bool CompareNamesDicts(Analysis& analysis) {
  const CosObj now = analysis.current.names, before = analysis.revision.names;
  if (analysis.isListing()) CompareFileAttachments(analysis);
  bool isSame = CompareNamedJS(analysis);
  const auto compare = [&](Keys keys, bool skipKeys, DocumentChange change) {
    if (analysis.comparison.CompareDirect(now, before, keys, skipKeys, Compared::kLinked)) return;
    analysis.records.AddDocumentChange(change, now);
    isSame = false;
  };
  compare({EmbeddedFiles_K}, false, DocumentChange::kAttachments);
  compare({AP_K, JavaScript_K, EmbeddedFiles_K}, true, DocumentChange::kNameTrees);
  if (!isSame) return false;
  analysis.sets.examine(now);
  analysis.sets.settle({}, before);
  return true;
}

bool CompareNamedJS(Analysis& analysis) {
  const CosObj now = analysis.current.names;
  const bool isSame = analysis.comparison.CompareDirect(now, analysis.revision.names, {JavaScript_K}, false,
                                                        Compared::kLinked);
  if (!isSame) analysis.records.AddDocumentChange(DocumentChange::kScripts, entryOf(now, JavaScript_K));
  return isSame;
}

void CompareFileAttachments(Analysis& analysis) {
  std::multimap<std::pair<u32, std::string>, CosObj> signedFiles;
  for (const Named& file : entriesOf(analysis.revision, EmbeddedFiles_K))
    signedFiles.emplace(keyOf(file), file.value);
  for (const Named& file : entriesOf(analysis.current, EmbeddedFiles_K)) {
    const auto [before, end] = signedFiles.equal_range(keyOf(file));
    if (before == end) {
      analysis.records.AddFileAttachmentModDetails(file.value, kModCreated);
      continue;
    }
    if (!analysis.comparison.CompareDirect(file.value, before->second, Compared::kLinked))
      analysis.records.AddFileAttachmentModDetails(file.value, kModModified);
    signedFiles.erase(before);
  }
  for (const auto& [key, file] : signedFiles) analysis.records.AddFileAttachmentModDetails(file, kModDeleted);
}

}  // namespace modanalysis
