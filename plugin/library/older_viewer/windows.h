// New windows on a host that has only the older entries. The host gets a record of adaptors; the caller's own
// is copied and left as it is, so it may serve any number of windows. It may be null. The other
// arguments are the host's, and are passed on.
#pragma once

#include "host/api/view_old.h"

_t_QVWindow* QVWindowNewCompatStub(std::intptr_t first, std::intptr_t second, const QVWindowHandler* handler,
                                   std::intptr_t fourth);
_t_QVWindow* QVWindowNewFromPlatformThingCompatStub(std::intptr_t first, std::intptr_t second,
                                                    const QVWindowHandler* handler, std::intptr_t fourth,
                                                    std::intptr_t platformThing);
