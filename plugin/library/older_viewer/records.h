// Records and titles as the older entries of the viewer take them. Coordinates that don't fit raise
// kErrBadParameter.
#pragma once

#include "host/api/view_old.h"

// The bytes belong to the text. Null for null.
const char* olderTitle(const _t_QSTextRec* title);

_t_oldQVDocViewDef QVDocVD_to_oldQVDocVD(const _t_QVDocViewDef& current);
// The way back. The size of `current` stays.
void oldQVDocVD_to_QVDocVD(const _t_oldQVDocViewDef& older, _t_QVDocViewDef* current);
// The answer points to `viewDef`, which is filled when the parameters have a view definition.
_t_oldQVDocOpenParams QVDocOP_to_oldQVDocOP(const _t_QVDocOpenParams& current, _t_oldQVDocViewDef* viewDef);
oldQVOpenSaveDialogParamsRec QVOpenSaveDialogParams_to_oldQVOpenSaveDialogParams(
    const QVOpenSaveDialogParamsRec& current);
oldQVToolBarPosition olderToolBarPosition(const QVToolBarPosition& current);
