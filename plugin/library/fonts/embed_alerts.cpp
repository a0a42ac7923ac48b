/*
 * Decides whether fonts need a warning about embedding, and shows it. The CanEmbedAlertInfo
 * functions do the first for one system font, a list or a vector of descriptions, and fill in the
 * message and the flags when they answer false. The ShowEmbedAlertFor functions go through
 * warnUnless, which passes the result to ShowEmbedAlert. The user's choice not to be asked again
 * is kept by the host, under one key for symbolic fonts and one for the rest.
 */
#include "plugin/library/fonts/embed_alerts.h"

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/foundation/values/agg_cabinet.h"
#include "plugin/library/fonts/css_matching.h"
#include "plugin/library/fonts/font_manager.h"

namespace {

const char* keyOf(bool symbolic) {
  return symbolic ? "Common:FontEmbedSymbolicAlert" : "Common:FontEmbedAlert";
}
bool isSwitchedOff(bool symbolic) { return hostQuenView_AlertGetSavedReturnValue(keyOf(symbolic)) != 0; }

// Skips the check when both warnings are off, since it could show nothing. With one of them off it
// has to run, because only its result tells which warning applies; ShowEmbedAlert then looks at
// that one. The fonts are passed on in the order of the check's leading parameters.
template <class CanEmbed, class... Fonts>
void warnUnless(CanEmbed canEmbed, _t_QVDoc* parent, const Fonts&... fonts) {
  if (isSwitchedOff(false) && isSwitchedOff(true)) return;
  const CQSText message;
  bool symbolic = false, several = false;
  if (!canEmbed(fonts..., message, &symbolic, &several)) ShowEmbedAlert(parent, message, symbolic);
}

}  // namespace

// The parameters stay in the object after the call, and that is where isBoxTicked finds the state
// of the check box.
i32 CQVAlert::IDisplayOld(i32 icon, u16 buttonSet, const _t_QSTextRec* message, const _t_QSTextRec* label1,
                          const _t_QSTextRec* label2, const _t_QSTextRec* label3, bool beep) {
  m_params.icon = icon;
  m_params.buttonSet = buttonSet;
  m_params.message = message;
  m_params.button[0].label = label1;
  m_params.button[1].label = label2;
  m_params.button[2].label = label3;
  m_params.beep = beep;
  m_params.checkBoxShown = 1;
  return guard([&] { return hostQuenView_AlertWithParams(&m_params); }, fail(0));
}

void AlertMessageForFontEmbed(_t_QSTextRec* message, bool symbolic, bool several) {
  // Rows are one font and several, columns ordinary and symbolic: several fonts with a symbolic
  // one among them give 19.
  constexpr i32 kMessages[2][2] = {{13, 15}, {17, 19}};
  hostQuenViewUserInterface_ShowBuiltInMessage(message, kMessages[several][symbolic]);
}

// --- whether a warning is due ---

bool CanEmbedAlertInfoForSysFont(_t_PDSysFont* font, _t_QSTextRec* message, bool* symbolic, bool* several) {
  if (LegalToEmbedThisSysFont(font, kEmbedForEditing)) return true;
  *several = false;
  *symbolic = SysFontIsSymbolic(font);
  AlertMessageForFontEmbed(message, *symbolic, *several);
  return false;
}

bool CanEmbedAlertInfoForCAgg(const CAgg& fonts, CosObj store, _t_QSTextRec* message, bool* symbolic,
                              bool* several) {
  // The flags come from the font manager here, and the message is chosen by them.
  if (CFontManager::CanEmbedFonts(fonts, store, symbolic, several)) return true;
  AlertMessageForFontEmbed(message, *symbolic, *several);
  return false;
}

bool CanEmbedAlertInfoForQSCab(_t_QSCabinet* fonts, CosObj store, _t_QSTextRec* message, bool* symbolic,
                               bool* several) {
  CAgg list;
  QSCab2CAgg(list, fonts);
  return CanEmbedAlertInfoForCAgg(list, store, message, symbolic, several);
}

bool CanEmbedAlertInfoForVector(miVector<CSSFontData>& fonts, CosObj store, _t_QSTextRec* message,
                                bool* symbolic, bool* several) {
  // Nothing to check, so the flags and the message stay as they were.
  if (fonts.empty()) return true;
  *several = fonts.size() > 1;
  // Has to come before the loop: the search sets m_needsEmbedAlert, and the resource names asked
  // for below come from the fonts it makes.
  FontGetOrNewFromCSSFontProperties(store, fonts);
  *symbolic = false;
  bool isDue = false;
  // One refused symbolic font is enough for the symbolic wording, even if the other refused ones
  // are ordinary. Symbolic fonts that need no alert don't count.
  for (const CSSFontData& font : fonts) {
    isDue |= font.m_needsEmbedAlert;
    *symbolic |= font.m_needsEmbedAlert && FontIsSymbolic(font.getResourceName());
  }
  if (isDue) AlertMessageForFontEmbed(message, *symbolic, *several);
  return !isDue;
}

// --- showing it ---

void ShowEmbedAlertForSysFont(_t_PDSysFont* font, _t_QVDoc* parent) {
  warnUnless(CanEmbedAlertInfoForSysFont, parent, font);
}
void ShowEmbedAlertForCAgg(const CAgg& fonts, _t_QVDoc* parent, CosObj store) {
  warnUnless(CanEmbedAlertInfoForCAgg, parent, fonts, store);
}
void ShowEmbedAlertForQSCab(_t_QSCabinet* fonts, _t_QVDoc* parent, CosObj store) {
  warnUnless(CanEmbedAlertInfoForQSCab, parent, fonts, store);
}

void ShowEmbedAlert(_t_QVDoc* parent, const _t_QSTextRec* message, bool symbolic) {
  constexpr i32 kRejectedIcon = 2;
  constexpr u16 kOnlyOK = 1;
  if (isSwitchedOff(symbolic)) return;
  CQVAlert alert(parent);
  const i32 button = alert.IDisplayOld(kRejectedIcon, kOnlyOK, message, nullptr, nullptr, nullptr, false);
  // Zero means that the host raised and the user answered nothing, so the box is not looked at.
  // Any saved value but 0 counts as switched off.
  if (button && alert.isBoxTicked()) hostQuenView_AlertSetSavedReturnValue(keyOf(symbolic), 1);
}
