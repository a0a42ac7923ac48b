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
// The same for a field of that document. Fields may share a name, so this reaches some that scripts don't.
ObjectRef fieldObject(_t_PDDoc* document, CPDField* field);

}  // namespace host::script
