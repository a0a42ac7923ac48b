#include "plugin/script/conversions/cabinet_objects.h"

#include <algorithm>
#include <string_view>

#include "host/api/core.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/time/host_date.h"
#include "plugin/script/conversions/dates.h"
#include "plugin/script/engine/script_event.h"

// --- to scripts ---

static void setFromEntry(_s_JVValRec* value, const CQSCabRef& cabinet, const char* key, CabinetType type) {
  switch (type) {
    case kCabBool:
      return hostJV_ValSetBoolean(value, cabinet.getBool(key, false));
    case kCabInt:
      return hostJV_ValSetInt32(value, cabinet.getInt32(key, 0));
    case kCabUns32:
      return hostJV_ValSetUns32(value, cabinet.getUns32(key, 0));
    case kCabDouble:
      return hostJV_ValSetDouble(value, cabinet.getDouble(key, 0));
    case kCabAtom:
      return hostJV_ValSetString(value, hostCore_AtomGetString(cabinet.getAtom(key, kNoAtom)));
    case kCabString:
      return hostJV_ValSetString(value, cabinet.getString(key));
    case kCabText:
      return hostJV_ValSetText(value, cabinet.getText(key));
    case kCabCabinet:
      return hostJV_ValSetObject(value, QSCab2JVObject(hostJV_ValGetContext(value), cabinet.getCabRef(key)));
    default:
      return hostJV_ValSetNull(value);
  }
}

_s_JVObjectRec* QSCab2JVObject(_s_JVContextRec* context, _t_QSCabinet* entries, const char* className) {
  _s_JVObjectRec* const object = hostJV_ObjectCreate(context, 1, className ? className : "Object", nullptr);
  const CQSCabRef cabinet = entries;
  const bool isArray = IsCabAnArray(entries);
  i32 count = 0;
  cabinet.enumerate([&](const char* key, CabinetType type) {
    _s_JVValRec* const value = hostJV_ValCreate(context, 1);
    setFromEntry(value, cabinet, key, type);
    const CabKey name = isArray ? CabKey(count++) : CabKey(key);  // "00" is an index too
    hostJV_ObjectSet(object, hostJV_ValCreateString(context, 1, name), value);
    return true;
  });
  return isArray ? JVObjectCreateArrayFromJVObject(context, object, count) : object;
}

_s_JVObjectRec* JVObjectCreateArrayFromJVObject(_s_JVContextRec* context, _s_JVObjectRec* object, i32 count) {
  miVector<_s_JVValRec*> elements;
  for (i32 i = 0; i < count; ++i) {
    elements.push_back(hostJV_ValCreate(context, 1));
    hostJV_ObjectGet(object, hostJV_ValCreateInt32(context, 1, i), elements.back());
  }
  return hostJV_ObjectCreateArrayFromVals(context, elements.data(), static_cast<i32>(elements.size()), 1);
}

bool IsCabAnArray(_t_QSCabinet* cabinet) {
  i32 next = 0;
  const bool isComplete = CQSCabRef(cabinet).enumerate([&](const char* key, CabinetType) {
    return std::string_view(key).find_first_not_of("0123456789") == std::string_view::npos &&
           miAtoi(key) == next++;
  });
  return isComplete && next > 0;
}

// --- from scripts ---

namespace {

class ObjectReader {
 public:
  CQSCab read(_s_JVObjectRec* object) {
    CQSCab cabinet;
    if (!object) return cabinet;
    struct Walk {
      ObjectReader* reader;
      _t_QSCabinet* cabinet;
    } walk{this, cabinet};
    const auto putProperty = [](_s_JVObjectRec*, const char* name, _s_JVValRec* value,
                                void* data) -> HostBool {
      const Walk& walk = *static_cast<Walk*>(data);
      walk.reader->put(walk.cabinet, name, value);
      return 1;
    };
    m_open.push_back(object);
    hostJV_ObjectEnum(object, putProperty, &walk);
    m_open.pop_back();
    return cabinet;
  }

 private:
  void put(_t_QSCabinet* cabinet, const char* name, _s_JVValRec* value) {
    switch (hostJV_ValGetType(value)) {
      case kJVBoolean:
        return hostQSExtra_CabPutBool(cabinet, name, hostJV_ValGetBool(value));
      case kJVNumber:
        return hostQSExtra_CabPutDouble(cabinet, name, hostJV_ValGetDouble(value));
      case kJVString:
      case kJVText:
        return hostQSExtra_CabPutText(cabinet, name, hostJV_ValGetText(value));
      case kJVObject:
        return putObject(cabinet, name, value);
      default:
        return hostQSExtra_CabPutNull(cabinet, name);
    }
  }

  void putObject(_t_QSCabinet* cabinet, const char* name, _s_JVValRec* value) {
    if (hostJV_ValIsFunction(value)) return;
    _s_JVObjectRec* const object = hostJV_ValGetObject(value, 1);
    if (m_open.size() == kMaxObjectNesting || std::ranges::find(m_open, object) != m_open.end())
      return hostQSExtra_CabPutNull(cabinet, name);
    CQSCab properties = read(object);
    if (CQSText text = properties.numEntries() == 0 ? meaningOf(object, value) : CQSText::own(nullptr))
      return hostQSExtra_CabPutText(cabinet, name, text.release());
    hostQSExtra_CabPutCab(cabinet, name, properties.release());
  }

  // Dates and strings have no properties, but they say something. No text for any other object.
  static CQSText meaningOf(_s_JVObjectRec* object, _s_JVValRec* value) {
    const std::string_view kind = hostJV_ObjectGetClassName(object);
    if (kind == "String") return CQSText::own(hostJV_ValGetText(value));
    CQSText date = CQSText::own(nullptr);
    _t_QSTimeRec record;
    if (kind == "Date" && JVValGetTime(value, &record))
      guard([&] { date.set(CQSDate(&record).GetTimeString(1).get()); }, swallow);  // there are invalid dates
    return date;
  }

  miVector<_s_JVObjectRec*> m_open;  // the object being read, behind those that it lies in
};

}  // namespace

CQSCab JVObject2QSCab(_s_JVObjectRec* object) {
  const EngineBracket bracket(hostJV_ObjectGetContext(object));
  return ObjectReader().read(object);
}
