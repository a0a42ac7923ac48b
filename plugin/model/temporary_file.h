// An earlier revision of a document in a file of its own, which only this user may read.
#pragma once

#include "plugin/core/verane_base.h"
#include "plugin/foundation/cos_document.h"
#include "plugin/foundation/file.h"
#include "plugin/foundation/path_name.h"

// Owns the open file and removes it in the end, unless the file was handed on.
class CVeraneTempFile : public CVeraneBase {
 public:
  CVeraneTempFile(CQSFile file, CQSPathName path);
  ~CVeraneTempFile() override;

  const CQSPathName& path() const { return m_path; }
  // The objects of the revision. The first call reads them, and raises when that fails.
  _t_CosDoc* GetCosDoc();

  // From now on the file goes when `owner`, another handle of it, is closed. False when the host refuses.
  bool attachTo(_t_QSFileRec* owner);
  // Hands the open file to the caller; it goes when he closes it. Null when the host refuses.
  _t_QSFileRec* release();

 private:
  CQSFile m_file;
  CQSPathName m_path;
  CPrivateCosDoc m_cosDocument;
};
