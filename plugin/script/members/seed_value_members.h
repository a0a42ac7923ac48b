// Members of the script class "Field" for what the author of a field asks of its signature.
#pragma once

#include "plugin/script/members/members.h"

void getSeedValue(MemberCall& call);
void setSeedValue(MemberCall& call);
