// Members of the script classes "Security" and "App": settings that hold for all documents.
#pragma once

#include "plugin/script/members/members.h"

void getAutoValidate(MemberCall& call);
void setAutoValidate(MemberCall& call);
