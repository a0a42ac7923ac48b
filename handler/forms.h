// The forms of signatures that the handler makes and knows, as their /SubFilter names them.
#pragma once

// Made here too. The signature names its certificate.
inline constexpr char kCades[] = "ETSI.CAdES.detached";
inline constexpr char kPkcs7[] = "adbe.pkcs7.detached";
