// A document of PDF objects from the inside: the objects in memory, the file they come from, and what
// changed.
//
// A numbered object belongs to the document from the moment something that belongs to it holds it; before, it
// is scratch work, and changing it changes nothing.
#pragma once

#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "host/cos/document_files.h"
#include "host/cos/file_reader.h"
#include "host/cos/objects.h"

namespace host::cos {
class Updates;
}

struct _t_CosDoc {
  using Slot = host::cos::Slot;
  using Object = host::cos::Object;
  using NameId = host::cos::NameId;

  _t_CosDoc();
  ~_t_CosDoc();
  _t_CosDoc(const _t_CosDoc&) = delete;
  _t_CosDoc& operator=(const _t_CosDoc&) = delete;

  // Takes the objects of a file.
  void load(const char* path, const host::cos::OpenOptions& options);
  // Takes those of another document's file as a view has them.
  void load(const _t_CosDoc& whole, const host::cos::ReaderView& view);

  // The null object for everything that reads as null.
  CosObj handle(Slot slot);

  Slot add(decltype(Object::value) value, bool isNumbered);
  void put(Slot dict, NameId key, Slot value);  // 0 removes
  void replaceItem(Slot array, size_t index, Slot value);
  void insertItem(Slot array, size_t index, Slot value);
  void removeItem(Slot array, size_t index);
  void destroy(Slot slot);
  // Reads the object anew from the file.
  void revert(Slot slot);

  // The numbered object that holds this one, or the outermost direct one.
  Slot owner(Slot slot) const;
  // Marks what changed, when it belongs to the document.
  void touch(Slot container);
  // Whether this object or what it holds directly was made or altered since the last save.
  bool hasChanges(Slot slot) const;
  // Gives a direct object a number, so that several places can refer to it.
  void makeNumbered(Slot slot);
  // For a new object.
  u32 takeNumber();
  // New numbered objects that changed objects or the trailer lead to.
  std::vector<Slot> newObjects();

  Slot root() { return objects.value(trailer, "Root"); }
  // The higher of header and catalog.
  host::cos::Version version();

  const u32 number;  // in handles
  host::cos::NameTable names;
  host::cos::FileReader reader{names};
  host::cos::ObjectStore objects{names, &reader};
  Slot trailer = 0;
  std::unique_ptr<_t_QSFileRec> file;
  i64 fileLength = 0;                           // as we left it
  std::optional<bool> hasSignature;             // the file, once somebody has asked
  std::shared_ptr<host::cos::Updates> updates;  // once somebody has asked what changed

  bool isDirty = false;
  std::function<void(CosObj container)> onChange;
  std::set<Slot> changed;               // numbered objects of the file
  std::vector<host::cos::Entry> freed;  // destroyed objects of the file
  std::vector<Slot> patchable;          // until the next save succeeds
  host::cos::Version wantedVersion;     // of the next save, when it is higher
  u32 nextNumber = 1;
  std::unordered_map<host::cos::NameId, Slot> keyNames;  // one object for each key that was enumerated

 private:
  void attach(Slot container, Slot value);
  void detach(Slot container, Slot value);
  void join(Slot value);
  bool holds(Slot outer, Slot inner) const;
  void touchHolders(Slot slot);
  Slot readAnew(Slot slot);
  void readTrailer(const std::string& text);
  void unlock(const host::cos::OpenOptions& options);
  void begin(const host::cos::OpenOptions& options);
  bool isComplete();
};

namespace host::cos {

// Raises kErrBadParameter for anything but an open document.
void requireOpen(const _t_CosDoc* doc);

// A new object of the same kind. Deep: with everything that it refers to, shared objects once.
CosObj copyObject(CosObj obj, _t_CosDoc& destination, bool isDeep);

// The document of a handle; null for the null object and closed documents.
_t_CosDoc* documentOf(CosObj obj);

}  // namespace host::cos
