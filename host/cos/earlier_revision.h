// A revision of a document's file as it reads when nothing follows it, beside the whole file.
#pragma once

#include <unordered_map>

#include "host/cos/document_state.h"

namespace host::cos {

// Whether more follows this end than one byte of white space, by which ends may differ. Raises kErrFailed
// when even that byte makes other readers show another document.
bool hasGrown(const _t_CosDoc& doc, i64 end);

class EarlierRevision {
 public:
  // Raises kErrFailed when other readers would show another document than we do: the encryption differs,
  // cross-references had to be rebuilt, more than white space follows the last revision, or the bytes aren't
  // those of honest programs; see Updates. The error's detail says which, in words for the user.
  EarlierRevision(_t_CosDoc& doc, i64 end);

  const CrossReferences& references() const { return reader_.references(); }
  ObjectStore& objects() { return objects_; }
  Slot trailer() const { return trailer_; }
  // The number of its catalog.
  u32 root() const { return root_; }

  // Whether the object of this entry of the whole file consists of the very bytes that it had then. Raises
  // when it was written since and doesn't stand where the entry says.
  bool isUntouched(const Entry& now);
  // Whether its references lead to the objects that they led to: none was freed, none supplied.
  bool refersAsThen(const Entry& now);

 private:
  void checkEndOfFile() const;
  void checkTrailer();
  bool isUntouched(u32 number);
  bool readsAsThen(const Entry& entry);

  _t_CosDoc& doc_;
  const i64 end_;
  FileReader reader_{doc_.names};
  ObjectStore objects_{doc_.names, &reader_};
  Slot trailer_ = 0;
  u32 root_ = 0;
  std::unordered_map<u32, bool> carriers_;  // object streams and lengths: whether they are untouched
  int depth_ = 0;
};

}  // namespace host::cos
