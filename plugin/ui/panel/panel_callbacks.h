// What the host asks about the signatures panel, its items and its selection.
#pragma once

#include "host/api/view_records.h"

// All procedures, without name and titles. The two records that it points to last as long as the plug-in.
_t_PanelHandlerRec signaturesPanelCallbacks();
