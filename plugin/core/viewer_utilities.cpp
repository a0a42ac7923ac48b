#include "plugin/core/viewer_utilities.h"

#include <memory>
#include <utility>

#include "host/api/core.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/view.h"
#include "plugin/core/guard.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/text/text.h"

// --- documents ---

bool IsEBook(_t_QVDoc* document) {
  _t_PDDoc* const pdDocument = hostQuenView_DocGetPDDoc(document);
  return pdDocument &&
         hostPDModel_DocGetSecurityHandlerName(pdDocument) == hostCore_AtomFromString("EBX_HANDLER");
}

_t_QVDoc* QFCosDocGetQVDoc(_t_CosDoc* document) {
  return hostQuenView_DocFromPDDoc(hostPDModel_DocFromCosDoc(document));
}

// --- rectangles ---

static QSFixed toFixed(i32 pixels) { return saturate<QSFixed>(i64{pixels} * 0x10000); }
static i32 toPixels(QSFixed value) { return static_cast<i32>((i64{value} + 0x8000) >> 16); }

void QVRectToFixedRect(const QVRect* rect, _t_QSFixedRect* out) {
  *out = {toFixed(rect->left), toFixed(rect->top), toFixed(rect->right), toFixed(rect->bottom)};
}

void QVRectToFixedRectWithFlip(const QVRect* rect, _t_QSFixedRect* out) {
  QVRectToFixedRect(rect, out);
  std::swap(out->top, out->bottom);
}

void QSFixedRectRoundToQVRect(const _t_QSFixedRect* rect, QVRect* out) {
  *out = {toPixels(rect->left), toPixels(rect->top), toPixels(rect->right), toPixels(rect->bottom)};
}

bool QFQVRectPointInRect(const QVRect* rect, i32 x, i32 y) {
  return rect->left <= x && x <= rect->right && rect->top <= y && y <= rect->bottom;
}

QVRect QSFixedUserRectToQVDevRect(_t_QVPageView* view, const _t_QSFixedRect* rect) {
  _t_QSFixedMatrix toDevice;
  hostQuenView_PageViewGetPageToDevMatrix(view, &toDevice);
  _t_QSFixedRect exact;
  hostQuenSupport_FixedMatrixTransformRect(&exact, &toDevice, rect);
  QVRect device;
  QSFixedRectRoundToQVRect(&exact, &device);
  std::swap(device.top, device.bottom);
  return device;
}

// --- annotations ---

void QFQVPageViewSetAnnotRect(_t_QVPageView* view, CosObj annotation, const QVRect* rect) {
  _t_QSFixedRect onPage;
  hostQuenView_PageViewDeviceRectToPage(view, rect, &onPage);
  guard([&] { hostPDModel_AnnotSetRect(annotation, &onPage); }, swallow);
}

void QFQVPageViewFrameAnnot(_t_QVPageView* view, CosObj annotation, const _t_PDColorValueRec* colour,
                            u16 width, bool handles) {
  QVRect rect;
  hostQuenView_PageViewGetAnnotRect(view, annotation, &rect);
  _t_PDColorValueRec before;
  hostQuenView_PageViewGetColor(view, &before);
  hostQuenView_PageViewSetColor(view, colour);
  if (handles) {
    hostQuenView_PageViewDrawRectOutlineWithHandles(view, &rect, 1, 0, nullptr, 0);
  } else {
    hostQuenView_PageViewDrawRectOutline(view, &rect, width, nullptr, 0);
  }
  hostQuenView_PageViewSetColor(view, &before);
}

// --- the language of the user interface ---

static bool isLanguage(const char* code) { return miStrEq(hostQuenView_GetLanguage(), code); }

bool QFQVLanguageIsCHS() { return isLanguage("CHS"); }
bool QFQVLanguageIsCHT() { return isLanguage("CHT"); }
bool QFQVLanguageIsKOR() { return isLanguage("KOR"); }
bool QFQVLanguageIsJPN() { return isLanguage("JPN"); }
bool QFQVLanguageIsCJK() {
  return QFQVLanguageIsJPN() || QFQVLanguageIsCHT() || QFQVLanguageIsCHS() || QFQVLanguageIsKOR();
}

QSFixed QFGetDefaultFontSize() {
  constexpr QSFixed k10Point5 = 0xA8000, k12Point = 0xC0000;
  return QFQVLanguageIsJPN() ? k10Point5 : k12Point;
}

// --- menu items ---

static CQSText titleOf(const _t_AddMenuItemParams& params) {
  CQSText title(params.titleText);
  if (params.titleId >= 0) {
    title.set(params.titleId);
  } else if (!params.titleText) {
    title.set(params.name, CQSText::kUserInterface);
  }
  return title;
}

void PIQVMenuAddMenuItemWithParams(_t_QVMenu* menu, const _t_AddMenuItemParams* params) {
  const CQSText title = titleOf(*params);
  const bool isSeparator = title == CQSText('-');
  struct Release {
    void operator()(_t_QVMenuItem* item) const { hostQuenView_MenuItemRelease(item); }
  };
  const std::unique_ptr<_t_QVMenuItem, Release> owner(hostQuenView_MenuItemNewWithQSText(
      title, isSeparator ? "VERANE:Separator" : params->name, params->submenu, params->option,
      params->shortcut, params->flags, params->icon, gExtensionID));
  _t_QVMenuItem* const item = owner.get();
  void* const data = params->clientData;
  if (params->execute) hostQuenView_MenuItemSetExecuteProc(item, params->execute, data);
  if (params->computeEnabled) hostQuenView_MenuItemSetComputeEnabledProc(item, params->computeEnabled, data);
  if (params->computeMarked) hostQuenView_MenuItemSetComputeMarkedProc(item, params->computeMarked, data);
  if (params->computeVisible) hostQuenView_MenuItemSetComputeVisibleProc(item, params->computeVisible, data);
  hostQuenView_MenuAddMenuItem(menu, item, params->position);
}

void PIQVMenuAddSeparator(_t_QVMenu* menu, i32 position) {
  _t_AddMenuItemParams params;
  params.name = "-";
  params.position = position;
  PIQVMenuAddMenuItemWithParams(menu, &params);
}

void PIQVMenuAddMenuItemSuper(_t_QVMenu* menu, const char* name, StrIDS titleId, MenuItemAction execute,
                              MenuItemRule computeEnabled, MenuItemRule computeMarked, _t_QVMenu* submenu,
                              char shortcut, i16 flags, _t_QVIconBundleRec6* icon, i32 position,
                              void* clientData) {
  const _t_AddMenuItemParams params{.titleId = titleId,
                                    .name = name,
                                    .submenu = submenu,
                                    .shortcut = shortcut,
                                    .flags = flags,
                                    .icon = icon,
                                    .position = position,
                                    .clientData = clientData,
                                    .execute = execute,
                                    .computeEnabled = computeEnabled,
                                    .computeMarked = computeMarked,
                                    .computeVisible = {}};
  PIQVMenuAddMenuItemWithParams(menu, &params);
}

void PIQVMenuAddMenuItemEx(_t_QVMenu* menu, const char* name, StrIDS titleId, MenuItemAction execute,
                           MenuItemRule computeEnabled, MenuItemRule computeMarked, _t_QVMenu* submenu,
                           char shortcut, i16 flags, i32 position, void* clientData) {
  PIQVMenuAddMenuItemSuper(menu, name, titleId, execute, computeEnabled, computeMarked, submenu, shortcut,
                           flags, nullptr, position, clientData);
}

void PIQVMenuAddMenuItemEx(_t_QVMenu* menu, const char* name, StrIDS titleId, MenuItemAction execute,
                           MenuItemRule computeEnabled, MenuItemRule computeMarked, _t_QVMenu* submenu,
                           i32 position, void* clientData) {
  PIQVMenuAddMenuItemEx(menu, name, titleId, execute, computeEnabled, computeMarked, submenu, 0, 0, position,
                        clientData);
}
