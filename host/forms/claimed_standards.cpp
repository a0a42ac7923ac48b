#include "host/forms/claimed_standards.h"

#include <cmath>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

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

// Colorants of the device that the whole document is meant for; 0 if it names none.
i32 intendedColorants(_t_CosDoc* document) {
  const CosObj intents = entryOf(hostCos_DocGetRoot(document), "OutputIntents"_name);
  for (i32 i = 0; i < lengthOf(intents); ++i)
    if (const CosObj intent = elementOf(intents, i); nameOf(entryOf(intent, "S"_name)) == "GTS_PDFA1"_name)
      return integerOf(entryOf(entryOf(intent, "DestOutputProfile"_name), "N"_name)).value_or(0);
  return 0;
}

CosObj ensureDict(CosObj holder, Atom key) {
  CosObj dict = entryOf(holder, key);
  if (!isDict(dict)) {
    dict = hostCos_NewDict(hostCos_ObjGetDoc(holder), 0, 1);
    hostCos_DictPut(holder, key, dict);
  }
  return dict;
}

QSFixed fixed(double number) { return saturated(std::llround(number * 65536)); }

CosObj newNumbers(_t_CosDoc* document, std::initializer_list<double> numbers) {
  const CosObj array = hostCos_NewArray(document, 0, static_cast<i32>(numbers.size()));
  for (i32 i = 0; const double number : numbers)
    hostCos_ArrayPut(array, i++, hostCos_NewFixed(document, 0, fixed(number)));
  return array;
}

CosObj newColourSpace(_t_CosDoc* document, Atom family, CosObj traits) {
  const CosObj space = hostCos_NewArray(document, 0, 2);
  hostCos_ArrayPut(space, 0, hostCos_NewName(document, 0, family));
  hostCos_ArrayPut(space, 1, traits);
  return space;
}

// As sRGB, which is what viewers take the colours of a device for.
CosObj newRgb(_t_CosDoc* document) {
  const CosObj traits = hostCos_NewDict(document, 0, 3);
  hostCos_DictPut(traits, "WhitePoint"_name, newNumbers(document, {0.9505, 1, 1.089}));
  hostCos_DictPut(traits, "Gamma"_name, newNumbers(document, {2.2, 2.2, 2.2}));
  hostCos_DictPut(
      traits, "Matrix"_name,
      newNumbers(document, {0.4124, 0.2126, 0.0193, 0.3576, 0.7152, 0.1192, 0.1805, 0.0722, 0.9505}));
  return newColourSpace(document, "CalRGB"_name, traits);
}

// Viewers fit any white to that of the screen, but poppler tints grey unless all three numbers are the same.
CosObj newGrey(_t_CosDoc* document) {
  const CosObj traits = hostCos_NewDict(document, 0, 2);
  hostCos_DictPut(traits, "WhitePoint"_name, newNumbers(document, {1, 1, 1}));
  hostCos_DictPut(traits, "Gamma"_name, hostCos_NewFixed(document, 0, fixed(2.2)));
  return newColourSpace(document, "CalGray"_name, traits);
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

void defineDeviceColours(CosObj newForm) {
  constexpr i32 kRgb = 3;
  _t_CosDoc* const document = hostCos_ObjGetDoc(newForm);
  if (!claimedStandardsOf(document).pdfA) return;
  const i32 colorants = intendedColorants(document);
  if (colorants == kRgb) return;
  for (std::vector<CosObj> forms{newForm}; !forms.empty();) {
    const CosObj form = forms.back();
    forms.pop_back();
    if (nameOf(entryOf(form, "Subtype"_name)) != "Form"_name) continue;
    const CosObj resources = ensureDict(form, "Resources"_name);
    const CosObj spaces = ensureDict(resources, "ColorSpace"_name);
    if (hostCos_DictKnown(spaces, "DefaultRGB"_name)) continue;  // it was here before
    hostCos_DictPut(spaces, "DefaultRGB"_name, newRgb(document));
    if (!colorants) hostCos_DictPut(spaces, "DefaultGray"_name, newGrey(document));
    hostCos_ObjEnum(
        entryOf(resources, "XObject"_name),
        [](CosObj, CosObj drawn, void* found) -> HostBool {
          static_cast<std::vector<CosObj>*>(found)->push_back(drawn);
          return 1;
        },
        &forms);
  }
}

}  // namespace host
