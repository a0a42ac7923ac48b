// How the plug-in reaches the host's dialog manager and toolkit. Their suites are acquired when one is first
// needed and released when the application ends; code calls them through plugin/ui/framework/suite_calls.h.
#pragma once

#include "host/api/dialogs.h"
#include "host/api/toolkit.h"

// Once in a process; a suite that the host doesn't give then stays missing.
void AcquireKDMSuites();

// By its row in kDialogSuites. Null when it is missing, or released.
const void* getSuite(size_t row);
template <class Suite>
const Suite* getSuite() {
  return static_cast<const Suite*>(getSuite(Suite::kRow));
}

// An operation that is called like a function. Without its suite it does nothing and answers 0, null or an
// empty record.
template <class Suite, class Member>
struct SuiteCall;
template <class Suite, class Owner, class Result, class... Arguments>
struct SuiteCall<Suite, Result (*Owner::*)(Arguments...)> {
  Result operator()(Arguments... arguments) const {
    const Suite* suite = getSuite<Suite>();
    return suite ? (suite->*member)(arguments...) : Result();
  }
  Result (*Owner::*member)(Arguments...);
};

template <class Suite, class Member>
constexpr SuiteCall<Suite, Member> callOf(Member member) {
  return {member};
}

// The suite that serves a kind of handle, for code that works alike on several.
KDMDialogSuite suiteServing(IKDMDialog);
KDMItemSuite suiteServing(IKDMItem);
KDMListSuite suiteServing(IKDMList);
KDMEntrySuite suiteServing(IKDMEntry);
KDMHierarchyListSuite suiteServing(IKDMHierarchyList);
KDMListEntrySuite suiteServing(IKDMListEntry);
template <class Handle>
using SuiteOf = decltype(suiteServing(Handle()));
