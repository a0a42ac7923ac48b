// How the host fills its suites: each file makes its records and ends with one list of them.
//
//   const Offered offered{itemSuite(), listSuite()};
#pragma once

#include <algorithm>

#include "host/core/tansyrel.h"
#include "host/dialogs/callbacks.h"
#include "host/dialogs/text_measure.h"

namespace host::dialogs {

class Offered {
 public:
  template <class... Suites>
  Offered(Suites... suites) {
    (offer(suites), ...);
  }

 private:
  template <class Suite>
  static void offer(const Suite& suite) {
    static Suite kept = suite;
    offerSuite(kDialogSuites[Suite::kRow].name, kDialogSuites[Suite::kRow].version, &kept);
  }
};

template <class Object, class Handle>
void fillProcedures(KDMProcedures<Handle>& suite) {
  suite.GetUserData = [](Handle handle) { return behind<Object>(handle).userData; };
  suite.SetUserData = [](Handle handle, void* data) { behind<Object>(handle).userData = data; };
  suite.SetDrawProc = [](Handle handle, auto procedure) { behind<Object>(handle).drawProc = procedure; };
  suite.SetTrackProc = [](Handle handle, auto procedure) { behind<Object>(handle).trackProc = procedure; };
  suite.SetNotifyProc = [](Handle handle, auto procedure) { behind<Object>(handle).notifyProc = procedure; };
  suite.SetDestroyProc = [](Handle handle, auto procedure) {
    behind<Object>(handle).destroyProc = procedure;
  };
  suite.DefaultDraw = [](Handle handle, IKDMDrawer drawer) {
    if (handle) defaultDraw(behind<Object>(handle), drawer);
  };
  suite.DefaultTrack = [](Handle, IKDMTracker) { return 0; };
  suite.DefaultNotify = [](Handle handle, IKDMNotifier notifier) {
    if (handle) defaultNotify(behind<Object>(handle), notifier);
  };
}

inline std::u16string_view orEmpty(const char16_t* text) { return text ? text : u""; }

template <class Object, class Handle>
void fillTexts(KDMTexts<Handle>& suite) {
  suite.GetTextLengthW = [](Handle handle) { return static_cast<i32>(behind<Object>(handle).text.size()); };
  suite.GetTextW = [](Handle handle, char16_t* buffer, i32 capacity) {
    if (!buffer || capacity < 1) return;
    const std::u16string_view text = cutText(behind<Object>(handle).text, capacity - 1);
    *std::copy(text.begin(), text.end(), buffer) = 0;
  };
  suite.SetTextW = [](Handle handle, const char16_t* text) { behind<Object>(handle).text = orEmpty(text); };
}

}  // namespace host::dialogs
