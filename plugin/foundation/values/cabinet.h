// Cabinets: typed values under keys. Preferences, the property bags of signature handlers and scripts, and
// PDF objects on their way to them travel in cabinets. The host keeps them; CQSCab owns one, CQSCabRef looks
// at one that belongs to somebody else.
//
//   get     lends what the cabinet owns, until the entry is replaced or removed
//   set     stores a copy
//   put     takes over what the caller gives, which is moved there or copied
//   detach  removes the entry and hands out its value
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/api/extra.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/files/path_name.h"
#include "plugin/foundation/text/text.h"

// The key of an entry. Elements of a list have their number as key: 12 and "12" are the same.
class CabKey {
 public:
  CabKey(const char* key) : m_key(key) {}
  CabKey(i32 number);
  operator const char*() const { return *m_digits ? m_digits : m_key; }

 private:
  const char* m_key = nullptr;
  char m_digits[12] = {};
};

// Destroys a cabinet in the end, or leaves it to its owner.
struct CabOwner {
  bool isElsewhere = false;
  void operator()(_t_QSCabinet* cabinet) const {
    if (!isElsewhere) hostQSExtra_CabDestroy(cabinet);
  }
};

// Holds a cabinet or none; none reads as an empty one, and the first value stored makes it. A null key is
// never there, and nothing is stored under it. Errors of the host pass through. Where a _t_QSCabinet* is
// wanted, a CQSCab fits: it lends its cabinet and stays the owner.
class CQSCab {
 public:
  // An empty cabinet.
  CQSCab() : CQSCab(hostQSExtra_CabNew(), {}) {}
  // A copy; of null no cabinet.
  explicit CQSCab(const _t_QSCabinet* cabinet) : CQSCab(hostQSExtra_CabDup(cabinet), {}) {}
  CQSCab(const CQSCab& other) : CQSCab(other.m_cabinet.get()) {}
  CQSCab(CQSCab&& other) : CQSCab(other.release(), {}) {}
  CQSCab& operator=(CQSCab other) {
    m_cabinet.swap(other.m_cabinet);
    return *this;
  }

  // Takes over a cabinet that the caller owns.
  static CQSCab own(_t_QSCabinet* cabinet) { return CQSCab(cabinet, {}); }
  // Hands the cabinet to the caller; a copy when it isn't this one's to give.
  _t_QSCabinet* release();
  operator _t_QSCabinet*() const { return m_cabinet.get(); }

  // --- the whole cabinet ---

  // A copy; null leaves no cabinet.
  void set(const _t_QSCabinet* cabinet) { *this = CQSCab(cabinet); }
  // Leaves no cabinet.
  void destroy() { m_cabinet.reset(); }
  // Makes an empty cabinet where there is none.
  void ensure();
  // Removes all entries. With `create` there is an empty cabinet afterwards in any case.
  void clear(bool create);
  i32 numEntries() const { return hostQSExtra_CabNumEntries(m_cabinet.get()); }
  // Calls visit(key, type) for each entry: numbers first, by value, the others as they were put. It answers
  // whether to go on, and may change the cabinet. True when it went to the end.
  template <class Visit>
  bool enumerate(Visit visit) const {
    return hostQSExtra_CabEnum(
        m_cabinet.get(),
        [](_t_QSCabinet*, const char* key, i16 type, void* visit) {
          return static_cast<HostBool>((*static_cast<Visit*>(visit))(key, static_cast<CabinetType>(type)));
        },
        &visit);
  }
  // The key of an entry, by its place in that order; null outside. The type may be null.
  const char* getNthEntry(i32 n, CabinetType* type) const;
  // Same keys, types and values, in any order. No cabinet equals only no cabinet.
  friend bool operator==(const CQSCab& a, _t_QSCabinet* b);
  friend bool operator==(const CQSCab& a, const CQSCab& b) { return operator==(a, b.m_cabinet.get()); }

  // --- entries ---

  bool known(CabKey key) const { return key && hostQSExtra_CabKnown(m_cabinet.get(), key); }
  // kCabAbsent when there is no such entry.
  CabinetType getType(CabKey key) const;
  void remove(CabKey key);

  // Each reads the fallback, or null, when the entry is absent or of another type.
  bool getBool(CabKey key, bool fallback) const;
  i32 getInt32(CabKey key, i32 fallback) const;
  u32 getUns32(CabKey key, u32 fallback) const;
  Atom getAtom(CabKey key, Atom fallback) const;
  double getDouble(CabKey key, double fallback) const;
  const char* getString(CabKey key) const;
  _t_QSTextRec* getText(CabKey key) const;
  // The size may be null.
  const void* getBinData(CabKey key, i32* size) const;

  void setBool(CabKey key, bool value);
  void setInt32(CabKey key, i32 value);
  void setUns32(CabKey key, u32 value);
  void setAtom(CabKey key, Atom value);
  void setDouble(CabKey key, double value);
  // Plain, or UTF-16BE led by FE FF. Null is stored as a null string.
  void setString(CabKey key, const char* value);
  void putString(CabKey key, HostBlock<char> value);
  void setBinData(CabKey key, const void* bytes, u32 size);

  // An empty text removes the entry.
  void setText(CabKey key, const _t_QSTextRec* value);
  void putText(CabKey key, CQSText value);
  // No text when there is none under the key.
  CQSText detachText(CabKey key);

  // --- cabinets in the cabinet ---

  class CQSCabRef getCabRef(CabKey key) const;
  // No cabinet removes the entry.
  void putCab(CabKey key, CQSCab value);
  // No cabinet when there is none under the key.
  CQSCab detachCab(CabKey key);

  // --- paths; none removes the entry ---

  // Strings and texts are read as device-independent paths.
  CQSPathName getPath(CabKey key) const;
  void putPath(CabKey key, CQSPathName value);

  // --- lists: the cabinet holds nothing else, numbered from 0; empty members are left out ---

  void setTextList(const miVector<CQSText>& texts);
  void setTextList(const CQSText& text) { setTextList(miVector<CQSText>(1, text)); }
  miVector<CQSText> getTextList() const;
  void setPathList(const miVector<CQSPathName>& paths);
  void setPathList(const CQSPathName& path) { setPathList(miVector<CQSPathName>(1, path)); }
  miVector<CQSPathName> getPathList() const;

  // --- rectangles: "top", "left", "bottom" and "right", each absent when 0 ---

  void setRect(const _t_QSRect& rect);
  _t_QSRect getRect() const;

  // --- any bytes as a key: two hexadecimal digits each ---

  static std::string keyEncode(const char* key);
  // A last digit without partner is the higher one of its byte. What is no digit counts as 0.
  static std::string keyDecode(std::string_view digits);

 protected:
  CQSCab(_t_QSCabinet* cabinet, CabOwner owner) : m_cabinet(cabinet, owner) {}

  std::unique_ptr<_t_QSCabinet, CabOwner> m_cabinet;

 private:
  // Whether something can be stored; there is a cabinet then.
  bool prepare(const CabKey& key);
};

// Reads and changes a cabinet that stays with its owner, who must outlive it. Made by value, copied as a
// handle.
class CQSCabRef : public CQSCab {
 public:
  CQSCabRef(_t_QSCabinet* cabinet) : CQSCab(cabinet, {.isElsewhere = true}) {}
  CQSCabRef(const CQSCabRef& other) : CQSCabRef(static_cast<_t_QSCabinet*>(other)) {}
  CQSCabRef& operator=(const CQSCabRef& other);
};
