#include "plugin/core/call_from_outside.h"

#include <utility>
#include <vector>

#include "plugin/core/verane.h"

static constinit std::vector<std::shared_ptr<void>> s_dropped;

CallFromOutside::CallFromOutside() {
  if (s_depth++ == 0 && gpMain) gpMain->KeepDocumentsOpen();
}

// What ends now tells others of it, and they call again.
CallFromOutside::~CallFromOutside() {
  if (--s_depth > 0) return;
  { const auto dropped = std::exchange(s_dropped, {}); }
  if (gpMain) gpMain->LetDocumentsClose();
}

void CallFromOutside::Drop(std::shared_ptr<void> object) {
  if (object && IsUnderWay()) s_dropped.push_back(std::move(object));
}
