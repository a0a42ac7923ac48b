// Held by whatever others call: selectors, members of scripts, commands, and what the host tells of.
//
// Handlers, observers and the user get their turn in the middle of it. They may close the document that it
// works on, or clear or delete the signature. Until the outermost call returns, documents stay open, although
// their windows may go, and what is dropped lives on.
//
// What only answers a question of the host, such as the text of a menu item, is no such call: the host asks
// in the middle of anything, and a document would close there.
#pragma once

#include <memory>

#include "host/api/types.h"

class CallFromOutside {
 public:
  CallFromOutside();
  CallFromOutside(const CallFromOutside&) = delete;
  ~CallFromOutside();

  static bool IsUnderWay() { return s_depth > 0; }
  // Whoever is at work may still use the object. It goes at once when nobody is.
  static void Drop(std::shared_ptr<void> object);

 private:
  static inline i32 s_depth = 0;
};

// The procedure as the host is to call it.
template <auto procedure>
constexpr std::nullptr_t fromOutside = nullptr;
template <class Result, class... Arguments, Result (*procedure)(Arguments...)>
constexpr auto fromOutside<procedure> = +[](Arguments... arguments) -> Result {
  const CallFromOutside call;
  return procedure(arguments...);
};
