// A wanted font as a style sheet names it, and what the search has found for it: families in order of
// preference, a generic family, weight, style and stretch. Errors of the host pass through.
#pragma once

#include <memory>
#include <span>

#include "host/api/fonts.h"
#include "plugin/foundation/values/agg.h"
#include "plugin/library/fonts/css_names.h"

class CRichTextRun;
class CRichTextState;

// What the user allows of fonts whose licence forbids embedding them.
struct EmbedPreferences {
  EmbedPreferences();
  bool useNonEmbeddable, useSymbolicNonEmbeddable;
};

// Copies share the system fonts.
class CSSFontData {
 public:
  struct FontResRec {
    Atom family = kNoAtom;
    std::shared_ptr<_t_PDSysFont> sysFont = {};
    Atom resName{};                 // in the store
    _t_PDEFont* pdeFont = nullptr;  // belongs to whoever takes it

    bool hasFont() const { return sysFont || css::isNamed(resName); }
  };

  // Fonts are looked for and made in this store.
  explicit CSSFontData(CosObj store) : m_store(store) {}
  CSSFontData(const CSSFontData&) = default;
  CSSFontData& operator=(const CSSFontData&) = default;
  virtual ~CSSFontData() = default;

  // By what is wanted, not by what was found.
  bool operator==(const CSSFontData& other) const;

  // --- saying what is wanted. All but the last add their families to those that are there ---

  // A map with "fontWeight", "fontStyle", "fontStretch" and the list "fontFamily".
  void setPropsFromCAgg(CAgg description);
  void setPropsFromRichTextRun(const CRichTextRun& run);
  virtual void setPropsFromRichTextState(const CRichTextState& state);
  void setPropsFromCosObj(CosObj font);
  // The last generic name among them becomes the generic family. Generic names alone still give one record.
  void addFamilies(std::span<const Atom> families);

  bool wantsBold() const { return m_weight >= css::kBold; }
  bool wantsItalic() const { return m_style == css::italic_K; }
  miVector<Atom> getFamilyNames() const;

  // --- searching: each answers true for an exact match, which ends the search ---

  // Among the standard fonts, which it makes in the store.
  bool cacheMatchingBaseFont();
  // One that is only near is remembered too, with what must then be made up.
  bool cacheMatchingFont(_t_PDSysFont* font, const OSFontProperties& properties);
  // A font of the store.
  bool cacheMatchingFont(Atom resourceName, const OSFontProperties& properties);

  // Whether the preferences allow the font. The first notes when the user should be warned of it.
  bool checkEmbedPrefs(_t_PDSysFont* font);
  bool checkEmbedPrefs(_t_PDEFont* font) const;

  // --- what was found ---

  // Makes the first font in the store, or all. Helvetica stands in for one that can't be made.
  void createFonts(bool all);
  // An editing font for each system font.
  void createFontsWithEncoding();

  // Each of the first family that has one. Without a name that of the fallback, which may be 0.
  Atom getResourceName() const;
  _t_PDSysFont* getSysFont() const;
  _t_PDEFont* getPDEFont() const;

  // --- as text ---

  // "font: italic bold 'Heisei Min',serif 12.0pt;font-stretch:condensed". Size 0 is the user's default.
  CQSText createCSSFontDescriptor(QSFixed size) const;
  // Whether both name one stretch, in the words of CSS or of PDF.
  static bool stretchMatches(Atom a, Atom b);

  CosObj m_store;
  i32 m_weight = css::kRegular;
  Atom m_style = css::normal_K, m_stretch = css::normal_K;
  i32 m_script = 0;  // of the text; -1: none
  Atom m_generic{};
  miVector<FontResRec> m_fonts;
  i32 m_encoding = 0;  // of the editing fonts

  EmbedPreferences m_preferences;
  bool m_genericFallback = false;  // any system font of the generic family will do as the fallback
  bool m_searching = true;
  bool m_synthBold = false, m_synthItalic = false;
  bool m_needsEmbedAlert = false;
  std::shared_ptr<_t_PDSysFont> m_baseSysFont;
  Atom m_baseResName{};

  // The caller's own.
  CRichTextRun* m_run = nullptr;
  bool m_callerFlag = false;

 private:
  bool isExactly(const OSFontProperties& properties) const;
  bool take(_t_PDSysFont* font, const OSFontProperties& properties, FontResRec& record);
};

// The same with what CSS says about text besides.
class CSSStyleData : public CSSFontData {
 public:
  explicit CSSStyleData(CosObj store);

  void setPropsFromRichTextState(const CRichTextState& state) override;
  // Alignment 1 is right, 2 centred, any other left.
  void setProps(const _t_PDColorValueRec& colour, i32 alignment, bool underline, bool strikeThrough,
                QSFixed fontSize);

  // The font's text, then alignment, colour and decoration. A negative size is the style's own. The colour is
  // RGB afterwards.
  CQSText createCSSStyleDescriptor(QSFixed size);

  _t_PDColorValueRec m_color;
  i32 m_alignment = 0;
  bool m_underline = false, m_strikeThrough = false;
  QSFixed m_fontSize = 0;
};

// The word of CSS for that of PDF; "normal" for any other.
Atom cssStretchOf(Atom pdfStretch);
// One more reference to the font.
std::shared_ptr<_t_PDSysFont> shareSysFont(_t_PDSysFont* font);
