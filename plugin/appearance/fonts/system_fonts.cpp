/*
 * Looks through the installed fonts by means of the host's font table, finds one by name, and
 * judges from its attributes whether it is symbolic and may be embedded. A search runs as a
 * callback of the host, which leaves its match in a record that the caller holds on the stack. The
 * walks and the lookup by name first check that the table is valid. Reading the attributes or the
 * style of a handle has no such check, so the caller must have made it.
 */
#include "plugin/appearance/fonts/system_fonts.h"

#include "host/api/coretool.h"
#include "host/api/support.h"
#include "plugin/appearance/fonts/known_fonts.h"

bool hasSysFonts() { return hostQuenSupport_TableIsValid(gPDSysFontHFT); }

void forEachSysFont(std::function<bool(_t_PDSysFont*)> visit) {
  if (!hasSysFonts()) return;
  // Captures nothing, so that it converts to the plain function pointer the host wants; the
  // visitor itself travels as the data pointer.
  const auto callVisit = [](_t_PDSysFont* font, void* data) -> HostBool {
    return (*static_cast<decltype(visit)*>(data))(font);
  };
  hostPDSysFont_EnumSysFonts(callVisit, &visit);
}

HostBool FontNewTrySysFontsEnumProc(_t_PDSysFont* font, void* data) {
  SysFontSearch& search = *static_cast<SysFontSearch*>(data);
  const Atom name =
      search.matchByPostScriptName ? sysFontAttributes(font).psName : hostPDSysFont_GetNameAtom(font);
  if (name != search.name) return 1;
  if (search.type != kNoAtom && sysFontAttributes(font).type != search.type) return 1;
  // The handle is the host's, so the search takes a reference of its own before it keeps the font
  // beyond the walk.
  hostPDFEditRead_ObjectAcquire(font);
  search.found.reset(font);
  return 0;
}

EditingObject<_t_PDSysFont> findSysFont(Atom name, bool matchByPostScriptName, Atom type) {
  SysFontSearch search{.name = name, .matchByPostScriptName = matchByPostScriptName, .type = type};
  if (hasSysFonts()) hostPDSysFont_EnumSysFonts(FontNewTrySysFontsEnumProc, &search);
  return std::move(search.found);
}

PDSysFontAttrs sysFontAttributes(_t_PDSysFont* font) {
  PDSysFontAttrs attributes;
  hostPDSysFont_GetAttrs(font, &attributes, sizeof attributes);
  return attributes;
}

SysFontStyle StyleFromPDSysFont(_t_PDSysFont* font) {
  const i32 style = hostCoreTool_SysFontGetStyle(font);
  // A style outside 1 to 3, be it 0 or a negative number, counts as regular, so the cast yields
  // declared values only.
  return style >= kBoldStyle && style <= kBoldItalicStyle ? static_cast<SysFontStyle>(style) : kRegularStyle;
}

bool SysFontIsSymbolic(_t_PDSysFont* font) { return sysFontAttributes(font).flags & kSysFontSymbolic; }

bool FontIsSymbolic(Atom name) {
  constexpr i32 kByName = 1;
  const Atom abbreviation = FontGetAbbrevName(name);
  if (!hasSysFonts() || isBase14(abbreviation) || isBaseCID(abbreviation)) return false;
  const PDSysFontAttrs wanted{.name = name};
  _t_PDSysFont* const font = hostPDSysFont_FindByAttrs(&wanted, sizeof wanted, kByName);
  return font && SysFontIsSymbolic(font);
}

bool LegalToEmbedThisSysFont(_t_PDSysFont* font, i32 usage) {
  // Without the table no restriction can be read, and the answer is yes.
  if (!hasSysFonts()) return true;
  const u32 restrictions = sysFontAttributes(font).embedding;
  // Forbidden wins whatever the usage: flags of 3 refuse even a document that is only read, flags
  // of 2 refuse usage 1 alone.
  if (restrictions & kEmbeddingForbidden) return false;
  return !(restrictions & kEmbeddingRestricted) || usage != kEmbedForEditing;
}
