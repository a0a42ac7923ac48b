// Whether actions are well-formed. Additional actions (/AA) that aren't stay out of digests, so these rules
// can never change.
#pragma once

#include "plugin/foundation/cos/cos_object.h"

// True for a dictionary in which each trigger that this kind of object has names a valid action. Other
// entries aren't looked at. Never raise.
bool PDAnnotAdditionalActionIsValid(CosObj triggers);
bool PDPageAdditionalActionIsValid(CosObj triggers);
bool PDFieldAdditionalActionIsValid(CosObj triggers);
bool PDDocAdditionalActionIsValid(CosObj triggers);

// Whether the annotation has an /A that is no valid action.
bool HasInvalidAction(CCosDict annotation);
// The same of the first ones in an /Annots array. Never raises.
bool HasInvalidAction(CCosArray annots, i32 count);
