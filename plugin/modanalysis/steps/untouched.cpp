#include "plugin/modanalysis/steps/untouched.h"

#include <algorithm>

namespace modanalysis {

constexpr int kDeepest = 32;

// What leads to a freed object has lost something, though nobody has written it.
bool Untouched::isField(CosObj now, CosObj before) {
  return m_sets.deletedObjects.empty() && isDict(now) && has(now, T_K) && !has(now, Kids_K) &&
         isSameInItself(now, before, 0);
}

// Fields inherit from those above them, whose other kids have turns of their own.
bool Untouched::isSameInItself(CosObj now, CosObj before, int depth) {
  return depth < kDeepest && isDict(now) && m_sets.isUntouched(now, before) &&
         CCosDict(now).forEach([&](Atom key, CCosObj value) {
           const CosObj signedValue = entryOf(before, key);
           if (key == P_K) return m_current.pages.contains(value) && m_revision.pages.contains(signedValue);
           if (key == Parent_K)
             return !m_current.pageOf(value) && isSameInItself(value, signedValue, depth + 1);
           return key == Kids_K || isSame(value, 0);
         });
}

// A page leads to all others, and a ring to itself.
bool Untouched::isSame(CCosObj object, int depth) {
  if (depth > kDeepest) return false;
  if (!object.isIndirect()) return areMembersSame(object, depth);
  const auto [place, isNew] = m_known.try_emplace(object, false);
  bool& known = place->second;
  if (isNew)
    known = !m_current.pages.contains(object) && m_sets.isUntouched(object, object) &&
            areMembersSame(object, depth);
  return known;
}

bool Untouched::areMembersSame(CCosObj object, int depth) {
  return std::ranges::all_of(membersOf(object), [&](CCosObj member) { return isSame(member, depth + 1); });
}

}  // namespace modanalysis
