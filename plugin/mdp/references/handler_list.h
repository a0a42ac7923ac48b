// gpMain's registry of transform methods. It owns their handlers.
#pragma once

#include <memory>

#include "plugin/mdp/references/signature_reference.h"

class CSigRefHandlerList : public CVeraneBase {
 public:
  CSigRefHandlerList() : CVeraneBase(false) {}

  void Add(std::unique_ptr<CSigRefHandler> handler) {
    m_handlers.insert(m_handlers.begin(), std::move(handler));
  }
  // Destroys it; nothing for one that isn't here.
  void Remove(const CSigRefHandler* handler) {
    std::erase_if(m_handlers, [&](const auto& one) { return one.get() == handler; });
  }
  i32 Size() const { return static_cast<i32>(m_handlers.size()); }

  // The newest one for this method; null when there is none.
  CSigRefHandler* GetHandler(Atom method) const {
    for (const auto& handler : m_handlers)
      if (handler->getKey() == method) return handler.get();
    return nullptr;
  }
  // From 0 for the newest; null outside.
  CSigRefHandler* GetHandler(i32 index) const {
    return index >= 0 && index < Size() ? m_handlers[static_cast<size_t>(index)].get() : nullptr;
  }

 private:
  miVector<std::unique_ptr<CSigRefHandler>> m_handlers;  // the newest first
};
