// Procedures that run while nothing else does.
#pragma once

namespace host {

// One turn of the event loop: the clock moves by 1/60 s, and every procedure that is due runs once. Modal
// dialogs make such turns too. All of them run, then the first error is raised.
void passIdleTime();

}  // namespace host
