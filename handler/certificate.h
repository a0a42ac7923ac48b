// What one certificate says by itself: whose it is, and what speaks against relying on it.
#pragma once

#include <string>

#include "handler/openssl.h"

// Names are UTF-8 without control characters. One that shows nothing counts as none.

// An entry of a certificate's subject or issuer; empty when there is none.
std::string nameEntry(const X509_NAME* name, int entry);
// What people call the one it was made out to. Never empty.
std::string holderName(const X509* certificate);
std::string issuerName(const X509* certificate);

// By its NID: MD5 and what is weaker. SHA-1 is not among them, as old signatures need it.
bool isBrokenDigest(int digest);

// Why it is no good for signing documents, or for vouching for those who do: words that follow "The
// certificate". Empty when nothing speaks against it. Its dates and who issued it are not looked at.
std::string flawAsSigner(X509* certificate);
std::string flawAsAuthority(X509* certificate);
