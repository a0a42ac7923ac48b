// Descriptions of fonts from runs and states, and back.
#include "plugin/library/fonts/css_font_data.h"
#include "plugin/library/rich_text/run.h"
#include "plugin/library/rich_text/state.h"

namespace {

template <class RunOrState>
void takeFace(CSSFontData& description, const RunOrState& source) {
  description.m_weight = source.getWeight();
  description.m_style = source.getStyle();
  description.m_stretch = source.getStretch();
  description.addFamilies(source.getFontFamily());
}

}  // namespace

void CSSFontData::setPropsFromRichTextRun(const CRichTextRun& run) {
  takeFace(*this, run);
  m_script = hostQSExtra_TextGetBestScript(QSTextFromEStr(run.getText()), -1);
}

void CSSFontData::setPropsFromRichTextState(const CRichTextState& state) {
  takeFace(*this, state);
  if (state.getFontFamily().empty()) m_fonts.push_back({hostCore_AtomFromString("Helvetica")});
  m_script = -1;
}

void CSSStyleData::setPropsFromRichTextState(const CRichTextState& state) {
  CSSFontData::setPropsFromRichTextState(state);
  setProps(state.getColor(), state.getAlignment(), state.isUnderlined(), state.isStrikethrough(),
           state.getFontSize());
}

bool CRichTextRun::setFontFromCSSData(const CSSFontData& description) {
  const miVector<Atom> families = getFontFamily();
  const bool fits = getWeight() == description.m_weight && getStyle() == description.m_style &&
                    getStretch() == description.m_stretch && !families.empty() &&
                    !description.m_fonts.empty() && families.front() == description.m_fonts.front().family;
  if (fits) setFont(description.getResourceName());
  return fits;
}
