// Copies of pages for another document, or for their own.
#pragma once

#include <vector>

#include "host/documents/document.h"

namespace host {

// Page dictionaries that are in no page tree yet. What they show comes along, inherited entries included, and
// their annotations refer to the copies. References to other pages are dropped. Widgets of signature fields
// are left out, others become annotations without a field, and what lies on a hidden layer stays behind.
// Streams and resources are copied once for each source and destination.
std::vector<CosObj> copyPages(Document& source, i32 first, i32 count, Document& destination);
// The same for what pages draw with: a dictionary of resources, or a form.
CosObj copyResource(Document& source, CosObj resource, Document& destination);

}  // namespace host
