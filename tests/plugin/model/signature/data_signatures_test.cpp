// The data signatures of a form that another extension manages: listed in its order, as it reports them.
#include "host/api/script.h"
#include "host/api/xfa.h"
#include "host/test/script_driver.h"
#include "plugin/model/document/document.h"
#include "tests/support/one_page.h"

namespace {

using Report = void(_t_PDDoc* document, i32 operation, _s_JVObjectRec* signature, _s_JVObjectRec* info);
Callback<Report> report;
_s_JVObjectRec* collection = nullptr;

struct FormsExtension {
  FormsExtension() {
    hostTest_SetTable("XFA", 2, 1);
    hostTest_Replace(hostXFA_DocHasXFA, [](_t_PDDoc*) -> HostBool { return 0; });
    hostTest_Replace(hostXFA_DocGetDataSigManager, [](_t_PDDoc*) { return collection; });
    hostTest_Replace(hostXFA_DocSetDataSigProc, [](_t_PDDoc*, Callback<Report> made) { report = made; });
  }
};

class DataSignatures : FormsExtension, public OnePage {
 protected:
  DataSignatures() {
    run("a = {}, b = {}, c = {}, items = [a, b, c];"
        "all = {item: function(i) { return items[i]; }, get length() { return items.length; }};");
    collection = object("all");
    context = gpMain->GetDoc(document);
    context->PopulateDataSigList();
  }

  static void run(const char* script) {
    std::string result;
    EXPECT_TRUE(hostTest_RunScript("Console", "Exec", nullptr, script, &result)) << result;
  }
  static _s_JVObjectRec* object(const char* name) {
    _s_JVContextRec* const script = hostJV_ContextGetPrimary();
    _s_JVValRec* const result = hostJV_ValCreate(script, 1);
    hostJV_ObjectGet(hostJV_ContextGetGlobalObject(script), hostJV_ValCreateString(script, 1, name), result);
    return hostJV_ValGetObject(result, 1);
  }
  // Names in the plug-in's order with their places in the extension's.
  std::string listed() const {
    std::string names;
    for (i32 i = 0; i < context->GetNumDataSigs(); ++i)
      for (const char* name : {"a", "b", "c", "d"})
        if (context->GetDataSig(i)->scriptObject() == object(name))
          names += name + std::to_string(context->GetDataSig(i)->index());
    return names;
  }

  CVeraneDocument* context = nullptr;
};

}  // namespace

TEST_F(DataSignatures, FollowWhatTheExtensionReports) {
  hostJV_ContextEnter(hostJV_ContextGetPrimary());
  EXPECT_EQ(listed(), "a0b1c2");
  EXPECT_EQ(context->GetDataSig(3), nullptr);
  EXPECT_EQ(context->GetDataSig(-1), nullptr);

  run("items = [a, c]");
  report(document, 2, object("b"), nullptr);
  EXPECT_EQ(listed(), "a0c1");
  run("d = {}; items = [d, a, c]");
  for (int i = 0; i < 2; ++i) report(document, 1, object("d"), nullptr);
  EXPECT_EQ(listed(), "a1c2d0");

  CQSCab status;
  status.setInt32("status", kSigIdentityUnknown);
  run("info = {}");
  hostJV_ObjectSetPrivateData(object("info"), "signatureInfo", status);
  report(document, 3, object("c"), object("info"));
  const CVeraneDataSignature& changed = *context->GetDataSig(1);
  EXPECT_EQ(changed.GetStatus(), kSigIdentityUnknown);
  EXPECT_EQ(changed.GetInfoCab(), status);
  EXPECT_TRUE(changed.GetSmallStatusIcon());
  status.remove("status");
  report(document, 3, object("c"), object("info"));
  EXPECT_EQ(changed.GetStatus(), kSigNotValidated);

  context->PopulateDataSigList();
  EXPECT_EQ(listed(), "d0a1c2");
  hostJV_ContextLeave(hostJV_ContextGetPrimary());
}
