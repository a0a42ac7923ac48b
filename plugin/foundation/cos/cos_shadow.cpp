#include "plugin/foundation/cos/cos_shadow.h"

#include <map>

#include "host/api/notifications.h"
#include "host/api/view.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/base/guard.h"

namespace {

class ShadowFactory;

}  // namespace

// What all shadows of one object share.
struct CCosObjShadowData {
  ~CCosObjShadowData();

  std::shared_ptr<ShadowFactory> factory;  // lives as long as any of these
  CosObj object;
  std::shared_ptr<CPrivateCosDoc> home;  // once the object lives there
  bool isCopy = false;                   // else it is a part of somebody's copy
};

namespace {

using Record = CCosObjShadowData;

// Tells the host's file that objects are being copied out of it.
class CopyingMark {
 public:
  explicit CopyingMark(_t_QSFileRec* file) : m_file(file) {
    if (m_file) m_before = hostQuenSupport_FileSetFlags(m_file, kCopying, kCopying);
  }
  ~CopyingMark() {
    if (m_file) hostQuenSupport_FileSetFlags(m_file, m_before, kCopying);
  }

 private:
  static constexpr u32 kCopying = 0x1000;
  _t_QSFileRec* m_file;
  u32 m_before = 0;
};

// Knows all records, and moves their objects to safety in time.
class ShadowFactory {
 public:
  static std::shared_ptr<ShadowFactory> get();
  ~ShadowFactory();

  static std::shared_ptr<Record> recordOf(CosObj object);
  void forget(const Record& record);
  std::shared_ptr<CPrivateCosDoc> home();

 private:
  void listen();
  void moveHome(Record& record);
  void moveAllFrom(_t_PDDoc* doc);

  static void willClose(_t_PDDoc* doc, void* self) { static_cast<ShadowFactory*>(self)->moveAllFrom(doc); }
  static void willSave(_t_PDDoc* doc, struct _t_PDDocSaveParams*, void* self) { willClose(doc, self); }
  static void idle(void* self);

  std::map<CosObj, std::weak_ptr<Record>, CosObjLess> m_records;
  std::shared_ptr<CPrivateCosDoc> m_home;
  i32 m_parts = 0;  // records whose object is a part of somebody's copy
};

constinit std::weak_ptr<ShadowFactory> theFactory;

std::shared_ptr<ShadowFactory> ShadowFactory::get() {
  if (auto factory = theFactory.lock()) return factory;
  const auto factory = std::make_shared<ShadowFactory>();
  factory->listen();
  theFactory = factory;
  return factory;
}

void ShadowFactory::listen() {
  hostQuenView_RegisterNotification(kNotifyPDDocWillClose, gExtensionID, willClose, this);
  hostQuenView_RegisterNotification(kNotifyWillSave, gExtensionID, willSave, this);
  hostQuenView_RegisterIdleProc(idle, this, 60);
}

ShadowFactory::~ShadowFactory() {
  guard(
      [&] {
        hostQuenView_UnregisterNotification(kNotifyPDDocWillClose, gExtensionID, willClose, this);
        hostQuenView_UnregisterNotification(kNotifyWillSave, gExtensionID, willSave, this);
        hostQuenView_UnregisterIdleProc(idle, this);
      },
      swallow);
}

std::shared_ptr<CPrivateCosDoc> ShadowFactory::home() {
  if (!m_home) {
    const auto created = std::make_shared<CPrivateCosDoc>();
    created->create();
    m_home = created;
  }
  return m_home;
}

void ShadowFactory::idle(void* self) {
  std::shared_ptr<CPrivateCosDoc>& home = static_cast<ShadowFactory*>(self)->m_home;
  if (home.use_count() == 1) home.reset();
}

std::shared_ptr<Record> ShadowFactory::recordOf(CosObj object) {
  const auto factory = get();
  const auto known = factory->m_records.find(object);
  if (known != factory->m_records.end()) return known->second.lock();

  const auto record = std::make_shared<Record>(factory, object);
  if (!CCosDoc(object).getPDDoc()) factory->moveHome(*record);
  factory->m_records.emplace(record->object, record);
  return record;
}

void ShadowFactory::moveHome(Record& record) {
  const std::shared_ptr<CPrivateCosDoc> home = this->home();
  if (hostCos_ObjGetDoc(record.object) == *home) {
    ++m_parts;
  } else {
    record.object = hostCos_ObjCopy(record.object, *home, 1);
    record.isCopy = true;
  }
  record.home = home;
}

void ShadowFactory::moveAllFrom(_t_PDDoc* doc) {
  const CopyingMark mark(hostPDModel_DocGetFile(doc));
  const _t_CosDoc* const source = hostPDModel_DocGetCosDoc(doc);
  for (auto next = m_records.begin(); next != m_records.end();) {
    const auto entry = next++;
    if (hostCos_ObjGetDoc(entry->first) != source) continue;
    // One that can't be copied hides no other.
    guard(
        [&] {
          const auto record = entry->second.lock();
          moveHome(*record);
          auto node = m_records.extract(entry);
          node.key() = record->object;
          m_records.insert(std::move(node));
        },
        swallow);
  }
}

void ShadowFactory::forget(const Record& record) {
  m_records.erase(record.object);
  if (!record.home) return;
  if (!record.isCopy) {
    --m_parts;
  } else if (m_parts == 0) {
    // While others look at a part of a copy, the whole one stays until its document closes.
    guard([&] { hostCos_ObjDestroy(record.object); }, swallow);
  }
}

}  // namespace

CCosObjShadowData::~CCosObjShadowData() { factory->forget(*this); }

CCosObjShadow::CCosObjShadow(CosObj object) {
  if (hostCos_ObjGetType(object) != kCosNull) m_data = ShadowFactory::recordOf(object);
}

CCosObj CCosObjShadow::getCosObj() const {
  return m_data && hostCos_ObjGetDoc(m_data->object) ? m_data->object : CosObj();
}

const CosObj* CCosObjShadow::place() const { return m_data ? &m_data->object : nullptr; }

std::shared_ptr<const CCosDoc> CCosObjShadow::acquireTempCosDoc() { return ShadowFactory::get()->home(); }
