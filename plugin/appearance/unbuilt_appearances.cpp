// Operations that are still to be written. Whoever writes one removes it here, and the last one the file.
#include "host/api/core.h"
#include "plugin/appearance/appearance.h"
#include "plugin/appearance/layered_appearance.h"
#include "plugin/appearance/list_appearance.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace {
[[noreturn]] void notBuilt() { hostCore_Raise(kErrNotAvailable); }
}  // namespace

CosObj CVeraneAppearance::NormalizedStdXObj(_t_CosDoc* document, VRXObjType kind) { notBuilt(); }
CosObj CVeraneAppearance::StdXObj(_t_CosDoc* document, const _t_QSFixedRect& rect, VRXObjType kind) {
  notBuilt();
}
CosObj CVeraneAppearance::XObjectFromLogo(_t_CosDoc* document, std::string_view content,
                                          const _t_QSFixedRect& box, const _t_QSFixedRect& target) {
  notBuilt();
}
CosObj CVeraneAppearance::LayerXObjects(_t_CosDoc* document, const _t_QSFixedRect& box,
                                        const _t_PDMergeXObjEntryRec* first) {
  notBuilt();
}

CVeraneLayeredAppearance::CVeraneLayeredAppearance(_t_CosDoc* document, QSFixed width, QSFixed height,
                                                   i16 rotation) {
  notBuilt();
}
void CVeraneLayeredAppearance::BaseLayer(_QFPDWidgetBorderRec* border, const _t_PDColorValueRec* background,
                                         const _t_PDColorValueRec* borderColour) {
  notBuilt();
}
void CVeraneLayeredAppearance::StatusIconLayer(CosObj xobject, const _t_QSFixedMatrix* matrix,
                                               bool mayBeEmpty) {
  notBuilt();
}
void CVeraneLayeredAppearance::Overlay(CosObj xobject, const _t_QSFixedMatrix* matrix, bool mayBeEmpty) {
  notBuilt();
}
void CVeraneLayeredAppearance::MainLayer(CosObj xobject, const _t_QSFixedMatrix* matrix) { notBuilt(); }
void CVeraneLayeredAppearance::OptionLayer(CosObj xobject, const _t_QSFixedMatrix* matrix, i16 index) {
  notBuilt();
}
CosObj CVeraneLayeredAppearance::BuildXObj() { notBuilt(); }

void CVeraneListAppearance::AddStreamObj(const _t_VRAPXObjEntryRec& entry,
                                         const _QFPDWidgetBorderRec* border) {
  notBuilt();
}
