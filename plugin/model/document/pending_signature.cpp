#include "plugin/model/document/pending_signature.h"

#include "host/api/view.h"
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

// The viewer shows its user how far it is with the file that he named. What others save behind his back shows
// nothing there.
static bool isShownToUser(const _t_PDDocSaveParams& params) {
  void* data = nullptr;
  return params.monitor == hostQuenView_GetProgressMonitor(&data);
}

bool PendingSignature::joins(const _t_PDDocSaveParams& params) {
  if (!isUnfinished()) return false;
  const bool isAwaited =
      m_awaited == Awaited::anySave || (m_awaited == Awaited::saveUnderNewName && params.newPath);
  if (!isAwaited || m_stage != Stage::notSaved) hostCore_Raise(errBeingSigned());
  if (m_awaited == Awaited::saveUnderNewName && !isShownToUser(params)) return false;
  m_stage = Stage::beingSaved;
  return true;
}

void PendingSignature::saveEnded(bool isWritten) {
  if (m_stage == Stage::beingSaved) m_stage = isWritten ? Stage::inFile : Stage::notSaved;
}
