// The member of the script class "Field" that lists what changed since a signature.
#pragma once

#include "plugin/script/members/members.h"

// Answers an object with three counts of pages, and arrays of fields, annotations, spawned pages and
// "documentChanges". What is gone, or has no name, is given as a text. Refuses when nobody can tell.
void listModifications(MemberCall& call);
