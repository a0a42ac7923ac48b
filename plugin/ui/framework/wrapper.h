// What the objects have in common that stand for an item, a list or an entry of a dialog: they get the host's
// callbacks as virtual operations.
#pragma once

#include <memory>
#include <utility>

#include "plugin/foundation/base/guard.h"
#include "plugin/ui/framework/suites.h"

// Whoever makes one owns it. When the host destroys what it stands for, it is only detached.
template <class Handle>
class KDMWrapper {
  using Suite = SuiteOf<Handle>;

 public:
  KDMWrapper(const KDMWrapper&) = delete;
  KDMWrapper& operator=(const KDMWrapper&) = delete;
  virtual ~KDMWrapper() { detach(); }

  // Makes the host its owner: it goes with what it stands for.
  static void GiveToHost(std::unique_ptr<KDMWrapper> wrapper) {
    if (KDMWrapper* kept = wrapper.get(); kept->m_handle) kept->m_ownedByHost = std::move(wrapper);
  }

  // Null once it is detached.
  operator Handle() const { return m_handle; }
  void* GetUserData() const { return m_userData; }

  // Errors of Draw and Notify are dropped.
  virtual void Draw(IKDMDrawer drawer) { callOf<Suite> (&Suite::DefaultDraw)(m_handle, drawer); }
  virtual i32 Track(IKDMTracker tracker) { return callOf<Suite>(&Suite::DefaultTrack)(m_handle, tracker); }
  // Passes it on towards the dialog.
  virtual void Notify(IKDMNotifier notifier) { callOf<Suite> (&Suite::DefaultNotify)(m_handle, notifier); }
  // What the host calls to have it drawn.
  virtual void BaseDraw(IKDMDrawer drawer) { Draw(drawer); }

 protected:
  KDMWrapper(Handle handle, void* userData) : m_userData(userData) { attach(handle); }

  void attach(Handle handle) {
    m_handle = handle;
    connect(this, DrawProc, TrackProc, NotifyProc, DestroyProc);
  }
  // Answers what it stood for.
  Handle detach() {
    guard([&] { connect(nullptr, nullptr, nullptr, nullptr, nullptr); }, swallow);
    return std::exchange(m_handle, nullptr);
  }
  static KDMWrapper* wrapperOf(Handle handle) {
    return static_cast<KDMWrapper*>(callOf<Suite>(&Suite::GetUserData)(handle));
  }

 private:
  void connect(KDMWrapper* wrapper, void (*draw)(Handle, IKDMDrawer), i32 (*track)(Handle, IKDMTracker),
               void (*notify)(Handle, IKDMNotifier), void (*destroy)(Handle)) {
    const Suite* suite = m_handle ? getSuite<Suite>() : nullptr;
    if (!suite) return;
    suite->SetUserData(m_handle, wrapper);
    suite->SetDrawProc(m_handle, draw);
    suite->SetTrackProc(m_handle, track);
    suite->SetNotifyProc(m_handle, notify);
    suite->SetDestroyProc(m_handle, destroy);
  }

  static void DrawProc(Handle handle, IKDMDrawer drawer) {
    if (KDMWrapper* wrapper = wrapperOf(handle)) guard([&] { wrapper->BaseDraw(drawer); }, swallow);
  }
  static i32 TrackProc(Handle handle, IKDMTracker tracker) {
    KDMWrapper* wrapper = wrapperOf(handle);
    return wrapper ? wrapper->Track(tracker) : 0;
  }
  static void NotifyProc(Handle handle, IKDMNotifier notifier) {
    if (KDMWrapper* wrapper = wrapperOf(handle)) guard([&] { wrapper->Notify(notifier); }, swallow);
  }
  static void DestroyProc(Handle handle) {
    KDMWrapper* wrapper = wrapperOf(handle);
    if (!wrapper) return;
    wrapper->detach();
    wrapper->m_ownedByHost.reset();
  }

  Handle m_handle = nullptr;
  void* const m_userData;
  std::unique_ptr<KDMWrapper> m_ownedByHost;  // itself, or null
};
