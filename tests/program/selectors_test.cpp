// The loaded plug-in as other plug-ins and scripts call it: every selector of its two tables that the handler
// and the menus don't use, and the members that the program doesn't.
#include "host/api/coretool.h"
#include "host/api/extra.h"
#include "host/api/support.h"
#include "host/viewer/comparison.h"
#include "tests/support/at_the_window.h"

namespace {

class LoadedSelectors : public AtTheWindow {
 protected:
  // "author" certifies, "reader" is signed after it, "empty" is not.
  LoadedSelectors() {
    gVeranePrivHFT = hostCore_GetFunctionTable(atom("VeranePrivHFT"), 1);
    openFields({"author", "reader", "empty"});
    certifyField("author");
    signField("reader");
  }
  static Atom atom(const char* name) { return hostCore_AtomFromString(name); }
  _t_CosDoc* objects() const { return hostPDModel_DocGetCosDoc(document); }
  CosObj valueOf(const char* name) const { return hostCos_DictGet(field(name), atom("V")); }
  static std::string bytesIn(CosObj string) {
    i32 length = 0;
    const char* const bytes = hostCos_StringValue(string, &length);
    return {bytes, static_cast<size_t>(length)};
  }
  static std::string take(_t_QSTextRec* text) {
    const std::string words = text ? hostQSExtra_TextGetScriptBytes(text, 0) : "";
    hostQSExtra_TextDestroy(text);
    return words;
  }
};

TEST_F(LoadedSelectors, TellOfTheDocumentAndItsSignatures) {
  EXPECT_TRUE(hostVeranePriv_IsDocSigned(document) && hostVeranePriv_DocHasUserSigs(document));
  EXPECT_TRUE(hostVeranePriv_IsDocCertified(document) && hostVeranePriv_DocIsCertified(document));
  EXPECT_EQ(hostVerane_GetDocMDPSetting(document), kMDPComments);
  EXPECT_EQ(hostVerane_GetDocAuthorSignature(document), field("author"));
  EXPECT_EQ(hostVeranePriv_GetSigRev(document, field("reader")), hostVeranePriv_GetNumDocRevs(document));
  EXPECT_TRUE(hostVerane_DocModifiedAfterSig(document, field("author")));
  EXPECT_FALSE(hostVerane_DocModifiedAfterSig(document, field("reader")));
  EXPECT_STREQ(hostVerane_GetUniqueTitle(objects()), "Signature1");

  EXPECT_NE(take(hostVeranePriv_GetToolTipText(document, field("reader"))), "");
  _t_QSTextRec* const spoken = hostQSExtra_TextNew();
  hostVeranePriv_GetAccessibilityString(document, field("reader"), spoken);
  EXPECT_NE(take(spoken), "");
  _t_QSCabinet* const info = hostQSExtra_CabNew();
  hostVeranePriv_FillSigInfo(valueOf("author"), info);
  EXPECT_TRUE(hostQSExtra_CabKnown(info, "mdp"));
  hostQSExtra_CabDestroy(info);

  _t_DetailedModSummary details;
  _t_ModificationSummary counters;
  runScript("this.addAnnot({page: 0, type: 'Square', rect: [0, 0, 9, 9]})");
  ASSERT_TRUE(hostVeranePriv_GetDetailedChangesSummary(document, field("author"), &details, &counters));
  EXPECT_EQ(std::tuple(counters.formFieldsFilledIn, counters.annotsCreated, counters.formFieldsModified),
            std::tuple(1u, 1u, 0u));
  ASSERT_EQ(details.numFields, 1);
  EXPECT_EQ(take(hostQSExtra_TextDup(details.fields[0].name)), "reader");
}

TEST_F(LoadedSelectors, FollowFieldsThatComeAndGo) {
  const auto count = [&] {
    int signatures = 0;
    hostVerane_EnumSignatures(
        document, [](_t_PDDoc*, CosObj, void* counted) -> HostBool { return ++*static_cast<int*>(counted); },
        &signatures);
    return signatures;
  };
  hostVerane_DeletedSigEx(document, field("empty"));
  EXPECT_EQ(count(), 2);
  hostVerane_AddedSigEx(document, field("empty"));
  hostVerane_DeletedSig(document);
  hostVerane_AddedSig(document);
  hostVerane_UpdatePanel(document);
  hostVeranePriv_StartRenderingDynamicDoc(document);
  for (const char* name : {"author", "reader", "empty"})
    hostVeranePriv_AddedSigExEx(document, field(name), name);
  hostVeranePriv_EndRenderingDynamicDoc(document);
  EXPECT_EQ(count(), 3);

  int heard = 0;
  constexpr u32 kDidVerify = 6;
  const i32 id = hostVerane_RegisterObserver(
      kDidVerify, [](VRNotification*, void* times) { ++*static_cast<int*>(times); }, nullptr, &heard);
  hostVerane_KeyDown(field("reader"), view(), '\r', 0);
  hostVerane_UnregisterObserver(kDidVerify, id);
  EXPECT_EQ(verify(field("reader")), kSigValid);
  EXPECT_EQ(heard, 1);
  hostVerane_Draw(field("reader"), view(), 0);
  hostVerane_DoProperties(window, field("reader"));
  hostVeranePriv_BrisvaleShow(objects());

  _t_VeraneHandlerRec ours;
  ours.filterKey = handler;
  hostVerane_UnregisterFilter(&ours);
  sign(field("empty"));
  EXPECT_FALSE(isSigned(field("empty")));
}

TEST_F(LoadedSelectors, GiveEarlierRevisionsAndCompareThem) {
  _t_VRSigRollbackParamsRec asFile{.doc = document, .field = field("author")};
  hostVeranePriv_RollbackToSigEx(&asFile);
  ASSERT_TRUE(asFile.outFile);
  EXPECT_LT(hostVerane_FileGetEOF(asFile.outFile), std::ssize(contents(file)));
  hostQuenSupport_FileClose(asFile.outFile);
  hostVerane_RollbackToSig(document, field("author"));
  _t_PDDoc* const earlier = hostQuenView_DocGetPDDoc(hostQuenView_GetActiveDoc());
  ASSERT_NE(earlier, document);

  // The pages differ by the look of a signature, which is no word of theirs.
  const auto isSame = [] { return std::exchange(host::lastComparison(), {}).value().isSame; };
  const _t_VRComparePagesParamsRec pages{.sensitivity = 1};
  const _t_VRCompareWordsParamsRec words{.fonts = 1};
  EXPECT_TRUE(hostVerane_ComparePages(earlier, document, 0) && !isSame());
  EXPECT_TRUE(hostVerane_ComparePagesEx(earlier, document, &pages) && !isSame());
  EXPECT_TRUE(hostVerane_CompareWords(earlier, document, 0) && isSame());
  EXPECT_TRUE(hostVerane_CompareWordsEx(earlier, document, &words) && isSame());
  for (const auto* recent : {&hostVerane_CompareWordsRecent, &hostVerane_CompareWordsAndFontsRecent}) {
    (*recent)(earlier, document, 0);
    EXPECT_TRUE(isSame());
  }

  _t_VeraneAcquireCompareWordsContextParamsRec params{
      .a = hostQuenView_DocGetPDDoc(hostTest_OpenDoc(TEST_FILES "/cairo.pdf")),
      .b = hostQuenView_DocGetPDDoc(hostTest_OpenDoc(TEST_FILES "/cairo.pdf"))};
  for (auto* context : {hostVeranePriv_AcquireCompareWordsContext(params.a, nullptr, params.b, nullptr),
                        hostVeranePriv_AcquireCompareWordsContextWithParams(&params)}) {
    EXPECT_TRUE(hostVeranePriv_RunCompareWordsContext(context));
    const _t_VeraneCompareWordToken first{params.a, 0, 0};
    EXPECT_EQ(hostVeranePriv_GetMatchingCompareWordsToken(context, &first).document, params.b);
    hostVeranePriv_ReleaseCompareWordsContext(context);
  }
}

TEST_F(LoadedSelectors, DigestAndOverwrite) {
  u32 version = 0, again = 0;
  hostVeranePriv_GetSelectiveHashVersion(&version, &again);
  EXPECT_EQ(version, 0x10002u);
  EXPECT_EQ(bytesIn(hostVeranePriv_SelectiveHash(document, nullptr, nullptr)).size(), 16u);
  EXPECT_NE(bytesIn(hostVeranePriv_ObjHash(valueOf("author"), nullptr, nullptr)),
            bytesIn(hostVeranePriv_ObjHash(valueOf("reader"), nullptr, nullptr)));

  _t_QSFileRec* const saved = hostPDModel_DocGetFile(document);
  const CosObj range = hostCos_NewArray(objects(), 0, 2);
  hostCos_ArrayPut(range, 0, hostCos_NewInteger(objects(), 0, 0));
  hostCos_ArrayPut(range, 1, hostCos_NewInteger(objects(), 0, 4));
  const _t_VeraneOffsetRec beginning{{}, 0, 4};
  hostQuenSupport_FileReopen(saved, kFileRead | kFileWrite);
  EXPECT_TRUE(hostVerane_OverwriteBytes(saved, &beginning, "test"));
  u8 digest[16], back[16];
  char text[35];
  EXPECT_EQ(hostVerane_MD5ByteRange(saved, range, digest), 4);
  hostVerane_ByteToHex(digest, text, sizeof digest);
  EXPECT_STREQ(text, "<098f6bcd4621d373cade4e832627b4f6>");
  hostVerane_HexToByte(text, back, 34);

  _t_VeraneDataParamsRec data{.data = reinterpret_cast<const u8*>("test"), .length = 4};
  ASSERT_EQ(hostVeranePriv_DataDigest(kDigestMD5, &data), 1);
  EXPECT_TRUE(std::equal(back, back + 16, data.digest));
  hostQuenSupport_Free(data.digest);

  // Our handler signs no plain buffers.
  _t_VeraneDataBufferSigNewParamsRec signing{.handlerKey = handler};
  _t_VeraneDataBufferSigValidateParamsRec validating{.handlerKey = handler};
  CVeraneHandler* chosen = nullptr;
  void* state = nullptr;
  EXPECT_LT(hostVeranePriv_DataSigSignNew(&signing, &chosen, &state), 0);
  EXPECT_LT(hostVeranePriv_DataSigSignFinish(chosen, state, &data), 0);
  EXPECT_LT(hostVeranePriv_DataSigValidate(&validating, nullptr), 0);
}

TEST_F(LoadedSelectors, MakeAppearances) {
  const _t_QSFixedRect rect{0, 50 << 16, 200 << 16, 0};
  const _t_QSFixedMatrix same{1 << 16, 0, 0, 1 << 16, 0, 0};
  const CosObj logo = hostVerane_VRAPXObjectFromLogo(objects(), "0 0 9 9 re f", 12, &rect, &rect),
               widget = field("reader");
  _t_VRAPXObjEntryRec entry{.xobject = logo, .rect = rect};
  const _t_VRAPTextEntryRec line{.share = 1 << 16, .text = hostQSExtra_TextFromUns32(7)};
  TextAppearance_t appearance;
  appearance.font = atom("Helv");
  _t_PDPage* const page = hostPDModel_DocAcquirePage(document, 0);
  const CosObj made[] = {
      logo,
      hostVerane_GetStdXObj(objects(), 1),
      hostVerane_CreateStdXObj(objects(), &rect, 1),
      hostVerane_VRAPCreateLayeredStream(objects(), {}, &same, logo, &same, {}, &same, {}, &same, 0, nullptr,
                                         nullptr, nullptr, rect.right, rect.top, 0),
      hostVerane_VRAPXObjectFromXObjListObsolete(objects(), &rect, &entry, &appearance, nullptr, 0),
      hostVerane_VRAPXObjectFromXObjList(objects(), &rect, &entry, &appearance, 0, nullptr, 2),
      hostVerane_VRAPCreateCompositeTextXObj(objects(), &line, &rect, widget, widget),
      hostVeranePriv_BuildFlattenedAnnotStream(objects(), page, &widget, 1, hostCos_NewDict(objects(), 0, 1)),
  };
  for (const CosObj& each : made) EXPECT_EQ(hostCos_ObjGetType(each), kCosStream) << &each - made;
  hostPDModel_PageRelease(page);
  hostQSExtra_TextDestroy(line.text);
}

TEST_F(LoadedSelectors, AndScriptMembersAnswer) {
  EXPECT_EQ(runScript("App.DisablePermEnforcement(); App.EnablePermEnforcement(); "
                      "Security.validateSignaturesOnOpen = false;"
                      "[Security.validateSignaturesOnOpen, this.permStatusReady, typeof "
                      "this.getLegalWarnings(true)].join()"),
            "false,true,object");
  for (const std::string object : {"App", "Security"})
    EXPECT_EQ(
        runScript("try { " + object + ".compareDocuments({}, 'a', 'b') } catch (error) { error.message }"),
        "Feat must be the global object of that name");
}

}  // namespace
