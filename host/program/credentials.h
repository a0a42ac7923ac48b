// Who signs in this run, and whom it trusts. Both are said before the session begins.
#pragma once

#include <string>
#include <vector>

// A PKCS #12 file, whose password is asked for.
void signAs(const std::string& identity);
// Files with certificates.
void trust(const std::vector<std::string>& certificates);
