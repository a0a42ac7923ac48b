// Content streams made of text, and form XObjects made of content streams: what signature appearances consist
// of. New objects belong to the document given, or to that of the stream.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "host/api/cos.h"

// A content stream with /BBox, 100 units square when none is given, and /Resources, which the out pointer
// gets when it isn't null. With `compress` texts of more than 300 bytes are compressed.
CosObj PKCreateStreamFromString(_t_CosDoc* doc, std::string_view text, const _t_QSFixedRect* box,
                                CosObj* outResources, bool compress);
// The same from lines up to the first empty one, with `newlines` each with an LF behind it.
CosObj PKCreateStreamFromStringArray(_t_CosDoc* doc, std::span<const char* const> lines,
                                     const _t_QSFixedRect* box, CosObj* outResources, bool newlines,
                                     bool compress);

// Makes the stream, or unless `inPlace` a copy of it, a form XObject and answers that. The matrix acts behind
// one that the stream has; without any it is the identity. Both may be null.
CosObj PKStreamToXObject(CosObj stream, const _t_QSFixedMatrix* matrix, const _t_QSFixedRect* box,
                         bool inPlace);
// What a content stream says to draw the form of this name through the matrix.
std::string operatorsToDrawForm(Atom name, const _t_QSFixedMatrix& matrix);
// A content stream that draws the form through the matrix. Both may be null.
CosObj PKXObjectToStream(CosObj form, const _t_QSFixedMatrix* matrix, const _t_QSFixedRect* box);

// A form's box through its matrix, as it is drawn.
_t_QSFixedRect drawnBoxOf(CosObj form);
// Turns a form back by the page's rotation, puts what `extra` does behind that when it isn't null, and moves
// the lower left corner to the origin. Answers the form.
CosObj QFPDFormMakeStampAppearance(CosObj form, i16 rotation, const _t_QSFixedMatrix* extra);

// What a page says to draw the form of this name, itself made of a page, where that page had its marks.
std::string QFCreateWrapperContents(CosObj page, const char* formName);
// A name as content streams have it, slash and escapes included.
std::string WritePDFAtom(Atom name);
