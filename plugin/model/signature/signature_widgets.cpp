// Where a signature field is: its widgets, the page of each, and the shape that handlers draw into. A field
// and its widget may be one dictionary, or the field has its widgets as /Kids.
#include <cstdlib>

#include "host/api/forms.h"
#include "plugin/core/guard.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"

namespace {

bool isName(CosObj object) { return hostCos_ObjGetType(object) == kCosName; }
bool isDict(CosObj object) { return hostCos_ObjGetType(object) == kCosDict; }

}  // namespace

// --- fields and widgets ---

CosObj CVeraneSignature::FieldToAnnot(CosObj field) {
  const CCosDict dict = field;
  if (!isDict(dict)) return {};
  if (isName(dict.get(Type_K))) return field;
  const CCosArray kids = dict.get(Kids_K);
  const CCosDict kid = kids.getType() == kCosArray ? kids.get(0) : CCosObj();
  return isDict(kid) && isName(kid.get(Type_K)) ? CosObj(kid) : CosObj();
}

// A widget without a name of its own belongs to the field above it; both inherit their type from further up.
CosObj CVeraneSignature::AnnotToField(CosObj annotation) {
  const CCosDict dict = annotation;
  if (!isDict(dict) || !isName(PICosObjInheritedValue(annotation, FT_K))) return {};
  if (isName(dict.get(FT_K)) || dict.known(T_K)) return annotation;
  return dict.get(Parent_K);
}

i32 iGetPageNum(_t_PDDoc* document, CosObj widget) {
  const CCosDict page = CCosDict(widget).get(P_K);
  if (isDict(page)) {
    const CCosName type = page.get(Type_K);
    return isName(type) && type.value() == Page_K ? hostPDModel_PageNumFromCosObj(page) : -1;
  }
  return hostQuenForm_DocFindWidgetPage(document, widget);
}

CosObj iGetRealAnnot(_t_PDDoc* document, CosObj fieldOrWidget, CosObj excluded, i32* pageOut) {
  const auto isOnPage = [&](CosObj widget) {
    const i32 page = widget == excluded ? -1 : iGetPageNum(document, widget);
    if (page >= 0 && pageOut) *pageOut = page;
    return page >= 0;
  };
  if (hostPDModel_AnnotIsValid(fieldOrWidget)) return isOnPage(fieldOrWidget) ? fieldOrWidget : CosObj();
  if (!isDict(fieldOrWidget)) return {};
  const CCosArray kids = CCosDict(fieldOrWidget).get(Kids_K);
  if (kids.getType() != kCosArray) return {};
  for (i32 i = 0; i < kids.size(); ++i) {
    if (const CCosObj kid = kids.get(i); isDict(kid) && isOnPage(kid)) return kid;
  }
  return {};
}

CosObj CVeraneSignature::GetRealAnnot(CosObj excluded) {
  return iGetRealAnnot(*m_parent, m_field, excluded, nullptr);
}

i32 CVeraneSignature::GetPageNumber() {
  return isDict(m_widget) ? hostPDModel_PageNumFromCosObj(CCosDict(m_widget).get(P_K)) : -1;
}

i32 CVeraneSignature::GetNumWidgets() {
  if (hostPDModel_AnnotIsValid(m_field)) return 1;
  const CCosArray kids = isDict(m_field) ? CCosDict(m_field).get(Kids_K) : CCosObj();
  return kids.getType() == kCosArray ? kids.size() : 0;
}

// --- the shape ---

void CVeraneSignature::PDPageMapRectToBB(_t_PDPage* page, const _t_QSFixedRect& rect, _t_VeraneBBoxRec* out) {
  constexpr i32 kHeight = 100 << 16;
  i64 width = std::abs(static_cast<i64>(rect.right) - rect.left);
  i64 height = std::abs(static_cast<i64>(rect.top) - rect.bottom);
  const i32 rotation = hostPDModel_PageGetRotation(page);
  *out = {};
  if (rotation % 90 != 0) return;
  if (rotation % 180 != 0) std::swap(width, height);
  if (height > 0) {
    out->width = saturate<i32>(static_cast<double>(width) * kHeight / static_cast<double>(height));
    out->height = kHeight;
  } else {
    out->width = saturate<i32>(width);
  }
}

void CVeraneSignature::placeOn(CosObj widget, i32 number) {
  const CSmartPDPage page(hostPDModel_DocAcquirePage(*m_parent, number));
  m_widget = widget;
  m_page = hostPDModel_PageGetCosObj(page);
  PICosGetRect(widget, Rect_K, &m_rect);
  PDPageMapRectToBB(page, m_rect, &m_box);
}

void CVeraneSignature::UpdateBoundingRect() {
  if (!isDict(m_field)) return;
  m_page = {};
  i32 page = CVeraneSignature::GetPageNumber();
  if (page >= 0) return placeOn(m_widget, page);
  if (!m_parent->IsOnDisk()) return;
  const CosObj widget = iGetRealAnnot(*m_parent, m_field, {}, &page);
  if (isDict(widget)) placeOn(widget, page);
}

// --- fields and widgets that come and go ---

void CVeraneSignature::setField(CosObj field) {
  m_field = field;
  m_widget = FieldToAnnot(field);
  ++s_fieldChanges;
}

void CVeraneSignature::UpdateField(CosObj newField) {
  if (newField == m_field || newField != hostQuenForm_FieldGetCosObj(hostQuenForm_FieldFromCosObj(m_field)))
    return;
  setField(newField);
  UpdateBoundingRect();
  if (SignaturesPanel* panel = gpMain->GetPanel())
    panel->HasSig(this) ? panel->UpdateSig(this) : panel->AddSignature(this);
}

// Until it has gone the widget still stands on its page: nobody may look for one anew.
void CVeraneSignature::UpdateSigAnnot(CosObj removedWidget) {
  i32 page = -1;
  m_widget = m_parent->IsOnDisk() ? iGetRealAnnot(*m_parent, m_field, removedWidget, &page) : CosObj();
  if (m_widget != CosObj()) return placeOn(m_widget, page);
  SignaturesPanel* panel = gpMain->GetPanel();
  if (panel && panel->HasSig(this)) panel->DeleteSig(this);
}

bool CVeraneSignature::RebuildFromName() {
  if (hostQuenForm_FieldFromCosObj(m_field)) return true;
  const HostBlock<char> name = m_name ? m_name->getStringCopy(nullptr) : nullptr;
  CPDField* const field = name ? hostQuenForm_DocGetFieldByName(*m_parent, name.get()) : nullptr;
  setField(hostQuenForm_FieldGetCosObj(field));
  return field;
}
