#include "plugin/model/document/temporary_file.h"

#include <algorithm>

#include "plugin/core/guard.h"

CVeraneTempFile::CVeraneTempFile() : CVeraneBase(false) {
  if (!m_path.makeTemp()) hostCore_Raise(kErrCannotOpen);
}

CVeraneTempFile::~CVeraneTempFile() {
  guard(
      [&] {
        m_cosDocument.close();
        m_file.close();
        if (m_path) m_path.rmFile();
      },
      swallow);
}

void CVeraneTempFile::copyFrom(_t_QSFileRec* source, i64 length) {
  if (length <= 0) hostCore_Raise(kErrFileIO);
  m_file.open(m_path, CQSFile::kWrite);
  hostQuenSupport_FileSetPos(source, 0);
  char block[0x10000];
  while (length > 0) {
    const i32 wanted = static_cast<i32>(std::min<i64>(length, sizeof block));
    const i32 count = hostQuenSupport_FileRead(source, block, wanted);
    if (count <= 0) hostCore_Raise(kErrFileIO);
    m_file.write({block, static_cast<size_t>(count)});
    length -= count;
  }
  m_file.open(m_path, CQSFile::kRead);
}

_t_CosDoc* CVeraneTempFile::GetCosDoc() {
  if (!m_cosDocument) m_cosDocument.open(m_path, nullptr);
  return m_cosDocument;
}

bool CVeraneTempFile::attachTo(_t_QSFileRec* owner) {
  if (!hostQuenSupport_FileAttachTempPath(owner, m_path, m_path.fileSys())) return false;
  m_path = CQSPathName();
  return true;
}

_t_QSFileRec* CVeraneTempFile::release() { return attachTo(m_file) ? m_file.release() : nullptr; }
