#include "host/forms/appearance.h"

#include <deque>

#include "host/api/pdmodel.h"
#include "host/core/provide.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/button_states.h"
#include "host/forms/field_flags.h"
#include "host/forms/field_tree.h"
#include "host/forms/page_content.h"
#include "host/forms/widget_drawing.h"

namespace host {
namespace {

void putNormalAppearance(CosObj widget, CosObj stream) {
  CosObj appearances = entryOf(widget, "AP"_name);
  if (!isDict(appearances)) {
    appearances = hostCos_NewDict(hostCos_ObjGetDoc(widget), 0, 1);
    hostCos_DictPut(widget, "AP"_name, appearances);
  }
  hostCos_DictPut(appearances, "N"_name, stream);
}

// LaTeX gives a chosen radio button no box but a single letter, or nothing at all, and leaves the drawing to
// viewers. Over the whole button that would be stretched.
bool isMadeFor(const Box& button, CosObj drawing) {
  constexpr double kMost = 1.25;
  const Box drawn = matrixOf(entryOf(drawing, "Matrix"_name))
                        .value_or(Matrix())
                        .map(Box(rectOf(entryOf(drawing, "BBox"_name)).value_or(_t_QSFixedRect{})));
  const double across = button.width() * drawn.height(), up = button.height() * drawn.width();
  return across > 0 && up > 0 && across <= up * kMost && up <= across * kMost;
}

CosObj drawWhole(const CPDField& field, CosObj widget) {
  const Atom type = nameOf(inheritedEntry(field, "FT"_name));
  const auto rect = rectOf(entryOf(widget, "Rect"_name));
  if (!rect || (type != "Tx"_name && type != "Ch"_name && type != "Btn"_name)) return {};
  Atom state = "Off"_name;
  if (type == "Btn"_name) {
    if (!(flagsOf(field) & kPushButton)) state = stateOf(field, widget);
    const CosObj own = isDict(statesOf(widget)) ? entryOf(statesOf(widget), state) : statesOf(widget);
    // One drawing for all its states says nothing about a check box.
    const bool isForState = isDict(statesOf(widget)) && isMadeFor(Box(*rect), own);
    if (hostCos_ObjGetType(own) == kCosStream && (isForState || flagsOf(field) & kPushButton)) return own;
  }
  const DrawnWidget drawn = drawWidget(field, widget, *rect, state != "Off"_name);
  if (drawn.obstacle) throw HostError{kErrFailed, drawn.obstacle};
  return drawn.form;
}

// Programs that join files leave widgets that the form doesn't list, and viewers draw those too.
CosObj widgetDrawValue(CosObj widget) {
  _t_PDDoc* const document = hostPDModel_DocFromCosDoc(hostCos_ObjGetDoc(widget));
  const CPDField* const field = hostQuenForm_FieldFromCosObj(widget);
  const OnlyNewObjects scope(requireDocument(document));
  if (field) return drawWhole(*field, widget);
  std::deque<CPDField> line;
  for (CosObj at = widget; isDict(at) && line.size() < kDeepestTree; at = entryOf(at, "Parent"_name)) {
    CPDField& above = line.emplace_back();
    above.document = document;
    above.dict = at;
    if (line.size() > 1) line[line.size() - 2].parent = &above;
  }
  if (line.empty()) return {};
  const CosObj siblings = entryOf(entryOf(widget, "Parent"_name), "Kids"_name);
  line[0].widgets = {widget};
  for (i32 i = 0; i < lengthOf(siblings); ++i) line[0].widgets.push_back(elementOf(siblings, i));
  return drawWhole(line[0], widget);
}

const Provided provided{{hostQuenForm_WidgetDrawValue, widgetDrawValue}};

}  // namespace

void rebuildAppearances(CPDField& field) {
  const Atom type = nameOf(inheritedEntry(field, "FT"_name));
  if (type == "Btn"_name) {
    const Atom value = nameOf(inheritedEntry(field, "V"_name));
    for (CosObj widget : field.widgets) chooseState(widget, value);
  }
  if (type != "Tx"_name && type != "Ch"_name) return;
  for (CosObj widget : field.widgets)
    if (const auto rect = rectOf(entryOf(widget, "Rect"_name)))
      putNormalAppearance(widget, drawWidget(field, widget, *rect).form);
}

}  // namespace host
