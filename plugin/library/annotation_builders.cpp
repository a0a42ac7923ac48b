#include "plugin/library/annotation_builders.h"

#include "plugin/foundation/base/guard.h"
#include "plugin/model/document/document_script.h"
#include "plugin/script/conversions/aggregates.h"

namespace {

void setKind(CAgg& annot, const char* kind) { annot["type"] = hostCore_AtomFromString(kind); }

void setIfGiven(CAgg& annot, const char* key, const auto* value) {
  if (value) annot[key] = *value;
}

void setShape(CAgg& annot, const char* kind, const _t_QSFixedRect* rect) {
  setKind(annot, kind);
  setIfGiven(annot, "rect", rect);
}

void setMarkup(CAgg& annot, const char* kind, std::span<const _t_QSFixedQuad> quads) {
  setKind(annot, kind);
  if (!quads.empty()) SetCAggAnnotQuads(annot, quads);
}

}  // namespace

void PrepareAnnotCAgg(CAgg& annot, i32 page, bool readOnly) {
  annot["page"] = page;
  annot["readOnly"] = readOnly;
}

void SetCAggAnnotContents(CAgg& annot, const _EStrRec* contents, const _EStrRec* title) {
  EStrAssign(annot["contents"].toEStr(), contents);
  EStrAssign(annot["title"].toEStr(), title);
}

void SetCAggAnnotColors(CAgg& annot, const _t_PDColorValueRec* stroke, const _t_PDColorValueRec* fill) {
  setIfGiven(annot, "strokeColor", stroke);
  setIfGiven(annot, "fillColor", fill);
}

void SetCAggAnnotPopup(CAgg& annot, const _t_QSFixedRect* rect, bool open) {
  setIfGiven(annot, "popupRect", rect);
  annot["popupOpen"] = open;
}

void SetCAggTextAnnot(CAgg& annot, const _t_QSFixedPoint* point) {
  setKind(annot, "Text");
  setIfGiven(annot, "point", point);
}

void SetCAggFreeTextAnnot(CAgg& annot, const _t_QSFixedRect* rect, const _EStrRec* font, i32 textSize,
                          i32 alignment, i32 width) {
  setShape(annot, "FreeText", rect);
  EStrAssign(annot["textFont"].toEStr(), font);
  annot["textSize"] = textSize;
  annot["alignment"] = alignment;
  annot["width"] = width;
}

void SetCAggSquareAnnot(CAgg& annot, const _t_QSFixedRect* rect) { setShape(annot, "Square", rect); }
void SetCAggCircleAnnot(CAgg& annot, const _t_QSFixedRect* rect) { setShape(annot, "Circle", rect); }

void SetCAggInkAnnot(CAgg& annot, const CAgg::Vector& gestures, i32 width) {
  setKind(annot, "Ink");
  annot["width"] = width;
  annot["gestures"].toVector() = gestures;
}

void SetCAggAnnotQuads(CAgg& annot, std::span<const _t_QSFixedQuad> quads) {
  CAgg& list = annot["quads"];
  if (!quads.empty()) list.toVector().assign(quads.begin(), quads.end());
}

void SetCAggHighlightAnnot(CAgg& annot, std::span<const _t_QSFixedQuad> quads) {
  setMarkup(annot, "Highlight", quads);
}
void SetCAggStrikeoutAnnot(CAgg& annot, std::span<const _t_QSFixedQuad> quads) {
  setMarkup(annot, "Strikeout", quads);
}
void SetCAggUnderlineAnnot(CAgg& annot, std::span<const _t_QSFixedQuad> quads) {
  setMarkup(annot, "Underline", quads);
}
void SetCAggSquigglyAnnot(CAgg& annot, std::span<const _t_QSFixedQuad> quads) {
  setMarkup(annot, "Squiggly", quads);
}

bool CreateAnnot(_t_PDDoc* document, const CAgg& annot) {
  const DocumentScript script(document);
  _s_JVValRec* const properties = script.value(0);
  CAggToJVVal(properties, annot);
  return guard([&] { return script.call("addAnnot", {properties}) != nullptr; },
               [](const HostError& error) { return error.code == kErrFailed ? false : throw error; });
}
