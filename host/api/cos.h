// "Cos": PDF objects by value, the documents that hold them, revisions and offsets.
//
// References are followed silently, and the same place gives the same handle each time, scalars included.
// A handle of a destroyed object or a closed document reads as the null object. Reading a value of the wrong
// type raises the code for the kind expected (kErrNotDict dictionary, kErrNotName name, kErrNotString string,
// else kErrWrongType); the null object reads as an empty container.
#pragma once

#include "host/api/table.h"

HOST_TABLE(Cos, "Cos", 0x60000, gCosHFT, gCosVersion);

// What hostCos_ObjGetType answers. The numbers enter stored digests.
enum CosType : i32 {
  kCosNull = 0,
  kCosInteger = 1,
  kCosReal = 2,
  kCosBoolean = 3,
  kCosName = 4,
  kCosString = 5,
  kCosDict = 6,
  kCosArray = 7,
  kCosStream = 8,
};

struct ObjId {
  u32 number = 0;
  u16 generation = 0;
  u16 zero = 0;
};

// Objects added, changed and deleted since the revision that ends at revisionEOF. Zeroed by the caller, who
// frees the three arrays with hostQuenSupport_Free; an empty list is null.
struct ChangedObjects {
  i64 revisionEOF = 0;
  ObjId* added = nullptr;
  i32 numAdded = 0;
  ObjId* changed = nullptr;
  i32 numChanged = 0;
  ObjId* deleted = nullptr;
  i32 numDeleted = 0;
};

// A null header means a PDF file, else the text that the file must begin with in place of "%PDF-".
struct HostCosOpenParams {
  u32 size = sizeof(HostCosOpenParams);
  u32 flags = 0;
  _t_QSFileSysRec* fileSys = nullptr;
  _t_QSPathNameRec* path = nullptr;
  const char* header = nullptr;
};

// The header is written in place of "%PDF-x.y".
struct HostCosSaveParams {
  u32 size = sizeof(HostCosSaveParams);
  const char* header = nullptr;
  u32 zero[5] = {};
};

// Documents.

// A document of the object layer alone, with an empty root dictionary.
HOST_OPERATION(Cos, 1, DocCreate, _t_CosDoc*(u32 flags));
// The same for a file. Raises kErrCannotOpen when it cannot be opened.
HOST_OPERATION(Cos, 2, DocOpenWithParams, _t_CosDoc*(const HostCosOpenParams* params));
// Only for documents of the two operations above.
HOST_OPERATION(Cos, 3, DocClose, void(_t_CosDoc* doc));
// The trailer's /Root; in a damaged file it may be no dictionary.
HOST_OPERATION(Cos, 4, DocGetRoot, CosObj(_t_CosDoc* doc));
// The null object when there is none.
HOST_OPERATION(Cos, 5, DocGetInfoDict, CosObj(_t_CosDoc* doc));
// Without this mark a save appends nothing. Clearing it never forgets which objects changed.
HOST_OPERATION(Cos, 6, DocSetDirty, void(_t_CosDoc* doc, HostBool dirty));
// Ends of the revisions on disk, newest first; 0 from the procedure stops and is the answer, else 1.
HOST_OPERATION(Cos, 7, DocEnumEOFs,
               HostBool(_t_CosDoc* doc, Callback<HostBool(_t_CosDoc* doc, i64 end, void* data)> procedure,
                        void* data));
// 1 forbids compacting revisions in this save.
HOST_OPERATION(Cos, 8, DocNoCompactTestA, HostBool(_t_CosDoc* doc));
HOST_OPERATION(Cos, 9, DocNoCompactTestB, HostBool(_t_CosDoc* doc));

// Creating objects: each has an identity of its own and belongs to the document. Any value but 0 makes it
// indirect.

// No annotation, no action, no attributes.
HOST_OPERATION(Cos, 10, NewNull, CosObj());
HOST_OPERATION(Cos, 11, NewInteger, CosObj(_t_CosDoc* doc, HostBool indirect, i32 value));
HOST_OPERATION(Cos, 12, NewFixed, CosObj(_t_CosDoc* doc, HostBool indirect, QSFixed value));
HOST_OPERATION(Cos, 13, NewBoolean, CosObj(_t_CosDoc* doc, HostBool indirect, HostBool value));
HOST_OPERATION(Cos, 14, NewName, CosObj(_t_CosDoc* doc, HostBool indirect, Atom name));
// Copies the bytes, zeros included.
HOST_OPERATION(Cos, 15, NewString, CosObj(_t_CosDoc* doc, HostBool indirect, const char* bytes, i32 length));
// Empty; room is a hint.
HOST_OPERATION(Cos, 16, NewArray, CosObj(_t_CosDoc* doc, HostBool indirect, i32 room));
HOST_OPERATION(Cos, 17, NewDict, CosObj(_t_CosDoc* doc, HostBool indirect, i32 room));
// Always indirect. Reads the source before it returns, up to length bytes or, with -1, to its end, from the
// beginning or, with start -1, from where it stands. With plain 1 the host encodes the data as /Filter of the
// attributes says, else it is encoded already. The attributes, a direct dictionary or null, become the
// stream's own; parameters is null.
HOST_OPERATION(Cos, 18, NewStream,
               CosObj(_t_CosDoc* doc, HostBool indirect, _t_QSStmRec* source, i32 start, HostBool plain,
                      CosObj attributes, CosObj parameters, i32 length));

// Any object.

// A CosType; never raises.
HOST_OPERATION(Cos, 19, ObjGetType, i32(CosObj obj));
// Also for direct objects and scalars; null for the null object and dead handles.
HOST_OPERATION(Cos, 20, ObjGetDoc, _t_CosDoc*(CosObj obj));
HOST_OPERATION(Cos, 21, ObjIsIndirect, HostBool(CosObj obj));
HOST_OPERATION(Cos, 22, ObjGetGeneration, u16(CosObj obj));
// The same object, not the same content; the values alone decide.
HOST_OPERATION(Cos, 23, ObjEqual, HostBool(CosObj a, CosObj b));
// A total order over all documents, null first; it differs between runs.
HOST_OPERATION(Cos, 24, ObjCompare, i32(CosObj a, CosObj b));
// A new object of the same kind. Deep: with everything it refers to, shared objects once. A copy into another
// document is always deep.
HOST_OPERATION(Cos, 25, ObjCopy, CosObj(CosObj obj, _t_CosDoc* destination, HostBool deep));
// Removes the object, not its members; places that held it read as null.
HOST_OPERATION(Cos, 26, ObjDestroy, void(CosObj obj));
// Dictionary or stream: key as name object and value; array: element and null. Walks a snapshot; 0 from the
// procedure stops and is the answer, else 1.
HOST_OPERATION(Cos, 27, ObjEnum,
               HostBool(CosObj container,
                        Callback<HostBool(CosObj keyOrElement, CosObj value, void* data)> procedure,
                        void* data));

// Scalars and strings.

// A real is cut toward zero; anything that is no number raises.
HOST_OPERATION(Cos, 28, IntegerValue, i32(CosObj number));
HOST_OPERATION(Cos, 29, FixedValue, QSFixed(CosObj number));
HOST_OPERATION(Cos, 30, FloatValue, float(CosObj number));
// As exactly as the host knows it.
HOST_OPERATION(Cos, 52, DoubleValue, double(CosObj number));
HOST_OPERATION(Cos, 31, BooleanValue, HostBool(CosObj boolean));
// kNoAtom for the null object.
HOST_OPERATION(Cos, 32, NameValue, Atom(CosObj name));
// The bytes, owned by the object, valid while it is unchanged, three zero bytes behind them. length may be
// null.
HOST_OPERATION(Cos, 33, StringValue, const char*(CosObj string, i32* length));
// A new block, freed with hostQuenSupport_Free.
HOST_OPERATION(Cos, 34, StringValueCopy, char*(CosObj string, i32* length));
// Copies what fits, without terminator; length gets the string's full length.
HOST_OPERATION(Cos, 35, StringCopyToBuffer, void(CosObj string, char* buffer, i32 bufferSize, i32* length));
// Written as <…>.
HOST_OPERATION(Cos, 36, StringSetHexForm, void(CosObj string, HostBool hex));

// Dictionaries; a stream stands for its dictionary.

// The null object when absent.
HOST_OPERATION(Cos, 37, DictGet, CosObj(CosObj dict, Atom key));
// Never raises.
HOST_OPERATION(Cos, 38, DictKnown, HostBool(CosObj dict, Atom key));
// Adds or replaces; a null value removes the key. Raises for the null object and for a value of another
// document.
HOST_OPERATION(Cos, 39, DictPut, void(CosObj dict, Atom key, CosObj value));
HOST_OPERATION(Cos, 40, DictRemove, void(CosObj dict, Atom key));

// Arrays.

HOST_OPERATION(Cos, 41, ArrayLength, i32(CosObj array));
// The null object outside the array.
HOST_OPERATION(Cos, 42, ArrayGet, CosObj(CosObj array, i32 index));
// Beyond the end it fills the gap with nulls.
HOST_OPERATION(Cos, 43, ArrayPut, void(CosObj array, i32 index, CosObj value));
// An index beyond the end appends.
HOST_OPERATION(Cos, 44, ArrayInsert, void(CosObj array, i32 index, CosObj value));
// The first element that is the same object.
HOST_OPERATION(Cos, 45, ArrayRemove, void(CosObj array, CosObj element));
HOST_OPERATION(Cos, 46, ArrayRemoveNth, void(CosObj array, i32 index));

// Streams.

// The live dictionary; the null object for anything but a stream.
HOST_OPERATION(Cos, 47, StreamDict, CosObj(CosObj stream));
// Number of encoded bytes.
HOST_OPERATION(Cos, 48, StreamLength, i32(CosObj stream));
// Mode 0 and 1: the encoded bytes; 2: decoded, as far as that is possible; 3: decoded, or null when the data
// is damaged or a filter for images remains; 4: as 2, but damaged data and a wrong /Length raise kErrFailed;
// 5: as 4, for an image in JPEG 2000, which stays encoded. The caller closes it.
HOST_OPERATION(Cos, 49, StreamOpen, _t_QSStmRec*(CosObj stream, i32 mode));

// Saving and revisions.

// The next save writes the object so that its bytes can be found and patched.
HOST_OPERATION(Cos, 50, ObjMonitorSaveOffset, void(CosObj obj, i32 flag));
// Whether the object is as it was at the end of that revision; mode is 2.
HOST_OPERATION(Cos, 51, ObjUnchangedSince, HostBool(CosObj obj, i64 revisionEnd, i32 mode));
