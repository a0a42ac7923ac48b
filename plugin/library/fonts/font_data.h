// One font in the font manager's catalogues: a standard font, one of the system, or one of a document's
// store.
#pragma once

#include <optional>

#include "plugin/foundation/cos/editing_object.h"
#include "plugin/library/fonts/css_font_data.h"

class FontData {
 public:
  explicit FontData(Atom abbreviation) : m_name(abbreviation) {}
  explicit FontData(std::shared_ptr<_t_PDSysFont> font) : m_sysFont(std::move(font)) {}
  // By this name in the store.
  FontData(Atom name, CosObj font) : m_name(name), m_font(font) {}

  // Null for the other kinds.
  _t_PDSysFont* GetSysFont() const { return m_sysFont.get(); }
  CosObj GetCosObj() const { return m_font; }
  // Of a document's font only.
  EditingObject<_t_PDEFont> CreatePDEFont() const;
  bool IsEmbedded() const;

  // The SysFontRestriction and SysFontFlag bits of the font as it is installed; 0 for one that isn't.
  u32 GetPermissions() const { return attributes().embedding; }
  u32 GetFlags() const { return attributes().flags; }
  // Read once. Those of a document's font that can't be read are empty.
  const OSFontProperties& GetOSFontProperties() const;

  // What a store calls it.
  Atom GetResourceName() const;
  Atom GetOrCreateFontInDR(CosObj store) const;

 private:
  bool isOfDocument() const { return m_font != CosObj(); }
  PDSysFontAttrs attributes() const;

  Atom m_name = kNoAtom;
  std::shared_ptr<_t_PDSysFont> m_sysFont;
  CosObj m_font;
  mutable std::optional<OSFontProperties> m_props;
};
