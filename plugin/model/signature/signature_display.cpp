// Where a signature shows: its widget in the window, and the icon for its status.
#include <algorithm>

#include "host/api/view.h"
#include "plugin/appearance/icon_bundles.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

// --- in the window ---

namespace {

QVRect rectOf(_t_QVPageView* view, CosObj widget) {
  QVRect rect;
  hostQuenView_PageViewGetAnnotRect(view, widget, &rect);
  return rect;
}

QVRect apertureOf(_t_QVPageView* view) {
  QVRect rect;
  hostQuenView_PageViewGetAperture(view, &rect);
  return rect;
}

i32 widthOf(const QVRect& rect) { return rect.right - rect.left; }
i32 heightOf(const QVRect& rect) { return rect.bottom - rect.top; }

// The view is drawn once, when everything is in place.
class ViewChanges {
 public:
  explicit ViewChanges(_t_QVPageView* view) : m_view(view) { hostQuenView_PageViewBeginChanges(view); }
  ViewChanges(const ViewChanges&) = delete;
  ~ViewChanges() {
    guard([&] { hostQuenView_PageViewEndChanges(m_view); }, swallow);
  }

 private:
  _t_QVPageView* m_view;
};

// A widget larger than the window is shown at half its size, and then stands in the middle.
void scrollTo(_t_QVPageView* view, CosObj widget, i32 page) {
  const ViewChanges changes(view);
  if (page != hostQuenView_PageViewGetPageNum(view)) hostQuenView_PageViewGoTo(view, page);
  QVRect rect = rectOf(view, widget), aperture = apertureOf(view);
  if (widthOf(aperture) < widthOf(rect) || heightOf(aperture) < heightOf(rect)) {
    const auto half = [](i32 seen, i32 whole) {
      return static_cast<double>(seen) / (2.0 * std::max(whole, 1));
    };
    const double factor =
        std::min(half(heightOf(aperture), heightOf(rect)), half(widthOf(aperture), widthOf(rect)));
    hostQuenView_PageViewZoomTo(view, 0,
                                saturate<QSFixed>(hostQuenView_PageViewGetZoom(view) * factor + 0.5));
    rect = rectOf(view, widget);
    aperture = apertureOf(view);
  }
  const i32 beside = (widthOf(aperture) - widthOf(rect)) / 2;
  const i32 above = (heightOf(aperture) - heightOf(rect)) / 2;
  const QVRect shown{rect.left - beside, rect.top - above, rect.right + beside, rect.bottom + above};
  hostQuenView_PageViewScrollToRect(view, &shown, 1, 1, 0);
}

}  // namespace

void CVeraneSignature::RefreshVisualAppearance() {
  if (IsInvisible() || gpMain->IsHeadless()) return;
  _t_QVDoc* const document = *m_parent;
  if (_t_QVPageView* view = document ? hostQuenView_DocGetPageView(document) : nullptr) {
    // What stands beside a very small one, its status icon, is drawn anew with it.
    constexpr i32 kSmallest = 32;
    QVRect rect = rectOf(view, m_widget);
    rect.right = std::max(rect.right, rect.left + kSmallest);
    rect.bottom = std::max(rect.bottom, rect.top + kSmallest);
    hostQuenView_PageViewInvalidateRect(view, &rect);
  }
  hostPDModel_AnnotAnnounceDidChange(m_widget, AP_K, 0);
}

void CVeraneSignature::FocusPageView() const {
  if (IsInvisible() || gpMain->IsHeadless()) return;
  _t_QVDoc* const document = *m_parent;
  _t_QVPageView* const view = document ? hostQuenView_DocGetPageView(document) : nullptr;
  const i32 page = hostPDModel_PageNumFromCosObj(CCosDict(m_widget).get(P_K));
  if (!view || page < 0) return;
  scrollTo(view, m_widget, page);
  hostQuenView_PageViewFocusAnnot(view, m_widget, 0);
}

// --- icons ---

namespace {

struct StatusIcon {
  const char *large, *small;
};

// By the number that handlers name in "KLVO:sigIconState".
enum {
  kUnsigned = 0,
  kUnknown = 1,
  kInvalid = 2,
  kStranger = 3,
  kStrangerModified = 4,
  kValid = 5,
  kValidModified = 6,
  kCertified = 11
};
constexpr StatusIcon kIcons[] = {
    {"C_RedTag_Xl_N.png", "C_RedTag_Md_N.png"},
    {"C_VaildityQuestion_XL_N.png", "C_VaildityQuestion_Md_N.png"},
    {"C_ValidityCross_XL_N.png", "C_ValidityCross_Md_N.png"},
    {"C_IdentityUnknown_Xl_N.png", "C_IdentityUnknown_Md_N.png"},
    {"C_IDUnknownMod_Xl_N.png", "C_IDUnknownMod_Md_N.png"},
    {"C_ValidityCheck_XL_N.png", "C_ValidityCheck_Md_N.png"},
    {"C_ValidityCheck2_XL_N.png", "C_ValidityCheck2_Md_N.png"},
    {"C_VaildityQuestion_XL_N.png", "C_VaildityQuestion_Md_N.png"},
    {"C_ValidityCross_XL_N.png", "C_ValidityCross_Md_N.png"},
    {"C_IdentityUnknown_Xl_N.png", "C_IdentityUnknown_Md_N.png"},
    {"C_IDUnknownMod_Xl_N.png", "C_IDUnknownMod_Md_N.png"},
    {"C_OfficialSeal_Xl_N.png", "C_BlueSeal_Md_N.png"},
    {"C_OfficialSeal_Xl_N.png", "C_BlueSeal_Md_N.png"},
};

const StatusIcon& iconOf(const CVeraneSignature& signature) {
  CVeraneSignatureFieldValue* value = signature.GetSignatureValue();
  if (!value) return kIcons[kUnsigned];
  if (const i32 state = value->GetSigPropIconState()) return kIcons[state];
  switch (signature.GetStatus()) {
    case kSigInvalid:
      return kIcons[kInvalid];
    case kSigIdentityUnknown:
      return kIcons[signature.ModifiedAfter() ? kStrangerModified : kStranger];
    case kSigValid:
      if (signature.IsDocAuthSig()) return kIcons[kCertified];
      return kIcons[signature.ModifiedAfter() ? kValidModified : kValid];
    default:
      return kIcons[kUnknown];
  }
}

}  // namespace

_t_QVIconBundleRec6* CVeraneSignature::GetLargeStatusIcon() {
  CVeraneSignatureFieldValue* value = GetSignatureValue();
  if (value && !value->ShouldShowSigAppearanceIcon()) return nullptr;
  return miGetIconBundle6FromName(iconOf(*this).large);
}

_t_QVIconBundleRec6* CVeraneSignature::GetSmallStatusIcon() {
  return miGetIconBundle6FromName(iconOf(*this).small);
}
