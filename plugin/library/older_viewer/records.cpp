#include "plugin/library/older_viewer/records.h"

#include <tuple>

#include "host/api/extra.h"
#include "plugin/library/older_viewer/coordinates.h"

namespace {

// What is the same in both forms of a view definition.
template <class From, class To>
void carryView(const From& from, To& to) {
  std::tie(to.a, to.b, to.c, to.d, to.e, to.f, to.g, to.h) =
      std::tie(from.a, from.b, from.c, from.d, from.e, from.f, from.g, from.h);
  std::tie(to.i, to.j, to.k, to.l, to.m, to.n, to.o, to.p) =
      std::tie(from.i, from.j, from.k, from.l, from.m, from.n, from.o, from.p);
}

}  // namespace

const char* olderTitle(const _t_QSTextRec* title) {
  return title ? hostQSExtra_TextGetEncoded(title, hostQuenView_GetUIEncoding()) : nullptr;
}

_t_oldQVDocViewDef QVDocVD_to_oldQVDocVD(const _t_QVDocViewDef& current) {
  _t_oldQVDocViewDef older{
      .x = narrowCoordinate(current.x), .y = narrowCoordinate(current.y), .rect = narrowRect(current.rect)};
  carryView(current, older);
  return older;
}

void oldQVDocVD_to_QVDocVD(const _t_oldQVDocViewDef& older, _t_QVDocViewDef* current) {
  carryView(older, *current);
  current->x = older.x;
  current->y = older.y;
  current->rect = widenRect(older.rect);
}

_t_oldQVDocOpenParams QVDocOP_to_oldQVDocOP(const _t_QVDocOpenParams& current, _t_oldQVDocViewDef* viewDef) {
  if (current.hasViewDef && current.viewDef) *viewDef = QVDocVD_to_oldQVDocVD(*current.viewDef);
  return {.a = current.a,
          .frame = narrowRect(current.frame),
          .flagA = {current.flagA[0], current.flagA[1]},
          .b = current.b,
          .c = current.c,
          .d = current.d,
          .e = current.e,
          .f = current.f,
          .flagB = {current.flagB[0], current.flagB[1]},
          .g = current.g,
          .h = current.h,
          .hasViewDef = current.hasViewDef,
          .viewDef = viewDef,
          .i = current.i,
          .j = current.j};
}

oldQVOpenSaveDialogParamsRec QVOpenSaveDialogParams_to_oldQVOpenSaveDialogParams(
    const QVOpenSaveDialogParamsRec& current) {
  return {.flags = current.flags,
          .parent = current.parent,
          .initialName = current.initialName,
          .fs = current.fs,
          .filterCount = current.filterCount,
          .filters = current.filters,
          .a = current.a,
          .title = olderTitle(current.title),
          .b = current.b,
          .c = current.c,
          .d = current.d,
          .e = current.e,
          .f = current.f};
}

oldQVToolBarPosition olderToolBarPosition(const QVToolBarPosition& current) {
  return {.a = current.a,
          .b = current.b,
          .c = current.c,
          .d = current.d,
          .e = current.e,
          .f = current.f,
          .rect = narrowRect(current.rect),
          .g = current.g,
          .h = current.h,
          .i = current.i};
}
