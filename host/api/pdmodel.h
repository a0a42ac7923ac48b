// "PDModel": documents, saving, permissions, pages, annotations, name trees, document fonts, words, drawing.
//
// An annotation, an action and a name tree are the CosObj of their dictionary. Rectangles are in page space,
// left <= right and bottom <= top. Page indexes count from 0. A bad handle or argument raises
// kErrBadParameter, a file that cannot be opened or written kErrCannotOpen. Operations of this table check no
// permission themselves.
#pragma once

#include "host/api/table.h"

struct _t_AnnotHandlerRec;
struct _t_PDActionClipboardData;
struct _t_PDWordFinder;
struct _t_PDWord;
struct _t_PDStyle;

// Flags of a document. The second and third together mark a temporary document.
enum DocFlag : u32 {
  kDocNeedsSave = 0x1,
  kDocSaveAsOnly = 0x2,  // no file, not writable, or a temporary copy
  kDocNoUserFile = 0x8,  // new, or a temporary copy
};

enum SaveFlag : u8 {
  kSaveWhole = 0x01,  // the file is written anew unless it may hold a signature; else changes are appended
  kSaveLinearised = 0x04,  // may be ignored
  kSaveCompact = 0x20,     // may be ignored
  kSaveNew = 0x80,         // raises when another file stands at the new path
};

// Asked for in the pre-save procedure: the object's position is reported while the file is written.
struct _t_PDDocPreSaveInfo {
  u32 size = sizeof(_t_PDDocPreSaveInfo);
  Callback<void(CosObj object, HostBool one)> reportOffset;
};

// A null path is the document's own file. Version 0, 0 keeps the document's; a minor version alone means 1.x.
struct _t_PDDocSaveParams {
  u32 size = sizeof(_t_PDDocSaveParams);
  u8 flags = 0;
  _t_QSPathNameRec* newPath = nullptr;
  _t_QSFileSysRec* newFileSys = nullptr;
  ProgressMonitor* monitor = nullptr;
  void* monitorData = nullptr;
  u32 reserved[2] = {};
  Callback<void(_t_PDDoc* doc, _t_PDDocPreSaveInfo* info, void* data)> preSave;
  void* preSaveData = nullptr;
  Callback<void(CosObj object, u32 offset, u32 length, void* data)> offset;
  void* offsetData = nullptr;
  i16 majorVersion = 0, minorVersion = 0;
  u32 reserved2[5] = {};
  u32 revisionsToCompact = 0;
};

// In 1/1000 em, the box in 16.16; the descent is negative.
struct _t_PDFontMetrics {
  u32 reserved = 0;
  QSFixed left = 0, top = 0, right = 0, bottom = 0;
  i16 reserved2 = 0;
  i16 stemWidth = 0;
  i16 reserved3[2] = {};
  i16 xHeight = 0;
  i16 reserved4 = 0;
  i16 descent = 0;
  i16 reserved5[9] = {};
};

// Widths of a font's character codes, the caller's until released.
struct _t_PDWidth {
  // Width in em at size 1 of the code at *bytes (two bytes big-endian for a composite font). Moves both
  // behind the code.
  virtual QSFixed width(const u8** bytes, i32* count) = 0;
  virtual void release() = 0;

 protected:
  ~_t_PDWidth() = default;
};

enum StmTokenType : i32 {
  kTokenEnd = 0,
  kTokenInteger = 1,
  kTokenReal = 2,     // 16.16
  kTokenBoolean = 3,  // 1 true
  kTokenWord = 4,     // keyword, bracket, or name with its slash; also true, false and null
  kTokenString = 5,
};
struct PDStmToken {
  u32 reserved = 0;
  i32 type = kTokenEnd;
  u32 reserved2 = 0;
  i32 value = 0;
  char text[256] = {};
  i32 stringLength = 0;
};

enum DrawResult : u16 {
  kNothingDrawn = 0,
  kDrawnWholly = 1,
  kDrawnInPart = 2,  // something on the page is damaged or unknown
};

HOST_TABLE(PDModel, "PDModel", 0x70000, gPDModelHFT, gPDModelVersion);

// --- Opening, closing, references

// One reference for the caller. fs null: default. authorize, asked when the empty password does not open the
// file, may be null; its data is null. repair 1: a damaged cross-reference may be rebuilt. Raises when the
// file is missing or no PDF. A file opened twice gives two documents.
HOST_OPERATION(PDModel, 1, DocOpen,
               _t_PDDoc*(_t_QSPathNameRec* path, _t_QSFileSysRec* fs,
                         Callback<HostBool(_t_PDDoc* doc, void* data)> authorize, HostBool repair));
// As DocOpen with the rights and key of the open document `like`, which is authorize's data; no window. The
// copy has flag 0x2. Null when it cannot be opened. The last flag has no effect.
HOST_OPERATION(PDModel, 2, DocOpenLike,
               _t_PDDoc*(_t_QSPathNameRec* path, _t_QSFileSysRec* fs,
                         Callback<HostBool(_t_PDDoc* doc, void* data)> authorize, _t_PDDoc* like,
                         HostBool flag));
// PDF 1.6, catalog and empty page tree, no pages, file or window, flags 0x2 and 0x8; one reference.
HOST_OPERATION(PDModel, 3, DocCreate, _t_PDDoc*());
// One more reference. Raises for a handle that is no open document.
HOST_OPERATION(PDModel, 4, DocAcquire, void(_t_PDDoc* doc));
// Both drop one reference, the last one closes: 0x3B, everything still readable; the objects go; 0x4D, the
// handle now only a key. Harmless for a closed or closing document.
HOST_OPERATION(PDModel, 5, DocRelease, void(_t_PDDoc* doc));
HOST_OPERATION(PDModel, 6, DocClose, void(_t_PDDoc* doc));
// Null for null and for a Cos document without a PDF document. Never raises.
HOST_OPERATION(PDModel, 7, DocFromCosDoc, _t_PDDoc*(_t_CosDoc* doc));
// One pointer for the document's life, across saves and still inside 0x4D. Null for null.
HOST_OPERATION(PDModel, 8, DocGetCosDoc, _t_CosDoc*(_t_PDDoc* doc));
// The open file, owned by the document, null when it has none; the same after a save in place. Never rely on
// its position or mode.
HOST_OPERATION(PDModel, 9, DocGetFile, _t_QSFileRec*(_t_PDDoc* doc));

// --- Facts about a document

HOST_OPERATION(PDModel, 10, DocGetNumPages, i32(_t_PDDoc* doc));
// The higher of header and catalog /Version.
HOST_OPERATION(PDModel, 11, DocGetVersion, void(_t_PDDoc* doc, i16* major, i16* minor));
// Byte length of the information entry, below 1 when absent. With a buffer also copies the stored bytes, at
// most size, and a NUL when there is room.
HOST_OPERATION(PDModel, 12, DocGetInfo, i32(_t_PDDoc* doc, const char* key, char* buffer, i32 size));
// PDF text-string bytes; null or length 0 removes the entry.
HOST_OPERATION(PDModel, 13, DocSetInfo, void(_t_PDDoc* doc, const char* key, const char* bytes, i32 length));
// which 0: the permanent identifier, unchanged by saves. Null buffer: only the length. 0: none.
HOST_OPERATION(PDModel, 14, DocGetFileID, i32(_t_PDDoc* doc, i32 which, u8* buffer, i32 size));
// /Filter of the encryption dictionary; 0xFFFF when not encrypted.
HOST_OPERATION(PDModel, 15, DocGetSecurityHandlerName, Atom(_t_PDDoc* doc));
// The part of PDF/A to which it conforms, as its metadata say; 0 when they name none.
HOST_OPERATION(PDModel, 101, DocGetArchivePart, i32(_t_PDDoc* doc));
// Called with 1, 0 before the catalog's form dictionary is made or read. 1; raises for a document that cannot
// be edited.
HOST_OPERATION(PDModel, 16, DocPrepareCatalogEdit, HostBool(_t_PDDoc* doc, u16 a, u16 b));
// 0 = allowed; data null. A grant decides first, then what an encrypted file forbids its user to change, then
// the handler of a certified document. Objects: 1 document, 2 pages, 6 comments, 7 form fields, 8 signature
// fields. Operations: 1 everything, 2 create, 3 delete, 4 change, 5 copy, 10 and 11 reduced rendering, 12
// fill in, sign or clear, 19 save, 21 read out.
HOST_OPERATION(PDModel, 17, DocPermRequest, i16(_t_PDDoc* doc, u32 object, u32 operation, void* data));

// --- Flags: any change sets 0x1 besides the Cos dirty mark, a save clears both

HOST_OPERATION(PDModel, 18, DocGetFlags, u32(_t_PDDoc* doc));
// ORs the bits in, clears none.
HOST_OPERATION(PDModel, 19, DocSetFlags, void(_t_PDDoc* doc, u32 bits));
// Clears these bits only.
HOST_OPERATION(PDModel, 20, DocClearFlags, void(_t_PDDoc* doc, u32 bits));

// --- Saving

// Every save goes through this entry, replacements first. The host's own: 0x38, pre-save procedure, writing
// with the offset procedure called for each object asked for, 0x21 with the error, which is then raised;
// after a failure the file is as before. Another path: the document moves to the new file. Nothing is
// appended while the Cos dirty mark is clear. Object handles survive every save.
HOST_OPERATION(PDModel, 297, DocSaveWithParams, void(_t_PDDoc* doc, _t_PDDocSaveParams* params));
// Fills a parameter record and calls DocSaveWithParams. Path null: own file.
HOST_OPERATION(PDModel, 21, DocSave,
               void(_t_PDDoc* doc, HostBool whole, _t_QSPathNameRec* path, _t_QSFileSysRec* fs,
                    ProgressMonitor* monitor, void* monitorData));

// --- Partly loaded documents. Status: 0 in progress, 1 complete, 2 failed, 3 cancelled. A true answer stops
// further calls, which come from the event loop, also inside a modal dialog, or before the request returns.

HOST_OPERATION(PDModel, 22, DocRequestEntireFile,
               void(_t_PDDoc* doc, Callback<HostBool(_t_PDDoc* doc, i8 status, void* data)> procedure,
                    void* data));
// Fetches before it returns.
HOST_OPERATION(PDModel, 23, DocRequestPages, void(_t_PDDoc* doc, i32 first, i32 count));
// The counts sum to the count asked for; count 0 still gives one call (0, status 1).
HOST_OPERATION(PDModel, 24, DocRequestPagesWithProc,
               void(_t_PDDoc* doc, i32 first, i32 count,
                    Callback<HostBool(_t_PDDoc* doc, i32 page, i32 count, i8 status, void* data)> procedure,
                    void* data));

// --- Pages

// One reference for the caller. Raises for an index outside the document.
HOST_OPERATION(PDModel, 25, DocAcquirePage, _t_PDPage*(_t_PDDoc* doc, i32 index));
// Both accept null.
HOST_OPERATION(PDModel, 26, PageAddRef, void(_t_PDPage* page));
HOST_OPERATION(PDModel, 27, PageRelease, void(_t_PDPage* page));
// Empty page behind index after; -1 first, -2 last. One reference for the caller. Sends 0x10, source null.
HOST_OPERATION(PDModel, 28, DocCreatePage, _t_PDPage*(_t_PDDoc* doc, i32 after, _t_QSFixedRect mediaBox));
// Copies pages with inherited entries, resources and annotations; widgets of signature fields are left out,
// others become plain annotations, and what lies on a hidden layer stays behind. What pages share, their
// copies share too, also over several calls. Last five 0. Sends 0x10. Raises when it cannot copy.
HOST_OPERATION(PDModel, 29, DocInsertPages,
               void(_t_PDDoc* destination, i32 after, _t_PDDoc* source, i32 sourcePage, i32 count, u16 flags,
                    void*, void*, void*, void*));
// A copy of resources or of a form for the pages of the destination, with all it refers to. It shares with
// the copies of pages and with earlier ones; an object of the destination is its own copy. Null stays null.
HOST_OPERATION(PDModel, 98, DocCopyResource, CosObj(_t_PDDoc* destination, CosObj resource));
// Inclusive; last two 0. Sends 0x15 while the pages are there, 0x16 after. Widgets as in PageRemoveAnnot.
HOST_OPERATION(PDModel, 30, DocDeletePages, void(_t_PDDoc* doc, i32 first, i32 last, void*, void*));
// Null for null.
HOST_OPERATION(PDModel, 31, PageGetDoc, _t_PDDoc*(_t_PDPage* page));
// -1 for null and deleted pages.
HOST_OPERATION(PDModel, 32, PageGetNumber, i32(_t_PDPage* page));
// The page dictionary, same handle as through the page tree; null object for null.
HOST_OPERATION(PDModel, 33, PageGetCosObj, CosObj(_t_PDPage* page));
// Index in the object's own document, -1 for anything that is no page of it. Never raises.
HOST_OPERATION(PDModel, 34, PageNumFromCosObj, i32(CosObj page));
// Inherited values count; no crop box: the media box.
HOST_OPERATION(PDModel, 35, PageGetMediaBox, void(_t_PDPage* page, _t_QSFixedRect* out));
HOST_OPERATION(PDModel, 36, PageGetCropBox, void(_t_PDPage* page, _t_QSFixedRect* out));
// 0, 90, 180 or 270, inherited.
HOST_OPERATION(PDModel, 37, PageGetRotation, i32(_t_PDPage* page));
// Page space to the page as displayed: turned by /Rotate, lower-left corner of the crop box at (0, 0), y
// upward, 1 unit = 1 point.
HOST_OPERATION(PDModel, 38, PageGetDefaultMatrix, void(_t_PDPage* page, _t_QSFixedMatrix* out));
// Box of the marks of the page contents, without annotations. No marks: left = bottom = 0x7FFFFFFF, right =
// top = 0x80000000, so that a union with other boxes is right.
HOST_OPERATION(PDModel, 39, PageGetContentsBBox, void(_t_PDPage* page, _t_QSFixedRect* out));
// Makes the stream the /Contents of a page that has none; sends 0x22.
HOST_OPERATION(PDModel, 40, PageAddContentStream, void(_t_PDPage* page, CosObj stream));
// Drops cached contents, sends 0x22.
HOST_OPERATION(PDModel, 41, PageSignalContentsChanged, void(_t_PDPage* page));
// Makes /Resources and the category when missing; an inherited or shared resource dictionary is copied for
// this page first.
HOST_OPERATION(PDModel, 42, PageAddResource, void(_t_PDPage* page, Atom category, Atom name, CosObj value));

// --- Annotations

HOST_OPERATION(PDModel, 43, PageGetAnnotCount, i32(_t_PDPage* page));
// /Annots order. The null object for an entry that is no dictionary; never raises.
HOST_OPERATION(PDModel, 44, PageGetAnnot, CosObj(_t_PDPage* page, i32 index));
// -1 when not on the page.
HOST_OPERATION(PDModel, 45, PageGetAnnotIndex, i32(_t_PDPage* page, CosObj annot));
// after -2 = last. New dictionary with /Type, /Subtype, /Rect and /P, entered in /Annots; sends 0x24.
HOST_OPERATION(PDModel, 46, PageCreateAnnot,
               CosObj(_t_PDPage* page, i32 after, Atom subtype, const _t_QSFixedRect* rect));
// Sends 0x25, removes, sends 0x26. A widget also leaves its field, and a field without widgets the form.
HOST_OPERATION(PDModel, 47, PageRemoveAnnot, void(_t_PDPage* page, i32 index));
// Both give the same value back, untested, for any object. Never raise.
HOST_OPERATION(PDModel, 48, AnnotFromCosObj, CosObj(CosObj object));
HOST_OPERATION(PDModel, 49, AnnotGetCosObj, CosObj(CosObj annot));
// 1 for a dictionary with a name /Subtype in an open document. Never raises.
HOST_OPERATION(PDModel, 50, AnnotIsValid, HostBool(CosObj annot));
HOST_OPERATION(PDModel, 51, AnnotEqual, HostBool(CosObj a, CosObj b));
// 0xFFFF when absent, and for the null object.
HOST_OPERATION(PDModel, 52, AnnotGetSubtype, Atom(CosObj annot));
// Whole /F, 0 when absent: 0x2 hidden, 0x4 print, 0x20 no view, 0x40 read-only, 0x80 locked.
HOST_OPERATION(PDModel, 53, AnnotGetFlags, u32(CosObj annot));
// All 0 when /Rect is missing or broken.
HOST_OPERATION(PDModel, 54, AnnotGetRect, void(CosObj annot, _t_QSFixedRect* out));
// Sends 0x28 and 0x29 with key Rect. May raise.
HOST_OPERATION(PDModel, 55, AnnotSetRect, void(CosObj annot, const _t_QSFixedRect* rect));
// The author /T as PDF text bytes, at most maxBytes, and 00 00 behind them: the buffer is two larger. Its
// length; 0 when there is none.
HOST_OPERATION(PDModel, 56, AnnotGetTextProperty, i32(CosObj annot, char* buffer, i32 maxBytes));
// Sends 0x28.
HOST_OPERATION(PDModel, 57, AnnotAnnounceWillChange, void(CosObj annot, Atom key));
// error 0 = done. Sends 0x29, redraws. Null object: nothing.
HOST_OPERATION(PDModel, 58, AnnotAnnounceDidChange, void(CosObj annot, Atom key, i32 error));
// Whether viewers show it on its page by itself. Not when it is hidden, for printing only or on a hidden
// layer, nor replies and pop-up windows.
HOST_OPERATION(PDModel, 99, AnnotIsShown, HostBool(CosObj annot));
// What viewers draw for a comment of this page that brings no appearance: a new form XObject in page space.
// The null object for kinds that show nothing by themselves. The document stays as it is.
HOST_OPERATION(PDModel, 100, PageDrawComment, CosObj(_t_PDPage* page, CosObj annot));
// Same registry as hostQuenView_GetAnnotHandlerByName; null is normal.
HOST_OPERATION(PDModel, 59, GetAnnotHandler, _t_AnnotHandlerRec*(Atom subtype));

// --- Actions

// The same value, the null object too. Never raises.
HOST_OPERATION(PDModel, 60, ActionFromCosObj, CosObj(CosObj value));
// 1 for a dictionary with a name /S, else 0. Stored digests depend on this rule: never change it.
HOST_OPERATION(PDModel, 61, ActionIsValid, HostBool(CosObj action));
// Accepts null.
HOST_OPERATION(PDModel, 62, ActionClipboardDataDestroy, void(_t_PDActionClipboardData* data));

// --- Name trees

// Root of that tree in the catalog's /Names; null object when absent, none is created.
HOST_OPERATION(PDModel, 63, DocGetNameTree, CosObj(_t_PDDoc* doc, Atom name));
HOST_OPERATION(PDModel, 64, NameTreeIsValid, HostBool(CosObj tree));
HOST_OPERATION(PDModel, 65, NameTreeEqual, HostBool(CosObj a, CosObj b));
// All leaves in tree order, keys as string objects that callers keep; 0 from the procedure stops. Looped
// trees end.
HOST_OPERATION(PDModel, 66, NameTreeEnum,
               HostBool(CosObj tree, Callback<HostBool(CosObj key, CosObj value, void* data)> procedure,
                        void* data));

// --- Document fonts

// Owned by the host, one handle per dictionary while the document is open. Null for anything else.
HOST_OPERATION(PDModel, 67, FontFromCosObj, _t_PDFont*(CosObj fontDict));
HOST_OPERATION(PDModel, 68, FontGetCosObj, CosObj(_t_PDFont* font));
HOST_OPERATION(PDModel, 69, FontGetSubtype, Atom(_t_PDFont* font));
// /BaseFont with its subset prefix and a NUL, at most size bytes; the text's length, 0 = no name.
HOST_OPERATION(PDModel, 70, FontGetName, i32(_t_PDFont* font, char* buffer, i32 size));
// size = sizeof. May raise.
HOST_OPERATION(PDModel, 71, FontGetMetrics, void(_t_PDFont* font, _t_PDFontMetrics* out, i32 size));
// Registry, hyphen, ordering: "Kelvo-Japan1"; 0xFFFF for a simple font.
HOST_OPERATION(PDModel, 72, FontGetCIDOrdering, Atom(_t_PDFont* font));
// Name of the encoding or CMap, host-owned; null when none.
HOST_OPERATION(PDModel, 73, FontGetEncodingName, const char*(_t_PDFont* font));
// 0 MacRoman, 2 WinAnsi, 1 anything else.
HOST_OPERATION(PDModel, 74, FontGetEncodingIndex, i32(_t_PDFont* font));
// 256 glyph names of PDFDocEncoding, ".notdef" in gaps; host-owned.
HOST_OPERATION(PDModel, 75, GetDefaultEncodingVector, const char**());
// UTF-8, one value for the process.
HOST_OPERATION(PDModel, 76, GetHostEncoding, HostEncoding());
// Next content-stream token; white space and comments skipped. Longer tokens are cut to the record's text; at
// the end type 0 again and again.
HOST_OPERATION(PDModel, 77, StmReadToken,
               void(_t_QSStmRec* stream, i32 one, i32 zero, i32 zero2, PDStmToken* out));

// --- Words

// Called (doc, 0, 0, 0, 0, 2, 0). The same page content gives the same words in the same order in every
// document.
HOST_OPERATION(PDModel, 78, DocCreateWordFinder,
               _t_PDWordFinder*(_t_PDDoc* doc, void*, void*, void*, void*, i16 version, void*));
HOST_OPERATION(PDModel, 79, WordFinderDestroy, void(_t_PDWordFinder* finder));
// words is not read, the two after it are 0. One list at a time per finder, valid until released whatever
// happens to the document. No text: count 0.
HOST_OPERATION(PDModel, 80, WordFinderAcquireWordList,
               void(_t_PDWordFinder* finder, i32 page, void** words, void*, void*, i32* count));
HOST_OPERATION(PDModel, 81, WordFinderReleaseWordList, void(_t_PDWordFinder* finder, i32 page));
// 0 when the page of the acquired list couldn't be read in full, so that words may be missing or wrong.
HOST_OPERATION(PDModel, 97, WordFinderListIsComplete, HostBool(_t_PDWordFinder* finder));
// Of the acquired list; null out of range.
HOST_OPERATION(PDModel, 82, WordFinderGetNthWord, _t_PDWord*(_t_PDWordFinder* finder, i32 n));
// NUL-terminated UTF-8; size 258. Control characters come as their pictures from U+2400 on, and codes that
// the font gives no meaning as private characters.
HOST_OPERATION(PDModel, 83, WordGetString, void(_t_PDWord* word, char* buffer, i32 size));
// Byte length of that text. A word of more than 255 bytes is split.
HOST_OPERATION(PDModel, 84, WordGetLength, u8(_t_PDWord* word));
// 64: joined over a line end, the text holds the hyphen.
HOST_OPERATION(PDModel, 85, WordGetFlags, u16(_t_PDWord* word));
// Without trailing space.
HOST_OPERATION(PDModel, 86, WordGetText, void(_t_PDWord* word, _t_QSTextRec* out));
// More than one for a word over a line end.
HOST_OPERATION(PDModel, 87, WordGetQuadCount, i32(_t_PDWord* word));
// Page space.
HOST_OPERATION(PDModel, 88, WordGetQuad, HostBool(_t_PDWord* word, i32 n, _t_QSFixedQuad* out));
// 32 bytes nobody reads.
HOST_OPERATION(PDModel, 89, WordGetCharInfo, void(_t_PDWord* word, void* buffer));
// Style run n of the word; null after the last.
HOST_OPERATION(PDModel, 90, WordGetNthStyle, _t_PDStyle*(_t_PDWordFinder* finder, _t_PDWord* word, i32 n));
HOST_OPERATION(PDModel, 91, StyleGetFont, _t_PDFont*(_t_PDStyle* style));
// Size as seen, text matrix included.
HOST_OPERATION(PDModel, 92, StyleGetFontSize, QSFixed(_t_PDStyle* style));
// Writes every byte: equal colours give equal bytes.
HOST_OPERATION(PDModel, 93, StyleGetColor, void(_t_PDStyle* style, _t_PDColorValueRec* out));
// One call per run.
HOST_OPERATION(PDModel, 94, TextSelectEnumQuads,
               void(void* selection,
                    Callback<HostBool(void* data, i32 page, const _t_QSFixedQuad* quad)> procedure,
                    void* data));
HOST_OPERATION(PDModel, 95, TextSelectEnumText,
               void(void* selection,
                    Callback<HostBool(void* data, void* font, QSFixed size, const _t_PDColorValueRec* colour,
                                      const char* utf16be, i32 byteLength)>
                        procedure,
                    void* data));

// --- Drawing

// Draws `area` of page space (/Rotate ignored, white outside the page, no crop clip) into width x height
// pixels: native u16, red bits 10-14, green 5-9, blue 0-4, top row first, no padding. Width is |right - left|
// x dpi / 72 rounded half up, at least 1, height likewise; other values raise kErrBadParameter. Page
// contents, then the normal appearances, no popup and no annotation with flag 0x2 or 0x20. Equal content
// gives equal pixels. Nothing is drawn for a null page or an empty area.
HOST_OPERATION(PDModel, 96, PageDrawToPixels,
               DrawResult(_t_PDPage* page, const _t_QSFixedRect* area, i32 dpi, u16* pixels, i32 width,
                          i32 height));
