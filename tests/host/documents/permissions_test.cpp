#include "host/documents/permissions.h"
#include "host/documents/loading.h"
#include "tests/host/documents/fixture.h"

namespace {

struct Permissions : Documents {};

TEST_F(Permissions, AskGrantsThenRefusalsThenTheCertificationsHandler) {
  const Doc doc(hostPDModel_DocCreate());
  const auto allowed = [&](u32 object, u32 operation) {
    return hostPDModel_DocPermRequest(doc.get(), object, operation, nullptr) == 0;
  };
  static CosObj asked;
  _t_PermHandlerRec handler;
  handler.auth = [](_t_PDDoc*, u32 object, u32, CosObj signature, void*) -> i16 {
    asked = signature;
    return object == 8 ? 0 : -1;
  };
  handler.statusReady = [](_t_PDDoc*, void*) -> HostBool { return 0; };
  hostCoreTool_RegisterPermHandler(&handler, "DocMDP", 0);
  EXPECT_TRUE(allowed(6, 2));
  EXPECT_TRUE(hostCoreTool_DocPermStatusReady(doc.get()));

  const CosObj signature = hostCos_NewDict(hostPDModel_DocGetCosDoc(doc.get()), 0, 1);
  hostCoreTool_DocSetPermsEntry(doc.get(), "DocMDP"_name, signature);
  EXPECT_FALSE(hostCoreTool_DocPermStatusReady(doc.get()));
  EXPECT_FALSE(allowed(6, 2));
  EXPECT_EQ(asked, signature);
  EXPECT_TRUE(allowed(8, 12));
  refusePermission(doc.get(), 8, 12);
  EXPECT_FALSE(allowed(8, 12));

  // One revoke ends any number of grants; the one of everything ends with the certified state.
  for (int i = 0; i < 2; ++i) hostCoreTool_DocGrantPermission(doc.get(), 8, 12);
  EXPECT_TRUE(allowed(8, 12));
  hostCoreTool_DocRevokePermission(doc.get(), 8, 12);
  EXPECT_FALSE(allowed(8, 12));
  hostCoreTool_DocGrantPermission(doc.get(), 1, 1);
  EXPECT_TRUE(allowed(1, 1));
  hostCoreTool_DocSetCertifiedState(doc.get(), 1);
  EXPECT_FALSE(allowed(1, 1));
  hostCoreTool_DocSetCertifiedState(doc.get(), 0);
  EXPECT_TRUE(allowed(1, 1));
  EXPECT_TRUE(allowed(6, 2));
}

TEST_F(Permissions, OfAnEncryptedFileBindAllButItsOwner) {
  const std::string all = "pages text comments fields signing reading saving ";
  const struct {
    std::string encryption, allowed;
  } cases[] = {
      {"'' owner 256 --modify=none", "reading saving "},
      {"'' owner 256 --modify=assembly", "pages reading saving "},
      {"'' owner 128 --modify=form", "pages signing reading saving "},
      {"'' owner 128 --modify=annotate", "pages comments signing reading saving "},
      {"'' owner 128 --modify-other=n", "pages comments signing reading saving "},
      {"'' owner 128 --extract=n --print=none", all},
      {"'' owner 40 --annotate=n", "pages text reading saving "},
      {"'' owner 40 --modify=n", "comments signing reading saving "},
      {"'' '' 128 --modify=none", all},
  };
  const struct {
    const char* name;
    u32 object, operation;
  } requests[] = {{"pages", 2, 2},    {"text", 2, 4},     {"comments", 6, 2}, {"fields", 8, 2},
                  {"signing", 8, 12}, {"reading", 1, 21}, {"saving", 1, 19}};
  for (const auto& [encryption, allowed] : cases) {
    SCOPED_TRACE(encryption);
    ASSERT_EQ(std::system(("qpdf --allow-weak-crypto " TEST_FILES "/cairo.pdf " + file("protected.pdf") +
                           " --encrypt " + encryption + " --")
                              .c_str()),
              0);
    const Doc doc = open(file("protected.pdf"));
    std::string found;
    for (const auto& [name, object, operation] : requests)
      if (hostPDModel_DocPermRequest(doc.get(), object, operation, nullptr) == 0)
        found += name + std::string(" ");
    EXPECT_EQ(found, allowed);
  }
}

struct Loading : Documents {
  Loading() : doc(hostPDModel_DocCreate()) {
    for (int i = 0; i < 4; ++i) addPage(doc.get(), "");
    beginLoading(doc.get());
  }
  Doc doc;
  Lines lines;
};

HostBool pagesArrived(_t_PDDoc* doc, i32 page, i32 count, i8 status, void* data) {
  Lines& lines = *static_cast<Lines*>(data);
  lines.push_back("pages " + std::to_string(page) + "+" + std::to_string(count) + " " +
                  std::to_string(status));
  if (status == 1) {  // asked for from inside the callback, as the download dialog does
    hostPDModel_DocRequestEntireFile(
        doc,
        [](_t_PDDoc* doc, i8 status, void* data) -> HostBool {
          static_cast<Lines*>(data)->push_back("file " + std::to_string(status) +
                                               (isLoading(doc) ? " loading" : ""));
          return 0;
        },
        data);
  }
  return 0;
}

TEST_F(Loading, TellsPagesAsTheyArrive) {
  hostPDModel_DocRequestPagesWithProc(doc.get(), 0, 4, pagesArrived, &lines);
  hostPDModel_DocRequestPagesWithProc(doc.get(), 2, 0, pagesArrived, &lines);
  EXPECT_EQ(lines, (Lines{"pages 0+0 1"}));
  deliverPages(doc.get(), 3, 1);
  deliverPages(doc.get(), 1, 1);
  EXPECT_EQ(lines,
            (Lines{"pages 0+0 1", "pages 0+3 0", "file 0 loading", "pages 3+1 1", "file 1", "file 1"}));
}

TEST_F(Loading, EndsRequestsWhenItFailsAndFetchesAtOnceWhenAsked) {
  hostPDModel_DocRequestPagesWithProc(doc.get(), 0, 4, pagesArrived, &lines);
  deliverPages(doc.get(), 1, 2);
  deliverPages(doc.get(), 1, 1);
  EXPECT_EQ(lines, (Lines{"pages 0+4 2"}));
  EXPECT_TRUE(isLoading(doc.get()));
  hostPDModel_DocRequestPages(doc.get(), 0, 4);
  EXPECT_FALSE(isLoading(doc.get()));
}

}  // namespace
