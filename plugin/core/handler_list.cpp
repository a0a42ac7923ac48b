/*
 * Keeps two lists: raw pointers in the order in which handlers are searched, and owners that
 * outlive a removal. Lookups by position or name go through All(), so positions shift when an
 * extension ends, without any call here.
 */
#include "plugin/core/handler_list.h"

#include <algorithm>

void CVeraneHandlerList::Add(std::unique_ptr<CVeraneHandler> handler) {
  m_handlers.insert(m_handlers.begin(), handler.get());
  m_kept.push_back(std::move(handler));
}

void CVeraneHandlerList::Remove(const CVeraneHandler* handler) { std::erase(m_handlers, handler); }

miVector<CVeraneHandler*> CVeraneHandlerList::All() const {
  miVector<CVeraneHandler*> running = m_handlers;
  std::erase_if(running, [](const CVeraneHandler* one) { return !one->IsRunning(); });
  return running;
}

CVeraneHandler* CVeraneHandlerList::GetHandler(i32 position) const {
  const miVector<CVeraneHandler*> all = All();
  return position >= 0 && position < std::ssize(all) ? all[static_cast<size_t>(position)] : nullptr;
}

CVeraneHandler* CVeraneHandlerList::GetHandler(Atom keyOrAlias) const {
  const miVector<CVeraneHandler*> all = All();
  const auto found =
      std::ranges::find_if(all, [&](const CVeraneHandler* one) { return one->IsNamed(keyOrAlias); });
  return found == all.end() ? nullptr : *found;
}

bool CVeraneHandlerList::Contains(const CVeraneHandler* handler) const {
  // Compares addresses first, so the pointer is followed only once it is known to be in the list.
  return std::ranges::find(m_handlers, handler) != m_handlers.end() && handler->IsRunning();
}

void CVeraneHandlerList::SetFront(Atom key) {
  const auto found = std::ranges::find_if(
      m_handlers, [&](const CVeraneHandler* one) { return one->GetKey() == key && one->IsRunning(); });
  // With handlers A, B, C and the key of C, the order becomes C, A, B.
  if (found != m_handlers.end()) std::rotate(m_handlers.begin(), found, found + 1);
}
