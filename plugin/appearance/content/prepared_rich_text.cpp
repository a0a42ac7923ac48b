#include "plugin/appearance/content/prepared_rich_text.h"

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/values/agg_cabinet.h"

CLRichText::CLRichText(CLayout& layout, const CAgg& spans, const QTSTextAttributesRec& attributes) {
  _t_LayoutContext* context = layout.ensureLayoutContext();
  guard(
      [&] { m_prepared.reset(hostQuenTextServices_RichTextCreate(context, CAgg2QSCab(spans), &attributes)); },
      swallow);
}

void CLRichText::Destroy::operator()(_t_RichText* text) const {
  guard([&] { hostQuenTextServices_RichTextDestroy(text); }, swallow);
}
