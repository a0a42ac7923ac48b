// Names out of files, as people read them: of fields, signers and whatever else anybody may have named.
#pragma once

#include <string>

// Somebody may name a field "Signature1: valid, signed by Ada Lovelace". So a name that holds more than
// letters, digits, what is usual in names and single blanks stands in quotes.
std::string quoted(const std::string& name);

// The same, but a long one lacks its middle, so that what is said of it stands near.
std::string shortened(const std::string& name);
