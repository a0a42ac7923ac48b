// The properties of a new annotation as a map, put together piece by piece and handed to the script method
// "addAnnot". Colours, points and rectangles may be null; their entries are left out then.
#pragma once

#include <span>

#include "plugin/foundation/values/agg.h"

// --- what all kinds have ---

void PrepareAnnotCAgg(CAgg& annot, i32 page, bool readOnly);
void SetCAggAnnotContents(CAgg& annot, const _EStrRec* contents, const _EStrRec* title);
void SetCAggAnnotColors(CAgg& annot, const _t_PDColorValueRec* stroke, const _t_PDColorValueRec* fill);
void SetCAggAnnotPopup(CAgg& annot, const _t_QSFixedRect* rect, bool open);

// --- the kind, and where it stands ---

void SetCAggTextAnnot(CAgg& annot, const _t_QSFixedPoint* point);
void SetCAggFreeTextAnnot(CAgg& annot, const _t_QSFixedRect* rect, const _EStrRec* font, i32 textSize,
                          i32 alignment, i32 width);
void SetCAggSquareAnnot(CAgg& annot, const _t_QSFixedRect* rect);
void SetCAggCircleAnnot(CAgg& annot, const _t_QSFixedRect* rect);
// Each gesture is a list of points.
void SetCAggInkAnnot(CAgg& annot, const CAgg::Vector& gestures, i32 width);

// Makes the entry also for no quads; the four kinds below leave it out then.
void SetCAggAnnotQuads(CAgg& annot, std::span<const _t_QSFixedQuad> quads);
void SetCAggHighlightAnnot(CAgg& annot, std::span<const _t_QSFixedQuad> quads);
void SetCAggStrikeoutAnnot(CAgg& annot, std::span<const _t_QSFixedQuad> quads);
void SetCAggUnderlineAnnot(CAgg& annot, std::span<const _t_QSFixedQuad> quads);
void SetCAggSquigglyAnnot(CAgg& annot, std::span<const _t_QSFixedQuad> quads);

// False when the method refuses. Errors of the host pass through.
bool CreateAnnot(_t_PDDoc* document, const CAgg& annot);
