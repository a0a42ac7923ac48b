// Popups that list signature handlers. An entry knows its handler by key, since handlers may go at any time.
#pragma once

#include <cstdint>
#include <optional>

#include "plugin/ui/framework/kdm_lists.h"

// As the last entry.
inline void addHandlerEntry(IKDMItem popup, const _t_QSTextRec* name, Atom key, bool select) {
  kdmEntry_SetUserData(KDMUtils::AddStringToItemList(popup, name, select),
                       reinterpret_cast<void*>(static_cast<std::uintptr_t>(key)));
}

inline Atom handlerOfEntry(IKDMEntry entry) {
  return static_cast<Atom>(reinterpret_cast<std::uintptr_t>(kdmEntry_GetUserData(entry)));
}

// None when nothing is selected.
inline std::optional<Atom> selectedHandler(IKDMItem popup) {
  const IKDMEntry entry = KDMUtils::GetSelectedEntry(popup);
  return entry ? std::optional(handlerOfEntry(entry)) : std::nullopt;
}
