// Documents of PDF objects, for the rest of the host: opening, making, saving and closing them. What is done
// with the objects themselves goes through the "Cos" table.
//
// A document owns its open file and closes it. Handles of its objects survive every save.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/api/cos.h"
#include "host/cos/file_bytes.h"

namespace host::cos {

struct OpenOptions {
  // What the file begins with.
  std::string header = "%PDF-";
  // Whether damaged cross-references may be rebuilt; without it such a file doesn't open.
  bool repair = true;
  // An open document whose key is tried first on an encrypted file, then the empty password.
  const _t_CosDoc* like = nullptr;
  // Asked for a password when these don't open the file, again after a wrong one; nullopt gives up.
  std::function<std::optional<std::string>()> askPassword;
};

// Raises kErrCannotOpen when the file is missing, no such file, or locked. A file opened twice gives two
// documents.
_t_CosDoc* open(_t_QSPathNameRec* path, _t_QSFileSysRec* fileSys, const OpenOptions& options = {});

// Opens the document as each other program may show it that takes other copies of its objects, once its file
// has grown behind that end of a revision. Such a document lacks unsaved changes, has no file to be saved to,
// and must be closed before this one. Raises kErrFailed when the bytes behind the revision aren't those of
// honest programs.
void openViews(_t_CosDoc* doc, i64 revisionEnd,
               const std::function<void(_t_CosDoc* view, bool drawsWithoutBox)>& procedure);

// An empty document without a file; its root is an empty indirect dictionary.
_t_CosDoc* create();

// All handles of its objects read as the null object afterwards.
void close(_t_CosDoc* doc);
bool isOpen(const _t_CosDoc* doc);

struct Version {
  i16 major = 0, minor = 0;
  friend auto operator<=>(const Version&, const Version&) = default;
};

struct SaveOptions {
  // Null: the document's own file, which it must have. Another file is replaced, and the document moves
  // there.
  _t_QSPathNameRec* path = nullptr;
  _t_QSFileSysRec* fileSys = nullptr;
  // Writes the whole file anew, unless it may hold a signature. Else the old bytes stay and changed objects
  // are appended; nothing is appended while the dirty mark is clear. A document without a file is written
  // whole.
  bool whole = false;
  // Whether another file than the document's own may be replaced.
  bool mayReplace = true;
  // Raises the document's version to this one; a lower one keeps it.
  Version version;
  // Called once for each of these objects, direct ones too, with the span of its text in the file, delimiters
  // included. A file that would reach 2 GiB is then refused with kErrTooLargeToSign.
  std::vector<CosObj> watched;
  std::function<void(CosObj obj, u32 offset, u32 length)> reportSpan;
};

// Clears the dirty mark. After an error the file on disk is as before, and nothing that changed is forgotten.
void save(_t_CosDoc* doc, const SaveOptions& options);

// Writes everything into an open file and leaves the document as it is. The header replaces "%PDF-x.y".
void writeCopy(_t_CosDoc* doc, _t_QSFileRec& file, const std::string& header);

// Writes only what changed since the last save, and leaves the document as it is. The changes go to the
// position where the document's own file ends, which is answered: together the two are the document as it
// stands now. It must have a file.
struct SavedPart {
  std::shared_ptr<const FileBytes> bytes;
  i64 length = 0;
};
SavedPart writeChanges(_t_CosDoc* doc, _t_QSFileRec& file);

// The open file, null when there is none: the same handle after a save in place, a new one after a save
// elsewhere. Others seek, reopen and patch it.
_t_QSFileRec* file(const _t_CosDoc* doc);

// The dirty mark that hostCos_DocSetDirty sets.
bool isDirty(const _t_CosDoc* doc);

// Whether the file lacks something that stands in memory. The dirty mark doesn't tell: it is cleared to keep
// changes out of a save.
bool hasUnsavedChanges(const _t_CosDoc* doc);

// Whether this numbered object was made since the last save: nobody has read it yet, and no signature covers
// it.
bool isUnsaved(CosObj obj);

// Whether its objects were found without the cross-references of the file. Other programs may find others.
bool isRebuilt(const _t_CosDoc* doc);

// The live trailer dictionary with /Root, /Info, /ID and /Encrypt.
CosObj trailer(const _t_CosDoc* doc);

// The bits of /P that an encrypted document has for whoever opened it; all of them for its owner, and without
// encryption.
u32 permissions(const _t_CosDoc* doc);

// The higher of header and catalog /Version, as it stands now.
Version version(const _t_CosDoc* doc);

// Up to this many elements of an array from one on, and which of them are surely pages. These are known by
// their text in the file: large documents have thousands, of which few are wanted.
struct Kid {
  CosObj obj;
  bool isPage = false;
};
std::vector<Kid> kidsIn(CosObj array, size_t from, size_t most);

// Where an array has this element first, -1 for nowhere and for what is no array.
i32 indexIn(CosObj array, CosObj element);

// Called at each change of the document's objects, together with setting the dirty mark, with the dictionary
// or array that holds other members now.
void onChange(_t_CosDoc* doc, std::function<void(CosObj container)> procedure);

}  // namespace host::cos
