#include "plugin/foundation/geometry/text_selection.h"

#include <utility>

#include "host/api/pdmodel.h"
#include "plugin/foundation/base/guard.h"

void PDTextSelectToFixedQuadVector(void* selection, FixedQuadVector& quads) {
  const auto append = [](void* data, i32, const _t_QSFixedQuad* quad) -> HostBool {
    _t_QSFixedQuad run = *quad;
    if (run.tl.h > run.tr.h && run.tl.v > run.bl.v) std::swap(run.tl, run.br);
    static_cast<FixedQuadVector*>(data)->push_back(run);
    return 1;
  };
  hostPDModel_TextSelectEnumQuads(selection, append, &quads);
}

void PDTextSelectToGlommedFixedQuadVector(void* selection, FixedQuadVector& quads, i16) {
  PDTextSelectToFixedQuadVector(selection, quads);
  FixedQuadVectorSort(quads);
  FixedQuadVectorGlom(quads);
}

void PDTextSelectToEStr(void* selection, _EStrRec* string) {
  const auto append = [](void* data, void*, QSFixed, const _t_PDColorValueRec*, const char* utf16,
                         i32 length) -> HostBool {
    EStrCatWithSize(static_cast<_EStrRec*>(data), utf16, static_cast<u32>(length));
    return 1;
  };
  EStrSetBytes(string, nullptr, kESUCS2);
  guard(
      [&] {
        hostPDModel_TextSelectEnumText(selection, append, string);
        EStrReplace(string, EStrNewImpl("\r\n", kESPDFText), EStrNewImpl("\r", kESPDFText));
      },
      swallow);
}
