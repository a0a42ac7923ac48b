// "QuenTextServices": lays text out as content-stream operators.
//
// Flow operations answer a new host text of complete BT … ET operators in the coordinates of the box, which
// the caller destroys; the fonts named there come from CommitLayout. A context takes many calls.
#pragma once

#include "host/api/table.h"

HOST_TABLE(QuenTextServices, "QuenTextServices", 0x10000, gQuenTextServicesHFT, gQuenTextServicesVersion);

struct _t_LayoutContext;
struct _t_RichText;
struct QTSBarcodeAttributesRec;

// Copied by value. The caller owns the font name. The size is never 0; alignment 0 left, 1 centre, 2 right.
struct QTSTextAttributesRec {
  _t_QSTextRec* fontName = nullptr;
  u32 zero = 0;
  QSFixed fontSize = 0;
  _t_PDColorValueRec colour;
  i32 alignment = 0;
  u32 rest[20] = {};
};

// Head of a list of what the operators name; each record is a block of its own that the caller frees.
struct ComplexTextResource {
  Atom type = kNoAtom, name = kNoAtom, key = kNoAtom;  // no key: use the name
  CosObj object;                                       // null: the caller makes that font
  ComplexTextResource* next = nullptr;
};

// Null on failure.
HOST_OPERATION(QuenTextServices, 1, LayoutContextCreate, _t_LayoutContext*(_t_CosDoc* document, u16 flag));
HOST_OPERATION(QuenTextServices, 2, LayoutContextDestroy, void(_t_LayoutContext* context));
// Wraps the text from the top of the box; lines below its bottom are left out.
HOST_OPERATION(QuenTextServices, 3, FlowText,
               _t_QSTextRec*(_t_LayoutContext* context, _t_QSTextRec* text,
                             const QTSTextAttributesRec* attributes, const _t_QSFixedRect* box, u16 flag));
// Box of the text of the last flow call alone.
HOST_OPERATION(QuenTextServices, 4, GetTextExtent,
               void(_t_LayoutContext* context, _t_QSFixedRect* out, u16 flag));
// The resources that became needed since the last call, or null.
HOST_OPERATION(QuenTextServices, 5, CommitLayout, ComplexTextResource*(_t_LayoutContext* context));
// Size of the text without wrapping.
HOST_OPERATION(QuenTextServices, 6, MeasureText,
               void(_t_LayoutContext* context, _t_QSTextRec* text, const QTSTextAttributesRec* attributes,
                    QSFixed* width, QSFixed* height));
// The largest size that fits; attributes may be null, a bound of 0 is none.
HOST_OPERATION(QuenTextServices, 7, AutosizeText,
               QSFixed(_t_LayoutContext* context, _t_QSTextRec* text, QTSTextAttributesRec* attributes,
                       QSFixed* width, QSFixed* height, u16 flag, QSFixed smallest, QSFixed largest));
// For EmitText, in place of those that the text was measured with.
HOST_OPERATION(QuenTextServices, 8, SetTextAttributes,
               void(_t_LayoutContext* context, const QTSTextAttributesRec* attributes, u16 flag));
// Operators of the text measured before.
HOST_OPERATION(QuenTextServices, 9, EmitText,
               _t_QSTextRec*(_t_LayoutContext* context, const _t_QSFixedRect* box, u16 flag));
// The words of a cabinet of spans, and of an XHTML string, all in the given style.
HOST_OPERATION(QuenTextServices, 10, FlowRichText,
               _t_QSTextRec*(_t_LayoutContext* context, _t_QSCabinet* richText,
                             const QTSTextAttributesRec* attributes, const _t_QSFixedRect* box, u16 flag));
HOST_OPERATION(QuenTextServices, 11, FlowRichTextString,
               _t_QSTextRec*(_t_LayoutContext* context, _t_QSTextRec* text,
                             const QTSTextAttributesRec* attributes, const _t_QSFixedRect* box, u16 flag));
// Copies a cabinet of spans "0", "1", …; null or an error: nothing is flowed.
HOST_OPERATION(QuenTextServices, 12, RichTextCreate,
               _t_RichText*(_t_LayoutContext* context, _t_QSCabinet* richText,
                            const QTSTextAttributesRec* attributes));
HOST_OPERATION(QuenTextServices, 13, RichTextDestroy, void(_t_RichText* text));
// overflow becomes 1 when the text didn't fit.
HOST_OPERATION(QuenTextServices, 14, FlowPreparedRichText,
               _t_QSTextRec*(_t_LayoutContext* context, _t_RichText* text, const _t_QSFixedRect* box,
                             u16 flag, u16* overflow, u16* zero));
HOST_OPERATION(QuenTextServices, 15, DrawBarcode,
               _t_QSTextRec*(_t_LayoutContext* context, const QTSBarcodeAttributesRec* barcode,
                             const QTSTextAttributesRec* attributes, const _t_QSFixedRect* box));
HOST_OPERATION(QuenTextServices, 16, PrimeFudge, void(_t_LayoutContext* context, Atom key, i32 value));
