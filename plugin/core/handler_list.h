// The registered signature handlers. gpMain owns the one list, and the list owns the handlers. In front
// stands the one registered or chosen last.
//
// A handler may be unregistered while it signs, and dialogs, signatures and other plug-ins remember some for
// longer than a call. So the list keeps what it ever had: there are few, and they are small. Those whose
// extension has ended count as removed.
#pragma once

#include <memory>

#include "plugin/core/handler.h"
#include "plugin/foundation/base/containers.h"

class CVeraneHandlerList : public CVeraneBase {
 public:
  CVeraneHandlerList() : CVeraneBase(true) {}

  void Add(std::unique_ptr<CVeraneHandler> handler);
  // Nothing when it isn't here.
  void Remove(const CVeraneHandler* handler);

  i32 Size() const { return static_cast<i32>(All().size()); }
  // From the front on.
  miVector<CVeraneHandler*> All() const;
  // From 0 in front; null outside.
  CVeraneHandler* GetHandler(i32 position) const;
  // The first with this key or alias; null when there is none.
  CVeraneHandler* GetHandler(Atom keyOrAlias) const;
  bool Contains(const CVeraneHandler* handler) const;
  // By key only.
  void SetFront(Atom key);

 private:
  miVector<CVeraneHandler*> m_handlers;
  miVector<std::unique_ptr<CVeraneHandler>> m_kept;  // these, and those that were removed
};
