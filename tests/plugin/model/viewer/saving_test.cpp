// The plug-in's part in the saves of the host and of others.
#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/model/document/document.h"
#include "tests/plugin/model/viewer/certified.h"

namespace {

// Saves documents through the host's save call and checks what the plug-in does around it. Some
// tests put writeFile in its place, which notes the path it was given and throws if error is set;
// others let the real save write and compare the bytes on disk. In either case save() turns a
// HostError into its code and answers 0 for success, so one expectation serves both outcomes.
i32 error = 0;
std::string writtenTo;

// In the place of the host's own save.
void writeFile(_t_PDDoc*, _t_PDDocSaveParams* params) {
  // A null path is noted as an empty string, which tells a save without a path of its own from one
  // that was lent the file's path.
  writtenTo = params->newPath ? reinterpret_cast<const char*>(params->newPath) : "";
  if (error) throw HostError{error};
}

i32 save(_t_PDDoc* document, _t_PDDocSaveParams& params) {
  try {
    hostPDModel_DocSaveWithParams(document, &params);
    return 0;
  } catch (const HostError& raised) {
    return raised.code;
  }
}

}  // namespace

TEST(Saving, LendsTheFilesOwnPathWhileRevisionsAreDropped) {
  constexpr u8 kSaveAppended = 0x40;
  ASSERT_TRUE(hostTest_Start({""}));
  const std::string path = testing::TempDir() + "dropped revisions.pdf";
  std::filesystem::copy_file(TEST_FILES "/two_pages.pdf", path,
                             std::filesystem::copy_options::overwrite_existing);
  _t_QVDoc* const viewer = hostTest_OpenDoc(path.c_str());
  _t_PDDoc* const document = hostQuenView_DocGetPDDoc(viewer);
  hostTest_Replace(hostPDModel_DocSaveWithParams, writeFile);

  // Runs once with success and once with a full disk, since the parameters and the saving state
  // must also be restored when the save throws.
  for (const i32 raised : {0, i32{kErrDiskFull}}) {
    error = raised;
    _t_PDDocSaveParams params;
    params.flags = kSaveAppended;
    params.revisionsToCompact = 1;
    EXPECT_EQ(save(document, params), raised);
    EXPECT_EQ(writtenTo, path);
    EXPECT_EQ(params.newPath, nullptr) << "what was lent is gone";
    EXPECT_EQ(params.newFileSys, nullptr);
    EXPECT_FALSE(gpMain->GetDoc(document)->IsDoingSave());

    // The same parameters with no revisions to compact: now no path is lent, and writeFile sees
    // none.
    params.revisionsToCompact = 0;
    EXPECT_EQ(save(document, params), raised);
    EXPECT_EQ(writtenTo, "");
  }
  hostQuenView_DocClose(viewer, 1);
  hostTest_End();
  std::filesystem::remove(path);
}

using Certified = certified::Document;

TEST_F(Certified, StaysOpenUntilItsSaveEnds) {
  static _t_QVDoc* closed;
  hostTest_Replace(
      hostPDModel_DocSaveWithParams, +[](_t_PDDoc* document, _t_PDDocSaveParams* params) {
        // The window closes in the middle of the save, yet the document is still handed on to
        // writeFile. Only after the save, failed or not, may the plug-in have let go of it.
        hostQuenView_DocClose(closed, 1);
        writeFile(document, params);
      });
  for (const i32 raised : {0, i32{kErrDiskFull}}) {
    error = raised;
    _t_PDDoc* const document = *open();
    closed = viewer;
    _t_PDDocSaveParams params;
    EXPECT_EQ(save(document, params), raised);
    EXPECT_FALSE(gpMain->FindDoc(document));
  }
}

// Also when the same parameters have served for one that allows none.
TEST_F(Certified, IsOnlyWrittenWhenItAllowsChangesWhateverOthersNoteBeforeASave) {
  const auto note = [](_t_PDDoc* document, _t_PDDocSaveParams*, void*) {
    CPDDoc(document).setInfo("SavedBy", "Ada", 3);
  };
  hostQuenView_RegisterNotification(kNotifyWillSave, 0, +note, nullptr);
  const std::string original = bytesOf(path);
  // Shared by both rounds on purpose, with /P 1 first: whatever that save leaves in the parameters
  // must not keep the /P 2 document from being written.
  _t_PDDocSaveParams params;
  for (const char* level : {"/P 1", "/P 2"}) {
    std::string bytes = original;
    // The replacement is as long as what it replaces, so the offsets of the objects behind it stay
    // right. The stream in the next statement is a temporary and is closed at its end, before the
    // file is opened.
    bytes.replace(bytes.find("/P 2"), 4, level);
    std::ofstream(path) << bytes;
    EXPECT_EQ(save(*open(), params), 0);
    // Under /P 1 the file must equal what was put there, although the notification set an entry;
    // under /P 2 that entry must have changed it.
    EXPECT_EQ(bytesOf(path) == bytes, level == std::string("/P 1"));
    hostQuenView_DocClose(viewer, 1);
  }
}

// One that allows no changes is never written, but only the catalog says which signature certifies.
TEST_F(Certified, IsWrittenWhenASignatureOnlyClaimsToCertifyIt) {
  // Both pairs keep their lengths, so no offset moves. The signature then claims to allow no
  // changes, but the catalog has no /Perms entry that names it as certifying.
  std::string bytes = bytesOf(path);
  for (const auto& [entry, other] : {std::pair("/Perms", "/Other"), {"/P 2", "/P 1"}})
    bytes.replace(bytes.find(entry), std::strlen(entry), other);
  std::ofstream(path) << bytes;
  CVeraneDocument* const document = open();
  EXPECT_FALSE(document->GetDocAuthSig(true));
  CPDDoc(*document).setInfo("Title", "Kept", 4);
  _t_PDDocSaveParams params;
  EXPECT_EQ(save(*document, params), 0);
  EXPECT_NE(bytesOf(path).find("Kept"), std::string::npos);
}

TEST_F(Certified, StaysAsItWasSignedWhenItIsSavedMeanwhile) {
  hostTest_Replace(hostPDModel_DocSaveWithParams, writeFile);
  CVeraneDocument* const document = open();
  const CSmartPDPage page(hostPDModel_DocAcquirePage(*document, 0));
  // The page lists objects 4, 5, 7 and 8, so index 2 is object 7, the text comment.
  const CCosDict comment = hostPDModel_PageGetAnnot(page, 2);
  const CosObj before = comment.get(AP_K), redrawn = CCosDoc(comment).newDict(1);
  comment.put(AP_K, redrawn);
  // Records the appearance from before the redrawing, which is what Undone puts back while it
  // lives.
  document->GetRedrawnAppearances().note(*document, comment, before);
  {
    const RedrawnAppearances::Undone asSigned(document->GetRedrawnAppearances(), *document);
    _t_PDDocSaveParams params;
    EXPECT_EQ(save(*document, params), 0);
    EXPECT_EQ(CosObj(comment.get(AP_K)), before);
  }
  // The end of the scope brings the redrawn appearance back, and the save within it has not
  // disturbed that.
  EXPECT_EQ(CosObj(comment.get(AP_K)), redrawn);
}
