// Appearances of annotations, made anew in certified documents before anybody sees them: what an annotation
// shows is then what it says, whatever somebody else drew for it.
#pragma once

#include "host/api/view_records.h"

// For the page shown, annotations that people write, or form fields, or both. Each field is drawn once for
// each open document. The document doesn't need saving for it.
void ForceAnnotsAPregeneration(_t_QVPageView* view, bool markup, bool widgets);
