/*
 * Builds a server's address from its parts. Both public functions use assemble() and differ only
 * in the port they pass, where 0 leaves it out.
 */
#include "plugin/ui/preferences/url_parts.h"

#include <strings.h>

namespace {

constexpr struct {
  const char* scheme;
  u16 port;
} kUsualPorts[] = {{"http", 80}, {"https", 443}, {"ldap", 389}, {"ldaps", 636}};

// 0 when it isn't known.
u16 usualPort(const CQSText& scheme) {
  const char* name = scheme.getString(nullptr, CQSText::kPlatform);
  // Case doesn't matter: "HTTPS" gives 443 too.
  for (const auto& usual : kUsualPorts)
    if (name && strcasecmp(name, usual.scheme) == 0) return usual.port;
  return 0;
}

CQSText assemble(const SUrlParts& parts, u16 port) {
  CQSText url, separator;
  separator.set("://");
  if (!parts.scheme.isEmpty()) url += parts.scheme + separator;
  url += parts.host;
  if (port) url += CQSText(':') + CQSText(u32{port});
  if (!parts.path.isEmpty() && parts.path[0] != u'/') url += CQSText('/');
  url += parts.path;
  return url;
}

}  // namespace

CQSText iCreateURLToDisplay(const SUrlParts& parts) {
  return assemble(parts, parts.port == usualPort(parts.scheme) ? 0 : parts.port);
}

CQSText iCreateURLToStore(const SUrlParts& parts) {
  return assemble(parts, parts.port ? parts.port : usualPort(parts.scheme));
}
