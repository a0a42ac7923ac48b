// "CoreTool": revisions, permissions, text encodings, fonts and other helpers around the object layer.
#pragma once

#include "host/api/cos.h"

HOST_TABLE(CoreTool, "CoreTool", 0x80070005, gCoreToolHFT, gCoreToolVersion);

struct _t_PDWord;
struct _t_PDStyle;
struct _t_PDWidth;
struct _t_WordAccess;
struct OSFontProperties;

// Decides what may be done with a certified document; sigDict is the certifying signature's dictionary.
struct _t_PermHandlerRec {
  u32 size = sizeof(_t_PermHandlerRec);
  // 0 allowed, -1 refused.
  Callback<i16(_t_PDDoc* doc, u32 object, u32 operation, CosObj sigDict, void* null)> auth;
  AnyCallback null1;
  // Fills 10 rows, above 0 allowed; version is 3.
  Callback<void(_t_PDDoc* doc, u16 (*matrix)[29], i16* version, CosObj sigDict, void* null)> permInfo;
  Callback<HostBool(_t_PDDoc* doc, void* null)> statusReady;
  AnyCallback null2[2];
  // Answers an object that stands in for sigDict, made of the cabinet's integer "P".
  Callback<CosObj(_t_PDDoc* doc, _t_QSCabinet* perms)> setTestPerms;
};

// A value; nothing to release.
struct _t_QSFileSpec {
  CosObj obj;
};

// One layer of several XObjects drawn over one another.
struct _t_PDMergeXObjEntryRec {
  _t_PDMergeXObjEntryRec* next = nullptr;
  i16 index = 0;
  CosObj xobject;
  _t_QSFixedMatrix matrix;
};

// Tables.

// As hostCore_GetFunctionTable.
HOST_OPERATION(CoreTool, 1, AcquireHFT, HostTable*(Atom name, u32 version));

// Objects and revisions.

// Object number and generation; 0 for a direct or null object.
HOST_OPERATION(CoreTool, 2, CosObjGetID, u32(CosObj obj));
HOST_OPERATION(CoreTool, 3, CosObjGetGeneration, u16(CosObj obj));
// Whether its file has it in an object stream.
HOST_OPERATION(CoreTool, 45, CosObjIsCompressed, HostBool(CosObj obj));
// The object in use under this number, whatever its generation.
HOST_OPERATION(CoreTool, 4, CosDocGetObjByID, CosObj(_t_CosDoc* doc, u32 objectNumber));
// Fills the three lists, unsaved changes included. Raises kErrBadParameter for an end beyond the file.
HOST_OPERATION(CoreTool, 5, CosDocGetChangedObjects, void(_t_CosDoc* doc, ChangedObjects* record));
// Reads the object anew from the file and drops its unsaved changes; the handle stays. Raises kErrFailed for
// one that was never saved.
HOST_OPERATION(CoreTool, 6, CosObjRevert, void(CosObj obj));
// The version that the next save writes.
HOST_OPERATION(CoreTool, 7, CosDocGetVersion, void(_t_CosDoc* doc, i16* major, i16* minor));
HOST_OPERATION(CoreTool, 8, CosDocSetMinorVersion, void(_t_CosDoc* doc, i16 minor));

// Saving and opening.

// Writes the whole document into the open file, which stays open. Raises the file's error.
HOST_OPERATION(CoreTool, 9, CosDocSaveToFile,
               void(_t_CosDoc* doc, _t_QSFileRec* file, u32 flags, const HostCosSaveParams* params));
HOST_OPERATION(CoreTool, 10, CosDocSaveToStream,
               void(_t_CosDoc* doc, _t_QSFileRec* file, u32 flags, const HostCosSaveParams* params));
// Through the replaceable hostPDModel_DocSaveWithParams; path and fs null: the document's own file.
HOST_OPERATION(CoreTool, 11, DocSave,
               void(_t_PDDoc* doc, i32 flags, _t_QSPathNameRec* path, _t_QSFileSysRec* fs,
                    ProgressMonitor* monitor, void* monitorData));
// As hostPDModel_DocOpenLike.
HOST_OPERATION(CoreTool, 12, DocOpenLike,
               _t_PDDoc*(_t_QSPathNameRec* path, _t_QSFileSysRec* fs,
                         Callback<HostBool(_t_PDDoc* doc, void* data)> authorize, _t_PDDoc* like,
                         HostBool flag));
// Calls the procedure with the document as each other reader may show it that takes other copies of its
// objects, once the file has grown behind that revision: most readers do when they repair a file. Some draw
// no looks that lack a /BBox. The views lack unsaved changes, can't be saved, and are closed behind the
// procedure.
HOST_OPERATION(CoreTool, 46, DocEnumViews,
               void(_t_PDDoc* doc, i64 revisionEOF,
                    Callback<void(_t_PDDoc* view, HostBool drawsWithoutBox, void* data)> procedure,
                    void* data));
// Bits 0x1 and 0x2: still being fetched.
HOST_OPERATION(CoreTool, 13, FileGetStatusFlags, u32(_t_QSFileRec* file));

// Certification and permissions. A document is certified while the catalog's /Perms has a dictionary under
// /DocMDP.

// Kept for the process; name "DocMDP".
HOST_OPERATION(CoreTool, 14, RegisterPermHandler,
               void(const _t_PermHandlerRec* record, const char* name, u32 zero));
// Not counted: one revoke ends it.
HOST_OPERATION(CoreTool, 15, DocGrantPermission, void(_t_PDDoc* doc, u32 object, u32 operation));
HOST_OPERATION(CoreTool, 16, DocRevokePermission, void(_t_PDDoc* doc, u32 object, u32 operation));
// 0 ends the restrictions of a cleared certification, 1 ends the grant of (1,1).
HOST_OPERATION(CoreTool, 17, DocSetCertifiedState, void(_t_PDDoc* doc, HostBool on));
// Puts the signature dictionary under the key in the catalog's /Perms; a direct one becomes indirect.
HOST_OPERATION(CoreTool, 18, DocSetPermsEntry, void(_t_PDDoc* doc, Atom key, CosObj sigDict));
HOST_OPERATION(CoreTool, 19, DocRemovePermsEntry, void(_t_PDDoc* doc, Atom key));
HOST_OPERATION(CoreTool, 20, DocRefreshPermHandler, void(_t_PDDoc* doc, Atom handler));
// The handler's answer for a certified document, else 1.
HOST_OPERATION(CoreTool, 21, DocPermStatusReady, HostBool(_t_PDDoc* doc));
HOST_OPERATION(CoreTool, 22, DocSetSignedState, void(_t_PDDoc* doc, HostBool isSigned));

// Text encodings. Texts are UTF-16BE bytes without FE FF and terminator. A null buffer asks for the size.
// error: 0 fine, 2 no room, 3 some characters were replaced.

HOST_OPERATION(CoreTool, 23, UCSToHost,
               i32(const char* utf16be, i32 byteLength, HostEncoding encoding, char* out, i32 outSize,
                   i32* error));
HOST_OPERATION(CoreTool, 24, HostToUCS,
               i32(const char* bytes, i32 length, HostEncoding encoding, char* outUtf16be, i32 outSize,
                   i32* error));
// The first of PDFDocEncoding, Shift-JIS and the platform encoding that has every character.
HOST_OPERATION(CoreTool, 25, BestEncodingForUCS, HostEncoding(const char* utf16be, i32 byteLength));
// 1 Shift-JIS, 2 CP950, 3 CP949, 25 GBK; PDFDocEncoding for any other.
HOST_OPERATION(CoreTool, 26, EncodingFromCode, HostEncoding(i32 scriptCode));
// First place of one UTF-16 text in another, on unit boundaries; both end at a zero unit.
HOST_OPERATION(CoreTool, 27, StrFind, const char*(const char* text, const char* pattern));

// Fonts.

// 1 Japanese, 2 traditional and 25 simplified Chinese, 3 Korean, 32 other two-byte fonts, 0 simple fonts.
HOST_OPERATION(CoreTool, 28, FontGetEncodingCode, i32(_t_PDFont* font));
// Bytes written as UTF-16BE, 0 for nothing converted, or the negated size needed.
HOST_OPERATION(CoreTool, 29, FontBytesToUCS,
               i32(_t_PDFont* font, const u8* bytes, i32 inLength, u8* out, i32 outSize));
// The caller's until its release is called. May raise.
HOST_OPERATION(CoreTool, 30, FontGetCodeInfo, _t_PDWidth*(_t_PDFont* font));
HOST_OPERATION(CoreTool, 31, FontPrepareForEdit, HostBool(_t_PDFont* font));
// The caller zeroes the record and sets its size. May raise.
HOST_OPERATION(CoreTool, 32, FontGetOSProperties, void(_t_PDEFont* font, OSFontProperties* out, i32 flag));
HOST_OPERATION(CoreTool, 33, SysFontGetOSProperties, void(_t_PDSysFont* font, OSFontProperties* out));
HOST_OPERATION(CoreTool, 34, SysFontGetFamilyAtom, Atom(_t_PDSysFont* font));
// 0 regular, 1 bold, 2 italic, 3 bold italic.
HOST_OPERATION(CoreTool, 35, SysFontGetStyle, i8(_t_PDSysFont* font));
// The name shown to users, without the style.
HOST_OPERATION(CoreTool, 36, SysFontGetUIName, void(_t_PDSysFont* font, _t_QSTextRec* out));
// The character that a glyph name such as "Euro" stands for; 0 for an unknown name.
HOST_OPERATION(CoreTool, 44, GlyphNameToUCS, u16(const char* name));

// Other.

// A new content stream that draws the chained layers in order, with /BBox and /Resources.
HOST_OPERATION(CoreTool, 37, LayerXObjects,
               CosObj(_t_CosDoc* doc, const _t_QSFixedRect* box, const _t_PDMergeXObjEntryRec* first));
// Reads an entry stored by hostQSExtra_CabPutPathName. The caller releases the path, not the file system.
HOST_OPERATION(CoreTool, 38, CabGetPathName,
               HostBool(_t_QSCabinet* cabinet, const char* key, _t_QSPathNameRec** path,
                        _t_QSFileSysRec** fileSys, HostBool flag));
HOST_OPERATION(CoreTool, 39, FileSpecFromCosObj, _t_QSFileSpec(CosObj obj));
HOST_OPERATION(CoreTool, 40, FileSpecIsValid, HostBool(_t_QSFileSpec spec));
// A new text for the caller; null when there is no name.
HOST_OPERATION(CoreTool, 41, FileSpecGetFileName, _t_QSTextRec*(_t_QSFileSpec spec));
HOST_OPERATION(CoreTool, 42, GetLocalTime, void(_t_QSTimeRec* out));
// As hostPDModel_WordGetNthStyle.
HOST_OPERATION(CoreTool, 43, WordAccessGetNthStyle,
               _t_PDStyle*(_t_WordAccess* access, _t_PDWord* word, i32 n));
