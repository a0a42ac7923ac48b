// The host's texts, dates and PDF objects, as the handler needs them.
#pragma once

#include <ctime>
#include <memory>
#include <string>
#include <string_view>

#include "host/api/core.h"
#include "host/api/cos.h"
#include "host/api/extra.h"
#include "host/api/support.h"

template <const auto& release>
struct HostRelease {
  template <class T>
  void operator()(T* object) const {
    release(object);
  }
};
using Text = std::unique_ptr<_t_QSTextRec, HostRelease<hostQSExtra_TextDestroy>>;
using Date = std::unique_ptr<_t_QSDateRec, HostRelease<hostQSExtra_DateDestroy>>;
using Cabinet = std::unique_ptr<_t_QSCabinet, HostRelease<hostQSExtra_CabDestroy>>;
using Block = std::unique_ptr<char, HostRelease<hostQuenSupport_Free>>;

inline Atom atom(const char* name) { return hostCore_AtomFromString(name); }

// For maps of objects.
struct ByValue {
  bool operator()(CosObj a, CosObj b) const {
    return a.document != b.document ? a.document < b.document : a.slot < b.slot;
  }
};

// From UTF-8.
inline Text makeText(std::string_view words) {
  return Text(
      hostQSExtra_TextFromSizedEncoded(words.data(), static_cast<i32>(words.size()), kPlatformEncoding));
}

// The null object when the dictionary is none or has no such entry of this type.
inline CosObj entryOf(CosObj dict, const char* key, CosType type) {
  if (hostCos_ObjGetType(dict) != kCosDict) return {};
  const CosObj entry = hostCos_DictGet(dict, atom(key));
  return hostCos_ObjGetType(entry) == type ? entry : CosObj();
}

// Empty for the null object. Valid while the object is unchanged.
inline std::string_view bytesOf(CosObj string) {
  if (string == CosObj()) return {};
  i32 length = 0;
  const char* bytes = hostCos_StringValue(string, &length);
  return {bytes, static_cast<size_t>(length)};
}

// As PDF files write it.
inline std::string pdfDate(std::time_t time) {
  std::tm utc{};
  gmtime_r(&time, &utc);
  char text[64];
  return {text, std::strftime(text, sizeof text, "D:%Y%m%d%H%M%SZ", &utc)};
}
