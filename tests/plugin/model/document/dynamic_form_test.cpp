// Forms whose fields another extension throws away and makes anew, under the same names.
#include <functional>

#include "host/api/notifications.h"
#include "host/api/xfa.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/core/error_handler.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/model/document/document_script.h"
#include "plugin/model/workflow/certifying_workflow.h"
#include "tests/plugin/model/signing.h"

namespace {

// A rendering is played as StartDynamicRendering, then fields removed and added by script, then
// EndDynamicRendering. Signatures have to survive this although the field objects do not.
class DynamicForms : public Signing {
 protected:
  void SetUp() override {
    // Both come before the base class sets up, so anything it starts already finds an XFA host
    // whose documents are dynamic.
    hostTest_SetTable("XFA", 2, 1);
    hostTest_Replace(hostXFA_DocIsDynamic, [](_t_PDDoc*) -> HostBool { return 1; });
    Signing::SetUp();
  }
  // What renders a form makes and removes its fields, whatever people may do.
  void letFieldsComeAndGo() const {
    for (const u32 operation : {kPermCreate, kPermDelete})
      hostCoreTool_DocGrantPermission(*document_, kPermSignatureField, operation);
  }
  void renderAnew(const char* name) {
    const DocumentScript script(*document_);
    script.call("removeField", {script.value(name)});
    make(name);
  }
  void make(const char* name) {
    const DocumentScript script(*document_);
    // The field goes on page 0. The four numbers are left, top, right and bottom, which makes it
    // 150 wide and 50 high.
    script.call("addField",
                {script.value(name), script.value("signature"), script.value(0),
                 script.array({script.value(20), script.value(90), script.value(170), script.value(40)})});
  }
  CosObj entry(const char* name, Atom key) const {
    // Looks the field up by name each time, because another object stands behind the name after a
    // rendering.
    return CCosDict(hostQuenForm_FieldGetCosObj(field(name))).get(key);
  }
};

}  // namespace

TEST_F(DynamicForms, KeepWhatWasSigned) {
  openInWindow(copy("cairo.pdf"));
  CVeraneJSCertifyWorkflow certifying(document_, kMDPFillAndSign, false, nullptr);
  ASSERT_TRUE(certifying.PrepareDoc(nullptr, kMDPNotCertified) && signPage(certifying));
  letFieldsComeAndGo();
  ASSERT_TRUE(signPage());
  // Takes away what was heard during signing, so that the later check concerns the rendering
  // alone.
  heard();
  const char* const names[] = {"Signature1", "Signature2"};
  CosObj values[2], appearances[2];
  // Each field gets an appearance dictionary of its own. Value and appearance are remembered as
  // objects, to be compared after the rendering.
  for (const i32 i : {0, 1}) {
    const CCosDict dict = hostQuenForm_FieldGetCosObj(field(names[i]));
    const CCosDoc cos(dict.getCosDoc());
    const CCosDict appearance = cos.newDict(1);
    appearance.put(N_K, cos.newDict(0, true));
    dict.put(AP_K, appearance);
    values[i] = dict.get(V_K);
    appearances[i] = appearance;
  }

  // An error from before the rendering, which the rendering must not clear.
  gpMain->GetErrorHandler()->LogError(IDS_VERANEERR_SIGN);
  document_->GetDynamicForm().StartDynamicRendering();
  for (const char* name : names) renderAnew(name);
  // In between the new fields are bare, which shows that the values found later were put back.
  for (const char* name : names) EXPECT_EQ(entry(name, V_K), CosObj());
  document_->GetDynamicForm().EndDynamicRendering();
  EXPECT_TRUE(gpMain->GetErrorHandler()->ErrorLogged()) << "the user still has to hear of it";

  EXPECT_EQ(heard(), "");
  for (const i32 i : {0, 1}) {
    SCOPED_TRACE(names[i]);
    EXPECT_EQ(entry(names[i], V_K), values[i]);
    EXPECT_EQ(entry(names[i], AP_K), appearances[i]);
    EXPECT_TRUE(CCosDict(appearances[i]).known(N_K));
    ASSERT_TRUE(signature(names[i]));
    EXPECT_TRUE(signature(names[i])->IsSigned());
  }
  EXPECT_EQ(document_->GetDocAuthSig(true), signature("Signature1"));
  EXPECT_EQ(CDocMDPHandler::GetAuthorSig(*document_), values[0]);

  // Cleared before the rendering begins, so there is no signature to keep and the new field must
  // stay empty.
  signature("Signature2")->Clear(1);
  document_->GetDynamicForm().StartDynamicRendering();
  renderAnew("Signature2");
  document_->GetDynamicForm().EndDynamicRendering();
  EXPECT_EQ(entry("Signature2", V_K), CosObj()) << "cleared on purpose";
  close();
}

// Else it would count as certified by a signature that no field shows.
TEST_F(DynamicForms, AreNotCertifiedInAFieldThatGoesMeanwhile) {
  // A lambda can use a static variable without capturing it, which the callback below relies on.
  static std::function<void()> render;
  const Callback<void(_t_PDDoc*, i32, void*)> saved = [](auto...) { render(); };
  hostQuenView_RegisterNotification(kNotifyDidSave, 0, saved, nullptr);
  openInWindow(copy("cairo.pdf"));
  letFieldsComeAndGo();
  make("Approval");
  // Has to be filled before anything is saved, since calling an empty std::function throws. The
  // rendering then takes place when a save is announced, while the signing is still under way.
  render = [&] {
    document_->GetDynamicForm().StartDynamicRendering();
    renderAnew("Approval");
    document_->GetDynamicForm().EndDynamicRendering();
  };
  const CallFromOutside call;
  CVeraneJSCertifyWorkflow certifying(document_, kMDPFillAndSign, false, nullptr);
  ASSERT_TRUE(certifying.PrepareDoc(signature("Approval"), kMDPNotCertified));
  ASSERT_TRUE(
      certifying.PrepareSign(signature("Approval"), nullptr, nullptr, nullptr, nullptr, nullptr, false));
  // The field being signed has been replaced by a namesake without a signature, so signing has to
  // fail with one error and leave the document uncertified.
  EXPECT_FALSE(certifying.BeginSign());
  EXPECT_EQ(gpMain->GetErrorHandler()->NumErrors(), 1u);
  EXPECT_FALSE(document_->IsCertified());
  close();
}
