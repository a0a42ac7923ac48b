// The library's private classes change with each of its releases. What differs is deduced here from the
// installed headers, so that all else is written once.
#pragma once

#include <OutputDev.h>
#include <Stream.h>

#include <memory>
#include <string>
#include <utility>

namespace host {

// An argument of two types: the release that is installed takes one of them.
template <class A, class B>
struct Either {
  A a;
  B b;
  operator A() const { return a; }
  operator B() const { return b; }
};
template <class A, class B>
Either(A, B) -> Either<A, B>;

// What is taken by its address or by reference.
template <class T>
Either<T*, T&> lent(T& it) {
  return {&it, it};
}

// What the library takes over, as a bare pointer or as a std::unique_ptr.
template <class T>
struct Given {
  T* it;
  operator T*() const { return it; }
  operator std::unique_ptr<T>() const { return std::unique_ptr<T>(it); }
};

// Gives up what only some releases count the owners of.
struct GiveUp {
  template <class T>
  void operator()(T* owned) const {
    if constexpr (requires { owned->decRefCnt(); })
      owned->decRefCnt();
    else
      delete owned;
  }
};

// A string, as a class of the library or of the language.
inline const std::string& bytesOf(const GooString* string) { return string->toStr(); }
inline const std::string& bytesOf(const std::string& string) { return string; }

// The stream, at its beginning.
template <class T>
T* rewound(T* stream) {
  if constexpr (requires { stream->rewind(); })
    static_cast<void>(stream->rewind());
  else
    static_cast<void>(stream->reset());
  return stream;
}

// What functions that we override answer and are told.
using StreamCopy = decltype(std::declval<BaseStream&>().copy());
using StreamPart = decltype(std::declval<BaseStream&>().makeSubStream(0, false, 0, {}));
template <class Text>
Text toldText(void (OutputDev::*)(GfxState*, Text));
using ActualTextBytes = decltype(toldText(&OutputDev::beginActualText));

}  // namespace host
