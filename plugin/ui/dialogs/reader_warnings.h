// The dialogs that show the reader of a certified document what may change its look, with the author's
// comment, which may be null. Without any warning an alert says so.
#pragma once

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"

class CVeraneDocument;

// Those that the author has recorded.
void VeraneShowBrisvaleWarningsToUser(const miVector<CQSText>& warnings, const _t_QSTextRec* comment,
                                      CVeraneDocument* document);
// Those that are found now beside them.
void ShowComparedWarningsToUser(const miVector<CQSText>& current, const miVector<CQSText>& recorded,
                                const _t_QSTextRec* comment, CVeraneDocument* document);

// For hostQSExtra_CabEnum over the findings of one scan, with this record as its data: stops at the first
// kind of finding that the other scan lacks.
struct BrisvaleCabComparison {
  i32 found = 0;
  _t_QSCabinet* other = nullptr;
};
HostBool CompareBrisvaleCabProc(_t_QSCabinet* cabinet, const char* key, i16 type, void* comparison);
