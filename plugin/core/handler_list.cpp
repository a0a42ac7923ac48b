#include "plugin/core/handler_list.h"

#include <algorithm>

void CVeraneHandlerList::Add(std::unique_ptr<CVeraneHandler> handler) {
  m_handlers.insert(m_handlers.begin(), std::move(handler));
}

void CVeraneHandlerList::Remove(const CVeraneHandler* handler) {
  std::erase_if(m_handlers, [&](const auto& one) { return one.get() == handler; });
}

CVeraneHandler* CVeraneHandlerList::GetHandler(i32 position) const {
  return position >= 0 && position < Size() ? m_handlers[static_cast<size_t>(position)].get() : nullptr;
}

CVeraneHandler* CVeraneHandlerList::GetHandler(Atom keyOrAlias) const {
  const auto found =
      std::ranges::find_if(m_handlers, [&](const auto& one) { return one->IsNamed(keyOrAlias); });
  return found == m_handlers.end() ? nullptr : found->get();
}

bool CVeraneHandlerList::Contains(const CVeraneHandler* handler) const {
  return std::ranges::any_of(m_handlers, [&](const auto& one) { return one.get() == handler; });
}

void CVeraneHandlerList::SetFront(Atom key) {
  const auto found = std::ranges::find_if(m_handlers, [&](const auto& one) { return one->GetKey() == key; });
  if (found != m_handlers.end()) std::rotate(m_handlers.begin(), found, found + 1);
}
