/*
 * Judges additional actions by a list of triggers for each kind of object, and single annotations
 * by their /A. The four functions for additional actions differ only in the list that they hand to
 * areValid.
 */
#include "plugin/mdp/digest/action_validity.h"

#include <algorithm>
#include <initializer_list>

#include "host/api/pdmodel.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"

namespace {

// Converts from a single key, which then judges itself, so that lists can mix plain keys with
// pairs.
struct Trigger {
  Trigger(CLazyAtom& key) : key(key), judgedBy(key) {}
  Trigger(CLazyAtom& key, CLazyAtom& judgedBy) : key(key), judgedBy(judgedBy) {}
  Atom key, judgedBy;
};

bool isValidAction(CosObj value) { return hostPDModel_ActionIsValid(hostPDModel_ActionFromCosObj(value)); }

bool areValid(CCosDict dict, std::initializer_list<Trigger> triggers) {
  const auto passes = [&](const Trigger& trigger) {
    // A trigger that is missing passes, so an empty dictionary is valid.
    return !dict.known(trigger.key) || isValidAction(dict.get(trigger.judgedBy));
  };
  // The type is checked before any entry is read. An error on the way makes the answer false.
  return guard([&] { return dict.getType() == kCosDict && std::ranges::all_of(triggers, passes); },
               fail(false));
}

}  // namespace

// /D is judged by /U: digests in signed documents were made so.
bool PDAnnotAdditionalActionIsValid(CosObj triggers) {
  return areValid(triggers, {E_K, X_K, {D_K, U_K}, U_K, Fo_K, Bl_K});
}

bool PDPageAdditionalActionIsValid(CosObj triggers) { return areValid(triggers, {{O_K}, {C_K}}); }

bool PDFieldAdditionalActionIsValid(CosObj triggers) { return areValid(triggers, {K_K, F_K, V_K, C_K}); }

bool PDDocAdditionalActionIsValid(CosObj triggers) {
  return areValid(triggers, {DC_K, WS_K, DS_K, WP_K, DP_K});
}

bool HasInvalidAction(CCosDict annotation) {
  return annotation.known(A_K) && !isValidAction(annotation.get(A_K));
}

bool HasInvalidAction(CCosArray annots, i32 count) {
  // Stops at the first invalid action. If reading raises, kErrBadAnnotation counts as one that was
  // found, and other errors as none.
  return guard(
      [&] {
        for (i32 i = 0; i < count; ++i)
          if (HasInvalidAction(annots.get(i))) return true;
        return false;
      },
      [](const HostError& error) { return error.code == kErrBadAnnotation; });
}
