#include "plugin/core/tasks.h"

#include <algorithm>
#include <vector>

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/foundation/values/cabinet.h"

namespace {

// In the order in which they were made.
std::vector<CQVUITask*> allTasks;

}  // namespace

// --- the host's way to a task: always by name, since commands live longer than tasks ---

const CommandHandlerRec CQVUITask::sCommandHandler = [] {
  CommandHandlerRec record;
  record.Term = Terminate;
  record.RegisterCommands = RegisterCommands;
  record.GetProps = GetPropsShim;
  record.Work = WorkShim;
  record.Reset = [](_t_QVCommand*) -> i32 { return 0; };
  return record;
}();

CQVUITask::CQVUITask(Atom commandName) : m_commandName(commandName) {
  if (FindTask(commandName)) hostCore_Raise(kErrExists);
  hostQuenView_RegisterCommandHandler(commandName, &sCommandHandler);
  allTasks.push_back(this);
}

CQVUITask::~CQVUITask() { std::erase(allTasks, this); }

CQVUITask* CQVUITask::FindTask(Atom commandName) {
  const auto found = std::ranges::find(allTasks, commandName, &CQVUITask::m_commandName);
  return found == allTasks.end() ? nullptr : *found;
}

CQVUITask* CQVUITask::taskOf(_t_QVCommand* command) { return FindTask(hostQuenView_CommandGetName(command)); }

void CQVUITask::Terminate(Atom commandName) { delete FindTask(commandName); }

void CQVUITask::RegisterCommands(Atom commandName) {
  if (FindTask(commandName) && !hostQuenView_CommandFindByName(commandName))
    hostQuenView_CommandRegister(hostQuenView_CommandNew(commandName));
}

// Work may show a dialog, during which the host asks for the button again.
class CQVUITask::Serving {
 public:
  Serving(CQVUITask& task, _t_QVCommand* command)
      : m_task(task), m_viewerDocument(task.m_viewerDocument), m_document(task.m_document) {
    task.m_viewerDocument = hostQuenView_CommandGetQVDoc(command);
    task.m_document = hostQuenView_CommandGetPDDoc(command);
  }
  Serving(const Serving&) = delete;
  ~Serving() {
    m_task.m_viewerDocument = m_viewerDocument;
    m_task.m_document = m_document;
  }

 private:
  CQVUITask& m_task;
  _t_QVDoc* m_viewerDocument;
  _t_PDDoc* m_document;
};

void CQVUITask::GetPropsShim(_t_QVCommand* command, _t_QSCabinet* props) {
  CQVUITask* task = taskOf(command);
  if (!task) return;
  const Serving serving(*task, command);
  task->GetProps(props);
}

i32 CQVUITask::WorkShim(_t_QVCommand* command) {
  constexpr i32 kDone = 2;
  CQVUITask* task = taskOf(command);
  if (!task) return kDone;
  const Serving serving(*task, command);
  task->Work();
  return kDone;
}

// --- what the button shows ---

// An empty cabinet asks for everything. Otherwise what takes time is only told where the host asks for it.
void CQVUITask::GetProps(_t_QSCabinet* cabinet) {
  CQSCabRef props(cabinet);
  const bool isAll = props.numEntries() == 0;
  const auto isWanted = [&](const char* key) { return isAll || props.known(key); };
  const auto putText = [&](const char* key, StrIDS id) {
    if (id < 0 || !isWanted(key)) return;
    CQSText text;
    text.set(id);
    hostQSExtra_CabPutText(cabinet, key, text.release());
  };

  props.setBool("IsTask", true);
  if (const Atom panel = GetHowToPanelName(); panel != kNoAtom) props.setAtom("Task:HowToPanel", panel);
  props.setBool("Task:DoesWork", DoesWork());
  if (const Atom name = GetButtonName(); name != kNoAtom) {
    props.setAtom("ToolButton:Name", name);
    props.setUns32("Task:ButtonOrder", static_cast<u32>(GetButtonOrder()));
    props.setBool("ToolButton:Internal", AvailableInApp());
    props.setBool("ToolButton:External", AvailableInBrowser());
    props.setBool("Task:ButtonDefaultUserVisible", GetButtonDefaultUserVisible());
  }

  if (isWanted("ToolButton:Visible")) props.setBool("ToolButton:Visible", IsVisible());
  if (isWanted("ToolButton:Icon")) {
    if (_t_QVIconBundleRec6* icon = GetButtonIcon())
      hostQSExtra_CabPutPointerRaw(cabinet, "ToolButton:Icon", "QVIcon", icon, nullptr);
  }
  putText("ToolButton:HelpText", GetButtonHelpTextID());
  putText("ToolButton:Label", GetButtonLabelID());
  if (isWanted("ToolButton:Menu")) {
    const char* name = GetButtonMenuName();
    const auto release = [](void* menu) { hostQuenView_MenuRelease(static_cast<_t_QVMenu*>(menu)); };
    if (_t_QVMenu* menu = name ? hostQuenViewUserInterface_MenuAcquireByName(name) : AcquireButtonMenu())
      hostQSExtra_CabPutPointerRaw(cabinet, "ToolButton:Menu", "QVMenu", menu, release);
  }
  if (const char* toolBar = GetToolBarName(); toolBar && isWanted("Task:Toolbar"))
    props.setString("Task:Toolbar", toolBar);
}
