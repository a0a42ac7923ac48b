// Annotations as scripts make and find them.
#pragma once

#include "host/script/object.h"

namespace host::script {

// Writes an annotation with these properties into its page. One that is missing, impossible or unknown is
// script error 1, whose message begins with its name.
Value newAnnotation(_t_PDDoc* document, _s_JVObjectRec* properties);

// The one whose /NM is this name, a script string; null when there is none.
Value findAnnotation(_t_PDDoc* document, i32 page, const std::string& name);

}  // namespace host::script
