// What counts of form fields. The value is asked for apart, and the flags that a lock sets are left out, so
// that filling in and signing leave the rest of a digest as it is.
#include <string_view>

#include "host/api/forms.h"
#include "host/api/xfa.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/mdp/digest/action_validity.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/mdp/digest/object_digest.h"

namespace {

constexpr i32 kFieldFlags = 1;
constexpr u32 kReadOnlyField = 0x1, kReadOnlyOrLockedWidget = 0xC0;

// The bytes behind the last period of the full name, without a byte order mark.
std::string_view terminalNameOf(CPDField* field) {
  const char* const bytes = hostQuenForm_FieldGetName(field);
  std::string_view name(bytes, static_cast<size_t>(miStrlen(bytes)));
  if (!name.starts_with("\xFE\xFF")) return name.substr(name.rfind('.') + 1);
  size_t start = 2;
  for (size_t i = start; i + 1 < name.size(); i += 2)
    if (name[i] == '\0' && name[i + 1] == '.') start = i + 2;
  return name.substr(start);
}

void feedXFAData(_t_PDDoc* document, CPDField* field, DigestFeed& into) {
  void* bytes = nullptr;
  i32 length = 0;
  hostXFA_DocGetFieldData(document, field, 1, &bytes, &length);
  into.add(HostBlock<void>(bytes).get(), length);
}

}  // namespace

HashRec CVeraneHash::HashFieldAnnot(CosObj widget) {
  return digestOnce(widget, [&](DigestFeed& digest) {
    CPDField* const field = hostQuenForm_FieldFromCosObj(widget);
    const CCosDict dict = hostQuenForm_FieldGetCosObj(field);
    const bool withValue = ShouldHash(dict, kHashField, kHashSubValue);
    if (withValue && isXFASelected()) feedXFAData(m_document, field, digest);
    digest.HashString(terminalNameOf(field));
    for (const Atom inherited : {Atom{FT_K}, Atom{DV_K}})
      HashObjPriv(GetInheritedValue(dict, inherited), digest);
    if (withValue) {
      hashValues(dict, {I_K}, digest);
      HashObjPriv(hostQuenForm_FieldGetValue(field), digest);
    }

    const CosObj action = GetInheritedValue(widget, A_K), triggers = GetInheritedValue(widget, AA_K);
    if (action != CosObj()) digest.add(HashAction(action));
    if (PDFieldAdditionalActionIsValid(triggers)) digest.add(HashAdditionalAction(triggers));

    digest.HashInteger(static_cast<i32>(hostQuenForm_FieldGetFlags(field, kFieldFlags) & ~kReadOnlyField));
    digest.HashInteger(static_cast<i32>(hostPDModel_AnnotGetFlags(widget) & ~kReadOnlyOrLockedWidget));
    hashValues(dict, {Lock_K, SV_K}, digest);
  });
}

HashRec CVeraneHash::HashField(CPDField* field) {
  const CCosDict dict = hostQuenForm_FieldGetCosObj(field);
  return digestAround(dict, [&](DigestFeed& digest) {
    if (dict.known(Subtype_K)) return digest.add(HashFieldAnnot(dict));
    // The first widget stands for the field; the others add only what is their own.
    const CCosArray widgets = arrayOf(dict, Kids_K);
    digest.add(HashFieldAnnot(widgets.get(0)));
    for (i32 i = 1; i < widgets.size(); ++i)
      if (!isName(entryOf(widgets.get(i), Subtype_K), Popup_K)) digest.add(HashAnnot(widgets.get(i)));
  });
}

HashRec CVeraneHash::HashQuenFormResource(CCosDict resources) {
  return digestOnce(resources, [&](DigestFeed& digest) {
    for (const auto& [key, value] : sortedEntriesOf(resources)) {
      digest.HashScalar(key);
      HashObjPriv(value, digest);
    }
  });
}
