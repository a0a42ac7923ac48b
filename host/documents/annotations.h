// Annotations of a page, as far as other parts of the host make and remove them.
#pragma once

#include "host/api/types.h"

namespace host {

// Enters a finished annotation behind index `after` (-2: last) and sends 0x24.
void addAnnot(_t_PDPage* page, i32 after, CosObj annot);

// What the forms layer does for each widget that leaves its page: it sends its event first, while the widget
// is still in its field, and takes it out of the form then.
extern void (*widgetWillBeRemoved)(_t_PDDoc* doc, CosObj widget);
extern void (*removeFromForm)(_t_PDDoc* doc, CosObj widget);

}  // namespace host
