// The judgement of `verify`, for other commands.
#pragma once

#include <optional>
#include <string>

#include "host/program/judgement.h"

// Why the field's signature would be INVALID or couldn't be checked; empty when it is intact, as is that of a
// signer who merely isn't trusted. None when the field isn't signed.
std::optional<std::string> faultOf(const ObjectRef& field, Judge& judge, i64 fileSize);
