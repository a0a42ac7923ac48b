// Members of the script class "Field" for the fields that a signature will lock.
#pragma once

#include "plugin/script/members/members.h"

void setLock(MemberCall& call);
void getLock(MemberCall& call);
