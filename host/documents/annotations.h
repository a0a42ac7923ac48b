// Annotations of a page, as far as other parts of the host make and remove them.
#pragma once

#include "host/api/types.h"

namespace host {

// Enters a finished annotation behind index `after` (-2: last) and sends 0x24.
void addAnnot(_t_PDPage* page, i32 after, CosObj annot);

// Called for each widget that is about to leave its page, while it is still in its field: the forms layer
// sets it and sends its event. Null until then.
extern void (*widgetWillBeRemoved)(_t_PDDoc* doc, CosObj widget);

// Takes a widget out of its field. A field without widgets leaves the form, and so does an emptied container.
void removeFromForm(_t_CosDoc* doc, CosObj widget);

}  // namespace host
