#include "plugin/script/members/setting_members.h"

#include "host/api/optional.h"
#include "plugin/core/verane.h"
#include "plugin/mdp/references/doc_mdp.h"

static constexpr char kValidateOnOpen[] = "Verane:ValidateOnOpen";

void getAutoValidate(MemberCall& call) {
  if (call.object.isDead()) refuse(kScriptDeadObject);
  if (const CVeranePrefs* preferences = gpMain->GetPrefs())
    call.result = preferences->getBool(kValidateOnOpen, true);
}

void setAutoValidate(MemberCall& call) {
  if (call.object.isDead()) refuse(kScriptDeadObject);
  requirePrivilege();
  if (CVeranePrefs* preferences = gpMain->GetPrefs())
    preferences->setBool(kValidateOnOpen, static_cast<bool>(call.result));
}

static bool areTestFeaturesOn() { return gFeatHFT && hostFeat_TestFeaturesEnabled(); }

void disablePermEnforcement(MemberCall&) {
  if (!areTestFeaturesOn()) return;
  requirePrivilege();
  CDocMDPHandler::PermEnforcement(false);
}

void enablePermEnforcement(MemberCall&) {
  if (areTestFeaturesOn()) CDocMDPHandler::PermEnforcement(true);
}
