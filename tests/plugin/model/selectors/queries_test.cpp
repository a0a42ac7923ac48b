#include <functional>

#include "host/api/pdmodel.h"
#include "tests/plugin/model/selectors/fixture.h"

namespace {

using Names = std::vector<std::string>;

const std::string kSigned =
    "<</Type/Annot/Subtype/Widget/FT/Sig/F 4/P 3 0 R/T(Signed)/Rect[50 700 150 750]/V<</Type/Sig"
    "/Filter/Test.Digest/SubFilter/test.md5/Name(Ann)/Reason(I agree)/Location(Here)/ContactInfo(ann@here)"
    "/ByteRange[0 10 20 10]/Contents<00>/Changes[3(x)2]/Prop_Build<</App<</Name/Pen>>>>>>>>";

}  // namespace

// What the forms layer tells about: nested fields, types that are inherited, widgets that stand apart, and
// files that lead in circles.
TEST_F(SelectorsTest, KnowTheSignatureFieldsOfAnyForm) {
  open(write("10 0 R 12 0 R 14 0 R 16 0 R 17 0 R 18 0 R",
             {emptyField("Plain", 50), "<</Type/Annot/Subtype/Widget/Parent 14 0 R/Rect[200 700 250 750]>>",
              "<</FT/Sig/T(Above)/Kids[13 0 R]>>", "<</T(Below)/Parent 12 0 R>>",
              "<</FT/Sig/T(Apart)/Kids[11 0 R 15 0 R]>>",
              "<</Type/Annot/Subtype/Widget/Parent 14 0 R/Rect[300 700 350 750]>>",
              "<</T(Circle)/Kids[16 0 R 12 0 R]>>", "<</FT(Sig)/T(Wrong)>>", "<</FT/Tx/T(Signature1)>>"}));
  const Names all{"Above.Below", "Apart", "Plain"};
  EXPECT_EQ(signatures(), all);
  hostVerane_EnumSignatures(document, nullptr, nullptr);
  EXPECT_STREQ(hostVerane_GetUniqueTitle(hostPDModel_DocGetCosDoc(document)), "Signature2");

  static std::string heard;
  const auto hear = [](VRNotification* notification, void*) { heard += std::to_string(notification->type); };
  const i32 observer = hostVerane_RegisterObserver(kSigFieldAdded, hear, nullptr, nullptr);
  hostVerane_RegisterObserver(kSigFieldDeleted, hear, nullptr, nullptr);
  for (const char* name : {"Above.Below", "Apart", "Plain"}) hostVerane_DeletedSigEx(document, field(name));
  EXPECT_EQ(signatures(), Names());
  EXPECT_EQ(heard, "111");
  hostVerane_AddedSigEx(document, field("Apart"));
  hostVerane_AddedSigEx(document, field("Signature1"));
  hostVerane_AddedSigEx(document, field("Wrong"));
  EXPECT_EQ(signatures(), Names{"Apart"});
  EXPECT_EQ(heard, "1110");
  EXPECT_EQ(hostVerane_UnregisterObserver(kSigFieldAdded, observer), 1);

  hostVerane_AddedSig(document);
  EXPECT_EQ(signatures(), all);
  close();
}

TEST_F(SelectorsTest, SayWhatASignatureSaysAboutItself) {
  const TestHandler handler;
  open(write("10 0 R 11 0 R", {kSigned, emptyField("Empty", 300)}));
  const auto spoken = [&](const char* name) {
    const CQSText text;
    hostVeranePriv_GetAccessibilityString(document, field(name), text);
    return utf8(text);
  };
  EXPECT_EQ(spoken("Signed"), "Signed by Ann Reason: I agree Location: Here");
  EXPECT_EQ(spoken("Empty"), "Signature is unsigned");
  EXPECT_FALSE(CQSText::own(hostVeranePriv_GetToolTipText(document, field("Signed"))).isEmpty());
  EXPECT_EQ(hostVeranePriv_GetToolTipText(document, field("Empty")), nullptr);

  const CQSCab info;
  hostVeranePriv_FillSigInfo(CCosDict(field("Signed")).get(V_K), info);
  std::string entries;
  info.enumerate([&](const char* key, CabinetType type) {
    entries += std::string(key) + "=";
    if (type == kCabText) entries += utf8(info.getText(key));
    if (type == kCabInt) entries += std::to_string(info.getInt32(key, -1));
    entries += "; ";
    return true;
  });
  EXPECT_EQ(entries,
            "name=Ann; location=Here; reason=I agree; handlerName=Test.Digest; handlerUIName=Test.Digest; "
            "handlerUserName=Test.Digest; subFilter=test.md5; contactInfo=ann@here; buildInfo=; "
            "numPagesAltered=3; numFieldsFilledIn=2; ");
  close();
}

TEST_F(SelectorsTest, ListContentsThatTheAuthorVouchedFor) {
  const struct {
    const char* catalog;
    const char* alert;
  } cases[] = {
      {"/Legal<</JavaScriptActions 2/Attestation(Trust me)/LaunchActions 1>>",
       "\n detected 2 JavaScriptActions in the document.\n detected 1 LaunchActions in the document."},
      {"", "There was no content detected in this document that could compromise its integrity."}};
  for (const auto& each : cases) {
    const std::string path = write("", {}, each.catalog);
    open(path);
    CPrivateCosDoc objectsAlone;
    objectsAlone.open(CQSPathName(path.c_str()), nullptr);
    for (_t_CosDoc* const objects :
         {hostPDModel_DocGetCosDoc(document), static_cast<_t_CosDoc*>(objectsAlone)}) {
      hostTest_Reset();
      hostVeranePriv_BrisvaleShow(objects);
      ASSERT_FALSE(hostTest_Log().empty());
      EXPECT_EQ(hostTest_Log().back(), std::string("alert 3: ") + each.alert + " <*&OK>");
    }
    close();
  }
}

TEST_F(SelectorsTest, FindSomebodyWhoSignsBytes) {
  _t_VeraneHandlerRec record;
  record.uiName = "Bytes";
  record.filterKey = hostCore_AtomFromString("Bytes");
  record.DataBufferSigSignNew = [](_t_VeraneDataBufferSigNewParamsRec* params, void** data) {
    *data = params;
    return 5;
  };
  record.DataBufferSigSignFinish = [](void*, _t_VeraneDataParamsRec*) { return 6; };
  record.DataBufferSigValidate = [](_t_VeraneDataBufferSigValidateParamsRec*, _t_QSCabinet*) { return 7; };
  hostVerane_RegisterFilter(0, &record);
  const TestHandler other;

  const CQSText error;
  CVeraneHandler* chosen = nullptr;
  void* data = nullptr;
  const auto begin = [&](const char* handler, i32 ui) {
    _t_VeraneDataBufferSigNewParamsRec params;
    params.handlerKey = hostCore_AtomFromString(handler);
    params.ui = ui;
    params.errorText = error;
    return hostVeranePriv_DataSigSignNew(&params, &chosen, &data);
  };
  EXPECT_EQ(hostVeranePriv_DataSigSignNew(nullptr, &chosen, &data), -1);
  EXPECT_EQ(begin("Bytes", 0), -2);
  EXPECT_EQ(utf8(error), "Operation requires UI");
  EXPECT_EQ(begin("Test.Digest", 1), -2);
  EXPECT_EQ(utf8(error), "No handlers could be found for signing this document.");
  EXPECT_EQ(begin("Bytes", 1), 5);
  EXPECT_EQ(hostVeranePriv_DataSigSignFinish(chosen, data, nullptr), 6);
  EXPECT_EQ(hostVeranePriv_DataSigSignFinish(chosen, nullptr, nullptr), -1);

  _t_VeraneDataBufferSigValidateParamsRec params;
  params.handlerKey = record.filterKey;
  params.errorText = error;
  EXPECT_EQ(hostVeranePriv_DataSigValidate(&params, nullptr), -1);
  params.required = &params;
  EXPECT_EQ(hostVeranePriv_DataSigValidate(&params, nullptr), 7);

  hostVerane_UnregisterFilter(&record);
  EXPECT_EQ(hostVeranePriv_DataSigSignFinish(chosen, data, nullptr), -1) << "gone meanwhile";
  EXPECT_EQ(hostVeranePriv_DataSigValidate(&params, nullptr), -2);
  EXPECT_EQ(utf8(error), "No handlers could be found to validate this signature.");
}

// Handlers must not hear of it again either: nobody would tell them that it is closed.
TEST_F(SelectorsTest, KnowNothingOfAClosedDocument) {
  static int opened = 0;
  _t_VeraneHandlerRec listening = TestHandler::record("Listening");
  listening.DocOpen = [](_t_PDDoc*) { ++opened; };
  hostVerane_RegisterFilter(0, &listening);
  open(write("10 0 R", {kSigned}));
  const CosObj gone = field("Signed"), value = CCosDict(gone).get(V_K), null;
  _t_CosDoc* const objects = hostPDModel_DocGetCosDoc(document);
  close();
  opened = 0;

  const auto sign = [&] { return hostVerane_SignDoc(document, null, listening.filterKey), true; };
  const auto enumerate = [&] {
    hostVerane_EnumSignatures(
        document, [](_t_PDDoc*, CosObj, void*) -> HostBool { throw HostError{}; }, nullptr);
    return true;
  };
  const auto rollBack = [&] {
    _t_VRSigRollbackParamsRec params{.doc = document, .field = gone};
    hostVeranePriv_RollbackToSigEx(&params);
    return !params.outFile && !params.outDoc;
  };
  const auto summarise = [&] {
    _t_DetailedModSummary details;
    _t_ModificationSummary counters;
    return !hostVeranePriv_GetDetailedChangesSummary(document, gone, &details, &counters);
  };
  const auto makeReference = [&] {
    _t_VRSigRefDictParamsRec params;
    params.doc = objects;
    params.sigDict = value;
    params.method = DocMDP_K;
    return hostVerane_NewSigRefDict(&params, nullptr) <= 0;
  };
  const _t_QSFixedRect rect{0, 10 << 16, 10 << 16, 0};
  const CQSText text;
  const struct {
    const char* name;
    std::function<bool()> isAsPromised;
  } selectors[] = {
      {"SignDoc", sign},
      {"GetStdXObj", [&] { return hostVerane_GetStdXObj(objects, kXObjUnknown) == null; }},
      {"GetUniqueTitle", [&] { return hostVerane_GetUniqueTitle(objects) != nullptr; }},
      {"DeletedSig", [&] { return hostVerane_DeletedSig(document), true; }},
      {"AddedSig", [&] { return hostVerane_AddedSig(document), true; }},
      {"ComparePages", [&] { return !hostVerane_ComparePages(document, document, 0); }},
      {"CompareWords", [&] { return !hostVerane_CompareWords(document, document, 0); }},
      {"DoProperties", [&] { return hostVerane_DoProperties(window, gone), true; }},
      {"EnumSignatures", enumerate},
      {"DocModifiedAfterSig", [&] { return !hostVerane_DocModifiedAfterSig(document, gone); }},
      {"CreateStdXObj", [&] { return hostVerane_CreateStdXObj(objects, &rect, kXObjUnknown) == null; }},
      {"VRAPXObjectFromLogo",
       [&] { return hostVerane_VRAPXObjectFromLogo(objects, "f", 1, &rect, &rect) == null; }},
      {"DeletedSigEx", [&] { return hostVerane_DeletedSigEx(document, gone), true; }},
      {"AddedSigEx", [&] { return hostVerane_AddedSigEx(document, gone), true; }},
      {"NewSigRefDict", makeReference},
      {"VerifySigRefDict", [&] { return hostVerane_VerifySigRefDict(DocMDP_K, value, null, nullptr) <= 0; }},
      {"IsSigSigned", [&] { return !hostVerane_IsSigSigned(document, gone); }},
      {"GetDocAuthorSignature", [&] { return hostVerane_GetDocAuthorSignature(document) == null; }},
      {"VerifySig", [&] { return hostVerane_VerifySig(document, gone, 0) == kSigNotValidated; }},
      {"ClearSig", [&] { return hostVerane_ClearSig(document, gone), true; }},
      {"GetDocMDPSetting", [&] { return hostVerane_GetDocMDPSetting(document) == kMDPNotCertified; }},
      {"SelectiveHash", [&] { return hostVeranePriv_SelectiveHash(document, nullptr, nullptr) == null; }},
      {"ObjHash", [&] { return hostVeranePriv_ObjHash(gone, nullptr, nullptr) == null; }},
      {"BrisvaleShow", [&] { return hostVeranePriv_BrisvaleShow(objects), true; }},
      {"GetNumDocRevs", [&] { return hostVeranePriv_GetNumDocRevs(document) == -1; }},
      {"GetSigRev", [&] { return hostVeranePriv_GetSigRev(document, gone) == -1; }},
      {"GetToolTipText", [&] { return !hostVeranePriv_GetToolTipText(document, gone); }},
      {"DocIsCertified", [&] { return !hostVeranePriv_DocIsCertified(document); }},
      {"GetDetailedChangesSummary", summarise},
      {"StartRenderingDynamicDoc", [&] { return hostVeranePriv_StartRenderingDynamicDoc(document), true; }},
      {"EndRenderingDynamicDoc", [&] { return hostVeranePriv_EndRenderingDynamicDoc(document), true; }},
      {"IsDocSigned", [&] { return !hostVeranePriv_IsDocSigned(document); }},
      {"IsDocCertified", [&] { return !hostVeranePriv_IsDocCertified(document); }},
      {"GetAccessibilityString",
       [&] { return hostVeranePriv_GetAccessibilityString(document, gone, text), true; }},
      {"DocHasUserSigs", [&] { return !hostVeranePriv_DocHasUserSigs(document); }},
      {"RollbackToSigEx", rollBack},
  };
  for (const auto& [name, isAsPromised] : selectors) {
    try {
      EXPECT_TRUE(isAsPromised()) << name;
    } catch (const HostError& error) {
      ADD_FAILURE() << name << " raises " << std::hex << error.code;
    }
  }
  EXPECT_EQ(opened, 0);
}

TEST_F(SelectorsTest, CompareNothingWithoutTwoDocuments) {
  open(write("", {}));
  EXPECT_EQ(hostVerane_ComparePagesEx(document, document, nullptr), 0);
  EXPECT_EQ(hostVerane_CompareWordsEx(document, document, nullptr), 0);
  EXPECT_EQ(hostVeranePriv_AcquireCompareWordsContextWithParams(nullptr), nullptr);
  EXPECT_EQ(hostVeranePriv_RunCompareWordsContext(nullptr), 0);
  EXPECT_EQ(hostVeranePriv_GetMatchingCompareWordsToken(nullptr, nullptr).document, nullptr);
  hostVeranePriv_ReleaseCompareWordsContext(nullptr);
  close();
}
