// Objects that aren't where the cross-references of their file say. We search for them, and other readers go
// without them, so nobody can tell what a page shows that needs one. A file whose cross-references had to be
// rebuilt has none: there all readers search.
#pragma once

#include <functional>
#include <unordered_map>

#include "host/api/cos.h"
#include "host/cos/objects.h"

namespace host::cos {

// Only good as long as the document doesn't change. Each object is looked at once, however many pages need
// it.
class MisplacedObjects {
 public:
  MisplacedObjects(_t_CosDoc& doc, std::function<bool(CosObj)> isPage)
      : doc_(doc), isPage_(std::move(isPage)) {}

  // Whether one is the page, lies above it, or is reached from these, though not by way of other pages.
  bool areReachedBy(CosObj page);

 private:
  bool isMisplaced(Slot slot);
  bool isNeededBy(Slot node);
  bool isReachedFrom(Slot start);

  _t_CosDoc& doc_;
  std::function<bool(CosObj)> isPage_;
  std::unordered_map<Slot, bool> reachesOne_;
};

}  // namespace host::cos
