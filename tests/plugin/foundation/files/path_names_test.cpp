/*
 * Checks how paths are built, changed and held against the disk, with a fresh temporary folder
 * behind each test. Paths below that folder are changed by a call and compared with a second path
 * made from the expected text. Where the answer depends on the disk, the tests create or remove
 * real files first, so the order of the steps matters.
 */
#include "plugin/foundation/files/path_name.h"

#include "host/core/settings.h"
#include "plugin/foundation/base/atoms.h"
#include "tests/plugin/foundation/files/folder.h"

using PathNames = InFolder;

TEST_F(PathNames, NameOtherFiles) {
  write("old.name.pdf", "");
  const struct {
    const char* from;
    const char* base;
    const char* extension;
    const char* to;
  } cases[] = {
      {"old.name.pdf", "new", nullptr, "new.pdf"},
      {"old.name.pdf", nullptr, "fdf", "old.name.fdf"},
      {"missing", nullptr, "pdf", "missing.pdf"},
      {"missing", "new", nullptr, "new"},
      {".name", nullptr, "pdf", ".pdf"},
      {"", nullptr, "pdf", "*.pdf"},
      {"", "new", "pdf", "new.pdf"},
  };
  for (const auto& one : cases) {
    CQSPathName path = this->path(one.from);
    // A null part stays as it is, and only the last extension counts: "old.name.pdf" with "fdf"
    // gives "old.name.fdf". A path that ends in the folder's slash has no base name, so an
    // extension alone gives "*.pdf".
    path.replaceParts(one.base, one.extension);
    EXPECT_EQ(path, this->path(one.to)) << one.to;
  }

  CQSPathName inner = path("");
  inner.appendFolder(text("é"));
  EXPECT_TRUE(inner.createFolder(false));
  EXPECT_TRUE(inner.isExistingFolder());
  inner.appendFile(text("report"), "-1.pdf");
  EXPECT_EQ(inner, path("é/report-1.pdf"));
  // The URL holds the UTF-8 bytes of é, C3 and A9, as percent escapes.
  EXPECT_EQ(utf8(inner.getNewQSText(CQSPathName::kURL)), "file://" + folder_ + "/%C3%A9/report-1.pdf");
  EXPECT_EQ(utf8(inner.getNewQSText(CQSPathName::kBaseName)), "report-1");
  EXPECT_EQ(inner.getParent().getFilename(), "é");
  inner.appendFolder("..");
  EXPECT_EQ(inner, CQSPathName()) << "never a way out";
}

TEST_F(PathNames, KnowPDFFiles) {
  const struct {
    const char* name;
    const char* bytes;
    CQSPathName::fileKind kind;
    bool byName;
    bool byHeader;
  } cases[] = {
      {"x.PDF", "%PDF-1.4", CQSPathName::kPDFFile, true, true},
      {"x.pdf", "junk\n%PDF-1", CQSPathName::kPDFOrFDFFile, true, true},
      {"x.pdf", "%PDF-", CQSPathName::kPDFFile, true, false},
      {"x.fdf", "%FDF-1.2", CQSPathName::kFDFFile, true, true},
      {"x.fdf", "%FDF-1.2", CQSPathName::kPDFFile, false, false},
      {"pdf", "%PDF-1.4", CQSPathName::kPDFFile, false, false},
  };
  for (const auto& one : cases) {
    const CQSPathName path = write(one.name, one.bytes);
    EXPECT_EQ(path.isPDF(false, one.kind), one.byName) << one.name;
    // The header check accepts junk before "%PDF-1" but not a bare "%PDF-" with no version behind
    // it. It comes on top of the check of the name: "pdf" has no extension and fails in spite of a
    // good header.
    EXPECT_EQ(path.isPDF(true, one.kind), one.byHeader) << one.name << ' ' << one.bytes;
    EXPECT_EQ(path.rmFile(), 0);
    EXPECT_FALSE(path.isPDF(true, one.kind)) << "no file";
  }
}

TEST_F(PathNames, KnowWhereTheyAre) {
  host::setSpecialFolder(0, 2, folder_ + "/user");
  CQSPathName special;
  // The folder "user" doesn't exist yet. With true as the last argument, the call has to leave it
  // on the disk.
  EXPECT_EQ(special.initSpecialFolder(0, 2, true), 0);
  EXPECT_TRUE(special.isExistingFolder());
  EXPECT_EQ(special.initSpecialFile(0, 2, text("é")), 0);
  EXPECT_EQ(special, path("user/é"));
  EXPECT_NE(special.initSpecialFolder(7, 7, false), 0);
  // A failed call empties the path, which still held "user/é" from the call before.
  EXPECT_FALSE(special);

  _t_QSFileSysRec web = *hostQuenSupport_GetDefaultFileSys();
  // Just the name differs from the default file system, so isLocalPath must decide by the name and
  // not by the path's text.
  web.getName = []() -> Atom { return EWHFileSys_K; };
  EXPECT_TRUE(path("x").isLocalPath());
  EXPECT_FALSE(CQSPathName(path("x"), &web).isLocalPath());
  EXPECT_FALSE(CQSPathName().isLocalPath());

  CQSPathName temporary;
  ASSERT_TRUE(temporary.makeTemp());
  EXPECT_TRUE(temporary.isExistingFile());
  EXPECT_EQ(temporary.rmFile(), 0);
  EXPECT_NE(temporary.rmFile(), 0);
}
