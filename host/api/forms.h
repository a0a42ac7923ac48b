// "Forms": the fields of a document, their widgets, events and text appearances.
//
// A field handle belongs to the host, one per field, valid until the field or the document goes. Reading
// operations accept null and answer the null object, 0 or "". The first call that needs fields builds all of
// a document's and announces each with event 3 before it goes on.
#pragma once

#include "host/api/table.h"

HOST_TABLE(QuenForm, "Forms", 0x10001, gQuenFormHFT, gQuenFormVersion);

struct CPDWidget;

// What a field event is about. The last two members are null for events of a whole field.
struct FormsEventRecord {
  _t_PDDoc* document = nullptr;
  CPDField* field = nullptr;
  CPDWidget* widget = nullptr;
  CosObj widgetAnnot;
};

enum FormsEvent : i32 {
  kFieldValueChanged = 1,
  kFieldAdded = 3,
  kFieldWillBeRemoved = 4,  // field and widget still there, once per widget
  kFieldAttributeChanged = 13,
};

// How a field draws its text. Scale 100.0 is normal; alignment 1 centre, 2 right, else left; the font is a
// store name. What is not known stays as the caller set it. The older form ends before `a`.
struct TextAppearance_t {
  QSFixed charSpacing = 0, wordSpacing = 0, horizontalScale = 0, leading = 0, rise = 0, fontSize = 0;
  _t_QSFixedMatrix matrix;
  _t_PDColorValueRec stroke, fill;
  i32 renderMode = 0;
  u16 alignment = 0;
  Atom font = kNoAtom;
  u32 a = 0, b = 0;
};

// Style 0 solid, 1 dashed, 2 beveled, 3 inset, 4 underlined.
struct _QFPDWidgetBorderRec {
  QSFixed width = 0;
  u32 second = 0;
  i32 style = 0;
  u32 rest[5] = {};
};

// The caller owns the font name.
struct QFTextAttributesRec {
  u32 size = sizeof(QFTextAttributesRec);
  _t_QSTextRec* font = nullptr;
  float fontSize = 0;
  u8 alignment = 0;
  u8 flag = 0;  // 1 when laying out
  _t_PDColorValueRec colour;
  u32 a = 0, b = 0;
};

// Fields in tree order, terminal ones only or containers too; the procedure may change fields, false stops.
HOST_OPERATION(QuenForm, 1, DocEnumFields,
               void(_t_PDDoc* document, HostBool terminalOnly, HostBool flag,
                    Callback<HostBool(CPDField* field, void* data)> procedure, void* data));
// By the full name as FieldGetName gives it, or the same in UTF-8; null when there is none.
HOST_OPERATION(QuenForm, 2, DocGetFieldByName, CPDField*(_t_PDDoc* document, const char* name));
// The field of a field dictionary or widget; null for anything that the form's /Fields doesn't lead to.
HOST_OPERATION(QuenForm, 3, FieldFromCosObj, CPDField*(CosObj fieldOrWidget));
// The field's own dictionary, never that of a separate widget.
HOST_OPERATION(QuenForm, 4, FieldGetCosObj, CosObj(CPDField* field));
// Full name as PDF text with its terminator, one or two zero bytes; owned by the field.
HOST_OPERATION(QuenForm, 5, FieldGetName, const char*(CPDField* field));
// The value, inherited ones too, as stored.
HOST_OPERATION(QuenForm, 6, FieldGetValue, CosObj(CPDField* field));
// Writes the value, or removes it for the null object; sends event 1. 1 = done.
HOST_OPERATION(QuenForm, 7, FieldSetValue, HostBool(CPDField* field, CosObj value));
// Sends event 1.
HOST_OPERATION(QuenForm, 8, FieldAnnounceValueChanged, void(_t_PDDoc* document, CPDField* field));
// Set 0: /F of the first widget (0x80 locked). Set 1: the inherited /Ff (0x1 read-only).
HOST_OPERATION(QuenForm, 9, FieldGetFlags, u32(CPDField* field, i32 set));
// The whole word, for all widgets or the field; event 13 on a change. Set 6 with 0 rebuilds the appearances.
HOST_OPERATION(QuenForm, 10, FieldSetFlags, void(CPDField* field, i32 set, u32 flags));
// Whether no kid is a field.
HOST_OPERATION(QuenForm, 11, FieldIsTerminal, HostBool(CPDField* field));
// 1 for the handle of a field that is there.
HOST_OPERATION(QuenForm, 12, FieldIsValid, HostBool(CPDField* field));
// Index of the first page that lists the widget, whatever its /P says; -1 when none does. One reading of the
// pages serves all widgets.
HOST_OPERATION(QuenForm, 14, DocFindWidgetPage, i32(_t_PDDoc* document, CosObj widget));
// From now on the procedure hears of this event, inside the change; the last two arguments are null.
HOST_OPERATION(QuenForm, 13, RegisterFieldEvent,
               void(i32 event, Callback<void(FormsEventRecord* record)> procedure, void*, void*));

// From /DA and /Q; what they don't say stays as it is.
HOST_OPERATION(QuenForm, 20, FieldGetTextAppearance, void(CPDField* field, TextAppearance_t* out));
// From /BS or /Border.
HOST_OPERATION(QuenForm, 21, WidgetGetBorder, void(CosObj widget, _QFPDWidgetBorderRec* out));
// New form XObject with the text in a box of the rectangle's size at (0, 0). Font size 0: the largest
// that fits, below the last argument, in as many lines as that takes. It is set in a new Helvetica, whatever
// font the attributes name: a font of the document could show other words.
HOST_OPERATION(QuenForm, 22, CreateTextXObject,
               CosObj(_t_CosDoc* document, const _t_QSFixedRect* rect, u16 zero, u16 one,
                      _QFPDWidgetBorderRec* border, QFTextAttributesRec* attributes, _t_QSTextRec* text,
                      QSFixed smallest, QSFixed largest));
// A builder of a content stream; the caller destroys it.
HOST_OPERATION(QuenForm, 23, StreamBuilderCreate,
               void*(const _t_QSFixedRect* box, u16 zero, _t_CosDoc* document));
// Fills the box, then draws the border; colour space 127: none.
HOST_OPERATION(QuenForm, 24, StreamDrawBorder,
               void(void* builder, _QFPDWidgetBorderRec* border, _t_PDColorValueRec* background,
                    _t_PDColorValueRec* borderColour, u16 zero));
// New stream with /BBox and /Resources, to which the caller adds the form entries; the null object when
// nothing was drawn.
HOST_OPERATION(QuenForm, 25, StreamBuilderGetStream, CosObj(void* builder));
// The stream taken stays.
HOST_OPERATION(QuenForm, 26, StreamBuilderDestroy, void(void* builder));
// The form XObject that shows the widget as its field's value is now: a new one, or the one that a button
// brings for that state. The widget stays as it is. The null object for one that draws itself, as a
// signature's does. Raises when the value can't be shown whole and in its own letters.
HOST_OPERATION(QuenForm, 27, WidgetDrawValue, CosObj(CosObj widget));
// The same for a FreeText comment, with a border in this colour, an array as in /C; the null object: in the
// colour of the text, as viewers have it.
HOST_OPERATION(QuenForm, 28, FreeTextDraw, CosObj(CosObj comment, CosObj borderColour));
