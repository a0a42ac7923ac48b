// The writer's content as a form XObject, and forms in its content.
#include <algorithm>

#include "plugin/appearance/content/fixed_sums.h"
#include "plugin/appearance/content/layout.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/flated_stream.h"

namespace {

// Turns the box about its middle, and moves its lower left corner to the origin.
_t_QSFixedMatrix formMatrix(const _t_QSFixedRect& box, i16 rotation) {
  // Adds the two edges and divides by two in fixed point, so edges of 10 and 110 give 60.
  const auto middle = [](QSFixed a, QSFixed b) {
    return hostQuenSupport_FixedDiv(fixedmath::sum(a, b), 2 * kFixedOne);
  };
  _t_QSFixedPoint centre{middle(box.left, box.right), middle(box.bottom, box.top)};
  _t_QSFixedPoint corner{box.left, box.bottom};
  _t_QSFixedMatrix matrix = kIdentityMatrix;
  if (rotation) {
    QFFixedMatrixTranslate(&matrix, -centre.h, -centre.v);
    QFFixedMatrixRotate(&matrix, rotation);
    // A box that lies on its side has its x and y exchanged, those of its corner too.
    if (rotation % 180) {
      // Take a box from (10, 20) to (110, 70) turned by 90. Its centre (60, 45) becomes (45, 60),
      // so the turned box spans 20 to 70 across and 10 to 110 upwards. Its corner is then (20,
      // 10), the old one exchanged.
      std::swap(centre.h, centre.v);
      std::swap(corner.h, corner.v);
    }
    QFFixedMatrixTranslate(&matrix, centre.h, centre.v);
  }
  // This step runs without a rotation too, so the form's lower left corner lands on the origin in
  // either case.
  QFFixedMatrixTranslate(&matrix, fixedmath::negated(corner.h), fixedmath::negated(corner.v));
  return matrix;
}

CosObj newTransparencyGroup(CCosDoc doc, bool isolated, bool knockout) {
  const CCosDict group = doc.newDict(3);
  group.put(S_K, doc.newName(Transparency_K));
  if (isolated) group.put(I_K, doc.newBoolean(true));
  if (knockout) group.put(K_K, doc.newBoolean(true));
  return group;
}

// A form that draws what the writer holds, and then this one.
CosObj wrapped(CLayout& layout, Atom name, CCosObj form) {
  // The resource must be added before doForm, which looks the form up by name to grow the box.
  // Otherwise the new stream's box would not cover the form.
  layout.addXObjectResource(name, kNoAtom, form);
  layout.doForm(name, true);
  return layout.createStream(form.getCosDoc(), 0);
}

}  // namespace

// --- making forms ---

CosObj CLayout::createRawStream(_t_CosDoc* doc) const {
  // Without content the result is the null object, and a failure gives the same. Callers therefore
  // test for a stream before they go on.
  if (EStrIsNull(m_content)) return {};
  return guard([&] { return createCosStreamOfBytes(doc, EStrGetContent(m_content)); }, fail(CosObj()));
}

CosObj CLayout::createStream(_t_CosDoc* doc, i16 rotation) {
  // The pending text must be committed before createResources runs, or its fonts would be missing
  // from the form. It stands outside the guard, so its errors reach the caller, while a failure in
  // addEntries gives a null object.
  commitPendingText();
  const CCosStream form = createRawStream(doc);
  if (form.getType() != kCosStream) return {};
  const auto addEntries = [&]() -> CosObj {
    const Rect box = getAdjustedBBox();
    const Matrix matrix = formMatrix(box, rotation);
    PKStreamToXObject(form, &matrix, &box, true);
    createResources(doc, PICosDictEnsure(form, Resources_K));
    if (m_group) form.put(Group_K, newTransparencyGroup(doc, m_group->isolated, m_group->knockout));
    return form;
  };
  return guard(addEntries, fail(CosObj()));
}

// Unlike formMatrix, this uses only the width and height of the box, so it suits a box whose lower
// left corner is the origin.
i16 CLayoutGetFormMatrix(i16 rotation, const _t_QSFixedRect& box, _t_QSFixedMatrix* out) {
  const QSFixed width = fixedmath::width(box), height = fixedmath::height(box);
  // For a box of 100 by 50 and a rotation of 90, x becomes 50 - y and y becomes the old x. The
  // corner (100, 0) goes to (50, 100) and (0, 50) to (0, 0), so the result fills 50 by 100.
  const _t_QSFixedMatrix byQuarterTurns[] = {
      kIdentityMatrix,
      {0, kFixedOne, -kFixedOne, 0, height, 0},
      {-kFixedOne, 0, 0, -kFixedOne, width, height},
      {0, -kFixedOne, kFixedOne, 0, 0, width},
  };
  // Angles are not brought into range: -90 or 360 gets the default matrix, not a quarter turn. The
  // return value is the given rotation in every case.
  const bool isQuarterTurn = rotation >= 0 && rotation < 360 && rotation % 90 == 0;
  *out = isQuarterTurn ? byQuarterTurns[rotation / 90] : _t_QSFixedMatrix();
  return rotation;
}

// --- drawing forms ---

void CLayout::doForm(Atom name, bool grow) {
  addName(name);
  addOperator("Do");
  // Callers that look after the box themselves pass false, such as the one that stacks image
  // layers and grows the box once at the end.
  if (!grow) return;
  const auto form = std::ranges::find_if(m_resources, [&](const ComplexTextResource& resource) {
    return resource.type == XObject_K && resource.name == name;
  });
  if (form == m_resources.end() || hostCos_ObjGetType(form->object) != kCosStream) return;
  // The operator is already written, so a form whose box can't be read is still drawn and merely
  // leaves the writer's box as it was.
  guard([&] { growBoxBy(drawnBoxOf(form->object), false); }, swallow);
}

CosObj CLayout::maybeWrapForOpacity(CosObj form, QSFixed opacity, Atom blend) {
  // An opacity below zero means none is set, and one of kFixedOne or more hides nothing. With the
  // normal blend mode either case needs no wrapping, and the caller gets the same object back.
  if (blend == normalBlendMode() && (opacity < 0 || opacity >= kFixedOne)) return form;
  // As a group the form's marks hide one another as before, instead of shining through each other.
  CLayout inner;
  if (!CCosDict(form).known(Group_K)) inner.makeTransparencyGroup(false, false);
  CLayout outer;
  outer.setOpacities(opacity, opacity, kNoAtom);
  outer.setBlendMode(blend);
  // The inner form is made first, and the outer one draws it with the opacity. The name MWFOForm_K
  // is the mark by which maybeUnwrapFromOpacity knows a wrapped form, so both must use it.
  return wrapped(outer, MWFOForm_K, wrapped(inner, Form_K, form));
}

CosObj CLayout::maybeUnwrapFromOpacity(CosObj form) {
  const auto unwrap = [&]() -> CosObj {
    const CCosDict xobjects = CCosDict(CCosDict(form).get(Resources_K)).get(XObject_K);
    // What comes back is the inner form of the wrapping, which draws the first form without the
    // opacity. A form without the mark is returned as it is, and so is one that can't be read.
    return xobjects.known(MWFOForm_K) ? CosObj(xobjects.get(MWFOForm_K)) : form;
  };
  return guard(unwrap, fail(form));
}
