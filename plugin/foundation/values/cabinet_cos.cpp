#include "plugin/foundation/values/cabinet_cos.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <vector>

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/foundation/text/strings.h"

namespace {

CosObj newCosText(_t_CosDoc* doc, const _t_QSTextRec* text) {
  i32 length = 0;
  const HostBlock<char> bytes(hostQSExtra_TextGetPdfStringCopy(text, &length));
  return hostCos_NewString(doc, 0, bytes.get(), length);
}

// --- cabinets to PDF objects ---

struct CosWriter {
  _t_CosDoc* doc;
  bool indirect;
  bool arrays;

  CosObj write(const CQSCabRef& cabinet) const {
    if (arrays && isList(cabinet)) {
      const CCosArray array = hostCos_NewArray(doc, 0, cabinet.numEntries());
      writeEntries(cabinet, [&](const char*, CosObj value) { array.put(array.size(), value); });
      return array;
    }
    const CosObj dict = hostCos_NewDict(doc, indirect, cabinet.numEntries());
    writeEntries(cabinet, [&](const char* key, CosObj value) {
      hostCos_DictPut(dict, hostCore_AtomFromString(key), value);
    });
    return dict;
  }

 private:
  // Whether the keys are "0", "1", … and nothing else.
  static bool isList(const CQSCabRef& cabinet) {
    i32 next = 0;
    return cabinet.enumerate([&](const char* key, CabinetType) {
      const CabKey expected(next++);
      return std::strcmp(key, expected) == 0;
    });
  }

  template <class Put>
  void writeEntries(const CQSCabRef& cabinet, Put put) const {
    cabinet.enumerate([&](const char* key, CabinetType type) {
      if (const std::optional<CosObj> value = valueOf(cabinet, key, type)) put(key, *value);
      return true;
    });
  }

  std::optional<CosObj> valueOf(const CQSCabRef& cabinet, const char* key, CabinetType type) const {
    switch (type) {
      case kCabBool:
        return hostCos_NewBoolean(doc, 0, cabinet.getBool(key, false));
      case kCabInt:
      case kCabUns32:
        return hostCos_NewInteger(doc, 0, cabinet.getInt32(key, 0));
      case kCabAtom:
        return hostCos_NewName(doc, 0, cabinet.getAtom(key, kNoAtom));
      case kCabDouble:
        return hostCos_NewFixed(doc, 0, fixedFromDouble(cabinet.getDouble(key, 0)));
      case kCabString: {
        const char* string = cabinet.getString(key);
        return hostCos_NewString(doc, 0, string, string ? static_cast<i32>(miStrlen(string)) : 0);
      }
      case kCabText:
        return newCosText(doc, cabinet.getText(key));
      case kCabCabinet:
        return write(cabinet.getCabRef(key));
      case kCabNull:
        return hostCos_NewNull();
      default:
        return std::nullopt;
    }
  }
};

// --- PDF objects to cabinets ---

// One reading. What the two forms of result have in common stands here, with the limits for hostile files.
class CosReader {
 public:
  virtual ~CosReader() = default;

  void fill(_t_QSCabinet* cabinet, CosObj container) {
    m_open.push_back(container);
    const bool hasNames = CCosObj(container).getType() != kCosArray;
    myCosObjEnum(container, [&](const char* key, CosObj value) {
      add(cabinet, key, hasNames ? hostCore_AtomFromString(key) : kNoAtom, value);
      return true;
    });
    m_open.pop_back();
  }

 protected:
  virtual void addName(_t_QSCabinet* cabinet, const char* key, Atom name) = 0;
  // The name is that of a dictionary entry, or kNoAtom.
  virtual void addString(_t_QSCabinet* cabinet, const char* key, Atom name, CosObj string) = 0;
  virtual void addStream(_t_QSCabinet* cabinet, const char* key, CosObj stream) = 0;

  void take(i64 bytes) {
    m_taken += bytes;
    if (m_taken > kMaxCosBytes) hostCore_Raise(kErrFailed);
  }

  void addText(_t_QSCabinet* cabinet, const char* key, CosObj string) {
    i32 length = 0;
    const char* bytes = hostCos_StringValue(string, &length);
    take(length);
    hostQSExtra_CabPutText(cabinet, key, hostQSExtra_TextFromSizedPdfString(bytes, length));
  }

  void addContainer(_t_QSCabinet* cabinet, const char* key, CosObj container) {
    if (m_open.size() == kMaxCosNesting || std::ranges::find(m_open, container) != m_open.end()) return;
    CQSCab nested;
    fill(nested, container);
    hostQSExtra_CabPutCab(cabinet, key, nested.release());
  }

 private:
  void add(_t_QSCabinet* cabinet, const char* key, Atom name, CosObj value) {
    take(500);  // about what an entry needs without its value
    switch (hostCos_ObjGetType(value)) {
      case kCosNull:
        return hostQSExtra_CabPutNull(cabinet, key);
      case kCosInteger:
        return hostQSExtra_CabPutInt(cabinet, key, hostCos_IntegerValue(value));
      case kCosReal:
        return hostQSExtra_CabPutDouble(cabinet, key, fixedToSingle(hostCos_FixedValue(value)));
      case kCosBoolean:
        return hostQSExtra_CabPutBool(cabinet, key, hostCos_BooleanValue(value));
      case kCosName:
        return addName(cabinet, key, hostCos_NameValue(value));
      case kCosString:
        return addString(cabinet, key, name, value);
      case kCosDict:
      case kCosArray:
        return addContainer(cabinet, key, value);
      case kCosStream:
        return addStream(cabinet, key, value);
    }
  }

  std::vector<CosObj> m_open;  // the container that is being read, within those that hold it
  i64 m_taken = 0;
};

class HandlerValues : public CosReader {
 public:
  HandlerValues(bool allBinary, std::span<const Atom> binaryNames)
      : m_allBinary(allBinary), m_binaryNames(binaryNames) {}

 private:
  void addName(_t_QSCabinet* cabinet, const char* key, Atom name) override {
    hostQSExtra_CabPutAtom(cabinet, key, name);
  }

  void addString(_t_QSCabinet* cabinet, const char* key, Atom name, CosObj string) override {
    if (!m_allBinary && std::ranges::find(m_binaryNames, name) == m_binaryNames.end())
      return addText(cabinet, key, string);
    i32 length = 0;
    HostBlock<char> bytes(hostCos_StringValueCopy(string, &length));
    take(length);
    hostQSExtra_CabPutBinary(cabinet, key, length ? bytes.release() : nullptr, length);
  }

  void addStream(_t_QSCabinet* cabinet, const char* key, CosObj stream) override {
    const i32 length = CCosStream(stream).length();
    take(length);
    HostBlock<char> bytes(static_cast<char*>(QSSureMalloc(static_cast<size_t>(length))));
    const i32 count = CCosStream(stream).openStream(CCosStream::kEncoded).read(bytes.get(), 1, length);
    hostQSExtra_CabPutBinary(cabinet, key, count ? bytes.release() : nullptr, count);
  }

  bool m_allBinary;
  std::span<const Atom> m_binaryNames;
};

class PlainValues : public CosReader {
  void addName(_t_QSCabinet* cabinet, const char* key, Atom name) override {
    hostQSExtra_CabPutString(cabinet, key, miCopyStrImpl(hostCore_AtomGetString(name)));
  }
  void addString(_t_QSCabinet* cabinet, const char* key, Atom, CosObj string) override {
    addText(cabinet, key, string);
  }
  void addStream(_t_QSCabinet* cabinet, const char* key, CosObj stream) override {
    addContainer(cabinet, key, stream);
  }
};

}  // namespace

CosObj CCabCos::ConvertToCos(_t_QSCabinet* cabinet, _t_CosDoc* doc, bool indirect, bool arrays) {
  return guard([&] { return CosWriter{doc, indirect, arrays}.write(cabinet); }, fail(CosObj()));
}

CQSCab CCabCos::ReadFromCos(CosObj object, bool allBinary, std::span<const Atom> binaryNames) {
  return guard(
      [&] {
        CQSCab cabinet;
        HandlerValues(allBinary, binaryNames).fill(cabinet, object);
        return cabinet;
      },
      [](const HostError&) { return CQSCab::own(nullptr); });
}

bool myCosObjEnum(CosObj container, const std::function<bool(const char* key, CosObj value)>& visit) {
  const CCosArray array = container;
  if (array.getType() != kCosArray)
    return CCosDict(container).forEach(
        [&](Atom key, CosObj value) { return visit(hostCore_AtomGetString(key), value); });
  for (i32 i = 0; i < array.size(); ++i)
    if (!visit(CabKey(i), array.get(i))) return false;
  return true;
}

void CosObj2QSCab(CosObj object, _t_QSCabinet* cabinet) { PlainValues().fill(cabinet, object); }

CosObj QSCabToCosArray(_t_QSCabinet* cabinet, _t_CosDoc* doc, bool indirect, CosType textType,
                       CosType numberType) {
  const CCosArray array = hostCos_NewArray(doc, indirect, 10);
  const auto append = [&](CosObj value) { array.put(array.size(), value); };
  const CQSCabRef entries(cabinet);
  entries.enumerate([&](const char* key, CabinetType type) {
    if (type == kCabBool) {
      append(hostCos_NewBoolean(doc, 0, entries.getBool(key, true)));
    } else if (type == kCabDouble && numberType == kCosInteger) {
      append(hostCos_NewInteger(doc, 0, saturate<i32>(entries.getDouble(key, 0))));
    } else if (type == kCabDouble && numberType == kCosReal) {
      append(hostCos_NewFixed(doc, 0, fixedFromDouble(entries.getDouble(key, 0))));
    } else if (type == kCabText && textType == kCosName) {
      const HostBlock<char> name(hostQSExtra_TextGetPdfStringCopy(entries.getText(key), nullptr));
      append(hostCos_NewName(doc, 0, hostCore_AtomFromString(name.get())));
    } else if (type == kCabText && textType == kCosString) {
      append(newCosText(doc, entries.getText(key)));
    } else if (type == kCabCabinet) {
      append(QSCabToCosArray(entries.getCabRef(key), doc, indirect, textType, numberType));
    }
    return true;
  });
  return array;
}

// --- checks ---

bool TypeCheckQSCabEntries(const _t_QSCabinet* cabinet, std::span<_t_QSCabTypeCheckDataRec> table) {
  for (_t_QSCabTypeCheckDataRec& row : table) row.found = false;
  for (_t_QSCabTypeCheckDataRec& row : table) {
    const i16 type = hostQSExtra_CabGetType(cabinet, hostCore_AtomGetString(row.key));
    row.found = type != kCabAbsent;
    if (row.found ? type != row.type : !row.optional) return false;
  }
  return true;
}

bool TypeCheckQSCabEntries(_t_QSCabinet* cabinet, CabinetType type) {
  return CQSCabRef(cabinet).enumerate([type](const char*, CabinetType entry) { return entry == type; });
}
