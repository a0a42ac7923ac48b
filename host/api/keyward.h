// "KeywardHFT": a list of signature appearances that the user edits. Optional.
//
// Indices count from 0, pending changes included.
#pragma once

#include "host/api/table.h"
#include "host/api/view_records.h"

HOST_TABLE(Keyward, "KeywardHFT", 1, gKeywardHFT, gKeywardVersion);

// Called with 1, 1. Opens a batch of changes; 0 refused.
HOST_OPERATION(Keyward, 1, AppearanceEditBegin, HostBool(i32 one, i32 another));
// Makes the changes permanent; AppearanceEditEnd still follows.
HOST_OPERATION(Keyward, 2, AppearanceEditCommit, void());
// Drops what was not committed.
HOST_OPERATION(Keyward, 3, AppearanceEditEnd, void());
HOST_OPERATION(Keyward, 4, AppearanceGetCount, i32());
// New text, may be empty.
HOST_OPERATION(Keyward, 5, AppearanceGetName, _t_QSTextRec*(i32 index));
// May be deleted.
HOST_OPERATION(Keyward, 6, AppearanceIsEditable, HostBool(i32 index));
// Index 0x7FFFFFFF makes a new one, the last. 1 when saved. Destroys the record's four texts.
HOST_OPERATION(Keyward, 7, AppearanceEdit, HostBool(_t_APPreviewRec*, i32 index));
// Duplicate at the end.
HOST_OPERATION(Keyward, 8, AppearanceCopy, void(i32 index));
// Later indices move down.
HOST_OPERATION(Keyward, 9, AppearanceDelete, void(i32 index));
