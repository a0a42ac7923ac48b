/*
 * Gets the names of installed fonts and searches the fonts by them. The searches walk with
 * forEachSysFont, whose callback returns true to go on and false to stop. Names for users are
 * asked of the host only while the font's platform data is held.
 */
#include "plugin/appearance/fonts/system_font_names.h"

#include "host/api/coretool.h"
#include "plugin/appearance/fonts/known_fonts.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/foundation/text/string_ids.h"

namespace {

// In the order of SysFontStyle.
constexpr StrIDS kFullNameFormats[] = {IDS_FONTNAME_NORMAL, IDS_FONTNAME_BOLD, IDS_FONTNAME_ITALIC,
                                       IDS_FONTNAME_BOLDITALIC};

// While it is held the system can be asked about the font. Null when it can't.
auto platformDataOf(_t_PDSysFont* font) {
  // An error in releasing must not leave the destructor that calls this. A null pointer isn't
  // released.
  const auto release = [font](void* data) {
    guard([&] { hostPDSysFont_ReleasePlatformData(font, data); }, swallow);
  };
  return std::unique_ptr<void, decltype(release)>(hostPDSysFont_AcquirePlatformData(font), release);
}

// A font that can't be read hides no other.
Atom otherName(Atom name, Atom PDSysFontAttrs::*from, Atom PDSysFontAttrs::*to) {
  // Stays the answer when no font matches, so callers get their own name back.
  Atom other = name;
  forEachSysFont([&](_t_PDSysFont* font) {
    const PDSysFontAttrs attributes = guard([&] { return sysFontAttributes(font); }, fail(PDSysFontAttrs()));
    if (attributes.*from != name) return true;
    other = attributes.*to;
    return false;
  });
  return other;
}

}  // namespace

std::string UINameFromPDSysFont(_t_PDSysFont* font) {
  CQSText name;
  UINameFromPDSysFontWithQSText(font, name);
  return name.isEmpty() ? "" : name.getString(nullptr, CQSText::kPlatform);
}

void UINameFromPDSysFontWithQSText(_t_PDSysFont* font, CQSText& text) {
  // Cleared first, so a font without platform data gives an empty text and not the caller's old
  // one.
  text = CQSText();
  if (const auto data = platformDataOf(font)) hostCoreTool_SysFontGetUIName(font, text);
}

void UIFullNameFromPDSysFont(_t_PDSysFont* font, CQSText& text) {
  CQSText name, fullName;
  UINameFromPDSysFontWithQSText(font, name);
  fullName.set(kFullNameFormats[StyleFromPDSysFont(font)]);
  // Here the caller's text stays as it was when there is no name, unlike with the short name.
  if (name.isEmpty() || fullName.isEmpty()) return;
  // A format "%s Bold" would turn "Name" into "Name Bold".
  fullName.replace("%s", name);
  text = std::move(fullName);
}

void UINameCQSTextFromPDSysFont(_t_PDSysFont* font, CQSText& text, bool shortName) {
  const auto data = platformDataOf(font);
  if (!data) return;
  if (shortName)
    UINameFromPDSysFontWithQSText(font, text);
  else
    UIFullNameFromPDSysFont(font, text);
}

bool FontEnumSysFonts(FontEnumProc procedure, Atom clientData) {
  bool goesOn = true;
  forEachSysFont([&](_t_PDSysFont* font) {
    CQSText fullName;
    UIFullNameFromPDSysFont(font, fullName);
    // A font without a full name is passed over, and the walk goes on.
    if (!fullName.isEmpty()) goesOn = procedure(hostPDSysFont_GetNameAtom(font), fullName, clientData);
    return goesOn;
  });
  return goesOn;
}

bool FindFont(Atom name, const _t_QSTextRec*, Atom wanted) { return name != wanted; }

bool CanAuthorWithFont(Atom name) {
  const Atom abbreviation = FontGetAbbrevName(name);
  // FindFont answers false at the wanted font, which stops the walk, so a false result means that
  // it is installed. The tables are asked first and spare known fonts the walk.
  return isBase14(abbreviation) || isBaseCID(abbreviation) || !FontEnumSysFonts(FindFont, abbreviation);
}

Atom EnsurePSNameForFont(Atom name) {
  return otherName(name, &PDSysFontAttrs::name, &PDSysFontAttrs::psName);
}

Atom EnsurePDSysFontNameForFont(Atom psName) {
  return otherName(psName, &PDSysFontAttrs::psName, &PDSysFontAttrs::name);
}
