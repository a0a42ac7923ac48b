#include "host/forms/claimed_standards.h"

#include <string>
#include <string_view>
#include <utility>

#include "host/api/pdmodel.h"
#include "host/core/provide.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/content.h"

namespace host {
namespace {

// As an element or an attribute. The standards fix the prefixes, too.
i32 partIn(std::string_view metadata, std::string_view property) {
  for (size_t at = 0; (at = metadata.find(property, at)) != metadata.npos;) {
    at = metadata.find_first_not_of(" \t\r\n=>'\"", at + property.size());
    if (at != metadata.npos && metadata[at] > '0' && metadata[at] <= '9') return metadata[at] - '0';
  }
  return 0;
}

ClaimedStandards read(CosObj metadata) {
  try {
    std::string text = readStream(metadata);
    // All that is looked for is ASCII, which has nothing but zeros besides in UTF-16, in either order.
    std::erase(text, '\0');
    return {partIn(text, "pdfaid:part"), partIn(text, "pdfuaid:part")};
  } catch (const HostError&) {
    return {};  // nobody can read the claim
  }
}

i32 docGetArchivePart(_t_PDDoc* document) {
  return claimedStandardsOf(hostPDModel_DocGetCosDoc(document)).pdfA;
}

const Provided provided{{hostPDModel_DocGetArchivePart, docGetArchivePart}};

}  // namespace

// Every text that is drawn asks, so that the last answer is kept.
ClaimedStandards claimedStandardsOf(_t_CosDoc* document) {
  static CosObj last;
  static ClaimedStandards claimed;
  const CosObj metadata = entryOf(hostCos_DocGetRoot(document), "Metadata"_name);
  if (hostCos_ObjGetType(metadata) != kCosStream) return {};
  if (std::exchange(last, metadata) != metadata) claimed = read(metadata);
  return claimed;
}

}  // namespace host
