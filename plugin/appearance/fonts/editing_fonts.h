// Fonts for a document, as the host makes them of installed fonts.
#pragma once

#include "host/api/cos.h"
#include "plugin/foundation/cos/editing_object.h"

// The font's dictionary, copied into the document with all it refers to. With `embed` the font file goes
// along, unless its licence forbids that or it is a CID font. The null object when the font can't be made;
// raises when the host lacks the language of a CID font.
CosObj PDECosObjFromPDSysFont(_t_PDSysFont* font, _t_CosDoc* document, bool embed);

// The Unicode encoding of a character collection such as "Japan1".
EditingObject<_t_PDEEncoding> CreateSysEncodingFromOrdering(Atom ordering);

// Codes of two bytes that are glyph numbers. Any other kind is the font's own encoding.
constexpr i32 kIdentityEncoding = 1;
// `embed` asks for the font file, which CID fonts in their own encoding don't get. Null when the font can't
// be made; one with any restriction on embedding can't be made with glyph numbers.
EditingObject<_t_PDEFont> FontNewFromSysFontAndEncoding(_t_PDSysFont* font, i32 kind, bool embed);
// The installed font of this name, embedded, with glyph numbers. Null for the abbreviation of a known font.
EditingObject<_t_PDEFont> FontNew_Identity(Atom name, bool matchByPostScriptName);

// A font of one byte for each character, with letters rather than symbols.
bool isSimpleTextFont(_t_PDSysFont* font);

// Whether the error says that the host lacks Japanese, Chinese or Korean. Such errors are passed on, since
// only the host can tell the user how to get the language.
bool isMissingLanguage(const HostError& error);
