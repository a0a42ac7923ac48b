// The application's catalogues of fonts by family: the standard ones, the system's, and those of each
// document that somebody has asked about. Every question begins the manager and completes its catalogues; a
// description's family is its first one. Errors of the host pass through.
#pragma once

#include "plugin/library/fonts/font_data.h"

class CFontManager {
 public:
  CFontManager() = delete;

  // --- the catalogues ---

  // The system's fonts are entered in idle time, four at a call. It ends with the application.
  static void Init();
  static void Term();
  // The same once the application has started; for kNotifyAppInitialised.
  static void FM_AppInit(void*);
  // Enters those that are left at once.
  static void LoadNames();
  // With all fonts entered, each further call reads the properties of one family ahead.
  static void FM_IdleProc(void*);

  // Adds the fonts of its form's store that are new. Saving loads it anew, closing removes it.
  static void LoadDoc(_t_PDDoc* document) { LoadDoc(hostPDModel_DocGetCosDoc(document)); }
  static void LoadDoc(_t_CosDoc* document);
  // Whether it was there.
  static bool RemoveDoc(_t_PDDoc* document);

  // --- giving descriptions a font, which is in their store afterwards ---

  // One of the document, a standard one, one of the system, else one for the script. Without `anyDocFont` an
  // embedded font whose licence restricts that isn't used.
  static void GetOrCreateMatchingFont(CSSFontData& description, bool reload, bool anyDocFont);
  static void GetOrCreateFonts(std::span<CSSFontData> descriptions, bool anyDocFont);
  // Gives it a fallback that has its script, else with `useDefault` Helvetica, and answers its resource name;
  // kNoAtom for none.
  static Atom GetFontForScript(CSSFontData& description, bool useDefault);

  // --- about the font that a description means ---

  // Null when there is none. Good until the catalogues change.
  static const FontData* GetMatchingFontData(CSSFontData description, bool reload);
  // Fills as much as the record's size takes; nothing without such a font.
  static void GetOSFontProperties(const CSSFontData& description, OSFontProperties* out);
  // 0 without one.
  static u32 GetPermissions(const CSSFontData& description);
  static u32 GetFlags(const CSSFontData& description);
  // True without one.
  static bool CanEmbedFont(const CSSFontData& description, bool* symbolic);
  // Whether all of a list of descriptions may be embedded, one that may not is symbolic, and there are
  // several.
  static bool CanEmbedFonts(CAgg descriptions, CosObj store, bool* symbolic, bool* plural);

  // Whether the files of an East Asian script are there. The host is asked once to fetch those that aren't.
  static bool CheckRequiredResources(const CSSFontData& description, _t_QVDoc* window);
  static bool CheckRequiredResources(i32 script, _t_QVDoc* window);
};
