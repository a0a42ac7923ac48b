// Counts what may change a document's look after it was signed.
#include <map>
#include <set>
#include <string>

#include "host/api/core.h"
#include "host/api/extra.h"
#include "host/api/optional.h"
#include "host/api/pdmodel.h"
#include "host/core/provide.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/object_graph.h"

namespace host {
namespace {

// One row of the tables below: when the entry is met, the warning of that name is counted.
struct Finding {
  const char* entry;  // of the object, or the type of an action
  const char* warning;
};

constexpr Finding kActions[] = {
    {"JavaScript", "JavaScriptActions"}, {"Launch", "LaunchActions"},       {"URI", "URIActions"},
    {"Movie", "MovieActions"},           {"Sound", "SoundActions"},         {"Hide", "HideAnnotationActions"},
    {"GoToR", "GoToRemoteActions"},      {"Rendition", "RenditionActions"}, {"ImportData", "ImportData"},
};

// Settings of a graphics state that depend on the device.
constexpr Finding kDeviceSettings[] = {
    {"OP", "DevDepGS_OP"},   {"HT", "DevDepGS_HT"}, {"TR", "DevDepGS_TR"},
    {"UCR", "DevDepGS_UCR"}, {"BG", "DevDepGS_BG"}, {"FL", "DevDepGS_FL"},
};

// The constructor does the whole scan. It reads the object graph once, judges dictionaries and
// streams by their own entries, and then follows the links for what can't be told from an object
// alone.
class Scan {
 public:
  explicit Scan(CosObj root) {
    const ObjectGraph graph = readObjectGraph(root);
    for (size_t i = 0; i < graph.objects.size(); ++i) {
      const CosObj object = graph.objects[i];
      if (isDict(object))
        lookAtDict(object);
      else if (hostCos_ObjGetType(object) == kCosStream)
        lookAtStream(object);
    }
    // A graphics state needn't carry a Type, so it is found by the key of the dictionary that
    // holds it. Several resources may share that dictionary, which then comes up here once for
    // each link.
    for (const ObjectGraph::Link& link : graph.links)
      if (link.key == "ExtGState"_name) lookAtGraphicsStates(graph.objects[link.to]);
    add("OptionalContent", lengthOf(entryOf(entryOf(root, "OCProperties"_name), "OCGs"_name)));
  }

  const std::map<std::string, i32>& counts() const { return counts_; }

 private:
  // A count of zero leaves no entry, so the map stays empty when nothing was found.
  void add(const char* warning, i32 count = 1) {
    if (count > 0) counts_[warning] += count;
  }

  static bool has(CosObj object, Atom key) { return !isNull(entryOf(object, key)); }

  void lookAtDict(CosObj dict) {
    // The Type of an action is optional, so S alone decides: a dictionary with S /URI adds one to
    // URIActions, one with S /GoTo adds nothing.
    if (const Atom action = nameOf(entryOf(dict, "S"_name)); action != kNoAtom) {
      for (const Finding& finding : kActions)
        if (action == hostCore_AtomFromString(finding.entry)) add(finding.warning);
    }
    if (nameOf(entryOf(dict, "Type"_name)) == "Font"_name) lookAtFont(dict);
  }

  void lookAtFont(CosObj font) {
    const Atom subtype = nameOf(entryOf(font, "Subtype"_name));
    // The parts of a composite font come by themselves; the glyphs of the other kind are in the document.
    if (subtype == "Type0"_name || subtype == "Type3"_name) return;
    // The entry differs with the format of the font program; any of the three means that it is
    // embedded.
    const CosObj descriptor = entryOf(font, "FontDescriptor"_name);
    if (!has(descriptor, "FontFile"_name) && !has(descriptor, "FontFile2"_name) &&
        !has(descriptor, "FontFile3"_name))
      add("NonEmbeddedFonts");
  }

  // The tests are independent, so one stream can add to several counts. F means that its data is
  // in another file.
  void lookAtStream(CosObj stream) {
    if (has(stream, "F"_name)) add("ExternalStreams");
    if (has(stream, "Alternates"_name)) add("AlternateImages");
    if (has(stream, "Ref"_name)) add("ExternalRefXobjects");
    if (has(stream, "OPI"_name)) add("ExternalOPIdicts");
    if (nameOf(entryOf(stream, "Type"_name)) == "3D"_name) add("3DStream");
  }

  void lookAtGraphicsStates(CosObj states) {
    hostCos_ObjEnum(
        states,
        [](CosObj, CosObj state, void* data) -> HostBool {
          Scan& scan = *static_cast<Scan*>(data);
          // Counts a state once however many names or dictionaries lead to it. One with both OP
          // and HT still adds to two warnings.
          if (!scan.seenStates_.insert(keyOf(state)).second) return 1;
          for (const Finding& setting : kDeviceSettings)
            if (has(state, hostCore_AtomFromString(setting.entry))) scan.add(setting.warning);
          return 1;
        },
        this);
  }

  std::map<std::string, i32> counts_;
  std::set<u64> seenStates_;
};

_t_QSCabinet* docGetLegalWarnings(_t_PDDoc* document) {
  const Scan scan(hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document)));
  // Null tells the caller that there is nothing to warn of; a cabinet has at least one entry.
  if (scan.counts().empty()) return nullptr;
  _t_QSCabinet* cabinet = hostQSExtra_CabNew();
  for (const auto& [warning, count] : scan.counts()) hostQSExtra_CabPutInt(cabinet, warning.c_str(), count);
  return cabinet;
}

const Provided provided{{hostBrisvalePriv_DocGetLegalWarnings, docGetLegalWarnings}};

}  // namespace
}  // namespace host
