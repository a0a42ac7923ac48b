// Members of the script class "Field".
#pragma once

#include "plugin/script/members/members.h"

void signField(MemberCall& call);
void validateField(MemberCall& call);
void describeField(MemberCall& call);
