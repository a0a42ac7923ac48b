// Commands behind status icons and task buttons. Their handlers are asked only when a command is needed.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "host/api/extra.h"
#include "host/api/view_records.h"

namespace host {

struct DestroyCabinet {
  void operator()(_t_QSCabinet* cabinet) const { hostQSExtra_CabDestroy(cabinet); }
};
using OwnCabinet = std::unique_ptr<_t_QSCabinet, DestroyCabinet>;

}  // namespace host

struct _t_QVCommand {
  Atom name = kNoAtom;
  const CommandHandlerRec* handler = nullptr;
  bool isRegistered = false;
  std::map<std::string, host::OwnCabinet> cabinets;
  _t_QVDoc* document = nullptr;  // while it is served
  _t_PDDoc* pdDocument = nullptr;
};

namespace host {

// The command of this name; its handler is made to register it when it hasn't yet. Null when nobody does.
_t_QVCommand* needCommand(Atom name);

// What its button shows now, for this document.
OwnCabinet commandProps(_t_QVCommand& command, _t_QVDoc* document);
// Gives the handler the parameters, then lets it work.
i32 runCommand(_t_QVCommand& command, _t_QVDoc* document, _t_QSCabinet* params);

// All commands are destroyed, then each handler is told, once for each of its names.
void endCommands();

}  // namespace host
