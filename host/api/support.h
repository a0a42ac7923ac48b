// "QuenSupport": memory, function tables, error texts, fixed-point arithmetic, streams, files and paths.
#pragma once

#include "host/api/table.h"

HOST_TABLE(QuenSupport, "QuenSupport", 0x60000, gQuenSupportHFT, gQuenSupportVersion);

// --- memory: every block that host or plug-in hands out to be freed comes from here --------------

// Null when memory is exhausted, never raises. Size 0 gives a block too.
HOST_OPERATION(QuenSupport, 1, Malloc, void*(size_t size));
// Null leaves the old block valid. A null block is allocated.
HOST_OPERATION(QuenSupport, 2, Realloc, void*(void* block, size_t size));
HOST_OPERATION(QuenSupport, 3, Free, void(void* block));

// --- function tables -----------------------------------------------------------------------------

// Makes the tables of an exported name; known to its provide procedure only.
struct HostTableServer;

// Exactly 1 for a usable table, 0 for null or one marked unusable.
HOST_OPERATION(QuenSupport, 4, TableIsValid, HostBool(const HostTable* table));
// The version offered; 0xFFFFFFFF when it isn't known.
HOST_OPERATION(QuenSupport, 5, TableGetVersion, u32(const HostTable* table));
// Exports a table name. Whoever asks for it gets what `provide` answers for that version, which may be null.
// Raises kErrExists when the name is taken.
HOST_OPERATION(
    QuenSupport, 6, NewTableServer,
    HostTableServer*(const char* name,
                     Callback<HostTable*(HostTableServer* server, u32 version, void* data)> provide,
                     void* unused, void* data));
// A table with entries 1 to entryCount, each of which raises kErrNotAvailable until it is filled.
HOST_OPERATION(QuenSupport, 7, NewTable, HostTable*(HostTableServer* server, i32 entryCount));

enum ReplaceEntryFlags : i32 { kFillOwnEntry = 0, kReplaceInFront = 1 };
// Fills an entry of one's own table, or puts a procedure in front of the one in place, for every caller. One
// that is in the chain already is not added again. Raises kErrBadParameter for a bad table or selector.
HOST_OPERATION(QuenSupport, 8, ReplaceEntry,
               void(HostTable* table, i32 selector, AnyCallback entry, i32 flags));
// What was in place before the given replacement.
HOST_OPERATION(QuenSupport, 9, GetPreviousEntry,
               AnyCallback(HostTable* table, i32 selector, AnyCallback mine));

// --- error texts and identifiers -----------------------------------------------------------------

// The message of an error in UTF-8, cut to size with its zero byte; never empty. Answers buffer.
HOST_OPERATION(QuenSupport, 10, GetErrorString, char*(i32 code, char* buffer, i32 size));
// A new code of this severity for a copy of the text.
HOST_OPERATION(QuenSupport, 11, RegisterErrorString, i32(i32 severity, const char* text));

struct _t_QSUniqueId {
  u8 bytes[16] = {};
};
// Random and unique across documents; 0 when none could be made.
HOST_OPERATION(QuenSupport, 12, NewUniqueId, HostBool(_t_QSUniqueId* out));
// Writes 36 characters, hexadecimal in groups 8-4-4-4-12, and a zero byte.
HOST_OPERATION(QuenSupport, 13, UniqueIdToString, void(const _t_QSUniqueId* id, char* buffer));

// --- fixed-point arithmetic ----------------------------------------------------------------------
// Rounded once to the nearest value, halves away from zero; saturates. Out pointers may be inputs too.

HOST_OPERATION(QuenSupport, 14, FixedMul, QSFixed(QSFixed a, QSFixed b));
// By 0: the largest value, or the smallest for a negative a.
HOST_OPERATION(QuenSupport, 15, FixedDiv, QSFixed(QSFixed a, QSFixed b));
// The map that applies b first, then a.
HOST_OPERATION(QuenSupport, 16, FixedMatrixConcat,
               void(_t_QSFixedMatrix* out, const _t_QSFixedMatrix* a, const _t_QSFixedMatrix* b));
// A singular matrix gives the identity.
HOST_OPERATION(QuenSupport, 17, FixedMatrixInvert,
               void(_t_QSFixedMatrix* out, const _t_QSFixedMatrix* matrix));
HOST_OPERATION(QuenSupport, 18, FixedMatrixTransformPoint,
               void(_t_QSFixedPoint* out, const _t_QSFixedMatrix* matrix, const _t_QSFixedPoint* point));
// The bounding box of the four mapped corners, left <= right and bottom <= top.
HOST_OPERATION(QuenSupport, 19, FixedMatrixTransformRect,
               void(_t_QSFixedRect* out, const _t_QSFixedMatrix* matrix, const _t_QSFixedRect* rect));
// Decimal text with at most that many places, "." in every locale, no trailing zeros.
HOST_OPERATION(QuenSupport, 20, FixedToCString, void(QSFixed value, char* buffer, i32 size, i32 decimals));

// --- streams -------------------------------------------------------------------------------------

// A source of bytes with its own clean-up. The record must outlive its stream.
struct _t_QSStmProcsRec {
  u32 size = sizeof(_t_QSStmProcsRec);
  i32 (*read)(char* buffer, i32 count, void* data) = nullptr;
  void (*destroy)(void* data) = nullptr;
  void* null[3] = {};
};

// Whole items read; fewer than count only at the end of the data. A source that fails raises.
HOST_OPERATION(QuenSupport, 21, StreamRead, i32(void* buffer, i32 itemSize, i32 count, _t_QSStmRec* stream));
// Whole items written, at once; 0 when the target takes no more.
HOST_OPERATION(QuenSupport, 22, StreamWrite,
               i32(const void* buffer, i32 itemSize, i32 count, _t_QSStmRec* stream));
// Once for each stream; null is allowed.
HOST_OPERATION(QuenSupport, 23, StreamClose, void(_t_QSStmRec* stream));
// Reads the caller's bytes in place; they must live until the close.
HOST_OPERATION(QuenSupport, 24, MemReadStreamOpen, _t_QSStmRec*(const void* data, u32 length));
// `read` answers the bytes delivered, 0 at the end, less than 0 for a failure. It is asked again until a
// request is full, for at least 2 bytes each time, and never after its end or failure.
HOST_OPERATION(QuenSupport, 25, ProcReadStreamOpen,
               _t_QSStmRec*(Callback<i32(char* buffer, i32 size, void* data)> read, void* data));
// `write` answers the bytes taken, 0 for a failure; `destroy` may be null.
HOST_OPERATION(QuenSupport, 26, ProcWriteStreamOpen,
               _t_QSStmRec*(Callback<i32(const char* buffer, i32 count, void* data)> write,
                            Callback<void(void* data)> destroy, void* data));
// Reads through the record's procedure; its destroy procedure runs once, at the close.
HOST_OPERATION(QuenSupport, 27, HandlerStreamOpen,
               _t_QSStmRec*(const _t_QSStmProcsRec* procedures, void* data));

// --- open files ----------------------------------------------------------------------------------
// Reading, writing, positions and lengths raise on failure; operations that answer a code give 0 or a file
// error (0x400A….) and never raise.

enum FileMode : u16 { kFileRead = 1, kFileWrite = 2, kFileCreate = 4 };

// Bytes read from the position, which moves on; fewer than count only at the end.
HOST_OPERATION(QuenSupport, 28, FileRead, i32(_t_QSFileRec* file, void* buffer, i32 count));
// Writes all of it over what is there and answers count. Visible at once through every handle.
HOST_OPERATION(QuenSupport, 29, FileWrite, i32(_t_QSFileRec* file, const void* buffer, i32 count));
HOST_OPERATION(QuenSupport, 30, FileGetPos, i64(_t_QSFileRec* file));
// Past the end is accepted; a negative position raises kErrBadParameter.
HOST_OPERATION(QuenSupport, 31, FileSetPos, void(_t_QSFileRec* file, i64 position));
// The length, the last save included.
HOST_OPERATION(QuenSupport, 32, FileGetEOF, i64(_t_QSFileRec* file));
// Cuts the file or extends it with zeros.
HOST_OPERATION(QuenSupport, 33, FileSetEOF, void(_t_QSFileRec* file, i64 length));
HOST_OPERATION(QuenSupport, 34, FileFlush, i32(_t_QSFileRec* file));
// The handle is gone in any case. The file stays, unless a temporary path was attached.
HOST_OPERATION(QuenSupport, 35, FileClose, i32(_t_QSFileRec* file));
// The access held: 1 read, 3 read and write.
HOST_OPERATION(QuenSupport, 36, FileGetOpenMode, u16(_t_QSFileRec* file));
// Same handle, file and contents with new access, 1 or 3. Writing is refused when the path leads elsewhere.
HOST_OPERATION(QuenSupport, 37, FileReopen, i32(_t_QSFileRec* file, u16 mode));
// Sets the masked bits, which have no effect, and answers all previous ones.
HOST_OPERATION(QuenSupport, 38, FileSetFlags, u32(_t_QSFileRec* file, u32 flags, u32 mask));
// Host-owned.
HOST_OPERATION(QuenSupport, 39, FileGetFileSys, _t_QSFileSysRec*(_t_QSFileRec* file));
// A new path, released by the caller.
HOST_OPERATION(QuenSupport, 40, FileAcquirePath, _t_QSPathNameRec*(_t_QSFileRec* file));
// The host removes the file at this path when the handle closes; 0 when it refuses.
HOST_OPERATION(QuenSupport, 41, FileAttachTempPath,
               HostBool(_t_QSFileRec* file, _t_QSPathNameRec* path, _t_QSFileSysRec* fileSys));
// Reads from the file's position. Closing the stream leaves the file open.
HOST_OPERATION(QuenSupport, 42, FileStreamReadOpen, _t_QSStmRec*(_t_QSFileRec* file, u16 flag));
// Writes from the file's position. Closing the stream ends the file behind the last byte written.
HOST_OPERATION(QuenSupport, 43, FileStreamWriteOpen, _t_QSStmRec*(_t_QSFileRec* file, u16 flag));

// --- paths ---------------------------------------------------------------------------------------
// A path is one block that holds the absolute platform path as a C string; FileSysReleasePath and Free both
// release it. A null file system is the default one. Making a path neither looks up nor creates anything.

struct _t_QSFileSysRec {
  u32 size = sizeof(_t_QSFileSysRec);
  // May be null. "EWHFileSys" and "OLE" are not local.
  Atom (*getName)() = nullptr;
  // As FileSysGetTempPath, on this file system.
  _t_QSPathNameRec* (*getTempPath)(_t_QSPathNameRec* sibling) = nullptr;
};

// The local disk; host-owned, always the same.
HOST_OPERATION(QuenSupport, 44, GetDefaultFileSys, _t_QSFileSysRec*());
// Kinds: "Cstring" (platform path), "DIPath" ("/" between the items; with a folder it stays inside it),
// "FolderPathName" and "FolderPathNameWithQSText" (folder, one item's name). Null when it can't be made.
HOST_OPERATION(QuenSupport, 45, FileSysCreatePath,
               _t_QSPathNameRec*(_t_QSFileSysRec* fileSys, Atom kind, const void* spec,
                                 const void* relative));
// As kind "DIPath".
HOST_OPERATION(QuenSupport, 46, FileSysPathFromDIPathText,
               _t_QSPathNameRec*(_t_QSFileSysRec* fileSys, _t_QSTextRec* text, _t_QSPathNameRec* relative));
HOST_OPERATION(QuenSupport, 47, FileSysCopyPath,
               _t_QSPathNameRec*(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path));
HOST_OPERATION(QuenSupport, 48, FileSysReleasePath, void(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path));
// A new path; null at the top.
HOST_OPERATION(QuenSupport, 49, FileSysGetParent,
               _t_QSPathNameRec*(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path));
// The new path of an empty file made at once for the owner only, in the temporary folder or beside `sibling`.
// Null when none can be made.
HOST_OPERATION(QuenSupport, 50, FileSysGetTempPath,
               _t_QSPathNameRec*(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* sibling));
// A new block, freed by the caller. Paths are equal when these strings are.
HOST_OPERATION(QuenSupport, 51, FileSysDIPathFromPath,
               char*(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, _t_QSPathNameRec* relative));
// A "file://" URL in a new block.
HOST_OPERATION(QuenSupport, 52, FileSysURLFromPath, char*(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path));
// The last item, cut to size with its zero byte.
HOST_OPERATION(QuenSupport, 53, FileSysGetFileName,
               i32(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, char* buffer, i32 size));
// The last item with its extension.
HOST_OPERATION(QuenSupport, 54, FileSysGetNameAsText,
               i32(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, _t_QSTextRec* out));
// The whole path.
HOST_OPERATION(QuenSupport, 55, FileSysDisplayTextFromPath,
               i32(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, _t_QSTextRec* out));
HOST_OPERATION(QuenSupport, 56, FileSysPathToText,
               i32(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, u32 flags, _t_QSTextRec* out));

// --- files and folders ---------------------------------------------------------------------------

enum FileSysItemType : i16 { kItemFile = 0, kItemFolder = 1 };
struct QSFileSysItemProps {
  u32 size = sizeof(QSFileSysItemProps);
  HostBool isThere = 0;
  i16 type = kItemFile;
  u8 rest[64] = {};
};

// Mode bits as FileMode: 1 reads; 6 writes, where the handle can be read too. What the file holds is kept.
// On failure *out is null and the code is answered.
HOST_OPERATION(QuenSupport, 57, FileSysOpenFile,
               i32(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, u16 mode, _t_QSFileRec** out));
// A missing item is an answer, no error. The caller sets the record's size.
HOST_OPERATION(QuenSupport, 58, FileSysGetItemProps,
               i32(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, QSFileSysItemProps* out));
HOST_OPERATION(QuenSupport, 59, FileSysRemoveFile, i32(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path));
// In one step: an item that is at `to` is there until the file has taken its place.
HOST_OPERATION(QuenSupport, 67, FileSysRenameFile,
               i32(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* from, _t_QSPathNameRec* to));
// For the owner only; with `parents` missing ones are made too. An item that exists gives kErrFileExists.
HOST_OPERATION(QuenSupport, 60, FileSysCreateFolder,
               i32(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, HostBool parents));
// Only an empty one.
HOST_OPERATION(QuenSupport, 61, FileSysRemoveFolder, i32(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path));
// A new iterator and the first item's path, which the caller releases; both null when there is none. Items
// come in byte order of their names.
HOST_OPERATION(QuenSupport, 62, FileSysFirstFolderItem,
               void*(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* folder, void* props,
                     _t_QSPathNameRec** item));
// 0 when there are no more; *item is null then.
HOST_OPERATION(QuenSupport, 63, FileSysNextFolderItem,
               HostBool(_t_QSFileSysRec* fileSys, void* iterator, void* props, _t_QSPathNameRec** item));
HOST_OPERATION(QuenSupport, 64, FileSysDestroyFolderIterator, void(_t_QSFileSysRec* fileSys, void* iterator));
// Files have neither here: setting has no effect, both read as 0.
HOST_OPERATION(QuenSupport, 65, FileSysSetTypeAndCreator,
               void(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, u32 type, u32 creator));
HOST_OPERATION(QuenSupport, 66, FileSysGetTypeAndCreator,
               void(_t_QSFileSysRec* fileSys, _t_QSPathNameRec* path, u32* type, u32* creator));
