#include "host/viewer/command.h"

#include <vector>

#include "host/api/view.h"
#include "host/core/extensions.h"
#include "host/core/first_error.h"
#include "host/core/provide.h"
#include "host/viewer/noted.h"
#include "host/viewer/records.h"
#include "host/viewer/registry.h"

namespace host {
namespace {

struct Handler {
  const CommandHandlerRec* record = nullptr;
  AnyCallback owner;  // one of its procedures
  bool isInitialised = false;
};
std::map<Atom, Handler>& handlers() {
  static std::map<Atom, Handler> all;
  return all;
}
std::vector<std::unique_ptr<_t_QVCommand>>& commands() {
  static std::vector<std::unique_ptr<_t_QVCommand>> all;
  return all;
}

void registerHandler(Atom name, const CommandHandlerRec* record) {
  if (record) handlers()[name] = {record, readRecord(record).RegisterCommands};
}

_t_QVCommand* newCommand(Atom name) {
  const auto handler = handlers().find(name);
  if (handler == handlers().end()) return nullptr;
  _t_QVCommand* command = commands().emplace_back(std::make_unique<_t_QVCommand>()).get();
  command->name = name;
  command->handler = handler->second.record;
  const auto created = readRecord(command->handler).Created;
  if (created) created(command);
  return command;
}

_t_QVCommand* findCommand(Atom name) {
  for (const auto& command : commands())
    if (command->isRegistered && command->name == name) return command.get();
  return nullptr;
}

_t_QSCabinet* getCab(_t_QVCommand* command, const char* name, HostBool create) {
  if (!command || !name) return nullptr;
  const auto found = command->cabinets.find(name);
  if (found != command->cabinets.end()) return found->second.get();
  return create ? command->cabinets.emplace(name, hostQSExtra_CabNew()).first->second.get() : nullptr;
}

void putCab(_t_QVCommand* command, const char* name, _t_QSCabinet* cabinet) {
  OwnCabinet taken(cabinet);
  if (!command || !name) return;
  if (taken)
    command->cabinets[name] = std::move(taken);
  else
    command->cabinets.erase(name);
}

// The documents that a command serves, for as long as its handler is called.
class Serving {
 public:
  Serving(_t_QVCommand& command, _t_QVDoc* document)
      : command_(command), document_(command.document), pdDocument_(command.pdDocument) {
    command.document = document;
    command.pdDocument = hostQuenView_DocGetPDDoc(document);
  }
  ~Serving() {
    command_.document = document_;
    command_.pdDocument = pdDocument_;
  }
  Serving(const Serving&) = delete;

 private:
  _t_QVCommand& command_;
  _t_QVDoc* document_;
  _t_PDDoc* pdDocument_;
};

const Provided provided{
    {hostQuenView_RegisterCommandHandler, registerHandler},
    {hostQuenView_CommandNew, newCommand},
    {hostQuenView_CommandRegister,
     [](_t_QVCommand* command) {
       if (command) command->isRegistered = true;
     }},
    {hostQuenView_CommandFindByName, findCommand},
    {hostQuenView_CommandGetName, [](_t_QVCommand* command) { return command ? command->name : kNoAtom; }},
    {hostQuenView_CommandGetQVDoc,
     [](_t_QVCommand* command) { return command ? command->document : nullptr; }},
    {hostQuenView_CommandGetPDDoc,
     [](_t_QVCommand* command) { return command ? command->pdDocument : nullptr; }},
    {hostQuenView_CommandGetCab, getCab},
    {hostQuenView_CommandPutCab, putCab},
    noted<hostQuenView_RegisterHowToPanel>(),
    noted<hostQuenView_HowToPanelSetComputeVisibleProc>(),
    noted<hostQuenView_HowToPanelSetExtraText>(),
    noted<hostQuenView_HowToPanelSetFlag>(),
    noted<hostQuenView_ShowHowToPanel>()};

const AtEnd atEnd(EndStep::kCommands, endCommands);

// Only what an extension that was refused at the start leaves behind: at the end there are no commands.
const WhenExtensionGone whenGone([](const Extension& extension) {
  std::erase_if(handlers(), [&](const auto& handler) { return owns(extension, handler.second.owner); });
  std::erase_if(commands(), [](const auto& command) { return !handlers().contains(command->name); });
});

}  // namespace

_t_QVCommand* needCommand(Atom name) {
  if (_t_QVCommand* command = findCommand(name)) return command;
  const auto handler = handlers().find(name);
  if (handler == handlers().end()) return nullptr;
  const CommandHandlerRec record = readRecord(handler->second.record);
  if (!std::exchange(handler->second.isInitialised, true) && record.Init) record.Init(name);
  if (record.RegisterCommands) record.RegisterCommands(name);
  return findCommand(name);
}

OwnCabinet commandProps(_t_QVCommand& command, _t_QVDoc* document) {
  OwnCabinet props(hostQSExtra_CabNew());
  const auto getProps = readRecord(command.handler).GetProps;
  const Serving serving(command, document);
  if (getProps) getProps(&command, props.get());
  return props;
}

i32 runCommand(_t_QVCommand& command, _t_QVDoc* document, _t_QSCabinet* params) {
  const CommandHandlerRec handler = readRecord(command.handler);
  const Serving serving(command, document);
  if (handler.SetParams) handler.SetParams(&command, params);
  return handler.Work ? handler.Work(&command) : 0;
}

void endCommands() {
  FirstError errors;
  for (const auto& command : commands()) {
    const auto destroyed = readRecord(command->handler).Destroyed;
    if (destroyed) errors.during([&] { destroyed(command.get()); });
  }
  commands().clear();
  for (const auto& [name, handler] : std::exchange(handlers(), {})) {
    const auto term = readRecord(handler.record).Term;
    if (term) errors.during([&] { term(name); });
  }
  errors.raise();
}

}  // namespace host
