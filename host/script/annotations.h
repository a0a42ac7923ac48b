// Annotations as scripts make and find them.
#pragma once

#include "host/script/object.h"

namespace host::script {

// Writes an annotation with these properties into its page. A missing or impossible type, page or place is
// script error 1 with the property's name.
Value newAnnotation(_t_PDDoc* document, _s_JVObjectRec* properties);

// The one whose /NM is this name, a script string; null when there is none.
Value findAnnotation(_t_PDDoc* document, i32 page, const std::string& name);

}  // namespace host::script
