#include "plugin/library/fonts/font_data.h"

#include "plugin/appearance/fonts/font_store.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/library/fonts/standard_families.h"

EditingObject<_t_PDEFont> FontData::CreatePDEFont() const {
  const CosObj dict = FontGet(FontGetDefaultStore(m_cosDoc), m_name);
  hostCoreTool_FontPrepareForEdit(hostPDModel_FontFromCosObj(dict));
  return EditingObject<_t_PDEFont>(hostPDFEditWrite_FontCreateFromCosObj(dict));
}

bool FontData::IsEmbedded() const {
  return m_cosDoc && hostPDFEditRead_FontIsEmbedded(CreatePDEFont().get());
}

PDSysFontAttrs FontData::attributes() const {
  constexpr i32 kByName = 1;
  _t_PDSysFont* const installed =
      m_cosDoc ? hostPDSysFont_FindForFont(CreatePDEFont().get(), kByName) : GetSysFont();
  return installed ? sysFontAttributes(installed) : PDSysFontAttrs();
}

const OSFontProperties& FontData::GetOSFontProperties() const {
  if (m_props) return *m_props;
  OSFontProperties properties;
  if (m_sysFont)
    hostCoreTool_SysFontGetOSProperties(GetSysFont(), &properties);
  else if (m_cosDoc)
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
  if (!m_cosDoc) FontGetOrNew(store, name);
  return name;
}
