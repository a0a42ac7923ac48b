// Short forms for tests of texts and cabinets.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <string_view>

#include "host/api/extra.h"
#include "host/api/support.h"

// Overload resolution picks the release function by the pointer's type. A char pointer converts to
// the void one, so a String goes back to the host's allocator and not to delete. For a null
// pointer unique_ptr doesn't call this at all.
struct Destroy {
  void operator()(_t_QSTextRec* text) const { hostQSExtra_TextDestroy(text); }
  void operator()(_t_QSCabinet* cabinet) const { hostQSExtra_CabDestroy(cabinet); }
  void operator()(_t_QSDateRec* date) const { hostQSExtra_DateDestroy(date); }
  void operator()(void* block) const { hostQuenSupport_Free(block); }
};
using Text = std::unique_ptr<_t_QSTextRec, Destroy>;
using Cabinet = std::unique_ptr<_t_QSCabinet, Destroy>;
using Date = std::unique_ptr<_t_QSDateRec, Destroy>;
using String = std::unique_ptr<char, Destroy>;

// Passes the size, so zero characters inside the string are kept. A temporary Text lives to the
// end of the full expression, which is why tests can write text("x").get() as an argument.
inline Text text(std::string_view utf8) {
  return Text(hostQSExtra_TextFromSizedUnicode(utf8.data(), i32(utf8.size()), kTextUtf8));
}
inline std::string utf8(const _t_QSTextRec* text) { return hostQSExtra_TextGetScriptBytes(text, 0); }

// A block that a cabinet takes over.
inline char* block(std::string_view bytes) {
  // Two bytes more than the content, so that a string of 16-bit units ends in a whole zero unit as
  // well.
  char* made = static_cast<char*>(hostQuenSupport_Malloc(bytes.size() + 2));
  std::copy(bytes.begin(), bytes.end(), made);
  made[bytes.size()] = made[bytes.size() + 1] = 0;
  return made;
}

// The code that the action raises, 0 for none.
template <class Action>
i32 codeOf(Action action) {
  // Other exceptions pass through and fail the test that made the call.
  try {
    action();
  } catch (const HostError& error) {
    return error.code;
  }
  return 0;
}

// One entry of every kind that can be stored, a nested cabinet and a list out of order among them.
inline Cabinet everything() {
  Cabinet all(hostQSExtra_CabNew());
  hostQSExtra_CabPutBool(all.get(), "yes", 7);
  hostQSExtra_CabPutInt(all.get(), "10", -5);
  // Put after "10", although 9 is the smaller number, so the order of the keys can be told from
  // the order of insertion.
  hostQSExtra_CabPutInt(all.get(), "9", 0x7FFFFFFF);
  hostQSExtra_CabPutUns32(all.get(), "large", 0xFFFFFFFF);
  hostQSExtra_CabPutDouble(all.get(), "negative zero", -0.0);
  hostQSExtra_CabPutString(all.get(), "string", block("a\xFF"));
  hostQSExtra_CabPutString(all.get(), "wide string", block(std::string_view("\xFE\xFF\0a\1\0", 6)));
  hostQSExtra_CabPutString(all.get(), "no string", nullptr);
  hostQSExtra_CabPutBinary(all.get(), "bytes", block(std::string_view("\0\1\0", 3)), 3);
  hostQSExtra_CabPutBinary(all.get(), "no bytes", nullptr, 0);
  hostQSExtra_CabPutNull(all.get(), "null");
  hostQSExtra_CabPutAtom(all.get(), "no atom", kNoAtom);
  Text written = text(std::string_view("z\0\xF0\x9F\x99\x82", 6));
  hostQSExtra_TextSetLanguage(written.get(), 0x656E);
  // A bare pointer, because the outer cabinet takes it over below. A Cabinet here would destroy it
  // a second time; for the same reason the text is released from its wrapper.
  _t_QSCabinet* nested = hostQSExtra_CabNew();
  hostQSExtra_CabPutText(nested, "text", written.release());
  hostQSExtra_CabPutCab(nested, "empty", hostQSExtra_CabNew());
  hostQSExtra_CabPutCab(all.get(), "a:b", nested);
  return all;
}

// The keys in order, each followed by a blank.
inline std::string keysOf(_t_QSCabinet* cabinet) {
  std::string keys;
  // The lambda captures nothing, so that it converts to the plain callback pointer. The string
  // travels through the data argument instead.
  hostQSExtra_CabEnum(
      cabinet,
      [](_t_QSCabinet*, const char* key, i16, void* keys) -> HostBool {
        *static_cast<std::string*>(keys) += std::string(key) + " ";
        return 1;
      },
      &keys);
  return keys;
}
