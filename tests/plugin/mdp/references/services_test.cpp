// What the handlers of references have at hand besides their steps.
#include "plugin/mdp/references/annotation_names.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/modanalysis/objects/names.h"
#include "tests/plugin/mdp/small_document.h"

using ReferenceServices = SmallDocument;
using modanalysis::GetNM;

// The tests build small documents or bare values, hand them to one service and check what it
// returns, changes or throws. Those on files go through SmallDocument and rely on its object
// numbers. No test needs another to have run, but inside one the changes add up, as when object 15
// gets three names in turn.
TEST_F(ReferenceServices, NameTheAnnotationsThatNeedIt) {
  open(everyPart());
  object(15).put(NM_K, objects().newString(""));
  EnsureUniqueAnnotsIDs(document);
  EXPECT_EQ(GetNM(object(6)), text("z"));
  // Widgets and popups get no name. The empty one of object 15 counts as missing and is replaced,
  // like the absent one of object 20.
  for (const u32 widgetOrPopup : {8, 11, 19}) EXPECT_FALSE(object(widgetOrPopup).known(NM_K));
  const CCosDict onTemplate = CCosArray(object(16).get(Annots_K)).get(0);
  for (const CCosDict named : {object(15), object(20), onTemplate}) EXPECT_EQ(GetNM(named).charLen(), 36);
  EXPECT_NE(GetNM(object(15)), GetNM(object(20)));

  // A PDF name in place of a string reads as empty, though the entry is there.
  object(15).put(NM_K, objects().newName(Popup_K));
  EXPECT_TRUE(GetNM(object(15)).isEmpty());
  object(15).put(NM_K, objects().newString(std::string(5000, 'x')));
  EXPECT_THROW(EnsureUniqueAnnotsIDs(document), HostError);
}

TEST_F(ReferenceServices, ReadOnlyHexadecimalStringsFromTheFile) {
  // An unset result means refused. The brackets count towards the length, so the first text needs
  // 6 and fails with 5, while a length beyond the end does no harm. An odd digit isn't filled up
  // with 0 as in ordinary PDF strings.
  const struct {
    const char* text;
    i32 length;
    std::optional<std::string> expected;
  } cases[] = {{"<41fF>", 6, "A\xFF"}, {"<41>", INT32_MAX, "A"}, {"<41fF>", 5, {}}, {"<41>", -1, {}},
               {"<4g>", 4, {}},        {"<411>", 5, {}},         {"(41>", 4, {}}};
  for (const auto& one : cases) {
    std::vector<std::string> parts = everyPart();
    parts.push_back(streamOf(std::string("here") + one.text));
    open(parts);
    const CCosArray location = objects().newArray(2);
    // The stream has no filter, so the text stands in the file as written, and 4 bytes skip the
    // marker.
    location.put(0, objects().newInteger(static_cast<i32>(bytesOf(path()).find("here") + 4)));
    location.put(1, objects().newInteger(one.length));
    const CCosString read = DigestInFile::ReadDigestValueFromFile(document.getFile(), location);
    EXPECT_EQ(read == CosObj() ? std::nullopt : std::optional(std::string(read.value())), one.expected)
        << one.text;
  }
}

TEST_F(ReferenceServices, JudgePermissionBitsAndOptions) {
  const struct {
    u32 object, operation, bits;
    bool expected;
  } cases[] = {{1, 7, 0, true},      {1, 10, 0x4, false}, {1, 10, 0x804, true},    {2, 13, 0x400, true},
               {2, 4, 0x400, false}, {7, 2, 0x8, false},  {7, 24, 0x20000, false}, {8, 22, 0x100, true},
               {9, 1, 0x8000, true}, {9, 22, ~0u, false}, {8, 21, ~0u, false}};
  for (const auto& one : cases)
    EXPECT_EQ(CPDSigRefHandler::IsPermitted(one.object, one.operation, one.bits), one.expected)
        << one.object << ", " << one.operation;

  const CCosArray options = objects().newArray(3);
  options.put(0, objects().newName(A_K));
  const char* const known[] = {"A", "B"};
  EXPECT_TRUE(CSigRefHandler::ValidateSubOptions(options, known));
  // Index 1 has no name, so B comes after a gap.
  options.put(2, objects().newName(B_K));
  EXPECT_FALSE(CSigRefHandler::ValidateSubOptions(options, known));
  EXPECT_TRUE(CSigRefHandler::isOptionPresent(options, "A"));
  EXPECT_FALSE(CSigRefHandler::isOptionPresent(options, "B")) << "behind what is no name";
}

TEST_F(ReferenceServices, WaitForTheWholeFile) {
  CDocMDPHandler local(document);
  EXPECT_TRUE(local.IsDoneFetching());
  _t_QVDoc* const viewer = hostTest_OpenDoc(TEST_FILES "/two_pages.pdf", 1, 1);
  // Made before the rest arrives, so the same handler has to change its answer.
  CDocMDPHandler fetched(hostQuenView_DocGetPDDoc(viewer));
  EXPECT_FALSE(fetched.IsDoneFetching());
  hostTest_Deliver(viewer, 2, 1);
  EXPECT_TRUE(fetched.IsDoneFetching());
  hostQuenView_DocClose(viewer, 1);
}
