// An earlier revision of a document in a file of its own, which only this user may read.
#pragma once

#include "plugin/core/verane_base.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/files/file.h"
#include "plugin/foundation/files/path_name.h"

// Owns the open file and removes it in the end, unless it was handed on.
class CVeraneTempFile : public CVeraneBase {
 public:
  // A new empty file. Raises when there can't be one, as the next when the disk is full.
  CVeraneTempFile();
  ~CVeraneTempFile() override;

  // Takes over the beginning of another file, a byte at least; afterwards this one is open for reading.
  void copyFrom(_t_QSFileRec* source, i64 length);

  const CQSPathName& path() const { return m_path; }
  // The objects of the revision. The first call reads them, and raises when that fails.
  _t_CosDoc* GetCosDoc();

  // From now on the file goes when `owner`, another handle of it, is closed. False when the host refuses.
  bool attachTo(_t_QSFileRec* owner);
  // Hands the open file to the caller; it goes when he closes it. Null when the host refuses.
  _t_QSFileRec* release();

 private:
  CQSPathName m_path;
  CQSFile m_file;
  CPrivateCosDoc m_cosDocument;
};
