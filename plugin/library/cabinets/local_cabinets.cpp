/*
 * Keeps one shared cabinet for each pair of names in a map, counts its users, and saves it when
 * the last reference is released. A cabinet that was just read carries one more reference for an
 * idle procedure, so that an acquire soon afterwards finds it in memory. Apart from the temporary
 * kind, the exported functions pass to a single manager, which is made on first use and deleted by
 * QSCabUtilsRelease(). Callers hold bare pointers, which are good only until the entry is erased.
 */
#include "plugin/library/cabinets/local_cabinets.h"

#include <algorithm>
#include <utility>

#include "host/api/view.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/library/cabinets/cabinet_file.h"

namespace {

void CabReleaserProc(void* cabinet) { QSCabCancelIdleReleaseLocal(static_cast<_t_QSCabinet*>(cabinet)); }

CQSCab loadOrNew(const CabinetFile& file) {
  CQSCab cabinet = file.loadCab();
  cabinet.ensure();
  return cabinet;
}

class CQSCabLocalMgr : public CmiAlloc {
 public:
  ~CQSCabLocalMgr() {
    // Each step has its own guard: nothing may leave a destructor, and one cabinet that fails must
    // not keep the others from being written.
    for (auto& entry : m_cabinets) {
      guard([&] { cancelIdle(entry.second); }, swallow);
      guard([&] { entry.first.saveCab(entry.second.cabinet); }, swallow);
    }
  }

  _t_QSCabinet* acquire(const CabinetFile& file) {
    auto entry = m_cabinets.find(file);
    if (entry == m_cabinets.end()) {
      entry = m_cabinets.emplace(file, Held{loadOrNew(file)}).first;
      hostQuenView_RegisterIdleProc(CabReleaserProc, entry->second.cabinet, 0);
      // Set only once the procedure is registered, so cancelIdle() has something to unregister. A
      // new entry thus leaves here with 2 references, the idle procedure's and the caller's.
      entry->second.awaitsIdle = true;
      ++entry->second.references;
    } else if (entry->second.isLeftToIdleTime()) {
      // Whoever comes now may discard it, but not what others have left in it.
      entry->first.saveCab(entry->second.cabinet);
    }
    // Counted after the save above, so a caller who gets an error from it owes no release.
    ++entry->second.references;
    return entry->second.cabinet;
  }

  // One that couldn't be written stays, without a reference, for whoever acquires it next.
  void release(_t_QSCabinet* cabinet, bool saveIt) {
    const auto entry = find(cabinet);
    if (entry == m_cabinets.end()) return;
    Held& held = entry->second;
    // A count of 0, as a failed write leaves it, is not lowered further; the release then simply
    // tries again.
    const bool isStillHeld = held.references > 0 && --held.references > 0;
    // With the idle reference and one caller, a saving release goes from 2 to 1 and stops here,
    // leaving the writing to idle time. A discard at the same count goes on, and drops the cabinet
    // together with the idle reference.
    if (isStillHeld && (saveIt || !held.isLeftToIdleTime())) return;
    cancelIdle(held);
    if (saveIt) entry->first.saveCab(cabinet);
    m_cabinets.erase(entry);
  }

  void releaseForIdle(_t_QSCabinet* cabinet) {
    const auto entry = find(cabinet);
    // Gives up the idle procedure's reference, not a client's, so a second call does nothing. If a
    // client still holds the cabinet, the count goes from 2 to 1 and the entry stays.
    if (entry != m_cabinets.end() && cancelIdle(entry->second)) release(cabinet, true);
  }

  void save(_t_QSCabinet* cabinet) {
    if (const auto entry = find(cabinet); entry != m_cabinets.end()) entry->first.saveCab(cabinet);
  }

  i32 users = 0;

 private:
  struct Held {
    CQSCab cabinet;
    i32 references = 0;
    bool awaitsIdle = false;  // one of the references is the idle procedure's
    bool isLeftToIdleTime() const { return awaitsIdle && references == 1; }
  };
  using Cabinets = miMap<CabinetFile, Held>;

  Cabinets::iterator find(const _t_QSCabinet* cabinet) {
    // The map is ordered by names, but callers have only the pointer, so this goes through the
    // entries one by one.
    return std::ranges::find(m_cabinets, cabinet,
                             [](const auto& entry) -> const _t_QSCabinet* { return entry.second.cabinet; });
  }

  // Whether it was waiting.
  static bool cancelIdle(Held& held) {
    if (!std::exchange(held.awaitsIdle, false)) return false;
    hostQuenView_UnregisterIdleProc(CabReleaserProc, held.cabinet);
    return true;
  }

  Cabinets m_cabinets;
};

// No owner of its own: when the plug-in is unloaded it is too late to call the host.
CQSCabLocalMgr* gCQSCabLocalMgr = nullptr;

CQSCabLocalMgr& getCQSCabLocalMgr() {
  if (!gCQSCabLocalMgr) gCQSCabLocalMgr = new CQSCabLocalMgr;
  return *gCQSCabLocalMgr;
}

}  // namespace

_t_QSCabinet* QSCabAcquireLocal(const char* folder, const char* file) {
  return getCQSCabLocalMgr().acquire({folder, file});
}
void QSCabReleaseLocal(_t_QSCabinet* cabinet) { getCQSCabLocalMgr().release(cabinet, true); }
void QSCabDiscardLocal(_t_QSCabinet* cabinet) { getCQSCabLocalMgr().release(cabinet, false); }
void QSCabSaveLocal(_t_QSCabinet* cabinet) { getCQSCabLocalMgr().save(cabinet); }
void QSCabCancelIdleReleaseLocal(_t_QSCabinet* cabinet) { getCQSCabLocalMgr().releaseForIdle(cabinet); }

_t_QSCabinet* QSCabAcquireLocalTemp(const char* folder, const char* file) {
  // Passes by the map, so changes in a shared cabinet that aren't saved yet don't show here.
  return loadOrNew({folder, file}).release();
}

void QSCabUtilsAcquire() { ++getCQSCabLocalMgr().users; }
void QSCabUtilsRelease() {
  // The pointer is cleared before the manager is destroyed. A store that was made by an acquire
  // alone has 0 users, so a release takes it to -1 and ends it too.
  if (gCQSCabLocalMgr && --gCQSCabLocalMgr->users <= 0) delete std::exchange(gCQSCabLocalMgr, nullptr);
}
