// How the runs' fonts come to exist in a document.
#include "host/api/coretool.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/library/fonts/font_manager.h"
#include "plugin/library/fonts/font_renaming.h"
#include "plugin/library/rich_text/run_vector.h"

namespace {

bool exists(CosObj font) { return hostCos_ObjGetType(font) != kCosNull; }

CosObj defaultStoreWithFonts(_t_CosDoc* doc) {
  const CosObj store = FontGetDefaultStore(doc);
  PICosDictEnsure(store, Font_K);
  return store;
}

// Answers the font of the run's own store; the null object when that has none to copy.
CosObj copyFontInto(CosObj store, const CRichTextRun& run) {
  const CosObj font = FontGet(run.getFontStore(), run.getFont());
  if (exists(font))
    hostCos_DictPut(PICosDictEnsure(store, Font_K), run.getFont(),
                    hostCos_ObjCopy(font, hostCos_ObjGetDoc(store), 1));
  return font;
}

// Clears the run's font when there is none of that name.
void realizeNamedFont(CRichTextRun& run, CosObj store) {
  const Atom name = run.getFont();
  const bool isForeign = hostCos_ObjGetDoc(run.getFontStore()) != hostCos_ObjGetDoc(store);
  CosObj found = FontGet(store, name);
  if (exists(found)) {
    // The font may have been made since the run looked for it.
    if (isForeign || !run.getFontObj()) run.setFont(name, store);
  } else {
    if (isForeign) found = copyFontInto(store, run);
    const bool isThere = exists(isForeign ? found : FontGetOrNew(store, name));
    run.setFont(isThere ? name : kClearedAtom, store);
  }
  if (exists(found)) hostCoreTool_FontPrepareForEdit(hostPDModel_FontFromCosObj(found));
  run.forgetFontDict();
}

CSSFontData describeFont(CRichTextRun& run, CosObj store, bool callerFlag) {
  CSSFontData description(store);
  description.setPropsFromRichTextRun(run);
  description.m_run = &run;
  description.m_callerFlag = callerFlag;
  return description;
}

void giveFontToItsRun(const CSSFontData& description, CosObj store) {
  CRichTextRun& run = *description.m_run;
  run.setFont(description.getResourceName(), store);
  if (description.m_synthBold) run.setSynthBold(true);
  if (description.m_synthItalic) run.setSynthItalic(true);
  run.forgetFontDict();
}

}  // namespace

void CRichTextRunVector::realizeFonts(_t_CosDoc* doc, miVector<CSSFontData>* cssFonts, bool cssFlag,
                                      bool anyDocFont) {
  const CosObj store = defaultStoreWithFonts(doc);
  // Apart from the caller's: the runs of those from earlier calls may be gone.
  miVector<CSSFontData> sought;
  for (CRichTextRun& run : *this) {
    if (run.namesFont()) realizeNamedFont(run, store);
    if (!run.namesFont()) sought.push_back(describeFont(run, store, cssFlag));
  }
  if (sought.empty()) return;

  CFontManager::GetOrCreateFonts(sought, anyDocFont);
  for (const CSSFontData& description : sought) giveFontToItsRun(description, store);
  if (cssFonts) cssFonts->insert(cssFonts->end(), sought.begin(), sought.end());
}

void CRichTextRunVector::copyFontsToDR(_t_CosDoc* doc) const {
  const CosObj store = defaultStoreWithFonts(doc);
  for (const CRichTextRun& run : *this) {
    if (!run.namesFont()) continue;
    MakeDocSafeForFont(doc, run.getFont(), nullptr, false);
    if (!exists(FontGet(store, run.getFont()))) copyFontInto(store, run);
  }
}
