/*
 * Treats three kinds of font alike by asking which member is set. With m_sysFont it is an
 * installed font, with m_font a document's, and with neither a standard one known by its name.
 * Questions about a document's font go through a PDEFont that is made for the one call.
 */
#include "plugin/library/fonts/font_data.h"

#include "plugin/appearance/fonts/font_store.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/library/fonts/standard_families.h"

EditingObject<_t_PDEFont> FontData::CreatePDEFont() const {
  hostCoreTool_FontPrepareForEdit(hostPDModel_FontFromCosObj(m_font));
  return EditingObject<_t_PDEFont>(hostPDFEditWrite_FontCreateFromCosObj(m_font));
}

bool FontData::IsEmbedded() const {
  return isOfDocument() && hostPDFEditRead_FontIsEmbedded(CreatePDEFont().get());
}

PDSysFontAttrs FontData::attributes() const {
  constexpr i32 kByName = 1;
  _t_PDSysFont* const installed =
      isOfDocument() ? hostPDSysFont_FindForFont(CreatePDEFont().get(), kByName) : GetSysFont();
  return installed ? sysFontAttributes(installed) : PDSysFontAttrs();
}

const OSFontProperties& FontData::GetOSFontProperties() const {
  // The result is kept even when the host raised, so a document's font that can't be read isn't
  // tried again.
  if (m_props) return *m_props;
  OSFontProperties properties;
  if (m_sysFont)
    hostCoreTool_SysFontGetOSProperties(GetSysFont(), &properties);
  else if (isOfDocument())
    guard([&] { hostCoreTool_FontGetOSProperties(CreatePDEFont().get(), &properties, 1); }, swallow);
  else
    BaseFontGetOSFontProperties(m_name, &properties);
  return m_props.emplace(properties);
}

Atom FontData::GetResourceName() const {
  return m_sysFont ? FontGetAbbrevName(hostPDSysFont_GetNameAtom(GetSysFont())) : m_name;
}

Atom FontData::GetOrCreateFontInDR(CosObj store) const {
  const Atom name = GetResourceName();
  // A document's font already has its entry under m_name; the other kinds get one here if need be.
  if (!isOfDocument()) FontGetOrNew(store, name);
  return name;
}
