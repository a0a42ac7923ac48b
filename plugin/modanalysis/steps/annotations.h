// The step that compares two annotations that are no widgets, and what the comparison of widgets shares with
// it. It records nothing.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

// Whether the two show, say and do the same. Their dates and names don't count.
bool CompareNonFieldAnnots(Analysis& analysis, CosObj now, CosObj before);
// The same for one of a spawned page and one of its template. It may stand elsewhere, and the comments to
// which it belongs are copies too.
bool isCopyOfComment(Analysis& analysis, CosObj now, CosObj original);

bool CosObjIsWidgetAnnot(CosObj object);
// The /DA with which viewers draw it, which may be the form's.
CCosObj defaultAppearanceOf(const Revision& document, CosObj annot);
// The window of another annotation. It shows nothing by itself, unless it has /AP.
bool isPlainPopup(CosObj annot);

bool haveSameRect(Analysis& analysis, CosObj now, CosObj before);
// By the width and the style of /BS.
bool haveSameBorder(ObjectKind kind, CosObj now, CosObj before);
// By /AP and /AS.
bool haveSameAppearance(Analysis& analysis, CosObj now, CosObj before);
// By its /DA and the font that this names, wherever viewers look for it. One that was missing stays so.
bool keepsItsFont(Analysis& analysis, CosObj now, CosObj before);
bool areOnSameLayer(Analysis& analysis, CosObj now, CosObj before);

}  // namespace modanalysis
