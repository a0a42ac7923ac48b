/*
 * Gives each dialog a viewer window around the host's dialog, and handles placing, OK, Help and
 * late deletion. RunModal enters the base's Modal; Init then makes the window, wraps the buttons,
 * restores the place and calls InitSelf. Pressing OK goes through the wrapped button to NotifyOK,
 * Validate and Save before the host may close the dialog. Destroy and the destructor both end in
 * CleanUp, which can run twice without releasing anything twice.
 */
#include "plugin/ui/framework/dialog.h"

#include <sys/resource.h>

#include "host/api/tansyrel.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/platform/resource_module.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/ui/framework/items.h"

namespace {

constexpr i32 kNormalCursor = 0, kWaitCursor = 1112;
constexpr u32 kTicksBetweenEvents = 6;
constexpr u32 kDeletionPeriod = 10;

// The viewer attaches a modeless window to its document.
constexpr i32 kFloatingLayer = 2, kModelessLayer = 3;

struct WindowKind {
  i32 layer;
  u32 flags;
};

// The style is an index into the table, and one outside it gets kPlain: style 3 gives the floating
// layer with 0x5A000000, style 11 is past the eleven entries and gives kPlain.
WindowKind windowKindOf(KDMDialogStyle style) {
  constexpr WindowKind kPlain{kModelessLayer, 0x08000000};
  constexpr WindowKind kByStyle[] = {{kModelessLayer, 0x8A000000},
                                     kPlain,
                                     {kFloatingLayer, 0x5A000000},
                                     {kFloatingLayer, 0x5A000000},
                                     {kFloatingLayer, 0xDA000000},
                                     {kFloatingLayer, 0xDA000000},
                                     kPlain,
                                     {kFloatingLayer, 0x1A000000},
                                     kPlain,
                                     kPlain,
                                     {kModelessLayer, 0x8A000000}};
  return style >= 0 && style < std::ssize(kByStyle) ? kByStyle[style] : kPlain;
}

void showCursor(i32 id) { hostQuenView_SetCursor(hostQuenView_GetCursorResource(id)); }

class CQuenKDMDialogOKButtonItem : public BaseKDMItem {
 public:
  CQuenKDMDialogOKButtonItem(IKDMItem item, CQuenKDMDialog& dialog) : BaseKDMItem(item), m_dialog(dialog) {}
  void Notify(IKDMNotifier notifier) override {
    // A change made by the program passes straight on. A press by the user is passed on only if
    // NotifyOK agrees; otherwise the default handling never sees it, and the dialog stays open.
    if (!isUserChange(notifier) || m_dialog.NotifyOK()) BaseKDMItem::Notify(notifier);
  }

 private:
  CQuenKDMDialog& m_dialog;
};

class CQuenKDMDialogHelpButtonItem : public BaseKDMItem {
 public:
  CQuenKDMDialogHelpButtonItem(IKDMItem item, CQuenKDMDialog& dialog) : BaseKDMItem(item), m_dialog(dialog) {}
  void Notify(IKDMNotifier notifier) override {
    if (isUserChange(notifier)) m_dialog.DoHelp();
    BaseKDMItem::Notify(notifier);
  }

 private:
  CQuenKDMDialog& m_dialog;
};

}  // namespace

// Counts the processor time spent in user mode, not the clock, so it stands still while the
// process waits. For 1 s and 600000 µs: 1000 + 600 = 1600 ms, and 1600 >> 4 = 100 ticks.
u32 QSTicks() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  return static_cast<u32>((usage.ru_utime.tv_sec * 1000 + usage.ru_utime.tv_usec / 1000) >> 4);
}

CQuenKDMDialog::CQuenKDMDialog(_t_QVDoc* document) {
  showCursor(kWaitCursor);
  m_document = document ? document : DefaultParent();
  showCursor(kNormalCursor);
}

CQuenKDMDialog::~CQuenKDMDialog() {
  // The idle procedure holds a bare pointer to this object and would delete it again if it stayed
  // registered.
  if (m_awaitsDeletion) guard([&] { hostQuenView_UnregisterIdleProc(DoIdleDelete, this); }, swallow);
  // Needed although Destroy does the same: the base destructor removes the destroy callback before
  // it destroys a dialog that isn't modal, so Destroy isn't called on that way.
  CleanUp();
}

_t_QVDoc* CQuenKDMDialog::DefaultParent() { return hostQuenView_GetActiveDoc(); }

i32 CQuenKDMDialog::RunModal(const char* name, i32 layout, _t_QVDoc* parent, eDialogType type) {
  // Has to live until Modal returns, so that the plug-in's resources are in force for the whole
  // run.
  const StKDMResourceContext resources;
  return Modal(type, hostQuenViewTansyrel_GetPluginRef(), parent, name, layout, 0, 0);
}

// --- coming and going ---

i32 CQuenKDMDialog::Init() {
  BaseKDMDialog::Init();
  // On failure the buttons and InitSelf are skipped and the code goes back to the host. Exceptions
  // are turned into a code here as well.
  if (const i32 error = guard([&] { return makeWindow(); }, answerCode)) return error;
  // A layout may lack either button; its wrapper then stays null. The wrappers refer to this
  // dialog, which owns them.
  if (const IKDMItem ok = GetItem(kKDMOK))
    m_okButton = std::make_unique<CQuenKDMDialogOKButtonItem>(ok, *this);
  if (const IKDMItem help = GetItem(kKDMHelp))
    m_helpButton = std::make_unique<CQuenKDMDialogHelpButtonItem>(help, *this);
  takePlace();
  InitSelf();
  showCursor(kNormalCursor);
  return 0;
}

i32 CQuenKDMDialog::DetermineQVWindowLayer() {
  return windowKindOf(kdmDialog_GetDialogStyle(GetDialog())).layer;
}
u32 CQuenKDMDialog::DetermineQVWindowFlags() {
  return windowKindOf(kdmDialog_GetDialogStyle(GetDialog())).flags;
}

i32 CQuenKDMDialog::makeWindow() {
  // Kept because CleanUp needs the layer to know whether the window was attached to the document.
  m_layer = DetermineQVWindowLayer();
  m_window = hostQuenView_WindowNewFromPlatformThing(m_layer, DetermineQVWindowFlags(), nullptr, gExtensionID,
                                                     kdmDialog_GetWindowRef(GetDialog()));
  if (m_layer == kModelessLayer) hostQuenViewUserInterface_DocAttachModelessWindow(m_window, m_document);
  return 0;
}

// Chooses between three cases. Left 40, top 30, right 240, bottom 130 restores size and place;
// left 40, top 30 with right and bottom 0 has no size and only moves the dialog; four zeros mean
// that nothing was saved, and the window is centred.
void CQuenKDMDialog::takePlace() {
  const _t_QSRect saved = GetPrefBounds();
  if (saved.right > saved.left && saved.bottom > saved.top)
    kdmDialog_SetBoundsRect(GetDialog(), &saved);
  else if (saved.left || saved.top || saved.right || saved.bottom)
    kdmDialog_Move(GetDialog(), saved.left, saved.top);
  else if (m_window)
    hostQuenView_WindowCenter(m_window);
  // Saved bounds may lie outside the present screen, so this comes after all three cases.
  if (m_window) hostQuenView_WindowEnsureVisible(m_window);
}

void CQuenKDMDialog::Destroy() {
  // Runs before the window and the button wrappers go, and an exception in it doesn't stop their
  // release.
  guard([&] { DestroySelf(); }, swallow);
  CleanUp();
  m_okButton.reset();
  m_helpButton.reset();
}

// Each member is reset before its call, so a second CleanUp, or one after a failed call, finds
// nothing to do. Detaching comes before the window is destroyed.
void CQuenKDMDialog::CleanUp() {
  if (std::exchange(m_layer, 0) == kModelessLayer)
    guard([&] { hostQuenViewUserInterface_DocDetachModelessWindow(m_document); }, swallow);
  if (_t_QVWindow* window = std::exchange(m_window, nullptr))
    guard([&] { hostQuenView_WindowDestroy(window); }, swallow);
}

// Handles the viewer's window and the host's dialog together. An error from the window is dropped,
// so that the dialog itself is still shown.
void CQuenKDMDialog::Show(bool show) {
  if (!show) return Hide();
  if (m_window) guard([&] { hostQuenView_WindowShow(m_window); }, swallow);
  kdmDialog_Show(GetDialog(), true);
}

void CQuenKDMDialog::Hide() {
  if (m_window) guard([&] { hostQuenView_WindowHide(m_window); }, swallow);
  kdmDialog_Show(GetDialog(), false);
}

// The deletion waits for an idle call, so the callback that asked for it can still return into a
// living object. The flag is set only once the registration has succeeded.
void CQuenKDMDialog::RegisterForDestruction() {
  Hide();
  hostQuenView_RegisterIdleProc(DoIdleDelete, this, kDeletionPeriod);
  m_awaitsDeletion = true;
}

// The destructor unregisters it, since the host may also destroy the dialog first.
void CQuenKDMDialog::DoIdleDelete(void* dialog) { delete static_cast<CQuenKDMDialog*>(dialog); }

// --- what the user does ---

bool CQuenKDMDialog::NotifyOK() {
  kdmHost_OnOK();
  return ValidateAndSave();
}

// Save is reached only after Validate has agreed, so it may rely on checked input.
bool CQuenKDMDialog::ValidateAndSave() {
  if (!Validate()) return false;
  Save();
  return true;
}

void CQuenKDMDialog::Notify(IKDMNotifier notifier) {
  BaseKDMDialog::Notify(notifier);
  // Both moving and resizing store the bounds, for takePlace to use at the next opening.
  if (kdmNotifier_IsNotifierType(notifier, kKDMWindowMovedNotifier) ||
      kdmNotifier_IsNotifierType(notifier, kKDMBoundsChangedNotifier))
    SetPrefBounds(kdmDialog_GetBoundsRect(GetDialog()));
}

i32 CQuenKDMDialog::Track(IKDMTracker tracker) {
  const bool asksForHelp = kdmTracker_GetAction(tracker) == kKDMKeyPress &&
                           static_cast<u16>(kdmTracker_GetVirtualKey(tracker)) == kKDMHelpKey;
  // The key press goes on to the default tracking even after help was shown.
  if (asksForHelp && GetItem(kKDMHelp)) DoHelp();
  return BaseKDMDialog::Track(tracker);
}

void CQuenKDMDialog::DoHelp() { hostQuenView_ShowHelpTopic(0, m_helpID.get()); }
void CQuenKDMDialog::SetContextHelpID(const char* id) { m_helpID.reset(miCopyStrImpl(id)); }

// The first call only starts the count. With a mark of 100, a call at tick 105 returns at once and
// one at 106 handles events and becomes the new mark. The unsigned difference stays right when the
// counter wraps.
void CQuenKDMDialog::ProcessEvent() {
  const u32 now = QSTicks();
  if (!m_lastEventTick) m_lastEventTick = now;
  if (now - m_lastEventTick < kTicksBetweenEvents) return;
  hostQuenViewTansyrel_ProcessWindowEvents(kdmDialog_GetWindowRef(GetDialog()));
  m_lastEventTick = now;
}

// Sets `cancelled` to true but never to false, so the caller must initialise it, and can pass the
// same variable on every turn of a loop.
void CQuenKDMDialog::ProcessEventOrCancelKeystroke(bool& cancelled) {
  void* data = nullptr;
  const Callback<HostBool(void*)> isCancelled = hostQuenView_GetCancelProc(&data);
  if (isCancelled(data))
    cancelled = true;
  else
    ProcessEvent();
}
