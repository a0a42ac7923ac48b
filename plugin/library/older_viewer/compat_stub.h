// Calls an older entry of the viewer as if it were a current one. The entry's own signature says what must be
// converted:
//
//   i16                a coordinate          is taken as i32 and narrowed
//   const oldQVRect*   a rectangle           is taken as const QVRect* and narrowed
//   i16*, oldQVRect*   what the entry finds  is widened into an i32 or a QVRect
//   const char*        a title               is taken as a text
//   older records                            are taken in their current form
//
// Null stays null. A coordinate that doesn't fit raises kErrBadParameter, and the entry isn't called.
#pragma once

#include <type_traits>

#include "plugin/library/older_viewer/coordinates.h"
#include "plugin/library/older_viewer/records.h"

namespace older {

// One argument for as long as the call lasts: made from its current form, it fits as the older one.
template <class Older>
struct Argument {
  using Current = Older;
  Argument(Current given) : value(given) {}
  Older get() const { return value; }
  Older value;
};

template <>
struct Argument<i16> {
  using Current = i32;
  Argument(Current given) : value(narrowCoordinate(given)) {}
  i16 get() const { return value; }
  i16 value;
};

template <>
struct Argument<const char*> {
  using Current = const _t_QSTextRec*;
  Argument(Current given) : value(olderTitle(given)) {}
  const char* get() const { return value; }
  const char* value;
};

template <class From, auto convert>
struct Converted {
  using Current = const From*;
  using Older = std::invoke_result_t<decltype(convert), const From&>;
  Converted(Current given) : isGiven(given), value(given ? convert(*given) : Older()) {}
  Older* get() { return isGiven ? &value : nullptr; }
  bool isGiven;
  Older value;
};
template <>
struct Argument<const oldQVRect*> : Converted<QVRect, narrowRect> {
  using Converted::Converted;
};
template <>
struct Argument<_t_oldQVDocViewDef*> : Converted<_t_QVDocViewDef, QVDocVD_to_oldQVDocVD> {
  using Converted::Converted;
};
template <>
struct Argument<oldQVOpenSaveDialogParamsRec*>
    : Converted<QVOpenSaveDialogParamsRec, QVOpenSaveDialogParams_to_oldQVOpenSaveDialogParams> {
  using Converted::Converted;
};

template <>
struct Argument<_t_oldQVDocOpenParams*> {
  using Current = const _t_QVDocOpenParams*;
  Argument(Current given) : current(given) {}
  _t_oldQVDocOpenParams* get() {
    return current ? &(value = QVDocOP_to_oldQVDocOP(*current, &viewDef)) : nullptr;
  }
  Current current;
  _t_oldQVDocOpenParams value;
  _t_oldQVDocViewDef viewDef;
};

template <class Wide, class Narrow>
struct Found {
  using Current = Wide*;
  Found(Current given) : out(given) {}
  Narrow* get() { return out ? &value : nullptr; }
  Current out;
  Narrow value{};
};
template <>
struct Argument<i16*> : Found<i32, i16> {
  using Found::Found;
};
template <>
struct Argument<oldQVRect*> : Found<QVRect, oldQVRect> {
  using Found::Found;
};

// Hands the caller what the entry has written.
void handBack(const auto&) {}
inline void handBack(const Argument<i16*>& found) {
  if (found.out) *found.out = found.value;
}
inline void handBack(const Argument<oldQVRect*>& found) {
  if (found.out) *found.out = widenRect(found.value);
}

}  // namespace older

template <const auto& entry, class Signature = typename std::remove_cvref_t<decltype(entry)>::Signature>
struct CompatStub;

template <const auto& entry, class Result, class... Older>
struct CompatStub<entry, Result(Older...)> {
  Result operator()(typename older::Argument<Older>::Current... current) const {
    return call(older::Argument<Older>(current)...);
  }

 private:
  static Result call(older::Argument<Older>... arguments) {
    if constexpr (std::is_void_v<Result>) {
      entry(arguments.get()...);
      (older::handBack(arguments), ...);
    } else {
      const Result result = entry(arguments.get()...);
      (older::handBack(arguments), ...);
      return result;
    }
  }
};
