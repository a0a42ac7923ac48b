// Members of the script class "FDF": form data without pages, signed as a whole by a handler that can.
#pragma once

#include "plugin/script/members/members.h"

void signFdf(MemberCall& call);
void validateFdf(MemberCall& call);
void clearFdf(MemberCall& call);
void isFdfSigned(MemberCall& call);
