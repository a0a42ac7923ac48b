/*
 * Lets the entries of a host cabinet be read and assigned like variables. Cab::operator[] gives a
 * CabProxy, which holds the key and a share of the cabinet; its assignments put a value under that
 * key, and its conversions get one. Values the cabinet will own are copied first and passed on by
 * handOver(). Calls made through callHost() turn a failure of the host into a thrown Cab.
 */
#include "plugin/library/cabinets/smart_cabinet.h"

#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/values/cabinet.h"

namespace CQS {
namespace {

template <class Signature, class... Arguments>
auto callHost(const Operation<Signature>& operation, const Arguments&... arguments) {
  return bridged<throwInternalException>(operation, arguments...);
}

// With room for the end of a UCS string.
HostBlock<char> copyOf(std::string_view bytes) {
  // Three zero bytes follow the text, so that a two-byte zero lies at an even offset even after an
  // odd length: 5 bytes take 8, and bytes 6 and 7 end the string.
  HostBlock<char> copy(static_cast<char*>(QSSureCalloc(bytes.size() + 3, 1)));
  bytes.copy(copy.get(), bytes.size());
  return copy;
}

struct DestroyText {
  void operator()(_t_QSTextRec* text) const { hostQSExtra_TextDestroy(text); }
};

}  // namespace

// Not through a proxy: when memory is out, that would come here again.
void throwInternalException() {
  // Making the description may fail as well; the guard then gives null, and the Cab is thrown
  // without a cabinet.
  _t_QSCabinet* const described = guard(
      [] {
        CQSCab cabinet;
        cabinet.setString("text", "Internal Exception");
        return cabinet.release();
      },
      fail<_t_QSCabinet*>(nullptr));
  throwException(Cab(described, true, true));
}

void throwException(const Cab& exception) { throw exception; }

Cab::Cab() : SmartPtr(callHost(hostQSExtra_CabNew), true, true) {}
CabProxy Cab::operator[](const char* key) const { return {*this, key}; }
bool Cab::operator==(_t_QSCabinet* other) const { return callHost(hostQSExtra_CabEqual, *this, other); }

template <class Signature, class... Arguments>
auto CabProxy::call(const Operation<Signature>& operation, const Arguments&... arguments) const {
  return callHost(operation, m_cabinet, m_key.c_str(), arguments...);
}

// --- writing. Every put of the host replaces the old entry, by when its value has been copied ---

template <class Signature, class Value, class Release, class... More>
void CabProxy::handOver(const Operation<Signature>& put, std::unique_ptr<Value, Release> value,
                        More... more) {
  // Ownership passes only when the put has succeeded. If it throws, the unique_ptr still holds the
  // value and frees it.
  call(put, value.get(), more...);
  value.release();
}

CabProxy& CabProxy::operator=(bool value) {
  hostQSExtra_CabPutBool(m_cabinet, m_key.c_str(), value);
  return *this;
}

CabProxy& CabProxy::operator=(i32 value) {
  call(hostQSExtra_CabPutInt, value);
  return *this;
}

CabProxy& CabProxy::operator=(Atom value) {
  call(hostQSExtra_CabPutAtom, value);
  return *this;
}

CabProxy& CabProxy::operator=(double value) {
  call(hostQSExtra_CabPutDouble, value);
  return *this;
}

CabProxy& CabProxy::operator=(const char* value) {
  // The length is measured by miStrlen because UCS text may contain zero bytes, at which the plain
  // constructor of std::string would stop.
  return *this = value ? std::string(value, miStrlen(value)) : std::string();
}

CabProxy& CabProxy::operator=(const std::string& value) {
  // The put takes no length, so the copy has to bring its own end.
  handOver(hostQSExtra_CabPutString, copyOf(value));
  return *this;
}

CabProxy& CabProxy::operator=(const _t_QSTextRec* value) {
  handOver(hostQSExtra_CabPutText,
           std::unique_ptr<_t_QSTextRec, DestroyText>(callHost(hostQSExtra_TextDup, value)));
  return *this;
}

CabProxy& CabProxy::operator=(const _t_QSCabinet* value) {
  handOver(hostQSExtra_CabPutCab,
           std::unique_ptr<_t_QSCabinet, CabOwner>(callHost(hostQSExtra_CabDup, value)));
  return *this;
}

void CabProxy::setBinary(const void* bytes, i32 size) {
  if (size < 0) hostCore_Raise(kErrBadParameter);
  // With size 0 the bytes are not touched, and null is stored with size 0.
  handOver(hostQSExtra_CabPutBinary, HostBlock<void>(size ? miCopyMem(bytes, size) : nullptr), size);
}

void CabProxy::setPointer(const char* typeName, void* pointer, Callback<void(void*)> destroy) {
  // The pointer itself is stored, not a copy of what it points to, so that must live as long as
  // the entry does.
  call(hostQSExtra_CabPutPointerRaw, typeName, pointer, destroy);
}

void CabProxy::setNull() { call(hostQSExtra_CabPutNull); }

CabProxy& CabProxy::operator=(const CabProxy& other) {
  // The same key of the same cabinet is the same entry, and there is nothing to copy.
  if (m_key == other.m_key && m_cabinet == static_cast<_t_QSCabinet*>(other.m_cabinet)) return *this;
  // The stored type decides which conversion is used, since reading an entry as another type gives
  // only zero or empty. The conversions are named outright because assigning `other` itself would
  // come back to this operator.
  switch (other.operator CabinetType()) {
    case kCabBool:
      return *this = other.operator bool();
    case kCabInt:
      return *this = other.operator i32();
    case kCabAtom:
      return *this = other.operator Atom();
    case kCabDouble:
      return *this = other.operator double();
    case kCabString:
      return *this = other.operator std::string();
    case kCabText:
      // This is the other cabinet's own text; the assignment duplicates it before the put. The
      // same goes for the cabinet below.
      return *this = other.call(hostQSExtra_CabGetText);
    case kCabCabinet:
      return *this = other.call(hostQSExtra_CabGetCab);
    case kCabBinary: {
      i32 size = 0;
      const void* const bytes = other.getBinary(&size);
      setBinary(bytes, size);
      return *this;
    }
    case kCabNull:
      setNull();
      return *this;
    // A pointer is left out: its type name and destroy procedure can't be had from the proxy, and
    // a second entry for it would leave its ownership unclear.
    default:
      return *this;
  }
}

// --- reading ---

CabProxy::operator bool() const { return call(hostQSExtra_CabGetBool, HostBool{0}) != 0; }
CabProxy::operator i32() const { return call(hostQSExtra_CabGetInt, 0); }
CabProxy::operator Atom() const { return call(hostQSExtra_CabGetAtom, Atom{}); }
CabProxy::operator double() const { return call(hostQSExtra_CabGetDouble, 0.0); }
CabProxy::operator CabinetType() const { return static_cast<CabinetType>(call(hostQSExtra_CabGetType)); }

CabProxy::operator std::string() const {
  const char* const string = call(hostQSExtra_CabGetString);
  // Copied by measured length, so the result holds all of a UCS string and outlives the entry.
  return string ? std::string(string, miStrlen(string)) : std::string();
}

// Not adopted, because the stored text still belongs to the cabinet.
CabProxy::operator Text() const { return Text(call(hostQSExtra_CabGetText), false, true); }

// Without a stored one it is a new empty cabinet, so that a write through it has somewhere to go.
CabProxy::operator Cab() const {
  _t_QSCabinet* const stored = call(hostQSExtra_CabGetCab);
  return stored ? Cab(stored, false, true) : Cab();
}

const void* CabProxy::getBinary(i32* size) const { return call(hostQSExtra_CabGetBinary, size); }
void* CabProxy::getPointer(const char* typeName) const {
  return call(hostQSExtra_CabGetPointerRaw, typeName);
}
// The new proxy keeps the intermediate cabinet alive. If "a" is missing, reading ["a"]["b"] as i32
// looks in a new empty cabinet and gives 0.
CabProxy CabProxy::operator[](const char* key) const { return operator Cab()[key]; }

}  // namespace CQS
