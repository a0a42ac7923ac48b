// What other plug-ins need of this one: its two exported tables, and the records that travel over them.
//
// A signature handler fills a _t_VeraneHandlerRec and registers it with hostVerane_RegisterFilter. Whoever
// wants to call a table asks the host for it by name and version 1 and keeps it in the table's pointer, e.g.
// gVeraneHFT = hostCore_GetFunctionTable(hostCore_AtomFromString("VeraneHFT"), 1).
#pragma once

#include "host/api/table.h"

class CVeraneHandler;
struct _QFPDWidgetBorderRec;
struct _t_PDWordFinder;
struct _t_VeraneCompareWordsContext;
struct TextAppearance_t;

HOST_TABLE(Verane, "VeraneHFT", 1, gVeraneHFT, gVeraneVersion);
HOST_TABLE(VeranePriv, "VeranePrivHFT", 1, gVeranePrivHFT, gVeranePrivVersion);

// --- states and kinds ---

enum VRSigStatus : i32 {
  kSigBlank = 0,
  kSigNotValidated = 1,
  kSigInvalid = 2,
  kSigIdentityUnknown = 3,
  kSigValid = 4,
};

// What may still be changed in a certified document.
enum VRMDPType : i32 {
  kMDPNotCertified = -1,
  kMDPAllChanges = 0,
  kMDPNoChanges = 1,
  kMDPFillAndSign = 2,
  kMDPComments = 3,  // and filling in and signing
};

enum VRNotificationType : u32 {
  kSigFieldAdded = 0,
  kSigFieldDeleted = 1,
  kSigWillSign = 2,
  kSigDidSign = 3,
  kSigSignFailed = 4,
  kSigWillVerify = 5,
  kSigDidVerify = 6,
  kSigVerifyFailed = 7,
  kSigWillClear = 8,
  kSigDidClear = 9,
  kSigClearFailed = 10,
};

enum VRModType : u32 {
  kModCreated = 0,
  kModDeleted = 1,
  kModModified = 2,
  kModFilledIn = 3,  // fields only
};

enum VRHandlerProperty : i32 {
  kHandlerCanCertify = 0,
  kHandlerUsableByScripts = 2,  // to validate; they may always sign with it
};

// The standard status icons. GetStdXObj knows the first three, CreateStdXObj all but the first.
enum VRXObjType : i32 {
  kXObjBlank = 0,
  kXObjUnknown = 1,
  kXObjInvalid = 2,
  kXObjValid = 3,
  kXObjDoubleValid = 4,
};

enum VRDigestMethod : i32 { kDigestMD5 = 1, kDigestSHA1 = 2 };

// --- signature handlers ---

// Displayed shape of a signature: height 100.0, unless both are 0.
struct _t_VeraneBBoxRec {
  QSFixed width = 0, height = 0;
};

// Where a placeholder stands in the saved file: its first byte and the bytes reserved for it.
struct _t_VeraneOffsetRec {
  CosObj obj;
  i32 offset = 0;
  i32 length = 0;
};

// Lives for the call. Field and annotation are null objects while the field is still to be made; the last two
// named members are set only when certifying.
struct _t_VeraneNewSigDataParamsRec {
  u32 size = sizeof(_t_VeraneNewSigDataParamsRec);
  _t_PDDoc* pdDoc = nullptr;
  CosObj field, annot;
  _t_VeraneBBoxRec* bbox = nullptr;
  Atom filterKey = kNoAtom;
  _s_JVObjectRec* scriptHandler = nullptr;
  // What the signer says: name, reason, location, contactInfo, date and mdp; any other property is to be
  // refused. May be null.
  _s_JVObjectRec* scriptInfo = nullptr;
  u32 reserved = 0;
  HostBool uiFlag = 0;
  HostBool certifying = 0;
  CosObj legalDict;  // the plug-in stores it itself
  i32 mdpSetting = 0;
  u32 reserved2[3] = {};
};

// Signing and validating a PDF object document, such as form data. Answers 1 signed, 0 not, -1 parameter
// error; below -1 the error text says why, and the plug-in destroys it.
struct _t_VeraneCosDocSigParamsRec {
  u32 size = sizeof(_t_VeraneCosDocSigParamsRec);
  u32 reserved = 0;
  _t_CosDoc* fdf = nullptr;
  Atom handlerKey = kNoAtom;
  _s_JVObjectRec* handler = nullptr;
  _t_QSCabinet* info = nullptr;
  i32 ui = 0;
  _t_QSTextRec* title = nullptr;
  _t_QSTextRec* message = nullptr;
  _t_QSTextRec* error = nullptr;  // out
  u32 reserved2[2] = {};
};

// The caller frees the digest.
struct _t_VeraneDataParamsRec {
  u32 size = sizeof(_t_VeraneDataParamsRec);
  const u8* data = nullptr;
  u32 length = 0;
  u8* digest = nullptr;  // out
  u32 digestLength = 0;  // out
};

// Members called data… belong to the handler. The caller brings the error text, and to sign `ui` must be
// above 0.
struct _t_VeraneDataBufferSigNewParamsRec {
  u32 size = sizeof(_t_VeraneDataBufferSigNewParamsRec);
  void* dataA = nullptr;
  Atom handlerKey = kNoAtom;
  _s_JVObjectRec* script = nullptr;
  void* dataB[8] = {};
  i32 ui = 0;
  void* dataC[4] = {};
  _t_QSTextRec* errorText = nullptr;
};
// The caller brings the error text and `required`, which is the handler's own.
struct _t_VeraneDataBufferSigValidateParamsRec {
  u32 size = sizeof(_t_VeraneDataBufferSigValidateParamsRec);
  void* dataA = nullptr;
  Atom handlerKey = kNoAtom;
  _s_JVObjectRec* script = nullptr;
  _s_JVObjectRec* sigInfo = nullptr;
  void* dataB[4] = {};
  i32 ui = 0;
  void* dataC = nullptr;
  void* required = nullptr;
  void* dataD[4] = {};
  _t_QSTextRec* errorText = nullptr;
};

// One signature handler, copied when it is registered. A procedure that is null or lies behind `size`
// isn't offered. What must be there says so; all others may be missing, and say what is lost then.
//
// While a handler is at work, the document may be closed, and the signature cleared or deleted: it stays open
// until the plug-in is done. But GetSigProp, GetValidState, StatusText, GetSigInfo, IsSigner, CanValidateSig
// and GetBoolProperty only answer questions, also while the host draws, and must leave documents as they are.
//
// Signing goes NewSigData… → (save: CommitSign) → FinishSign → FreeSigData; then the signature is validated.
// host/api/cos.h makes the signature dictionary, and host/api/pdmodel.h has the document's file. Small
// plug-ins that show how to load are in tests/extensions/.
struct _t_VeraneHandlerRec {
  u32 size = sizeof(_t_VeraneHandlerRec);
  // For people who choose one of several handlers. Bytes of a PDF text string.
  const char* uiName = nullptr;
  // Needed. The /Filter of its signatures, by which they find their handler again.
  Atom filterKey = kNoAtom;
  // No effect.
  HostBool canBlindSign = 0;
  HostBool canEncrypt = 0;

  // They come in pairs, also for the copies of earlier revisions that the plug-in opens for itself, but
  // not for documents that were open when the handler registered.
  Callback<void(_t_PDDoc* doc)> DocOpen;
  Callback<void(_t_PDDoc* doc)> DocClose;
  // Never called.
  Callback<void(_t_PDDoc* doc, CosObj field, CosObj annot)> DefaultValue;
  // Needed to sign: one of the three new-data procedures. The fullest is called. With this one alone
  // nobody can certify, the reason and location that the program or a script gives are lost, and scripts that
  // name the handler are refused.
  //
  // Answers whether it can sign; the document is saved under a new name then where that is allowed. The other
  // two answer 0 failed, 1 save in place, 2 save under a new name. The handler owns the signature data.
  Callback<HostBool(_t_PDDoc* doc, _t_VeraneBBoxRec* bbox, void** data, CosObj field, CosObj annot)>
      NewSigData;
  // Needed to sign. Puts the signature dictionary into the field as /V, with /Type, /Filter, /SubFilter,
  // and as placeholders /ByteRange, four numbers of ten digits, and /Contents, as many zero bytes as the
  // signature may take. Says which placeholders' offsets FinishSign needs; the handler owns the array. 0 or
  // error kErrSigningSaveAborted stops the save. A visible widget gets its /AP here, too, such as one from
  // hostVerane_VRAPCreateCompositeTextXObj.
  Callback<HostBool(_t_PDDoc* doc, void* data, CosObj field, CosObj annot, _t_VeraneOffsetRec** offsets,
                    i32* count)>
      CommitSign;
  // Needed to sign. Fills the placeholders of the saved file: the byte range first, since it is signed,
  // too. The signature dictionary is read anew from the file afterwards.
  Callback<HostBool(_t_PDDoc* doc, void* data, CosObj field, CosObj annot, _t_VeraneOffsetRec* offsets,
                    i32 count)>
      FinishSign;
  // Needed to sign. Also called after a failure, unless the data are null.
  Callback<void(void* data)> FreeSigData;
  // Both answer a VRSigStatus. Needed: this one or ValidateSigEx, to sign, too, since the program takes a
  // new signature that can't be validated for a failure. The handler must see for itself that the byte range
  // begins at 0, ends with a revision and leaves out nothing but /Contents: else a forged document is valid.
  Callback<i32(_t_PDDoc* doc, CosObj field, CosObj annot)> ValidateSig;
  // Without it the last answer of ValidateSig counts.
  Callback<i32(_t_PDDoc* doc, CosObj field, CosObj annot)> GetValidState;
  // Shows the signature's properties, unless PropertiesEx does. Without both the user sees none.
  Callback<void(_t_PDDoc* doc, CosObj field, CosObj annot)> Properties;
  // Before each save: forgets the state for now. Without it the state stays.
  Callback<void(_t_PDDoc* doc, CosObj field, CosObj annot)> UnValidateSig;
  // After each save, for all signatures but the one that it makes. Without it a state that UnValidateSig
  // forgot stays unknown.
  Callback<void(_t_PDDoc* doc, CosObj field, CosObj annot)> ReValidateSig;
  // A signature is about to go, perhaps another handler's. The flag is 1 when a failed signing is backed
  // out. Needed to certify: unless it calls hostVerane_ClearSigRefDict for the references, the document stays
  // certified.
  Callback<void(_t_PDDoc* doc, CosObj field, CosObj annot, u16 flag)> ClearSig;
  // A new text, which the plug-in destroys, or null. Without it the plug-in has words of its own for each
  // state.
  Callback<_t_QSTextRec*(_t_PDDoc* doc, CosObj field, CosObj annot, u16 one)> StatusText;
  // Like NewSigData, but it serves scripts that name the handler.
  Callback<i32(_t_PDDoc* doc, _t_VeraneBBoxRec* bbox, void** data, CosObj field, CosObj annot, Atom key,
               _s_JVObjectRec* handler, _s_JVObjectRec* info)>
      NewSigDataEx;
  // Called in place of ValidateSig, which learns neither the script's wishes nor whether it may ask the
  // user.
  Callback<i32(_t_PDDoc* doc, CosObj field, CosObj annot, Atom key, _s_JVObjectRec* script, u16 ui)>
      ValidateSigEx;
  // Adds what only the handler knows to what scripts and `verane verify` are told: the signer, as the text
  // "signer" of the object, unless the signature is damaged, and why it isn't valid, as the text
  // "objValidity" of the cabinet that is hostJV_ObjectGetPrivateData(info, "signatureInfo"). Without it they
  // hear neither.
  Callback<void(_t_PDDoc* doc, CosObj field, CosObj annot, Atom key, _s_JVObjectRec* info)> GetSigInfo;
  // Never called.
  Callback<void*(void*, Atom key, u16, void*)> NewSigEngine;
  // Why the signing failed; a text that isn't empty makes it fail. The handler owns it. Without it people
  // hear only that it failed.
  Callback<_t_QSTextRec*(void* data)> SigDataGetErrorText;
  // The fullest of the three: needed to certify, and told what the signer says about the signature.
  Callback<i32(_t_VeraneNewSigDataParamsRec* params, void** data)> NewSigDataWithParams;
  // Mode 1 shows the signature's properties, 2 its legal notice. Without it there is no legal notice.
  Callback<void(_t_PDDoc* doc, CosObj field, CosObj annot, Atom key, i32 zero, i32 mode)> PropertiesEx;
  // For scripts that sign and validate form data. Without them these are refused.
  Callback<i32(_t_VeraneCosDocSigParamsRec* params)> CosDocSigSign;
  Callback<i32(_t_VeraneCosDocSigParamsRec* params, _t_QSCabinet* result)> CosDocSigValidate;
  // Whether it would validate this very signature. Without it, as without the property
  // kHandlerUsableByScripts, scripts can't validate any, and `verane verify` says that they can't be checked.
  Callback<HostBool(_t_PDDoc* doc, CosObj field, CosObj annot, Atom key)> CanValidateSig;
  // (…, 1, 0): the document was changed, so the signature's state isn't known any more. Without it a state
  // is shown that may be wrong, until somebody validates again.
  Callback<void(_t_PDDoc* doc, CosObj field, CosObj annot, u16 one, u16 zero)> NotifySig;
  // For entries that only this handler knows in a field's seed value. 0 refuses the script's call, and the
  // error text, which the plug-in brings, says why. Without them there are no such entries.
  Callback<HostBool(_t_PDDoc* doc, CosObj field, CosObj annot, _s_JVObjectRec* seed, _t_QSTextRec* error)>
      GetSigSeedValue;
  Callback<HostBool(_t_PDDoc* doc, CosObj field, CosObj annot, _s_JVObjectRec* seed, _t_QSTextRec* error)>
      SetSigSeedValue;
  // `property` is a VRHandlerProperty. Without it the handler neither certifies nor validates for scripts.
  Callback<HostBool(Atom key, i32 property)> GetBoolProperty;
  // A new cabinet, which the plug-in destroys, or null. Its texts "Name", "M" (the time as in PDF files),
  // "SubjectOrg" and "IssuerCN" tell who signed. Without it people see what the signature claims.
  Callback<_t_QSCabinet*(_t_PDDoc* doc, CosObj field, CosObj annot, Atom key)> GetSigProp;
  // 1 when the current user made this signature. Without it he can't take it back where others may not.
  Callback<HostBool(Atom key, _t_PDDoc* doc, CosObj field)> IsSigner;
  // Second name under which the handler is found; most have none.
  Atom alias = kNoAtom;
  // For hostVeranePriv_DataSigSignNew and the two after it, which find no handler without them.
  Callback<i32(_t_VeraneDataBufferSigNewParamsRec* params, void** data)> DataBufferSigSignNew;
  Callback<i32(void* data, _t_VeraneDataParamsRec* params)> DataBufferSigSignFinish;
  Callback<i32(_t_VeraneDataBufferSigValidateParamsRec* params, _t_QSCabinet* result)> DataBufferSigValidate;
};

// --- observers, signature references, digests, rollback ---

struct VRNotification {
  u32 size = sizeof(VRNotification);
  u32 type = 0;
  _t_PDDoc* doc = nullptr;
  _t_CosDoc* cosDoc = nullptr;
  CosObj field;
  CosObj value;
};
using VRNotifyProc = void(VRNotification* notification, void* data);
using VRNotifyFailureProc = void(i32 code, VRNotification* notification, void* data);

// `params` is the integer level for the methods DocMDP and Identity, a dictionary with /Action and /Fields
// for FieldMDP. Without `indirect` the reference lies inside the signature dictionary; after signing only
// that one is read anew.
struct _t_VRSigRefDictParamsRec {
  u32 size = sizeof(_t_VRSigRefDictParamsRec);
  _t_CosDoc* doc = nullptr;
  CosObj data, sigDict;
  Atom method = kNoAtom;
  CosObj params;
  HostBool indirect = 0;
};
// Filled for the answer -2. Code 1: support for XFA is missing, 2 newer, 3 older digest version. The text is
// the caller's and may be null, as the whole record may. For a certification that doesn't hold, it names the
// change that isn't allowed, if there are words for it.
struct _t_VRSigRefDictErrParamsRec {
  u32 size = sizeof(_t_VRSigRefDictErrParamsRec);
  i32 code = 0;
  _t_QSTextRec* text = nullptr;
};

enum VRSelectiveHashObjType : i32 {
  kHashDocument,
  kHashPage,
  kHashSpawnedPage,
  kHashTemplate,
  kHashEmbeddedFile,
  kHashNamedScript,
  kHashXFA,
  kHashField,
  kHashAnnot,
  kHashPlain,
};
enum VRSelectiveHashObjSubType : i32 {
  kHashSubNone,
  kHashSubCatalog,
  kHashSubInfo,
  kHashSubLegal,
  kHashSubPermsEntry,
  kHashSubContents,
  kHashSubValue,
  kHashSubDictEntry,
  kHashSubArrayElement,
};
// Answers whether the object is part of the digest.
using VRSelectiveHashProc = u16(CosObj object, i32 kind, i32 subKind, void* data);

// With `open` the signed revision comes as a document in a window, else as a file.
struct _t_VRSigRollbackParamsRec {
  u32 size = sizeof(_t_VRSigRollbackParamsRec);
  _t_PDDoc* doc = nullptr;
  CosObj field;
  HostBool open = 0;
  _t_QSFileRec* outFile = nullptr;
  _t_QVDoc* outDoc = nullptr;
};

// --- what changed since a signature ---

struct _t_ModificationSummary {
  u32 formFieldsCreated = 0, formFieldsDeleted = 0, formFieldsFilledIn = 0, formFieldsModified = 0;
  u32 annotsCreated = 0, annotsDeleted = 0, annotsModified = 0;
  u32 numPagesCreated = 0;
  u32 spawnedPagesCreated = 0, spawnedPagesDeleted = 0, spawnedPagesModified = 0;
  u32 numPagesDeleted = 0, numPagesModified = 0;
  u32 numMiscChanges = 0;
};

struct _t_OneFormFieldChange {
  u32 modType = 0;
  i32 pageIndex = 0;
  u16 reserved = 0;
  u16 hasDetail = 0;
  CosObj changedObj;
  u32 changedObjModType = 0;
  char* path = nullptr;
  u32 typeCode = 0;
};
struct _t_OneFormFieldModSummary {
  i32 numChanges = 0;
  u16 allowedOnly = 0;
  _t_QSTextRec* name = nullptr;
  _t_OneFormFieldChange* changes = nullptr;
  _t_QSTextRec* fieldType = nullptr;
  i32 pageIndex = 0;
};
struct _t_OneAnnotModSummary {
  u32 objectNumber = 0;
  u16 generation = 0;
  u32 modType = 0;
  Atom subtype = kNoAtom;
  i32 pageIndex = 0;  // -1: the change was taken back, and only copies in the file still have it
  _t_QSTextRec* name = nullptr;
  Atom textPropertyAtom = kNoAtom;
};
struct _t_OnePageModSummary {
  u16 allowedOnly = 0;
  u32 objectNumber = 0;
  u16 generation = 0;
  u32 modType = 0;
  u16 isSpawned = 0;
  char* templateName = nullptr;
};
struct _t_OneFileAttachmentModSummary {
  u32 modType = 0;
  _t_QSTextRec* name = nullptr;
};
// A shallow copy that dies with the next request. For a dynamic XFA form all counts are 0.
struct _t_DetailedModSummary {
  u16 isDynamicXFA = 0;
  i32 numFields = 0;
  _t_OneFormFieldModSummary* fields = nullptr;
  i32 numAnnots = 0;
  _t_OneAnnotModSummary* annots = nullptr;
  i32 numPages = 0;
  _t_OnePageModSummary* pages = nullptr;
  u32 numAttachments = 0;
  _t_OneFileAttachmentModSummary* attachments = nullptr;
};

// --- comparison ---

// 0 to 2: compared at 72, 36 or 18 dots per inch.
struct _t_VRComparePagesParamsRec {
  u32 size = sizeof(_t_VRComparePagesParamsRec);
  u32 sensitivity = 0;
};
struct _t_VRCompareWordsParamsRec {
  u32 size = sizeof(_t_VRCompareWordsParamsRec);
  HostBool fonts = 0;
};
// A word of a document; empty when all is 0.
struct _t_VeraneCompareWordToken {
  _t_PDDoc* document = nullptr;
  i32 page = 0;
  i32 word = 0;
};

// Shows the progress of a comparison in a window of the caller's. Any member may be null.
struct _t_VeraneCompareWordsProgress {
  Callback<void(_t_QSTextRec* text)> setText;
  Callback<void(i32 value)> setValue;
  Callback<i32(i32 zero)> getValue;
  Callback<void(i32 maximum)> setMax;
  Callback<void(i32 minimum)> setMin;
};
struct _t_VeraneCompareWordsLongOpHandler {
  Callback<HostBool(void* null)> cancel;
  Callback<void(HostBool cancelled, void* data)> finish;
  void* finishData = nullptr;
  const _t_VeraneCompareWordsProgress* progress = nullptr;
};
// The last three members may be null.
struct _t_VeraneAcquireCompareWordsContextParamsRec {
  u32 size = sizeof(_t_VeraneAcquireCompareWordsContextParamsRec);
  _t_PDDoc* a = nullptr;
  _t_PDDoc* b = nullptr;
  _t_PDWordFinder* fa = nullptr;
  _t_PDWordFinder* fb = nullptr;
  _t_VeraneCompareWordsLongOpHandler* progress = nullptr;
};

// --- appearances ---

// A text or a form XObject in its own rectangle. Font size and scale 0 fit; alignment 1 centres. The form
// gets a matrix for its place: bring a new one for each list, or what an earlier list shows moves, too.
struct _t_VRAPXObjEntryRec {
  _t_VRAPXObjEntryRec* next = nullptr;
  CosObj xobject;
  _t_QSFixedRect rect;
  _t_QSTextRec* text = nullptr;
  QSFixed fontSize = 0;
  u32 hAlign = 0, vAlign = 0;
  QSFixed scale = 0;
  u16 unused = 0;
  u16 owned = 0;
};
// One line of several; `share` is its part of the whole height.
struct _t_VRAPTextEntryRec {
  _t_VRAPTextEntryRec* next = nullptr;
  QSFixed share = 0;
  _t_QSTextRec* text = nullptr;
};
// Four layers, matrices and flags: status icon, main, overlay, option. Flags 0 and 2 are read.
struct _t_VRAPCreateLayeredStreamExParams {
  _t_CosDoc* doc = nullptr;
  CosObj* layers = nullptr;
  _t_QSFixedMatrix* matrices = nullptr;
  u32 reserved = 0;
  i16 optionIndex = 0;
  _QFPDWidgetBorderRec* border = nullptr;
  const _t_PDColorValueRec* first = nullptr;
  const _t_PDColorValueRec* second = nullptr;
  i32 width = 0, height = 0;
  i16 rotation = 0;
  u16* flags = nullptr;
};

// --- "VeraneHFT" ---
// A document, field or widget that the plug-in doesn't know gives 0, a null object or -1, where not said
// otherwise.

// The extension is the caller's own: when it ends, or refuses to load after all, the handler goes, too, and
// the user's choice of it stays.
HOST_OPERATION(Verane, 1, RegisterFilter, void(ExtID extension, const _t_VeraneHandlerRec* handler));

// Files and placeholders. Failures are logged and answer 0; a placeholder that is too small too.
HOST_OPERATION(Verane, 2, FileGetEOF, i64(_t_QSFileRec* file));
HOST_OPERATION(Verane, 3, FileSetPos, void(_t_QSFileRec* file, i64 position));
// Raises kErrDataNotThere again when the data isn't there yet.
HOST_OPERATION(Verane, 4, FileRead, i32(_t_QSFileRec* file, void* buffer, i32 count));
HOST_OPERATION(Verane, 5, OverwriteIntArray,
               i32(_t_QSFileRec* file, const _t_VeraneOffsetRec* place, CosObj array));
// Blanks fill what the string leaves of the placeholder, so that a signature has zeros at its end to fill it.
HOST_OPERATION(Verane, 6, OverwriteHexstring,
               i32(_t_QSFileRec* file, const _t_VeraneOffsetRec* place, CosObj string));
// As many bytes as the placeholder has.
HOST_OPERATION(Verane, 7, OverwriteBytes,
               i32(_t_QSFileRec* file, const _t_VeraneOffsetRec* place, const void* bytes));
// Answers the number of bytes digested; the digest takes 16.
HOST_OPERATION(Verane, 8, MD5ByteRange, i64(_t_QSFileRec* file, CosObj byteRange, u8* digest));
// No effect.
HOST_OPERATION(Verane, 9, UpdatePanel, void(_t_PDDoc* doc));
// Writes 2·count + 2 characters and a zero byte: "<0a1b>".
HOST_OPERATION(Verane, 10, ByteToHex, void(const u8* bytes, char* text, i32 count));
HOST_OPERATION(Verane, 11, HexToByte, void(const char* text, u8* bytes, i32 length));

// Signs the field, or invisibly on the first page when it is a null object. Raises error 40 when refused; the
// user is told of what goes wrong after that.
HOST_OPERATION(Verane, 12, SignDoc, void(_t_PDDoc* doc, CosObj field, Atom handler));
// The document's own shared icon.
HOST_OPERATION(Verane, 13, GetStdXObj, CosObj(_t_CosDoc* doc, i32 kind));

// The forms layer calls these four for signature widgets.
HOST_OPERATION(Verane, 14, Draw, void(CosObj widget, _t_QVPageView* view, u16));
HOST_OPERATION(Verane, 15, KeyDown, void(CosObj widget, _t_QVPageView* view, u16 key, u16 modifiers));
HOST_OPERATION(Verane, 16, Click, void(CosObj widget, _t_QVPageView* view, u16, u16, u16, u16));
// The menu opens at the device point.
HOST_OPERATION(Verane, 17, RightClick, void(CosObj widget, _t_QVPageView* view, i16 x, i16 y, u16, u16));

// Valid until the next call.
HOST_OPERATION(Verane, 18, GetUniqueTitle, const char*(_t_CosDoc* doc));
HOST_OPERATION(Verane, 19, DeletedSig, void(_t_PDDoc* doc));
HOST_OPERATION(Verane, 20, AddedSig, void(_t_PDDoc* doc));
// The comparisons show their report in a window. Without a user interface only who acquires the document when
// hostQuenView_ComparisonDidSucceed tells of it has it afterwards, and releases it.
HOST_OPERATION(Verane, 21, ComparePages, HostBool(_t_PDDoc* a, _t_PDDoc* b, u16));
HOST_OPERATION(Verane, 22, CompareWords, HostBool(_t_PDDoc* a, _t_PDDoc* b, HostBool fonts));
HOST_OPERATION(Verane, 23, CompareWordsRecent, void(_t_PDDoc* a, _t_PDDoc* b, HostBool fonts));
HOST_OPERATION(Verane, 24, DoProperties, void(_t_QVDoc* doc, CosObj field));
HOST_OPERATION(Verane, 25, CompareWordsAndFontsRecent, void(_t_PDDoc* a, _t_PDDoc* b, HostBool fonts));
HOST_OPERATION(Verane, 26, RollbackToSig, void(_t_PDDoc* doc, CosObj field));
// 0 from the procedure stops.
HOST_OPERATION(Verane, 27, EnumSignatures,
               void(_t_PDDoc* doc, Callback<HostBool(_t_PDDoc* doc, CosObj field, void* data)> procedure,
                    void* data));
HOST_OPERATION(Verane, 28, DocModifiedAfterSig, HostBool(_t_PDDoc* doc, CosObj field));

// Appearances: each answers a form XObject or the null object.
HOST_OPERATION(Verane, 29, CreateStdXObj, CosObj(_t_CosDoc* doc, const _t_QSFixedRect* rect, i32 kind));
HOST_OPERATION(Verane, 30, VRAPCreateLayeredStream,
               CosObj(_t_CosDoc* doc, CosObj statusIcon, const _t_QSFixedMatrix* statusMatrix, CosObj main,
                      const _t_QSFixedMatrix* mainMatrix, CosObj overlay,
                      const _t_QSFixedMatrix* overlayMatrix, CosObj option,
                      const _t_QSFixedMatrix* optionMatrix, i16 optionIndex, _QFPDWidgetBorderRec* border,
                      const _t_PDColorValueRec* first, const _t_PDColorValueRec* second, i32 width,
                      i32 height, i16 rotation));
// Takes the older, shorter text appearance.
HOST_OPERATION(Verane, 31, VRAPXObjectFromXObjListObsolete,
               CosObj(_t_CosDoc* doc, const _t_QSFixedRect* rect, _t_VRAPXObjEntryRec* entries,
                      const TextAppearance_t* appearance, _QFPDWidgetBorderRec* border, u16 flag));
HOST_OPERATION(Verane, 32, VRAPXObjectFromLogo,
               CosObj(_t_CosDoc* doc, const char* content, i32 length, const _t_QSFixedRect* target,
                      const _t_QSFixedRect* box));
HOST_OPERATION(Verane, 33, VRAPCreateCompositeTextXObj,
               CosObj(_t_CosDoc* doc, const _t_VRAPTextEntryRec* lines, const _t_QSFixedRect* rect,
                      CosObj field, CosObj widget));

HOST_OPERATION(Verane, 34, DeletedSigEx, void(_t_PDDoc* doc, CosObj field));
HOST_OPERATION(Verane, 35, AddedSigEx, void(_t_PDDoc* doc, CosObj field));

// The life of a signature-reference dictionary, by which a signature certifies the document ("DocMDP") or
// locks fields ("FieldMDP"). CommitSign makes one with New and Commit, and puts it into the array /Reference
// of the signature dictionary. FinishSign calls Finish before it digests the file; else the certification
// doesn't hold when the new signature is validated, and the signing has failed. ValidateSig calls Verify, and
// ClearSig Clear. For a field with a /Lock the handler makes one that has the lock's /Action and /Fields.
//
// 0: no such method or refused, 1: done or holds, -2: failed.
HOST_OPERATION(Verane, 36, NewSigRefDict,
               i32(const _t_VRSigRefDictParamsRec* params, _t_VRSigRefDictErrParamsRec* error));
HOST_OPERATION(Verane, 37, CommitSigRefDict, i32(Atom method, CosObj sigDict, CosObj* refDict));
HOST_OPERATION(Verane, 38, FinishSigRefDict,
               i32(Atom method, CosObj sigDict, CosObj refDict, _t_VRSigRefDictErrParamsRec* error));
HOST_OPERATION(Verane, 39, VerifySigRefDict,
               i32(Atom method, CosObj sigDict, CosObj refDict, _t_VRSigRefDictErrParamsRec* error));
HOST_OPERATION(Verane, 40, ClearSigRefDict, i32(Atom method, CosObj sigDict, CosObj refDict));

// By its filter key. Also forgets that the user had chosen the handler. A signing that has begun ends with
// it.
HOST_OPERATION(Verane, 41, UnregisterFilter, void(const _t_VeraneHandlerRec* handler));
HOST_OPERATION(Verane, 42, VRAPCreateLayeredStreamEx,
               CosObj(const _t_VRAPCreateLayeredStreamExParams* params));
HOST_OPERATION(Verane, 43, IsSigSigned, HostBool(_t_PDDoc* doc, CosObj field));

// Answers the observer's id within its type, a VRNotificationType. Both procedures may be null. An extension
// that ends, or refuses to load, unregisters its observers first.
HOST_OPERATION(Verane, 44, RegisterObserver,
               i32(u32 type, Callback<VRNotifyProc> notify, Callback<VRNotifyFailureProc> failure,
                   void* data));
HOST_OPERATION(Verane, 45, UnregisterObserver, i32(u32 type, i32 id));

// The field of the certifying signature.
HOST_OPERATION(Verane, 46, GetDocAuthorSignature, CosObj(_t_PDDoc* doc));
HOST_OPERATION(Verane, 47, ComparePagesEx,
               HostBool(_t_PDDoc* a, _t_PDDoc* b, const _t_VRComparePagesParamsRec* params));
HOST_OPERATION(Verane, 48, CompareWordsEx,
               HostBool(_t_PDDoc* a, _t_PDDoc* b, const _t_VRCompareWordsParamsRec* params));
// Answers a VRSigStatus, for a field that the plug-in doesn't know kSigNotValidated.
HOST_OPERATION(Verane, 49, VerifySig, i32(_t_PDDoc* doc, CosObj field, u16 flag));
HOST_OPERATION(Verane, 50, ClearSig, void(_t_PDDoc* doc, CosObj field));
// Answers a VRMDPType.
HOST_OPERATION(Verane, 51, GetDocMDPSetting, i32(_t_PDDoc* doc));
// Flag 1 goes to the list appearance, 2 makes sure that the font is in the document's store. The size isn't
// read.
HOST_OPERATION(Verane, 53, VRAPXObjectFromXObjList,
               CosObj(_t_CosDoc* doc, const _t_QSFixedRect* rect, _t_VRAPXObjEntryRec* entries,
                      const TextAppearance_t* appearance, i32 size, _QFPDWidgetBorderRec* border, i32 flags));

// --- "VeranePrivHFT" ---

// The same number into both, major version in the high half.
HOST_OPERATION(VeranePriv, 1, GetSelectiveHashVersion, void(u32* version, u32* again));
// Digests as string objects. Without a procedure everything is part of them.
HOST_OPERATION(VeranePriv, 2, SelectiveHash,
               CosObj(_t_PDDoc* doc, Callback<VRSelectiveHashProc> procedure, void* data));
HOST_OPERATION(VeranePriv, 3, ObjHash,
               CosObj(CosObj object, Callback<VRSelectiveHashProc> procedure, void* data));
HOST_OPERATION(VeranePriv, 4, BrisvaleShow, void(_t_CosDoc* doc));
HOST_OPERATION(VeranePriv, 5, FillSigInfo, void(CosObj sigDict, _t_QSCabinet* info));
// Less than 64 KiB. 1 done, -1 bad argument, -2 failed.
HOST_OPERATION(VeranePriv, 6, DataDigest, i32(i32 method, _t_VeraneDataParamsRec* params));
HOST_OPERATION(VeranePriv, 7, GetNumDocRevs, i32(_t_PDDoc* doc));
HOST_OPERATION(VeranePriv, 8, GetSigRev, i32(_t_PDDoc* doc, CosObj field));
// A new text or null.
HOST_OPERATION(VeranePriv, 9, GetToolTipText, _t_QSTextRec*(_t_PDDoc* doc, CosObj widget));
HOST_OPERATION(VeranePriv, 10, BuildFlattenedAnnotStream,
               CosObj(_t_CosDoc* destination, _t_PDPage* page, const CosObj* annots, i32 count,
                      CosObj resources));
HOST_OPERATION(VeranePriv, 11, DocIsCertified, HostBool(_t_PDDoc* doc));

// Which word of one document matches a word of the other: acquire, run, ask, release.
HOST_OPERATION(VeranePriv, 12, AcquireCompareWordsContext,
               _t_VeraneCompareWordsContext*(_t_PDDoc* a, _t_PDWordFinder* finderA, _t_PDDoc* b,
                                             _t_PDWordFinder* finderB));
HOST_OPERATION(VeranePriv, 13, ReleaseCompareWordsContext, void(_t_VeraneCompareWordsContext* context));
HOST_OPERATION(VeranePriv, 14, RunCompareWordsContext, HostBool(_t_VeraneCompareWordsContext* context));
HOST_OPERATION(VeranePriv, 15, GetMatchingCompareWordsToken,
               _t_VeraneCompareWordToken(_t_VeraneCompareWordsContext* context,
                                         const _t_VeraneCompareWordToken* token));

HOST_OPERATION(VeranePriv, 16, GetDetailedChangesSummary,
               HostBool(_t_PDDoc* doc, CosObj field, _t_DetailedModSummary* details,
                        _t_ModificationSummary* counters));

// Signatures over a buffer. -1: an argument is missing, -2: no handler, else the handler's answer.
HOST_OPERATION(VeranePriv, 17, DataSigSignNew,
               i32(_t_VeraneDataBufferSigNewParamsRec* params, CVeraneHandler** handler, void** data));
HOST_OPERATION(VeranePriv, 18, DataSigSignFinish,
               i32(CVeraneHandler* handler, void* data, _t_VeraneDataParamsRec* params));
HOST_OPERATION(VeranePriv, 19, DataSigValidate,
               i32(_t_VeraneDataBufferSigValidateParamsRec* params, _t_QSCabinet* result));

// Around the rendering of a dynamic form; AddedSigExEx for each signature field that returns.
HOST_OPERATION(VeranePriv, 20, StartRenderingDynamicDoc, void(_t_PDDoc* doc));
HOST_OPERATION(VeranePriv, 21, EndRenderingDynamicDoc, void(_t_PDDoc* doc));
HOST_OPERATION(VeranePriv, 22, AddedSigExEx, void(_t_PDDoc* doc, CosObj field, const char* name));

HOST_OPERATION(VeranePriv, 23, IsDocSigned, HostBool(_t_PDDoc* doc));
HOST_OPERATION(VeranePriv, 24, IsDocCertified, HostBool(_t_PDDoc* doc));
HOST_OPERATION(VeranePriv, 25, AcquireCompareWordsContextWithParams,
               _t_VeraneCompareWordsContext*(_t_VeraneAcquireCompareWordsContextParamsRec* params));
// Changes the caller's text.
HOST_OPERATION(VeranePriv, 26, GetAccessibilityString,
               void(_t_PDDoc* doc, CosObj widget, _t_QSTextRec* text));
HOST_OPERATION(VeranePriv, 27, DocHasUserSigs, HostBool(_t_PDDoc* doc));
HOST_OPERATION(VeranePriv, 28, RollbackToSigEx, void(_t_VRSigRollbackParamsRec* params));
