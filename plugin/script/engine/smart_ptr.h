// Host records that several hold at once, whoever wrapped them.
#pragma once

#include <concepts>
#include <map>
#include <memory>

#include "host/api/extra.h"
#include "plugin/foundation/base/bridge.h"
#include "plugin/script/engine/engine_call.h"

namespace CQS {

// All that hold one record share one count. The last to let go destroys it, if any of them was to own it.
// Where a Record* is wanted, this fits. `failure` tells when no copy can be made.
template <class Record, const auto& duplicate, const auto& destroy, void (&failure)()>
class SmartPtr {
 public:
  SmartPtr() = default;
  // A record that is held already is shared; of any other one a copy is held, or with `adopt` itself.
  SmartPtr(Record* record, bool adopt, bool owns) {
    if (!record) return;
    auto held = counts().find(record);
    if (held == counts().end()) {
      if (!adopt) record = bridged<failure>(duplicate, record);
      m_record = std::shared_ptr<Record>(record, Release{owns});
      counts()[record] = m_record;
    } else {
      m_record = held->second.lock();
      std::get_deleter<Release>(m_record)->owns |= owns;
    }
  }
  operator Record*() const { return m_record.get(); }

 private:
  struct Release {
    bool owns;
    void operator()(Record* record) const {
      counts().erase(record);
      if (owns) guard([&] { destroy(record); }, swallow);
    }
  };
  static auto& counts() {
    static std::map<Record*, std::weak_ptr<Record>> counts;
    return counts;
  }

  std::shared_ptr<Record> m_record;
};

}  // namespace CQS

using SharedText =
    CQS::SmartPtr<_t_QSTextRec, hostQSExtra_TextDup, hostQSExtra_TextDestroy, CJV::raiseInternalException>;

namespace CQS {

// By what the texts say, letter case included. No text equals only no text.
template <std::convertible_to<const _t_QSTextRec*> Text>
bool operator==(const SharedText& held, const Text& other) {
  const _t_QSTextRec *const a = held, *const b = other;
  return a && b ? hostQSExtra_TextCompareCaseSensitive(a, b) == 0 : a == b;
}

}  // namespace CQS
