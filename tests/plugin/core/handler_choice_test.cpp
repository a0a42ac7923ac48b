// Which handler signs and which verifies: by the user's preferences, by name, by the order of registration.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "host/api/core.h"
#include "host/api/userinterface.h"
#include "host/test/driver.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"

namespace {

Atom atom(const char* name) { return hostCore_AtomFromString(name); }

_t_VeraneHandlerRec record(const char* filter, const char* alias = nullptr) {
  _t_VeraneHandlerRec made;
  made.uiName = filter;
  made.filterKey = atom(filter);
  if (alias) made.alias = atom(alias);
  return made;
}

void add(const char* filter, const char* alias = nullptr) {
  const _t_VeraneHandlerRec made = record(filter, alias);
  hostVerane_RegisterFilter(0, &made);
}

std::string name(const CVeraneHandler* handler) {
  return handler ? hostCore_AtomGetString(handler->GetKey()) : "none";
}
std::string name(Atom key) { return key == kNoAtom ? "none" : hostCore_AtomGetString(key); }

// The registry from its front on.
std::string order() {
  std::string names;
  for (i32 i = 0; i < gpMain->GetNumHandlers(); ++i) names += name(gpMain->GetHandler(i)) + " ";
  return names;
}

std::string verifier(const char* filter, bool allowUI = false, _t_QSTextRec* error = nullptr) {
  return name(gpMain->GetVerifyHandlerName(nullptr, allowUI, atom(filter), error));
}

class Choice : public testing::Test {
 protected:
  Choice() {
    if (!mkdtemp(folder_)) std::abort();
    hostTest_SetFolder(0, 2, folder_);
    EXPECT_TRUE(hostTest_Start({""}));
  }
  ~Choice() override {
    hostTest_End();
    std::filesystem::remove_all(folder_);
  }
  char folder_[32] = "/tmp/choice-XXXXXX";
};

}  // namespace

TEST_F(Choice, FindsHandlersByKeyAndAlias) {
  add("Old");
  add("Same", "Other");
  add("Same");
  add("New", "Old");
  EXPECT_EQ(order(), "New Same Same Old ");
  EXPECT_EQ(name(gpMain->GetHandler(atom("Old"))), "New") << "the alias of one in front";
  EXPECT_EQ(name(gpMain->GetHandler(atom("Other"))), "Same");
  EXPECT_EQ(gpMain->GetHandler(4), nullptr);
  EXPECT_EQ(gpMain->GetHandler(-1), nullptr);
  EXPECT_EQ(gpMain->GetHandler(kNoAtom), nullptr) << "though most have no alias";
  EXPECT_FALSE(gpMain->IsLoaded(atom("Missing")));

  const CVeraneHandler* newer = gpMain->GetHandler(atom("Same"));
  const _t_VeraneHandlerRec same = record("Same");
  hostVerane_UnregisterFilter(&same);
  EXPECT_FALSE(gpMain->IsRegistered(newer));
  EXPECT_EQ(name(gpMain->GetHandler(atom("Other"))), "Same") << "the older one stays";
  hostVerane_UnregisterFilter(nullptr);
  EXPECT_EQ(order(), "New Same Old ");
}

TEST_F(Choice, SignsWithWhatTheUserPrefers) {
  const CVeranePrefs* prefs = gpMain->GetPrefs();
  EXPECT_EQ(name(gpMain->GetCurrentHandler(true)), "none");
  add("One");
  EXPECT_EQ(name(gpMain->GetCurrentHandler(true)), "One") << "no question with only one";
  add("Two");
  EXPECT_EQ(name(gpMain->GetCurrentHandler(false)), "Two");
  EXPECT_EQ(prefs->getSignHandler(), kNoAtom);

  add("Kelvo.TRKLite");
  add("Three");
  EXPECT_EQ(name(gpMain->GetCurrentHandler(true)), "Kelvo.TRKLite");
  EXPECT_EQ(prefs->getAtom("Handlers:PrivKey", kNoAtom), atom("Kelvo.TRKLite")) << "now the user's choice";
  prefs->setSignHandler(atom("One"));
  EXPECT_EQ(name(gpMain->GetCurrentHandler(true)), "One");
  EXPECT_EQ(order(), "One Kelvo.TRKLite Three Two ");

  prefs->setSignHandler(kNoAtom);
  EXPECT_EQ(prefs->getSignHandler(), kNoAtom) << "not to be chosen again by itself";
  EXPECT_EQ(name(gpMain->GetCurrentHandler(false)), "One") << "in front since it was chosen";
}

TEST_F(Choice, VerifiesWithTheSignaturesOwnHandlerUnlessToldOtherwise) {
  const CVeranePrefs* prefs = gpMain->GetPrefs();
  add("Own", "Alias");
  add("Kelvo.TRKLite");
  add("Standard");
  EXPECT_EQ(verifier("Own"), "Own");
  EXPECT_EQ(verifier("Alias"), "Alias");
  EXPECT_EQ(verifier("Kelvo.TRKMS"), "Kelvo.TRKLite");
  CQSText error;
  EXPECT_EQ(verifier("Missing", false, error), "none");
  EXPECT_FALSE(error.isEmpty());

  prefs->setAtom("Handlers:Verify", atom("Standard"));
  EXPECT_EQ(verifier("Missing", true), "Standard");
  EXPECT_EQ(verifier("Own"), "Own");
  prefs->setBool("Handlers:VerifyUseAlways", true);
  EXPECT_EQ(verifier("Own"), "Standard");
  prefs->setAtom("Handlers:Verify", atom("Gone"));
  EXPECT_EQ(verifier("Own"), "Own") << "the one to use always isn't here";
}

TEST_F(Choice, ForgetsHandlersThatGo) {
  const CVeranePrefs* prefs = gpMain->GetPrefs();
  add("One");
  prefs->setSignHandler(atom("One"));
  prefs->setAtom("Handlers:Verify", atom("One"));
  prefs->setBool("Handlers:VerifyUseAlways", true);
  const _t_VeraneHandlerRec other = record("Two"), one = record("One");
  hostVerane_UnregisterFilter(&other);
  EXPECT_EQ(prefs->getSignHandler(), atom("One"));
  hostVerane_UnregisterFilter(&one);
  EXPECT_EQ(prefs->getSignHandler(), kNoAtom);
  EXPECT_EQ(prefs->GetVerifyHandler(), kNoAtom);
  EXPECT_FALSE(prefs->getBool("Handlers:VerifyUseAlways", false));
}
