#include "plugin/model/document/pending_signature.h"

#include "plugin/mdp/digest/error_codes.h"

static i32 errBeingSigned() {
  static const i32 code = registerError(IDS_VERANEERR_BEING_SIGNED);
  return code;
}

CVeraneSignature* PendingSignature::set(CVeraneSignature* signature) {
  CVeraneSignature* const before = m_signature;
  *this = {};
  m_signature = signature;
  return before;
}

PendingSignature::OwnSave::OwnSave(PendingSignature& pending, bool isUnderNewName) : m_pending(pending) {
  m_pending.m_awaited = isUnderNewName ? Awaited::saveUnderNewName : Awaited::anySave;
}

bool PendingSignature::joins(const _t_PDDocSaveParams& params) {
  if (!isUnfinished()) return false;
  const bool isAwaited =
      m_awaited == Awaited::anySave || (m_awaited == Awaited::saveUnderNewName && params.newPath);
  if (!isAwaited || m_isTaken) hostCore_Raise(errBeingSigned());
  return m_isTaken = true;
}
