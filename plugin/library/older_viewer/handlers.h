// Registers records of procedures with a host that has only the older entries. Each record has places for
// both forms: where it offers a current procedure, the older place gets an adaptor that calls it.
#pragma once

#include "host/api/view_old.h"

// The record's size becomes that of its older form.
HostBool QVDocRegisterSelectionServerCompatStub(SelectionServerRec* server);
void QVAppRegisterAnnotHandlerCompatStub(_t_AnnotHandlerRec* handler);
void QVAppRegisterToolCompatStub(ToolRec* tool);
