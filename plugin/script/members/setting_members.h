// Members of the script classes "Security" and "App": settings that hold for all documents.
#pragma once

#include "plugin/script/members/members.h"

void getAutoValidate(MemberCall& call);
void setAutoValidate(MemberCall& call);

// Whether certified documents refuse what their authors forbid. Nothing happens unless the host's features
// for tests are on; then only privileged scripts may switch it off.
void disablePermEnforcement(MemberCall& call);
void enablePermEnforcement(MemberCall& call);
