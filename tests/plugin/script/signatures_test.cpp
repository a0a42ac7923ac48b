// What scripts can do with signatures: fields of a real PDF file, and form data that is signed as a whole.
#include "host/api/optional.h"
#include "tests/plugin/script/signature_scripts.h"

namespace {

using namespace std::string_literals;

constexpr char kSigner[] = "oSig: {name: 'Test.Script', uiName: 'Digests'}";

}  // namespace

TEST_F(SignatureScripts, SignValidateAndTellAboutFields) {
  EXPECT_EQ(
      script(
          "var i = reader.signatureInfo(); [i.status, i.statusText, i.date, i.byteRange.length].join('|')"),
      "0|Signature is unsigned||0");
  EXPECT_EQ(script("reader.signatureValidate()"), "0");
  EXPECT_EQ(
      script("var text = this.getField('customer'); [text.signatureValidate(), text.signatureInfo().status]"),
      "-1,-1");
  EXPECT_EQ(script("reader.signatureSign({"s + kSigner + "})"), "true");
  EXPECT_TRUE(handler.params.scriptHandler);
  EXPECT_FALSE(isAnythingOpen());
  EXPECT_EQ(script("reader.signatureSign()"), "14: Field is already signed");

  reopen();
  EXPECT_EQ(script("reader.signatureInfo().status"), "1");
  EXPECT_EQ(script("reader.signatureValidate()"), "4");
  EXPECT_EQ(script("var i = reader.signatureInfo();"
                   "[i.status, i.statusText, i.name, i.handlerName, i.handlerUIName, i.subFilter, i.mdp,"
                   " i.revision, i.numRevisions, i.date.toISOString(), i.verifyDate, i.idValidity,"
                   " i.byteRange.length, i.byteRange[0]].join('|')"),
            "4|Signature is valid|Test Signer|Test.Script|Test.Script|test.md5||1|1|"
            "2024-03-05T11:00:00.000Z||0|4|0");

  // The second one goes into a copy, in which the first one stays valid.
  const std::string copy = folder + "/copy.pdf";
  EXPECT_EQ(script("author.signatureSign({"s + kSigner + ", cDIPath: '" + copy + "'})"), "true");
  reopen();
  EXPECT_EQ(script("author.signatureValidate()"), "0");
  document.close();
  open(copy);
  EXPECT_EQ(script("[author.signatureValidate(), reader.signatureValidate()].join()"), "4,4");
  EXPECT_EQ(script("[reader.signatureInfo().numRevisions, author.signatureInfo().revision].join()"), "2,2");
}

TEST_F(SignatureScripts, Certify) {
  EXPECT_EQ(script("author.signatureSign({"s + kSigner + ", oInfo: {mdp: 'none'}})"),
            "1: Signature Info Property mdp must be allowAll, allowNone, default or defaultAndComments");
  // Other levels need somebody who looks for contents that change by themselves.
  gBrisvalePrivHFT = nullptr;
  EXPECT_EQ(script("author.signatureSign({"s + kSigner + ", oInfo: {mdp: 'default'}})"),
            "14: Brisvale Scrubber Plug-in not available");
  EXPECT_EQ(script("author.signatureSign({"s + kSigner + ", oInfo: {mdp: 'allowNone'}})"), "true");
  EXPECT_TRUE(handler.params.certifying);
  EXPECT_EQ(handler.params.mdpSetting, kMDPNoChanges);
  reopen();
  EXPECT_EQ(script("author.signatureValidate()"), "4");
  EXPECT_EQ(script("author.signatureInfo().mdp"), "allowNone");

  const CCosDict value = hostQuenForm_FieldGetValue(hostQuenForm_DocGetFieldByName(document, "Author"));
  const CCosDict reference = CCosArray(value.get(Reference_K)).get(0);
  CCosDict(reference.get(TransformParams_K)).put(P_K, CCosDoc(value).newInteger(7));
  EXPECT_EQ(script("author.signatureInfo().mdp === ''"), "true")
      << "it certifies, at a level that nobody knows";
}

TEST_F(SignatureScripts, FollowWhatTheAuthorAsksOfAFieldAsLongAsTheyCan) {
  CQSCab seed, certification;
  certification.setInt32("P", kMDPComments);
  seed.putCab("MDP", certification);
  for (const char* name : {"Author", "Reader"}) {
    CPDField* const field = hostQuenForm_DocGetFieldByName(document, name);
    gpMain->GetDoc(document)->FindSigField(hostQuenForm_FieldGetCosObj(field))->SetSigSeedValue(seed);
  }
  EXPECT_EQ(script("author.signatureSign({"s + kSigner + ", oInfo: {mdp: 'allowAll'}})"), "true");
  EXPECT_EQ(handler.params.mdpSetting, kMDPComments);

  // Only the first signature can certify.
  const std::string refusal = script("reader.signatureSign({"s + kSigner + ", oInfo: {mdp: 'default'}})");
  EXPECT_NE(refusal.find("Cannot certify a signed document"), refusal.npos) << refusal;
  EXPECT_EQ(script("reader.signatureSign({"s + kSigner + "})"), "true");
  EXPECT_FALSE(handler.params.certifying);
}

TEST_F(SignatureScripts, RefuseWhatTheyMayNotDo) {
  const std::string sign = "reader.signatureSign({"s + kSigner + "})";
  const auto beginningOf = [&](const std::string& answer) { return answer.substr(0, answer.find(' ', 4)); };
  EXPECT_EQ(beginningOf(script(sign, "Doc", "Open")), "11: Only");
  EXPECT_EQ(beginningOf(script("reader.signatureSign({oSig: {name: 'Nobody'}})")), "1: oSig");
  EXPECT_EQ(beginningOf(script("reader.signatureSign({"s + kSigner + ", cDIPath: '/nowhere/at/all.pdf'})")),
            "11: cDIPath");
  EXPECT_EQ(script("var gone = this.addField('Gone', 'signature', 0, [0, 0, 0, 0]);"
                   "this.removeField('Gone'); gone.signatureSign()")
                .substr(0, 4),
            "13: ");
  // What a document puts into the way of a privileged script has no privileges itself.
  EXPECT_EQ(script("Object.defineProperty(author, 'type', {get: function () {"
                   "  try { reader.signatureSign() } catch (error) { found = error.code }"
                   "  return 'signature' }}); author.signatureInfo(); found"),
            "11");
  gpMain->GetPrefs()->setBool("Verane:AllowInvisibleSig", false);
  EXPECT_EQ(script("this.addField('Hidden', 'signature', 0, [0, 0, 0, 0]).signatureSign({"s + kSigner + "})"),
            "14: Creation of invisible signatures is not permitted");

  // A handler that gives up says why, and the field stays unsigned.
  CQSText reason;
  reason.set("No key today");
  handler.errorText = reason;
  handler.reach = TestHandler::kNewData;
  EXPECT_NE(script(sign).find("14: No key today"), std::string::npos);
  EXPECT_EQ(script("reader.signatureValidate()"), "0");
  handler.errorText = nullptr;
  handler.reach = TestHandler::kEverything;

  EXPECT_EQ(script(sign), "true");
  EXPECT_EQ(beginningOf(script("reader.signatureValidate({oSig: {name: 'Nobody', uiName: 'N'}})")),
            "1: oSig");
  EXPECT_EQ(beginningOf(script("reader.signatureValidate({oSig: {oSecHdlr: {name: 'Test.Script'}}})")),
            "1: oSig:oSecHdlr");
  EXPECT_EQ(script("reader.signatureValidate({oSig: {oSecHdlr: {name: 'Test.Script', uiName: 'D'}}})"), "4");

  hostVerane_UnregisterFilter(&record);
  EXPECT_EQ(script("reader.signatureValidate()"), "14: No security handler found");
  EXPECT_EQ(script("reader.signatureValidate({oSig: {bAltSecHdlr: true}})").substr(0, 9), "14: oSig ");
}

// --- form data ---

namespace {

_t_VeraneCosDocSigParamsRec asked;
std::string reasonGiven;
i32 answerOfHandler = 1;

i32 signData(_t_VeraneCosDocSigParamsRec* params) {
  asked = *params;
  const CQSCabRef info = params->info;
  reasonGiven = info.getText("reason") ? CQSText(info.getText("reason")).getString() : "";
  if (answerOfHandler != 1) return answerOfHandler;
  const CCosDoc document = params->fdf;
  const CCosDict signature = document.newDict(3);
  signature.put(Filter_K, document.newName(params->handlerKey));
  signature.put(Contents_K, document.newString("sealed"));
  signature.put(M_K, document.newString("D:20041305"));  // no such month
  CCosDict(document.getRoot()).put(Sig_K, signature);
  return 1;
}

i32 validateData(_t_VeraneCosDocSigParamsRec*, _t_QSCabinet* info) {
  CQSText reason;
  reason.set("The seal is broken.");
  CQSCabRef(info).putText("statusText", std::move(reason));
  CQSCabRef(info).setInt32("status", kSigValid);
  if (answerOfHandler == -7) throw HostError{0x40000007};
  return answerOfHandler;
}

}  // namespace

TEST_F(PluginScripts, SignValidateAndClearFormData) {
  _t_VeraneHandlerRec record;
  record.uiName = "Data";
  record.filterKey = hostCore_AtomFromString("Test.Data");
  record.alias = hostCore_AtomFromString("Test.Form");
  record.CosDocSigSign = signData;
  record.CosDocSigValidate = validateData;
  record.GetBoolProperty = [](Atom, i32) -> HostBool { return 1; };
  hostVerane_RegisterFilter(0, &record);
  CPrivateCosDoc data;
  data.create();
  global("fdf") = CJV::Object::own(hostTest_MakeFDF(data));

  EXPECT_EQ(run("[fdf.isSigned, fdf.signatureValidate().status].join()"), "false,0");
  EXPECT_EQ(run("fdf.signatureSign({oSig: {name: 'Test.Data'}})", nullptr, "Doc", "Open").substr(0, 4),
            "11: ");
  EXPECT_EQ(run("fdf.signatureSign()").substr(0, 7), "1: oSig");
  answerOfHandler = -1;
  EXPECT_EQ(run("fdf.signatureSign({oSig: {name: 'Test.Data'}})"), "14: Parameter error");
  answerOfHandler = 0;
  EXPECT_EQ(run("fdf.signatureSign({oSig: {name: 'Test.Data'}})"), "false");
  answerOfHandler = 1;
  EXPECT_EQ(run("fdf.signatureSign({oSig: {name: 'Test.Form'}, oInfo: {reason: 'Sent'}, nUI: 2})"), "true");
  EXPECT_EQ(std::tuple(reasonGiven, asked.ui, asked.handlerKey), std::tuple("Sent"s, 2, record.alias));
  EXPECT_EQ(run("fdf.signatureSign({oSig: {name: 'Test.Data'}})"), "14: Data file is already signed");

  EXPECT_EQ(run("var i = fdf.signatureValidate(); [fdf.isSigned, i.status, i.handlerUIName, i.date].join()"),
            "true,4,Data,");
  answerOfHandler = -2;
  EXPECT_EQ(run("fdf.signatureValidate()"), "14: The seal is broken.");
  answerOfHandler = -7;
  EXPECT_NE(run("fdf.signatureValidate()").find("14: This signature could not be verified."),
            std::string::npos);
  EXPECT_EQ(run("[fdf.signatureClear(), fdf.signatureClear(), fdf.isSigned].join()"), "true,true,false");

  data.close();
  EXPECT_EQ(run("fdf.signatureValidate()").substr(0, 4), "13: ");
}

// An error of the host ends the script and leaves it as it is, unless the script catches it.
TEST_F(SignatureScripts, PassErrorsOfTheHostOnAndLeaveNothingOpen) {
  script("field = reader");
  static Callback<CosObj(CPDField*)> real;
  real =
      hostTest_Replace(hostQuenForm_FieldGetCosObj, [](CPDField*) -> CosObj { throw HostError{0x40000008}; });
  EXPECT_EQ(run("try { field.signatureInfo() } catch (error) { error.code }"), "14");
  EXPECT_EQ(codeOf([] { run("field.signatureInfo()"); }), 0x40000008);
  hostTest_Replace(hostQuenForm_FieldGetCosObj, real);

  EXPECT_FALSE(isAnythingOpen());
  EXPECT_EQ(run("field.signatureInfo().status"), "0");
}
