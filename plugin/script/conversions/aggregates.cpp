#include "plugin/script/conversions/aggregates.h"

#include <string>
#include <string_view>

#include "host/api/userinterface.h"
#include "plugin/script/conversions/cabinet_objects.h"
#include "plugin/script/conversions/dates.h"
#include "plugin/script/conversions/stream_objects.h"
#include "plugin/script/engine/script_event.h"
#include "plugin/script/engine/value.h"

namespace {

// --- "CosObjShadow" objects ---

constexpr char kShadowClass[] = "CosObjShadow", kShadowDatum[] = "*";

struct HeldShadow {
  const CosObj* object;  // comes first: the host reads the datum as a CosObj**
  CCosObjShadow shadow;
};

HeldShadow* shadowOf(_s_JVObjectRec* object) {
  return static_cast<HeldShadow*>(hostJV_ObjectGetPrivateData(object, kShadowDatum));
}

HostBool destroyShadow(_s_JVObjectRec* object) {
  delete shadowOf(object);
  hostJV_ObjectSetPrivateData(object, kShadowDatum, nullptr);
  return 1;
}

// --- to scripts ---

void setString(_s_JVValRec* value, CEStr string) {
  if (string && EStrGetEncoding(string) != kESHost) EStrSetEncoding(string, kESUCS2);
  hostJV_ValSetString(value, string ? EStrGetBytes(string) : "");
}

_s_JVObjectRec* newAggregateObject(_s_JVContextRec* context, CAgg map) {
  _s_JVObjectRec* const object = hostJV_ObjectCreate(context, 1, "Aggregate", nullptr);
  JVSetObjectProps(object, std::move(map));
  return object;
}

_s_JVObjectRec* newArrayOf(_s_JVContextRec* context, CAgg::Vector& elements) {
  miVector<_s_JVValRec*> values;
  for (CAgg& element : elements) {
    values.push_back(hostJV_ValCreate(context, 1));
    CAggToJVVal(values.back(), std::move(element));
  }
  return hostJV_ObjectCreateArrayFromVals(context, values.data(), static_cast<i32>(values.size()), 1);
}

void setIcon(_s_JVValRec* value, _t_QVIconBundleRec6* icon) {
  _t_QVIconBundleRec6* const image = hostQuenViewUserInterface_IconGetImageData(icon);
  if (!image) return hostJV_ValSetUndefined(value);
  i32 width = -1, height = -1;
  image->handler->measure(image, &width, &height);
  const CJV::ObjectRef object =
      QSStmToJVObject(hostJV_ValGetContext(value), 1, image->handler->openStm(image, 0), true);
  object["width"] = width;
  object["height"] = height;
  hostJV_ValSetObject(value, object);
}

// --- from scripts ---

// Calls visit(name, value) for each property that this enumeration of the host finds.
template <class Enumeration, class Visit>
void forEachProperty(const Enumeration& enumerate, _s_JVObjectRec* object, Visit visit) {
  const auto callVisit = [](_s_JVObjectRec*, const char* name, _s_JVValRec* value, void* data) -> HostBool {
    (*static_cast<Visit*>(data))(name, value);
    return 1;
  };
  enumerate(object, callVisit, &visit);
}

// One conversion, inside a bracket that keeps all objects that it meets.
class AggregateReader {
 public:
  void read(CAgg& aggregate, _s_JVValRec* value, bool byString) {
    switch (hostJV_ValGetType(value)) {
      case kJVBoolean:
        aggregate = hostJV_ValGetBool(value) != 0;
        break;
      case kJVNumber:
        aggregate = hostJV_ValGetDouble(value);
        break;
      case kJVString:
        aggregate = EStrNewImpl(hostJV_ValGetUCString(value, 1), kESUCS2);
        break;
      case kJVObject:
        aggregate = readObject(value, byString);
        break;
      case kJVText:
        break;
      default:
        aggregate = CAgg();
    }
  }

 private:
  CAgg readObject(_s_JVValRec* value, bool byString) {
    _s_JVObjectRec* const object = hostJV_ValGetObject(value, 1);
    if (m_depth == kMaxObjectNesting || !m_met.insert(object).second) return {};

    // Documents can give any name to a class; only the private datum proves what an object is.
    const std::string_view kind = hostJV_ObjectGetClassName(object);
    if (kind == "Icon" || kind == "CosObj") {
      const auto* const held = static_cast<const CosObj*>(hostJV_ObjectGetPrivateData(object, "CosObj"));
      return held ? CAgg(*held) : CAgg();
    }
    if (kind == kShadowClass) return shadowOf(object) ? CAgg(shadowOf(object)->shadow) : CAgg();
    if (kind == "String") return EStrNewImpl(hostJV_ValGetString(value, 1), kESHost);
    if (_t_QSTimeRec time; kind == "Date" && JVValGetTime(value, &time)) return time;
    if (JVObjectIsStream(object)) return JVObjectToStreamAgg(object);

    ++m_depth;
    CAgg contents = hostJV_ObjectIsArrayObject(object) ? readArray(object) : readMap(object, byString);
    --m_depth;
    return contents;
  }

  CAgg readMap(_s_JVObjectRec* object, bool byString) {
    CAgg map;
    map.convert(byString ? CAgg::kMap : CAgg::kAtomMap);
    forEachProperty(byString ? hostJV_ObjectEnumUnicode : hostJV_ObjectEnum, object,
                    [&](const char* name, _s_JVValRec* value) {
                      count(1);
                      read(byString ? map[EStrNewImpl(name, kESUCS2)] : map[hostCore_AtomFromString(name)],
                           value, byString);
                    });
    return map;
  }

  CAgg readArray(_s_JVObjectRec* array) {
    const i32 length = hostJV_ObjectGetLen(array);
    count(length);
    CAgg vector;
    vector.toVector().resize(static_cast<size_t>(length));
    const CJV::Context context(array);
    CJV::Val index(context), element(context);
    for (i32 i = 0; i < length; ++i) {
      index = i;
      if (hostJV_ObjectGet(array, index, element)) read(vector[i], element, false);
    }
    return vector;
  }

  // An array's length costs a script nothing.
  void count(i32 elements) {
    m_elements += elements;
    if (m_elements > kMaxScriptElements) hostCore_Raise(kErrOutOfMemory);
  }

  miSet<_s_JVObjectRec*> m_met;
  size_t m_depth = 0;
  i64 m_elements = 0;
};

}  // namespace

// --- to scripts ---

void CAggToJVVal(_s_JVValRec* value, CAgg aggregate) {
  if (aggregate.getType() == CAgg::kVoid) return hostJV_ValSetUndefined(value);
  CAggConvertToJVValType(aggregate);
  switch (aggregate.getType()) {
    case CAgg::kEStr:
      return setString(value, std::move(aggregate.toEStr()));
    case CAgg::kBool:
      return hostJV_ValSetBoolean(value, aggregate.toQSBool());
    case CAgg::kDouble:
      return hostJV_ValSetDouble(value, aggregate.todouble());
    case CAgg::kTime:
      return JVValSetTime(value, &aggregate.toQSTimeRec());
    case CAgg::kShadow:
      return CCosObjShadowToJVValObject(value, aggregate.toCCosObjShadow());
    case CAgg::kMap:
    case CAgg::kVector:
    case CAgg::kStream:
    case CAgg::kIcon:
      return CAggToJVValObject(value, std::move(aggregate));
    default:
      return hostJV_ValSetObject(value, nullptr);
  }
}

void CAggToJVValObject(_s_JVValRec* value, CAgg aggregate) {
  _s_JVContextRec* const context = hostJV_ValGetContext(value);
  const EngineBracket bracket(context);
  switch (aggregate.getType()) {
    case CAgg::kMap:
    case CAgg::kAtomMap:
      return hostJV_ValSetObject(value, newAggregateObject(context, std::move(aggregate)));
    case CAgg::kStream:
      aggregate.toQSStm(true);
      return hostJV_ValSetObject(value, QSStmToJVObject(context, 1, std::move(aggregate)));
    case CAgg::kIcon:
      return setIcon(value, static_cast<_t_QVIconBundleRec6*>(aggregate.toQVIcon()));
    default:
      return hostJV_ValSetObject(value, newArrayOf(context, aggregate.toVector()));
  }
}

void CAggConvertToJVValType(CAgg& aggregate) {
  aggregate.convert({CAgg::kMap, CAgg::kVector, CAgg::kDouble, CAgg::kBool, CAgg::kEStr, CAgg::kTime,
                     CAgg::kShadow, CAgg::kStream, CAgg::kIcon});
}

void CCosObjShadowToJVValObject(_s_JVValRec* value, const CCosObjShadow& shadow) {
  const CJV::Object object(kShadowClass, CJV::Context(value));
  object.setDestructProc(destroyShadow);
  object.setPrivateData(kShadowDatum, new HeldShadow{shadow.place(), shadow});
  hostJV_ValSetObject(value, object);
}

void JVSetObjectProps(_s_JVObjectRec* object, CAgg aggregate) {
  const CJV::Context context(object);
  const CJV::Val name(context), value(context);
  for (auto& [key, element] : aggregate.toMap()) {
    setString(name, key);
    CAggToJVVal(value, std::move(element));
    hostJV_ObjectSet(object, name, value);
  }
}

void JVClearObjectProps(_s_JVObjectRec* object) {
  const EngineBracket bracket(hostJV_ObjectGetContext(object));
  forEachProperty(hostJV_ObjectEnum, object,
                  [&](const char* name, _s_JVValRec*) { hostJV_ObjectDeleteProp(object, name); });
}

// --- from scripts ---

void JVValToCAgg(CAgg& aggregate, _s_JVValRec* value, bool byString) {
  const CJV::Context context(value);
  const EngineBracket bracket(context);
  const CJV::ExceptionHandler ignored(context);  // what a getter throws makes its value void
  AggregateReader().read(aggregate, value, byString);
}
