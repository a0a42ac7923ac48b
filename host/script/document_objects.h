// Documents and their fields as scripts see them.
#pragma once

#include "host/script/object.h"

namespace host::script {

// Has every Doc and Field get the host's members.
void addDocumentClasses();
// Gives up the objects of all documents.
void dropDocumentObjects();

// The document's one Doc object; none for a handle that is no open document.
ObjectRef documentObject(_t_PDDoc* document);

}  // namespace host::script
