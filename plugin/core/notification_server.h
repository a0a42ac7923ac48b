// Tells other plug-ins what happens to signature fields: added, deleted, signed, verified, cleared. gpMain
// owns the one server.
//
// Observers may come and go during a broadcast: one that goes is not called any more, one that comes is
// called from the next broadcast on.
#pragma once

#include "host/api/verane.h"
#include "plugin/foundation/base/containers.h"

class CNotificationServer : public CmiAlloc {
 public:
  // Gives a type a new, empty list of observers, of at most this many; 0, as at first, sets no limit. A full
  // list drops its oldest observer for a new one, or else refuses that with kErrBadParameter.
  void NotificationServerNew(VRNotificationType type, u32 maximum, bool dropsOldest);

  // `type` is a VRNotificationType. Answers the observer's id within its type, from 1 on, and -1 for a type
  // that doesn't exist. Both procedures may be null.
  i32 RegisterObserver(u32 type, Callback<VRNotifyProc> notify, Callback<VRNotifyFailureProc> failure,
                       void* data);
  // Raises kErrBadParameter for an id that isn't registered, unless the list may have dropped it. Nothing for
  // a type that doesn't exist.
  void UnregisterObserver(u32 type, i32 id);

  // Each tells the observers of a type in the order in which they registered. When one raises, those after it
  // are not told; the others and itself hear of the failure, and the error goes on to the caller.

  // The whole document is concerned.
  void NotificationServerBroadcast(VRNotificationType type, _t_PDDoc* doc);
  // In the document that holds the field.
  void NotificationServerBroadcast(VRNotificationType type, CosObj field);
  void NotificationServerBroadcast(VRNotificationType type, _t_PDDoc* doc, CosObj field);
  // With a record that is ready.
  void NotificationServerBroadcast(VRNotificationType type, VRNotification& notification);

 private:
  struct Observer {
    i32 id = 0;
    Callback<VRNotifyProc> notify;
    Callback<VRNotifyFailureProc> failure;
    void* data = nullptr;
  };
  struct Observers {
    miVector<Observer> list;
    u32 maximum = 0;
    bool dropsOldest = false;
    i32 lastId = 0;
  };
  static constexpr u32 kTypes = kSigClearFailed + 1;

  const Observer* find(u32 type, i32 id) const;

  Observers m_observers[kTypes];
};
