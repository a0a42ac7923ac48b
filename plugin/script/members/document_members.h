// Members of the script class "Doc".
#pragma once

#include "plugin/script/members/members.h"

void isPermStatusReady(MemberCall& call);
void flattenPages(MemberCall& call);
void getLegalWarnings(MemberCall& call);
