// The revisions of a document's file, and copies of it as it was when something was signed.
#include "host/api/coretool.h"
#include "host/api/userinterface.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/model/document/document.h"
#include "plugin/model/document/temporary_file.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

i64 CVeraneDocument::GetEOF(_t_PDDoc* document) {
  return guard(
      [&]() -> i64 {
        _t_QSFileRec* const file = hostPDModel_DocGetFile(document);
        return file ? hostQuenSupport_FileGetEOF(file) : -1;
      },
      fail<i64>(-1));
}

i32 CVeraneDocument::GetNumRevisions() const { return CCosDoc(hostPDModel_DocGetCosDoc(*this)).countRevs(0); }

bool CVeraneDocument::VerifyEOF(i64 eof) const {
  return guard([&] { return iGetRevisionNumFromEOF(this, eof) > 0; }, fail(false));
}

i64 CVeraneDocument::GetRevEOF(i32 i) const {
  const CVeraneSignature* const signature = m_signatures.GetSig(i);
  return signature ? signedEnd(signature) : -1;
}

CVeraneSignature* CVeraneDocument::GetHighSig() const {
  CVeraneSignature* highest = m_signatures.GetSig(NumSigs() - 1);
  return highest && highest->IsSigned() && VerifyEOF(signedEnd(highest)) ? highest : nullptr;
}

CVeraneSignatureList CVeraneDocument::GetSortedSignedSigList() const {
  CVeraneSignatureList sorted;
  for (i32 i = 0; i < NumSigs(); ++i) {
    if (CVeraneSignature* signature = m_signatures.GetSig(i); signature->IsSigned())
      sorted.Add(signature->Clone());
  }
  return sorted;
}

// --- revisions as people count them ---

i32 CVeraneDocument::GetDisplayedNumRevisions() const {
  i32 count = 0;
  i64 lastEnd = -1;
  for (i32 i = 0; i < NumSigs(); ++i) {
    if (!m_signatures.GetSig(i)->IsSigned()) continue;
    ++count;
    lastEnd = std::max(lastEnd, GetRevEOF(i));
  }
  return count == 0 ? 1 : count + (GetEOF() != lastEnd);
}

// Where GetSortedSignedSigList has it. There, those with the same end stand in the order opposite to ours.
i32 CVeraneDocument::GetDisplayedRevisionNum(const CVeraneSignature* signature) const {
  const i64 end = signedEnd(signature);
  i32 count = 0, earlier = 0;
  bool isFound = false;
  for (i32 i = 0; i < NumSigs(); ++i) {
    const CVeraneSignature* const other = m_signatures.GetSig(i);
    if (!other->IsSigned()) continue;
    ++count;
    if (other->GetField() == signature->GetField())
      isFound = true;
    else
      earlier += signedEnd(other) < end || (isFound && signedEnd(other) == end);
  }
  return isFound ? earlier + 1 : count == 0 ? 0 : count + 1;
}

i64 CVeraneDocument::GetDisplayedRevEOF(i32 revision) const {
  const CVeraneSignatureList sorted = GetSortedSignedSigList();
  if (sorted.Size() == 0) return GetEOF();
  if (revision < 1) hostCore_Raise(kErrBadParameter);
  return revision <= sorted.Size() ? signedEnd(sorted.GetSig(revision - 1)) : GetEOF();
}

bool CVeraneDocument::ModifiedAfterSig(const CVeraneSignature* signature) const {
  _t_PDDoc* const document = *this;
  if (!document || signature->GetParentDoc() != document) return false;
  return (hostPDModel_DocGetFlags(document) & kDocNeedsSave) || signedEnd(signature) != GetEOF();
}

bool CVeraneDocument::ModifiedAfterSigVal(CVeraneSignatureFieldValue* value) const {
  _t_PDDoc* const document = *this;
  if (!document || static_cast<_t_PDDoc*>(*value->GetDoc()) != document) return false;
  return (hostPDModel_DocGetFlags(document) & kDocNeedsSave) || value->GetEOF() != GetEOF();
}

bool CVeraneDocument::ModifiedAfterLastSig() const {
  const CVeraneSignature* last = m_signatures.GetSig(NumSigs() - 1);
  return last && ModifiedAfterSig(last);
}

// --- copies ---

std::unique_ptr<CVeraneTempFile> CVeraneDocument::BuildTempFileDocCopy(i64 eof) const {
  return guard(
      [&] {
        // Damaged cross-references may know nothing of a revision that is still there.
        if (!VerifyEOF(eof) && !endOfMarkBefore(hostPDModel_DocGetFile(*this), eof)) {
          logError(IDS_VERANEERR_SIGROLL, 0);
          return std::unique_ptr<CVeraneTempFile>();
        }
        auto copy = std::make_unique<CVeraneTempFile>();
        copy->copyFrom(hostPDModel_DocGetFile(*this), std::min(eof, GetEOF()));
        return copy;
      },
      [](const HostError& error) {
        logError(IDS_VERANEERR_TEMPROLL, error.code);
        return std::unique_ptr<CVeraneTempFile>();
      });
}

CVeraneDocument* CVeraneDocument::BuildDocCopy(i64 eof, bool openWithDocModel) {
  const std::unique_ptr<CVeraneTempFile> copy = BuildTempFileDocCopy(eof);
  if (!copy) return nullptr;
  const auto open = openWithDocModel ? hostPDModel_DocOpenLike : hostCoreTool_DocOpenLike;
  CPDDoc document = open(copy->path(), copy->path().fileSys(),
                         hostQuenViewUserInterface_AuthorizeDocProcWithData, *this, 1);
  CVeraneDocument* const context = document ? gpMain->GetDoc(document) : nullptr;
  if (context && copy->attachTo(document.getFile())) {
    hostPDModel_DocSetFlags(document, kDocNoUserFile);
    context->m_temporaryCopy = true;
    return context;
  }
  if (document) document.close();
  logError(IDS_VERANEERR_TEMPROLL, 0);
  return nullptr;
}

_t_QSFileRec* CVeraneDocument::BuildDocCopyQSFile(i64 eof) const {
  const std::unique_ptr<CVeraneTempFile> copy = BuildTempFileDocCopy(eof);
  return copy ? copy->release() : nullptr;
}
