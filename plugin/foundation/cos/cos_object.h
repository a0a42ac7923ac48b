// PDF objects by value. A CCosObj names one object; the views behind it add what the object can do when it is
// a dictionary, an array, a string … They fit wherever a CosObj is wanted, own nothing, and are made from any
// object:
//
//   for (i32 i = 0; i < CCosArray(kids).size(); ++i) …
//
// The null object stands for "nothing" everywhere and reads as an empty container. A view never asks whether
// its object has the type; when it hasn't, the host raises, unless an operation says otherwise.
#pragma once

#include <string>
#include <string_view>
#include <type_traits>

#include "host/api/coretool.h"
#include "plugin/foundation/base/stream.h"

class CEStr;
class CQSText;

// The order of PDF objects in every set and map. It differs between runs, so nothing stored may depend on it.
struct CosObjLess {
  bool operator()(CosObj a, CosObj b) const { return hostCos_ObjCompare(a, b) < 0; }
};

// The order of objects of one kind by what they say: names by their text, strings the shorter first and then
// by their bytes. Digests in signed files depend on it. Other objects are ordered as by CosObjLess.
struct LexicoGraphicOrder {
  bool operator()(CosObj a, CosObj b) const;
};

struct CCosObj : CosObj {
  CCosObj() = default;
  CCosObj(CosObj object) : CosObj(object) {}
  // Names the null object from now on.
  void clear() { *this = CCosObj(); }

  CosType getType() const { return static_cast<CosType>(hostCos_ObjGetType(*this)); }
  // Null for the null object and for one whose document has closed.
  _t_CosDoc* getCosDoc() const { return hostCos_ObjGetDoc(*this); }
  bool isIndirect() const { return hostCos_ObjIsIndirect(*this); }

  // Removes the object from its document; places that held it read as null.
  void destroy() {
    hostCos_ObjDestroy(*this);
    clear();
  }
  // Reads the object anew from the file and drops its unsaved changes.
  void revert() const { hostCoreTool_CosObjRevert(*this); }
};

struct CCosDict : CCosObj {
  using CCosObj::CCosObj;
  // The null object when absent.
  CCosObj get(Atom key) const { return hostCos_DictGet(*this, key); }
  bool known(Atom key) const { return hostCos_DictKnown(*this, key) == 1; }
  void put(Atom key, CosObj value) const { hostCos_DictPut(*this, key, value); }
  void remove(Atom key) const { hostCos_DictRemove(*this, key); }

  // Calls visit(Atom key, CCosObj value) for each entry there is now; the dictionary may change meanwhile.
  // When `visit` answers, false ends the walk and becomes its answer.
  template <class Visit>
  bool forEach(Visit visit) const {
    const auto callVisit = [](CosObj key, CosObj value, void* data) -> HostBool {
      Visit& visit = *static_cast<Visit*>(data);
      if constexpr (std::is_void_v<std::invoke_result_t<Visit&, Atom, CCosObj>>) {
        visit(hostCos_NameValue(key), CCosObj(value));
        return 1;
      } else {
        return visit(hostCos_NameValue(key), CCosObj(value));
      }
    };
    return hostCos_ObjEnum(*this, callVisit, &visit);
  }
};

struct CCosArray : CCosObj {
  using CCosObj::CCosObj;
  i32 size() const { return hostCos_ArrayLength(*this); }
  // The null object outside the array.
  CCosObj get(i32 n) const { return hostCos_ArrayGet(*this, n); }
  // Beyond the end it fills the gap with nulls; at the size it appends.
  void put(i32 n, CosObj value) const { hostCos_ArrayPut(*this, n, value); }
  void insert(i32 n, CosObj value) const { hostCos_ArrayInsert(*this, n, value); }
  void removeNth(i32 n) const { hostCos_ArrayRemoveNth(*this, n); }
  // The first element that is this very object.
  void remove(CosObj element) const { hostCos_ArrayRemove(*this, element); }
};

struct CCosInteger : CCosObj {
  using CCosObj::CCosObj;
  i32 value() const { return hostCos_IntegerValue(*this); }
};

struct CCosFixed : CCosObj {
  using CCosObj::CCosObj;
  QSFixed value() const { return hostCos_FixedValue(*this); }
};

struct CCosBoolean : CCosObj {
  using CCosObj::CCosObj;
  bool value() const { return hostCos_BooleanValue(*this); }
};

struct CCosName : CCosObj {
  using CCosObj::CCosObj;
  // kNoAtom for the null object.
  Atom value() const { return hostCos_NameValue(*this); }
};

// Whether the object is this very name.
inline bool isName(CCosObj object, Atom name) {
  return object.getType() == kCosName && CCosName(object).value() == name;
}

// get, put and the rest work on the stream's dictionary.
struct CCosStream : CCosDict {
  using CCosDict::CCosDict;
  // The last gives no stream for data that is damaged, or that a filter for images has encoded.
  enum readMode : i32 { kEncoded = 1, kDecoded = 2, kDecodedWholly = 3 };

  // Of the encoded data.
  i32 length() const { return hostCos_StreamLength(*this); }
  // Raises error 1 when there is none.
  CCosDict dict() const;
  CQSStm openStream(readMode mode) const { return CQSStm(hostCos_StreamOpen(*this, mode)); }
};

struct CCosString : CCosObj {
  using CCosObj::CCosObj;
  // The bytes, which belong to the object and stay while it is unchanged. Any other type has none.
  std::string_view value() const;
  // The same up to the first zero byte.
  std::string stringValue() const;
  // What the object says, whatever its type.
  CEStr estrValue() const;
  // What the PDF text string says; no text when it is empty or can't be read.
  CQSText getNewQSText() const;
};
