// Comparisons for privileged scripts. "Feat" is an object of that class, which only the host can give them;
// files are named by device-independent paths, and one that can't be opened is error 12.
//
// Only the first is a member of any class: "compareDocuments" of Security and App.
#pragma once

#include "plugin/script/members/members.h"

// These three answer the report as a Doc object, or nothing when the comparison was refused or failed.

// (Feat, docA, docB), word by word.
void CompareDocuments(MemberCall& call);
// The same for two Doc objects.
void CompareOpenedDocuments(MemberCall& call);
// (Feat, docA, docB, resolution), page by page: 1 is detailed, 2 normal, 3 coarse.
void CompareDocBitmaps(MemberCall& call);

// With the same arguments, whether the pages look the same.
void AreDocsIdentical(MemberCall& call);
// (docA, docB): whether they have the same document digest.
void CompareSelectiveHash(MemberCall& call);
