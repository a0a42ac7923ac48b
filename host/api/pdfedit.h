// "PDFEditRead", "PDFEditWrite", "PagePDEContent": page contents as lists of elements, and fonts being made
// for a document. Contents, elements, colour spaces, encodings, editing fonts and system fonts are reference
// counted; a creating operation gives the caller one reference.
#pragma once

#include "host/api/table.h"

HOST_TABLE(PDFEditRead, "PDFEditRead", 0x40000, gPDFEditReadHFT, gPDFEditReadVersion);
HOST_TABLE(PDFEditWrite, "PDFEditWrite", 0x40000, gPDFEditWriteHFT, gPDFEditWriteVersion);
HOST_TABLE(PagePDEContent, "PagePDEContent", 0x40000, gPagePDEContentHFT, gPagePDEContentVersion);
// Asked for at start-up; no operation of theirs is used.
HOST_TABLE(PDSRead, "PDSRead", 0x60000, gPDSReadHFT, gPDSReadVersion);
HOST_TABLE(PDSWrite, "PDSWrite", 0x60000, gPDSWriteHFT, gPDSWriteVersion);

struct _t_PDEContent;
struct _t_PDEElement;
struct _t_PDEColorSpace;
struct _t_PDEEncoding;

// Flags 1 and 2 together: the fill colour, in this colour space.
struct HostGraphicState {
  u32 flags = 0;
  void* colourSpace = nullptr;
  QSFixed value = 0;
  u32 rest[38] = {};
};

// The operators q and Q that have no partner.
struct HostStateBalance {
  size_t unopened = 0;  // Q
  size_t unclosed = 0;  // q
};

// --- PDFEditRead

HOST_OPERATION(PDFEditRead, 1, ObjectAcquire, void(void* object));
HOST_OPERATION(PDFEditRead, 2, ObjectRelease, void(void* object));
// 3 = image.
HOST_OPERATION(PDFEditRead, 3, ObjectGetType, i32(void* element));
// Parses page contents, a stream or an array of them; the source stays as it is.
HOST_OPERATION(PDFEditRead, 4, ContentCreateFromCosObj, _t_PDEContent*(CosObj contents, CosObj resources));
HOST_OPERATION(PDFEditRead, 5, ContentGetNumElems, i32(_t_PDEContent* content));
// Owned by the content; null past the end.
HOST_OPERATION(PDFEditRead, 6, ContentGetElem, _t_PDEElement*(_t_PDEContent* content, i32 index));
// In page space.
HOST_OPERATION(PDFEditRead, 7, ElementGetBBox, void(_t_PDEElement* element, _t_QSFixedRect* out));
// The font's dictionary in a document of the host's own; copy it with all it refers to.
HOST_OPERATION(PDFEditRead, 8, FontGetCosObj, CosObj(_t_PDEFont* font));
// Whether the descriptor carries a font file.
HOST_OPERATION(PDFEditRead, 9, FontIsEmbedded, HostBool(_t_PDEFont* font));
// 0 when the page reaches an object that isn't where the cross-references say, unless those were rebuilt.
// Readers differ in what it shows then: it is never drawn wholly, and its list of words never complete.
HOST_OPERATION(PDFEditRead, 10, PageIsInPlace, HostBool(_t_PDPage* page));
// Of page contents, a stream or an array of them.
HOST_OPERATION(PDFEditRead, 11, ContentsGetStateBalance, HostStateBalance(CosObj contents));
// An annotation that only says what a comparison has found: as long as the document is open, the pixels of
// its page are drawn without it.
HOST_OPERATION(PDFEditRead, 12, AnnotOverlook, void(CosObj annot));
HOST_OPERATION(PDFEditRead, 13, AnnotIsOverlooked, HostBool(CosObj annot));

// --- PDFEditWrite: contents

// Behind the element `after`; -1: first, so below all others. Takes a reference of its own.
HOST_OPERATION(PDFEditWrite, 1, ContentAddElem,
               void(_t_PDEContent* content, i32 after, _t_PDEElement* element));
// Later elements move down.
HOST_OPERATION(PDFEditWrite, 2, ContentRemoveElem, void(_t_PDEContent* content, i32 index));
// Writes new contents, a stream, and resources into the destination. flags is 2, the unnamed ones are 0.
// Without outResources none are copied.
HOST_OPERATION(PDFEditWrite, 3, ContentToCosObj,
               void(_t_PDEContent* content, u32 flags, void*, u32, _t_CosDoc* destination, void*,
                    CosObj* outContents, CosObj* outResources));
HOST_OPERATION(PDFEditWrite, 4, PathCreate, _t_PDEElement*());
// Kind 5: a rectangle, whose width and height may be negative; the last two are 0.
HOST_OPERATION(PDFEditWrite, 5, PathAddSegment,
               void(_t_PDEElement* path, u32 kind, QSFixed x, QSFixed y, QSFixed width, QSFixed height,
                    QSFixed, QSFixed));
// 2 = fill.
HOST_OPERATION(PDFEditWrite, 6, PathSetPaintOp, void(_t_PDEElement* path, u32 operation));
HOST_OPERATION(PDFEditWrite, 7, ColorSpaceCreateFromName, _t_PDEColorSpace*(Atom name));
// Copies the record and takes its own reference on the colour space.
HOST_OPERATION(PDFEditWrite, 8, ElementSetGState,
               void(_t_PDEElement* element, const HostGraphicState* state, u32 size));

// --- PDFEditWrite: fonts

enum PDEFontCreateFlags : u32 {
  kFontEmbed = 0x1,
  kFontDoNotEmbed = 0x4,
  kFontEmbedSubset = 0x12,
  kFontCompleteLater = 0x80,  // FontEmbedNow completes the dictionary
};

// Raises when the dictionary is no usable font.
HOST_OPERATION(PDFEditWrite, 20, FontCreateFromCosObj, _t_PDEFont*(CosObj fontDict));
HOST_OPERATION(PDFEditWrite, 21, FontCreateFromSysFont, _t_PDEFont*(_t_PDSysFont* font, u32 flags));
// Without a name the font's own.
HOST_OPERATION(PDFEditWrite, 22, FontCreateFromSysFontAndEncoding,
               _t_PDEFont*(_t_PDSysFont* font, _t_PDEEncoding* encoding, Atom name, u32 flags));
// Completes the dictionary: widths, descriptor, font file.
HOST_OPERATION(PDFEditWrite, 23, FontEmbedNow, void(_t_PDEFont* font, _t_CosDoc* zero));
// 256 glyph names; base is 0xFFFF.
HOST_OPERATION(PDFEditWrite, 24, EncodingCreate, _t_PDEEncoding*(Atom base, const char** vector));
// A predefined CMap, "Identity-H" or 0xFFFF.
HOST_OPERATION(PDFEditWrite, 25, EncodingCreateFromCMap, _t_PDEEncoding*(Atom cmap));
// The flags to make the font with; -1: not with this encoding. Raises kErrNoLanguage when support for the
// language is missing.
HOST_OPERATION(PDFEditWrite, 26, SysFontGetCreateFlags, i32(_t_PDSysFont* font, _t_PDEEncoding* encoding));

// --- PagePDEContent

// The page's contents, for looking at its images; given back with hostPDFEditRead_ObjectRelease.
HOST_OPERATION(PagePDEContent, 1, AcquirePageContent, _t_PDEContent*(_t_PDPage* page, ExtID extension));
