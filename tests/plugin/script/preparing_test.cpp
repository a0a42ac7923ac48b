// Scripts prepare a form for its signers: seed values, locks, flattened pages, and what they are refused.
#include "host/api/optional.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/smart_page.h"
#include "tests/plugin/script/signature_scripts.h"

namespace {

class PreparingScripts : public SignatureScripts {
 protected:
  CCosDict author() const {
    return hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(document, "Author"));
  }
  CCosDoc objects() const { return document.getCosDoc(); }
  std::string seedValue() { return script("JSON.stringify(author.signatureGetSeedValue())"); }
  std::string lock() { return script("JSON.stringify(author.getLock())"); }
  i32 annotationsOn(i32 page) const {
    return hostPDModel_PageGetAnnotCount(CSmartPDPage(document.acquirePage(page)));
  }
};

}  // namespace

TEST_F(PreparingScripts, SetReadAndClearSeedValues) {
  EXPECT_EQ(seedValue(), "null");
  script(
      "author.signatureSetSeedValue({filter: 'Test.Script', subFilter: ['a.b'], version: 2, flags: 9,"
      " reasons: ['Gepr\\u00FCft', '', new String('Seen')], legalAttestations: ['Fine'], mdp: 'default'})");
  document.save(kSaveWhole);
  reopen();
  EXPECT_EQ(script("var s = author.signatureGetSeedValue();"
                   "[s.filter, s.subFilter, s.version, s.flags, s.reasons, s.legalAttestations, s.mdp, "
                   "s.MDP].join('|')"),
            "Test.Script|a.b|2|9|Geprüft,,Seen|Fine|default|");
  const std::string before = seedValue();
  script("author.signatureSetSeedValue(author.signatureGetSeedValue())");
  EXPECT_EQ(seedValue(), before);

  const CCosDict stored = author().get(SV_K);
  EXPECT_FALSE(stored.known(LegalAttestations_K));
  const Atom standard = hostCore_AtomFromString("LegalAttestation");
  stored.put(LegalAttestations_K, hostCos_ObjCopy(stored.get(standard), objects(), 0));
  stored.remove(standard);
  CCosDict(stored.get(MDP_K)).put(P_K, objects().newInteger(-1));
  document.save(kSaveWhole);
  reopen();
  EXPECT_EQ(script("var s = author.signatureGetSeedValue(); [s.legalAttestations, s.mdp, s.MDP.P].join()"),
            "Fine,,-1");

  script("author.signatureSetSeedValue({subFilter: [], reasons: [], legalAttestations: [], flags: 0})");
  EXPECT_EQ(seedValue(), R"({"flags":0,"Type":"SV"})");
  script("author.signatureSetSeedValue({})");
  EXPECT_NE(seedValue(), "null");
  script("author.signatureSetSeedValue()");
  EXPECT_EQ(seedValue(), "null");
  script("author.signatureSetSeedValue({reasons: ['Seen']}); author.signatureSetSeedValue({reasons: []})");
  EXPECT_EQ(seedValue(), "null") << "any reason will do";
}

TEST_F(PreparingScripts, LetHandlersHaveTheirPartInSeedValues) {
  static const char* refusal = nullptr;
  static const auto answer = [](_t_QSTextRec* reason) -> HostBool {
    if (refusal) hostQSExtra_TextCopy(reason, CQSText::own(hostQSExtra_TextFromPdfString(refusal)));
    return !refusal;
  };
  _t_VeraneHandlerRec other = TestHandler::record("Test.Seeds");
  other.GetSigSeedValue = [](auto... arguments) {
    if (const CJV::Object seed = std::get<_s_JVObjectRec*>(std::tuple(arguments...))) seed["own"] = true;
    return answer(std::get<_t_QSTextRec*>(std::tuple(arguments...)));
  };
  other.SetSigSeedValue = [](auto... arguments) {
    return answer(std::get<_t_QSTextRec*>(std::tuple(arguments...)));
  };
  hostVerane_RegisterFilter(0, &other);

  EXPECT_EQ(seedValue(), "null");
  EXPECT_EQ(script("author.signatureSetSeedValue({flags: 1}); author.signatureGetSeedValue().own"), "true");
  EXPECT_EQ(script("author.signatureSetSeedValue({own: 1})"), "undefined") << "nothing but a handler's part";
  refusal = "";
  EXPECT_EQ(seedValue(), "14: Unknown error retrieving seed value");
  EXPECT_EQ(script("author.signatureSetSeedValue({})"), "1: Unknown error parsing args");
  refusal = "Not with me";
  EXPECT_EQ(script("author.signatureSetSeedValue({flags: 2})"), "1: Not with me");
  EXPECT_EQ(script("author.signatureSetSeedValue()"), "undefined") << "nobody is asked";
}

TEST_F(PreparingScripts, SetAndReadLocks) {
  EXPECT_EQ(lock(), "null");
  EXPECT_EQ(script("author.setLock({action: 'All', fields: [1]})"), "true");
  EXPECT_EQ(lock(), R"({"action":"All"})");
  EXPECT_EQ(script("author.setLock('Exclude', ['customer', 'Reader'])"), "true");
  EXPECT_EQ(script("author.setLock('Include', ['missing'])"), "false");
  EXPECT_FALSE(gpMain->GetErrorHandler()->ErrorLogged());
  EXPECT_EQ(lock(), R"({"action":"Exclude","fields":["customer","Reader"]})");
}

TEST_F(PreparingScripts, AreRefusedAndWriteNothing) {
  const struct {
    const char* call;
    std::string refusal;  // the beginning
    const char* event = "Console";
  } cases[] = {
      {"author.signatureSetSeedValue({flags: 1})", "11: ", "Doc"},
      {"author.setLock('All')", "11: ", "Doc"},
      {"this.flattenPages()", "11: ", "Doc"},
      {"Security.validateSignaturesOnOpen = false", "11: ", "Doc"},

      {"author.signatureSetSeedValue({flags: 1, reasons: [1]})", "1: reasons"},
      {"author.signatureSetSeedValue({reasons: ['a', , 'c']})", "1: reasons"},
      {"author.signatureSetSeedValue({reasons: {0: 'a', length: 1}})", "1: reasons"},
      {"author.signatureSetSeedValue({reasons: Object.defineProperty([], 0, {get: function () { throw 1 "
       "}})})",
       "1: reasons"},
      {"author.signatureSetSeedValue({subFilter: [{}]})", "1: subFilter"},
      {"author.signatureSetSeedValue({legalAttestations: [new Date()]})", "1: legalAttestations"},
      {"author.signatureSetSeedValue({flags: 1, mdp: 'none'})", "1: Seed value Property mdp"},
      {"author.signatureSetSeedValue({flags: 1, reason: ['a']})", "1: reason is no argument"},
      {"author.signatureSetSeedValue({reason: ['a']})", "1: reason is no argument"},
      {"author.signatureSetSeedValue({flags: 'many'})", "1: flags must be a number"},
      {"author.setLock('include', [])", "1: action"},
      {"author.setLock('Include')", "1: fields"},
      {"author.setLock('Include', [1])", "1: fields"},
      {"this.getField('customer').getLock()", "14: Not a valid signature field"},
      {"this.getField('customer').signatureGetSeedValue()", "14: Not a valid signature field"},
      {"this.flattenPages({nStart: 9})", "1: nStart"},
      {"this.flattenPages(0, -1)", "1: nEnd"},
      {"this.flattenPages({nNonPrint: 3})", "1: nNonPrint"},

      // What was checked at first holds no more when the arguments have been read.
      {"reader.setLock({get action() { doc.removeField('Reader'); return 'All' }})", "13: "},
      {"author.signatureSetSeedValue({get flags() { sign(author); return 1 }})",
       "1: Cannot apply seed value to signed sig fields"},
      {"author.setLock({get action() { sign(author); return 'All' }})", "14: Field is already signed"},
      {"author.setLock('Include', Object.defineProperty([], 0, {get: function () { sign(reader); return "
       "'customer' }}))",
       "14: Document is already signed"},
  };
  const std::string blank = bytesOf(folder + "/form.pdf");
  const i32 annotations = annotationsOn(0);
  for (const auto& [call, refusal, event] : cases) {
    SCOPED_TRACE(call);
    script("doc = this; sign = function (field) { field.signatureSign({oSig: {name: 'Test.Script'}}) }");
    EXPECT_EQ(script(call, event, event[0] == 'D' ? "Open" : "Exec").substr(0, refusal.size()), refusal);
    EXPECT_FALSE(author().known(SV_K) || author().known(Lock_K));
    EXPECT_GE(annotationsOn(0), annotations - 1);
    EXPECT_FALSE(isAnythingOpen());
    document.close();
    std::ofstream(folder + "/form.pdf", std::ios::binary) << blank;
    open(folder + "/form.pdf");
  }

  hostTest_RefusePermission(document, 7, 4);
  hostTest_RefusePermission(document, 8, 4);
  hostTest_RefusePermission(document, 6, 3);
  for (const char* call :
       {"author.signatureSetSeedValue({})", "author.setLock('All')", "this.flattenPages()"})
    EXPECT_EQ(script(call).substr(0, 4), "11: ") << call;
}

TEST_F(PreparingScripts, FlattenThePagesThatTheyName) {
  for (const i32 page : {0, 1})
    hostPDModel_PageRelease(document.createPage(page, {0, 99 << 16, 99 << 16, 0}));
  script(
      "for (var page = 1; page < 3; ++page) this.addAnnot({type: 'Square', page: page, rect: [0, 0, 9, 9]})");
  script("this.flattenPages({nStart: 1})");
  EXPECT_TRUE(annotationsOn(0) > 0 && annotationsOn(1) == 0 && annotationsOn(2) == 1);

  const CCosDict look = objects().newStream(CQSStm(""));
  look.put(Matrix_K, objects().newArray(0));
  CCosDict(PICosDictEnsure(author(), AP_K)).put(N_K, look);
  EXPECT_EQ(script("this.flattenPages()"),
            "14: The field Author on page 1 can't be flattened: what it shows is damaged.");
  author().remove(AP_K);
  EXPECT_EQ(script("this.flattenPages()"), "undefined");
  EXPECT_EQ(annotationsOn(0) + annotationsOn(2), 0);
}

TEST_F(PreparingScripts, ReadLegalWarningsAndSettings) {
  EXPECT_EQ(script("[this.permStatusReady, typeof this.getLegalWarnings()].join()", "Doc", "Open"),
            "true,undefined");
  CCosDict(PICosDictEnsure(objects().getRoot(), Legal_K)).put(Attestation_K, objects().newString("Harmless"));
  EXPECT_EQ(script("JSON.stringify(this.getLegalWarnings())"), R"({"Attestation":"Harmless"})");
  EXPECT_EQ(script("this.getLegalWarnings(true).NonEmbeddedFonts > 0"), "true");
  gBrisvalePrivHFT = nullptr;
  EXPECT_EQ(script("this.getLegalWarnings(true)"), "14: Brisvale Scrubber Plug-in not available");

  EXPECT_EQ(run("Security.validateSignaturesOnOpen"), "true");
  run("Security.validateSignaturesOnOpen = 0");
  EXPECT_FALSE(gpMain->GetPrefs()->getBool("Verane:ValidateOnOpen", true));
}

TEST_F(PreparingScripts, SwitchEnforcementOffOnlyWhereThatIsUnlocked) {
  ASSERT_EQ(script("author.signatureSign({oSig: {name: 'Test.Script'}, oInfo: {mdp: 'default'}})"), "true");
  reopen();
  const auto mayChangePages = [&] { return document.permRequest(2, 4) == 0; };
  EXPECT_EQ(script("App.DisablePermEnforcement()", "Doc", "Open"), "undefined");
  EXPECT_EQ(script("App.DisablePermEnforcement(); this.flattenPages()").substr(0, 4), "11: ");

  hostTest_SetTable("FeatHFT", 1, 1);
  gFeatHFT = hostCore_GetFunctionTable(hostCore_AtomFromString("FeatHFT"), 1);
  hostTest_Replace(hostFeat_TestFeaturesEnabled, []() -> HostBool { return 1; });
  EXPECT_EQ(script("App.DisablePermEnforcement()", "Doc", "Open").substr(0, 4), "11: ");
  EXPECT_FALSE(mayChangePages());
  script("App.DisablePermEnforcement()");
  EXPECT_TRUE(mayChangePages());
  script("App.EnablePermEnforcement()", "Doc", "Open");
  EXPECT_FALSE(mayChangePages());
}
