// The attributes by which a signature names the certificate that it was made with.
#pragma once

#include <optional>

#include "handler/openssl.h"

// Whether they name this one; nothing without such an attribute. What they list behind the first certificate
// doesn't count: the ones above it, or itself again.
std::optional<bool> isNamedAsSigner(CMS_SignerInfo* signature, X509* certificate);
