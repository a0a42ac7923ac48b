/*
 * Puts the signing identity and the trusted certificates into the host's settings, after opening
 * each named file once, so that an unreadable one fails here under the name that the person typed.
 */
#include "host/program/credentials.h"

#include "host/api/signing.h"
#include "host/core/paths.h"
#include "host/core/settings.h"
#include "host/program/failure.h"
#include "host/program/password.h"

void signAs(const std::string& identity) {
  openToRead(identity);
  host::setConfiguration(kSigningIdentity, host::absolutePath(identity));
  host::setConfiguration(kSigningPassword, passwordOf(identity));
}

void trust(const std::vector<std::string>& certificates) {
  std::string paths;
  for (const std::string& name : certificates) {
    openToRead(name);
    paths += host::absolutePath(name) + "\n";
  }
  host::setConfiguration(kTrustedCertificates, paths);
}
