// The dialogs as the rest of the plug-in asks for them. gpMain owns the one object.
#pragma once

#include <memory>

#include "plugin/core/user_interface.h"

std::shared_ptr<SigningDialogs> makeSigningDialogs();
