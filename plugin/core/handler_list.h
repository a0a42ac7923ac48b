// The registered signature handlers. gpMain owns the one list, and the list owns the handlers. In front
// stands the one registered or chosen last.
#pragma once

#include <memory>

#include "plugin/core/handler.h"
#include "plugin/foundation/base/containers.h"

class CVeraneHandlerList : public CVeraneBase {
 public:
  CVeraneHandlerList() : CVeraneBase(true) {}

  void Add(std::unique_ptr<CVeraneHandler> handler);
  // Destroys it; nothing when it isn't here.
  void Remove(const CVeraneHandler* handler);

  i32 Size() const { return static_cast<i32>(m_handlers.size()); }
  // From 0 in front; null outside.
  CVeraneHandler* GetHandler(i32 position) const;
  // The first with this key or alias; null when there is none.
  CVeraneHandler* GetHandler(Atom keyOrAlias) const;
  bool Contains(const CVeraneHandler* handler) const;
  // By key only.
  void SetFront(Atom key);

 private:
  miVector<std::unique_ptr<CVeraneHandler>> m_handlers;
};
