// What counts of actions, and of the media that they play.
#include "plugin/foundation/base/atoms.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/mdp/digest/object_digest.h"

// Picks the entries of actions, additional actions and renditions that count, and feeds them to
// digests that digestOnce provides. Objects of the wrong type feed nothing. An action that plays a
// rendition counts by its /R alone, which leads to HashRendObj and from there to the media clip.
HashRec CVeraneHash::HashAction(CCosDict action) {
  return digestOnce(action, [&](DigestFeed& digest) {
    if (action.getType() != kCosDict) return;
    if (isName(action.get(S_K), Rendition_K)) {
      if (action.known(R_K)) digest.add(HashRendObj(action.get(R_K)));
      return;
    }
    hashValues(action,
               {S_K, D_K, F_K, NewWindow_K, O_K, P_K, B_K, Base_K, Sound_K, Volume_K, Annot_K, T_K, H_K, N_K,
                JS_K, URI_K},
               digest);
  });
}

// /C stands twice, for a page that closes and for a field that is calculated.
HashRec CVeraneHash::HashAdditionalAction(CCosDict triggers) {
  return digestOnce(triggers, [&](DigestFeed& digest) {
    if (triggers.getType() != kCosDict) return;
    hashValues(triggers,
               {E_K, X_K, D_K, U_K, Fo_K, Bl_K, O_K, C_K, K_K, F_K, V_K, C_K, DC_K, WS_K, DS_K, WP_K, DP_K},
               digest);
  });
}

HashRec CVeraneHash::HashRendObj(CCosDict rendition) {
  return digestOnce(rendition, [&](DigestFeed& digest) {
    const CCosObj kind = entryOf(rendition, S_K);
    if (isName(kind, MR_K)) return HashMediaClipData(rendition, digest);
    // The choices of a selector rendition can be selectors again, or lead back to this one. The
    // depth limits that, and has to be counted down again after the loop.
    if (!isName(kind, SR_K) || !mayGoDeeper()) return;
    ++m_depth;
    const CCosArray choices = arrayOf(rendition, R_K);
    for (i32 i = 0; i < choices.size(); ++i) digest.add(HashRendObj(choices.get(i)));
    --m_depth;
  });
}

void CVeraneHash::HashMediaClipData(CCosDict rendition, DigestFeed& into) {
  const CCosDict clip = rendition.get(C_K);
  // Of the clip only /D counts, and only if it is media clip data; a clip section feeds nothing.
  if (isName(entryOf(clip, S_K), MCD_K)) hashValues(clip, {D_K}, into);
}
