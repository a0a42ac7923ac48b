/*
 * Keeps one list of observers for each notification type and calls them through a common record.
 * The shorter broadcasts fill in that record and end in the last one, which does the telling. Ids
 * only grow within a list and new observers go to its end, so list order is the order of
 * registration.
 */
#include "plugin/core/notification_server.h"

#include <algorithm>
#include <span>

#include "plugin/core/guard.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"

void CNotificationServer::NotificationServerNew(VRNotificationType type, u32 maximum, bool dropsOldest) {
  if (type < kTypes) m_observers[type] = {{}, maximum, dropsOldest};
}

i32 CNotificationServer::RegisterObserver(u32 type, Callback<VRNotifyProc> notify,
                                          Callback<VRNotifyFailureProc> failure, void* data) {
  if (type >= kTypes) return -1;
  Observers& observers = m_observers[type];
  // A maximum of 0 skips this. With a maximum of 2 and dropsOldest, a third registration removes
  // id 1 and leaves 2 and 3.
  if (observers.maximum && observers.list.size() == observers.maximum) {
    if (!observers.dropsOldest) hostCore_Raise(kErrBadParameter);
    observers.list.erase(observers.list.begin());
  }
  observers.list.push_back({++observers.lastId, notify, failure, data});
  return observers.lastId;
}

void CNotificationServer::UnregisterObserver(u32 type, i32 id) {
  if (type >= kTypes) return;
  Observers& observers = m_observers[type];
  const bool wasThere = std::erase_if(observers.list, [&](const Observer& one) { return one.id == id; });
  // Where the list drops its oldest, an observer can't know that its id is gone, so an unknown id
  // is no error there.
  if (!wasThere && !observers.dropsOldest) hostCore_Raise(kErrBadParameter);
}

void CNotificationServer::NotificationServerBroadcast(VRNotificationType type, _t_PDDoc* doc) {
  NotificationServerBroadcast(type, doc, CosObj());
}

void CNotificationServer::NotificationServerBroadcast(VRNotificationType type, CosObj field) {
  NotificationServerBroadcast(type, CCosDoc(field).getPDDoc(), field);
}

void CNotificationServer::NotificationServerBroadcast(VRNotificationType type, _t_PDDoc* doc, CosObj field) {
  VRNotification notification;
  notification.type = type;
  notification.doc = doc;
  notification.cosDoc = hostPDModel_DocGetCosDoc(doc);
  notification.field = field;
  // Only a dictionary can have a value; for the null field of a whole document the record's value
  // stays as it was made.
  if (CCosObj(field).getType() == kCosDict) notification.value = CCosDict(field).get(V_K);
  NotificationServerBroadcast(type, notification);
}

void CNotificationServer::NotificationServerBroadcast(VRNotificationType type, VRNotification& notification) {
  if (type >= kTypes) return;
  miVector<i32> ids;
  // Ids are copied rather than pointers, because an observer may register or unregister others
  // while it is called, which moves or removes entries.
  for (const Observer& observer : m_observers[type].list) ids.push_back(observer.id);

  size_t told = 0;
  const auto tellAll = [&] {
    while (told < ids.size()) {
      // Counts the observer before calling it, so that one that raises is among those told of the
      // failure. If the second of three raises, told is 2: the first two hear of it, the third
      // hears nothing.
      const Observer* observer = find(type, ids[told++]);
      if (observer && observer->notify) observer->notify(&notification, observer->data);
    }
  };
  const auto tellOfFailure = [&](const HostError& error) {
    for (i32 id : std::span(ids).first(told)) {
      const Observer* observer = find(type, id);
      // Each call has its own guard, so an error in one failure procedure doesn't keep the next
      // from being called.
      if (observer && observer->failure)
        guard([&] { observer->failure(error.code, &notification, observer->data); }, swallow);
    }
    if (error.code) throw error;
  };
  guard(tellAll, tellOfFailure);
}

const CNotificationServer::Observer* CNotificationServer::find(u32 type, i32 id) const {
  const auto& list = m_observers[type].list;
  const auto found = std::ranges::find(list, id, &Observer::id);
  return found == list.end() ? nullptr : &*found;
}
