#include "plugin/ui/menus/sign_task.h"

#include "plugin/appearance/icon_bundles.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/model/document/document.h"
#include "plugin/ui/menus/document_commands.h"
#include "plugin/ui/menus/signing_commands.h"

static constexpr const char* kTaskIcon = "C_Sign_Lg_N.png";

// --- the how-to pane ---

Atom RegisterPanel(Atom task, Atom pane, const char* iconName, StrIDS title, StrIDS extraText, u32 flags) {
  CQSText text;
  text.set(title);
  hostQuenView_RegisterHowToPanel(task, hostCore_AtomGetString(pane), miGetIconBundle6FromName(iconName),
                                  text, 1, 0, flags);
  hostQuenView_HowToPanelSetComputeVisibleProc(
      task, [](void*) -> HostBool { return 1; }, nullptr);
  if (extraText >= 0) {
    text.set(extraText);
    hostQuenView_HowToPanelSetExtraText(pane, text);
    hostQuenView_HowToPanelSetFlag(pane, 1);
  }
  return task;
}

void CVeraneSignHowToItem::RegisterHowToPanel() {
  constexpr u32 kPaneFlags = 600;
  RegisterPanel(SignTask_K, SignTaskPane_K, kTaskIcon, IDS_VERANE_SIGNTASKPANE_TITLE,
                IDS_VERANE_TASKPANE_AUTOSHOW, kPaneFlags);
}

void CVeraneSignHowToItem::Execute() {
  const CVeraneDocument* const document = gpMain->GetCurrentDoc();
  hostQuenView_ShowHowToPanel(document ? static_cast<_t_QVDoc*>(*document) : nullptr, SignTask_K);
}

// --- the button ---

CVeraneSignUITask::CVeraneSignUITask() : CQVUITask(SignTask_K) { CVeraneSignHowToItem::RegisterHowToPanel(); }

Atom CVeraneSignUITask::GetButtonName() const { return SignTask_K; }

_t_QVIconBundleRec6* CVeraneSignUITask::GetButtonIcon() const { return miGetIconBundle6FromName(kTaskIcon); }

_t_QVMenu* CVeraneSignUITask::AcquireButtonMenu() {
  if (!m_menu) {
    m_menu = m_items.NewMenu<CVeraneSignDocMenuItem, CVeraneVerifyAllMenuItem, MenuSeparator,
                             CVeraneCreateFieldItem, MenuSeparator, CVeraneSignHowToItem>(
        IDS_VERANE_SIGNTASK_MENU_TITLE, "VERANE:VeraneSignTask");
  }
  return hostQuenView_MenuAcquire(m_menu.get());
}
