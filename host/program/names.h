// Names out of files, as people read them: of fields, signers and whatever else anybody may have named.
#pragma once

#include <string>

// Somebody may name a field "Signature1: valid, signed by Ada Lovelace". So a name stands in quotes when it
// holds a colon, a comma or anything else that could pass for more than a name.
std::string quoted(const std::string& name);

// The same for a field, of which people copy the name to choose it. Where quotes can't show all of it, a
// number tells it from others that look alike.
std::string fieldLabel(const std::string& name);
// What stands in quotes lacks its middle when it is long, so that what is said of it stands near.
std::string shortFieldLabel(const std::string& name);

// Whether somebody means the field of this name: by all of it, or by one of its labels. A shell takes the
// quotes off.
bool isMeantBy(const std::string& typed, const std::string& name);
