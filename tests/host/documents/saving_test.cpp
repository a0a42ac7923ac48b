#include <algorithm>
#include <qpdf/QPDFJob.hh>

#include "host/documents/document.h"
#include "tests/host/documents/fixture.h"

namespace {

// What `qpdf --check` says: 0 when it is content, without warnings.
int problemsIn(const std::string& path) {
  QPDFJob job;
  const char* arguments[] = {"qpdf", "--check", path.c_str(), nullptr};
  testing::internal::CaptureStdout();
  job.initializeFromArgv(arguments);
  job.run();
  const std::string output = testing::internal::GetCapturedStdout();
  if (job.getExitCode()) std::printf("%s\n", output.c_str());
  return job.getExitCode();
}

class ProducedFiles : public Documents, public testing::WithParamInterface<const char*> {};

TEST_P(ProducedFiles, TakeAChangedAnnotationAsARevision) {
  const std::string path = copyOf(GetParam());
  const std::string before = bytesIn(path);
  const _t_QSFixedRect corner = box(20, 20, 60, 60);
  {
    const Doc doc = open(path);
    const Page first = page(doc.get(), 0);
    const CosObj square = hostPDModel_PageCreateAnnot(first.get(), -2, "Square"_name, &corner);
    fillAppearance(doc.get(), square, "1 0 0 rg");
    EXPECT_EQ(Picture(first.get(), corner).at(20, 20), kRed);
    save(doc.get());
  }
  const std::string after = bytesIn(path);
  ASSERT_GT(after.size(), before.size());
  EXPECT_EQ(after.compare(0, before.size(), before), 0);
  EXPECT_EQ(problemsIn(path), 0);

  // The revision before is still in the file, without the square.
  const std::string old = file("old.pdf");
  write(old, after.substr(0, before.size()));
  const Doc now = open(path);
  const Doc then(hostPDModel_DocOpenLike(Path(newPath(old)).get(), nullptr, nullptr, now.get(), 1));
  ASSERT_TRUE(then);
  EXPECT_EQ(Picture(page(now.get(), 0).get(), corner).at(20, 20), kRed);
  EXPECT_NE(Picture(page(then.get(), 0).get(), corner).at(20, 20), kRed);
}

INSTANTIATE_TEST_SUITE_P(, ProducedFiles,
                         testing::Values("cairo.pdf", "ghostscript.pdf", "libreoffice.pdf", "pdftex_form.pdf",
                                         "object_streams.pdf", "linearized.pdf",
                                         "linearized_object_streams.pdf", "encrypted_rc4.pdf",
                                         "encrypted_aes128.pdf", "encrypted_aes256.pdf"));

// The user mistypes once. Revisions of the file open without asking again.
TEST_F(Documents, AskForThePasswordUntilItFits) {
  static int asked;
  asked = 0;
  const auto authorize = [](_t_PDDoc* doc, void*) -> HostBool {
    offerPassword(doc, asked++ ? "secret" : "mistyped");
    return 1;
  };
  const std::string path = copyOf("password.pdf");
  EXPECT_EQ(codeOf([&] { open(path); }), kErrCannotOpen);
  const Doc doc(hostPDModel_DocOpen(Path(newPath(path)).get(), nullptr, authorize, 0));
  EXPECT_EQ(asked, 2);
  const Doc copy(hostPDModel_DocOpenLike(Path(newPath(path)).get(), nullptr, authorize, doc.get(), 1));
  EXPECT_EQ(asked, 2);
  EXPECT_EQ(hostPDModel_DocGetFlags(copy.get()), u32{kDocSaveAsOnly});
  const Picture before(page(copy.get(), 0).get(), box(0, 0, 300, 300));
  hostPDModel_DocSetInfo(doc.get(), "Title", "changed", 7);
  EXPECT_EQ(Picture(page(doc.get(), 0).get(), box(0, 0, 300, 300)).pixels, before.pixels);
}

struct Saving : Documents {
  Saving() {
    events.listen(
        kNotifyWillSave,
        +[](_t_PDDoc*, _t_PDDocSaveParams*, void* data) { Listener::note(data, "will save"); });
    events.listen(
        kNotifyDidSave,
        +[](_t_PDDoc*, i32 error, void* data) { Listener::note(data, "saved " + std::to_string(error)); });
  }
  Listener events;
};

TEST_F(Saving, MovesADocumentToTheFileItIsGiven) {
  const Doc doc(hostPDModel_DocCreate());
  addPage(doc.get(), "");
  EXPECT_EQ(hostPDModel_DocGetFile(doc.get()), nullptr);
  EXPECT_EQ(codeOf([&] { save(doc.get()); }), kErrNotLocal);
  EXPECT_EQ(hostPDModel_DocGetFlags(doc.get()), u32{kDocNeedsSave | kDocSaveAsOnly | kDocNoUserFile});

  saveAs(doc.get(), file("new.pdf"));
  EXPECT_EQ(hostPDModel_DocGetFlags(doc.get()), 0u);
  _t_QSFileRec* own = hostPDModel_DocGetFile(doc.get());
  ASSERT_NE(own, nullptr);
  EXPECT_EQ(own->path(), file("new.pdf"));
  EXPECT_EQ(problemsIn(file("new.pdf")), 0);
  EXPECT_EQ(events.lines,
            (Lines{"will save", "saved " + std::to_string(kErrNotLocal), "will save", "saved 0"}));

  // Whole and in place: the file's handle and the objects stay.
  const CosObj first = hostPDModel_PageGetCosObj(page(doc.get(), 0).get());
  hostPDModel_DocSetInfo(doc.get(), "Title", "whole", 5);
  save(doc.get(), 1);
  EXPECT_EQ(hostPDModel_DocGetFile(doc.get()), own);
  EXPECT_EQ(hostPDModel_PageNumFromCosObj(first), 0);
  char title[16];
  EXPECT_EQ(hostPDModel_DocGetInfo(open(file("new.pdf")).get(), "Title", title, sizeof title), 5);
  EXPECT_STREQ(title, "whole");
}

TEST_F(Saving, LeavesTheFileAloneWhenItFails) {
  const Doc doc(hostPDModel_DocCreate());
  addPage(doc.get(), "");
  saveAs(doc.get(), file("kept.pdf"));
  const std::string before = bytesIn(file("kept.pdf"));
  for (const HostBool whole : {0, 1}) {
    events.lines.clear();
    hostPDModel_DocSetInfo(doc.get(), "Title", "later", 5);
    failFileWrite(1);
    EXPECT_EQ(codeOf([&] { save(doc.get(), whole); }), kErrDiskFull);
    EXPECT_EQ(events.lines, (Lines{"will save", "saved " + std::to_string(kErrDiskFull)}));
    EXPECT_EQ(bytesIn(file("kept.pdf")), before);
    EXPECT_TRUE(hostPDModel_DocGetFlags(doc.get()) & kDocNeedsSave);
  }
  save(doc.get());
  EXPECT_EQ(hostPDModel_DocGetInfo(open(file("kept.pdf")).get(), "Title", nullptr, 0), 5);
}

TEST_F(Saving, WritesOnlyWhereItsFileIs) {
  const std::string path = file("kept.pdf"), link = file("link.pdf");
  std::filesystem::create_symlink("kept.pdf", link);
  const Doc doc(hostPDModel_DocCreate());
  addPage(doc.get(), "");
  saveAs(doc.get(), link);
  const auto change = [&] { hostPDModel_DocSetInfo(doc.get(), "Title", "later", 5); };
  for (const HostBool whole : {0, 1}) {
    change();
    save(doc.get(), whole);
    EXPECT_TRUE(std::filesystem::is_symlink(link));
  }

  std::filesystem::rename(path, file("moved.pdf"));
  const std::string moved = bytesIn(file("moved.pdf"));
  for (const i32 code : {kErrFileNotFound, kErrFileChanged}) {
    if (code == kErrFileChanged) std::ofstream(path) << "of another program";
    const std::string before = code == kErrFileChanged ? bytesIn(path) : "";
    for (const HostBool whole : {0, 1}) {
      EXPECT_EQ(codeOf([&] { save(doc.get(), whole); }), code)
          << "nothing to write, but nothing there either";
      change();
      EXPECT_EQ(codeOf([&] { save(doc.get(), whole); }), code);
    }
    EXPECT_EQ(std::filesystem::exists(path) ? bytesIn(path) : "", before);
  }
  EXPECT_EQ(bytesIn(file("moved.pdf")), moved);

  std::filesystem::remove(path);
  _t_PDDocSaveParams params;
  params.flags = kSaveNew;
  const OwnedPath own(newPath(link));
  params.newPath = own.get();
  hostPDModel_DocSaveWithParams(doc.get(), &params);
  change();
  save(doc.get());
  EXPECT_EQ(hostPDModel_DocGetInfo(open(path).get(), "Title", nullptr, 0), 5);
}

// What signing relies on: objects that are asked for before the save are found in the file afterwards.
TEST_F(Saving, ReportsWhereWatchedObjectsWereWritten) {
  const Doc doc(hostPDModel_DocCreate());
  const Page first = addPage(doc.get(), "");
  saveAs(doc.get(), file("signed.pdf"));

  struct Watched {
    CosObj contents, range;
    Lines spans;
  } watched;
  _t_CosDoc* cos = hostPDModel_DocGetCosDoc(doc.get());
  const CosObj signature = hostCos_NewDict(cos, 0, 2);
  watched.contents = hostCos_NewString(cos, 0, "\0\1\2\3", 4);
  watched.range = hostCos_NewArray(cos, 0, 2);
  for (i32 i = 0; i < 2; ++i) hostCos_ArrayPut(watched.range, i, hostCos_NewInteger(cos, 0, 100 + i));
  hostCos_DictPut(signature, "Contents"_name, watched.contents);
  hostCos_DictPut(signature, "ByteRange"_name, watched.range);
  hostCos_DictPut(hostPDModel_PageGetCosObj(first.get()), "V"_name, signature);

  _t_PDDocSaveParams params;
  params.minorVersion = 7;
  params.preSaveData = params.offsetData = &watched;
  params.preSave = [](_t_PDDoc*, _t_PDDocPreSaveInfo* info, void* data) {
    info->reportOffset(static_cast<Watched*>(data)->contents, 1);
    info->reportOffset(static_cast<Watched*>(data)->range, 1);
  };
  params.offset = [](CosObj object, u32 offset, u32 length, void* data) {
    Watched& watched = *static_cast<Watched*>(data);
    const std::string name = object == watched.contents ? "contents " : "range ";
    watched.spans.push_back(name + std::to_string(offset) + " " + std::to_string(length));
  };
  hostPDModel_DocSaveWithParams(doc.get(), &params);

  const std::string bytes = bytesIn(file("signed.pdf"));
  const auto span = [&](const std::string& name, const std::string& text) {
    return name + std::to_string(bytes.rfind(text)) + " " + std::to_string(text.size());
  };
  std::sort(watched.spans.begin(), watched.spans.end());
  EXPECT_EQ(watched.spans, (Lines{span("contents ", "<00010203>"), span("range ", "[100 101]")}));
  i16 major = 0, minor = 0;
  hostPDModel_DocGetVersion(open(file("signed.pdf")).get(), &major, &minor);
  EXPECT_EQ(major * 10 + minor, 17);
}

// A document that was certified clears the mark of the object layer: its save appends nothing.
TEST_F(Saving, AppendsNothingWithoutTheDirtyMark) {
  const Doc doc(hostPDModel_DocCreate());
  addPage(doc.get(), "");
  saveAs(doc.get(), file("clean.pdf"));
  const std::string before = bytesIn(file("clean.pdf"));
  const Page red = addPage(doc.get(), "1 0 0 rg 0 0 200 200 re f");
  hostCos_DocSetDirty(hostPDModel_DocGetCosDoc(doc.get()), 0);
  save(doc.get());
  EXPECT_EQ(bytesIn(file("clean.pdf")), before);
  EXPECT_EQ(Picture(red.get(), box(0, 0, 10, 10)).at(5, 5), kRed);  // it is still in the document
}

struct Closing : Documents {};

TEST_F(Closing, TellsBeforeAndAfterAndRunsOnce) {
  Listener events;
  events.listen(
      kNotifyPDDocWillClose, +[](_t_PDDoc* doc, void* data) {
        hostPDModel_DocRelease(doc);
        Listener::note(data, "pages " + std::to_string(hostPDModel_DocGetNumPages(doc)));
      });
  events.listen(
      kNotifyPDDocDidClose, +[](_t_PDDoc* doc, void* data) {
        hostPDModel_DocClose(doc);
        Listener::note(data, hostPDModel_DocGetCosDoc(doc) ? "key" : "none");
      });
  _t_PDDoc* doc = hostPDModel_DocCreate();
  _t_CosDoc* cos = hostPDModel_DocGetCosDoc(doc);
  const Page held = addPage(doc, "");
  const CosObj object = hostPDModel_PageGetCosObj(held.get());
  hostPDModel_DocAcquire(doc);
  hostPDModel_DocRelease(doc);
  EXPECT_EQ(events.lines, Lines{});
  hostPDModel_DocRelease(doc);
  EXPECT_EQ(events.lines, (Lines{"pages 1", "key"}));
  EXPECT_EQ(codeOf([&] { hostPDModel_DocAcquire(doc); }), kErrBadParameter);
  EXPECT_EQ(hostPDModel_DocFromCosDoc(cos), nullptr);
  EXPECT_EQ(hostPDModel_PageGetNumber(held.get()), -1);
  EXPECT_EQ(hostPDModel_PageNumFromCosObj(object), -1);
  hostPDModel_DocClose(doc);
}

}  // namespace
