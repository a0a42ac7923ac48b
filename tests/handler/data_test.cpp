// Signing forms data that lie in no PDF document, as scripts do it.
#include <memory>

#include "host/api/coretool.h"
#include "host/api/support.h"
#include "host/core/paths.h"
#include "tests/support/with_identity.h"

namespace {

// The fields hold a string, a real number, an integer and a stream. /Self points back to the
// object it lies in, so whatever walks through the data meets a loop.
const std::string kData =
    "%FDF-1.2\n"
    "1 0 obj <</FDF <</F (form.pdf) /Self 1 0 R /Fields [<</T (name) /V (Ada)>> <</T (sum) /V 2.5>>"
    " <</T (count) /V 7>> <</T (photo) /V 2 0 R>>]>>>> endobj\n"
    "2 0 obj <</Length 5>>\nstream\nimage\nendstream endobj\n"
    "trailer <</Root 1 0 R>>\n%%EOF\n";

// The path comes from the host, so the host has to free it; plain delete would be wrong for it.
struct Free {
  void operator()(_t_QSPathNameRec* path) const { hostQuenSupport_Free(path); }
};
using PathName = std::unique_ptr<_t_QSPathNameRec, Free>;

class SigningData : public WithIdentity {
 protected:
  SigningData() { openData(kData); }
  ~SigningData() override { closeData(); }

  void openData(const std::string& bytes) {
    // The earlier document is closed before its file is written over.
    closeData();
    write(path("data.fdf"), bytes);
    const PathName name(host::newPath(path("data.fdf")));
    const HostCosOpenParams params{.path = name.get(), .header = "%FDF-"};
    data = hostCos_DocOpenWithParams(&params);
    // Scripts reach the data as "fdf". The global is set again for each document, since the one
    // before is closed.
    hostTest_SetGlobal("fdf", hostTest_MakeFDF(data));
  }
  void closeData() {
    if (data) hostCos_DocClose(data);
    // Makes a second call harmless, as when openData() runs for the first time or the destructor
    // follows.
    data = nullptr;
  }
  // The bytes that another program gets.
  std::string saved() const {
    const PathName name(host::newPath(path("saved.fdf")));
    _t_QSFileRec* file = nullptr;
    hostQuenSupport_FileSysOpenFile(nullptr, name.get(), 6, &file);
    const HostCosSaveParams params{.header = "%FDF-1.2"};
    hostCoreTool_CosDocSaveToFile(data, file, 43, &params);
    // Closed before it is read back, so that the contents are complete.
    hostQuenSupport_FileClose(file);
    return contents(path("saved.fdf"));
  }

  // The result of the script comes back as text, and so does the message when it fails: the flag
  // is ignored, and tests compare texts such as "14: ..." instead.
  static std::string run(const char* script) {
    std::string result;
    hostTest_RunScript("Console", "Exec", nullptr, script, &result);
    return result;
  }
  // Months count from 0 in scripts, so 4 is May: 17 May 2024, 10:30 UTC, which is 1715941800000 in
  // milliseconds.
  static std::string sign() {
    return run(
        "fdf.signatureSign({oSig: {name: 'Kelvo.TRKLite'}, oInfo: {reason: 'Checked',"
        "                   date: new Date(Date.UTC(2024, 4, 17, 10, 30))}, nUI: 0})");
  }
  static std::string status() { return run("fdf.signatureValidate().status"); }

  _t_CosDoc* data = nullptr;
};

}  // namespace

TEST_F(SigningData, SaysWhoSignedThemAndWhy) {
  // sign() names no location, so the one reported below must come from here.
  host::setConfiguration(kSigningLocation, "London");
  EXPECT_EQ(run("fdf.isSigned"), "false");
  EXPECT_EQ(sign(), "true");
  // From here on the signature is read from the saved bytes, not from the document that was
  // signed.
  openData(saved());
  EXPECT_EQ(run("fdf.isSigned"), "true");
  EXPECT_EQ(run("var info = fdf.signatureValidate();"
                "[info.name, info.reason, info.location, info.date.getTime(), info.statusText].join()"),
            "Ada Lovelace,Checked,London,1715941800000,What was signed is as the signer left it. "
            "A certificate was not valid yet at the time that the signer claims. "
            "Signed by Ada Lovelace, certificate issued by Test Authority.");
  EXPECT_EQ(run("fdf.signatureClear()"), "true");
  EXPECT_EQ(run("fdf.isSigned"), "false");

  // After clearing, the data can be signed again. This time the contact and the date are plain
  // numbers, and both have to come back with the same digits.
  EXPECT_EQ(run("fdf.signatureSign({oSig: {name: 'Kelvo.TRKLite'}, nUI: 0,"
                "                   oInfo: {contactInfo: 442079460000, date: 1715941800000}});"
                "info = fdf.signatureValidate(); [info.contactInfo, info.date.getTime()].join()"),
            "442079460000,1715941800000");
}

// Status 4 is expected for the file as saved, and 2 after each single change to it.
TEST_F(SigningData, HoldsWhileTheySayTheSame) {
  EXPECT_EQ(run("fdf.signatureSign({oSig: {name: 'Kelvo.TRKLite'}, nUI: 0})"), "true");
  const std::string file = saved();
  openData(file);
  EXPECT_EQ(status(), "4");

  // Apart from "(photo)", every replacement is as long as what it replaces, so the rest of the
  // file keeps its place and the stream its /Length of 5. The changes touch values, the stream, a
  // field's name, the signer's name and keys.
  const struct {
    const char *from, *to;
  } changes[] = {
      {"(Ada)", "(Eve)"},         {"2.5", "2.4"},        {"/V 7", "/V 8"},
      {"image", "dream"},         {"(photo)", "<0070>"}, {"Ada Lovelace", "Eve Lovelace"},
      {"/Identity", "/Identify"}, {"/FDF", "/FFF"},
  };
  for (const auto& change : changes) {
    SCOPED_TRACE(change.from);
    std::string changed = file;
    const size_t at = file.find(change.from);
    // A text that isn't in the file would leave nothing to change, so the test stops here and
    // prints the file.
    ASSERT_NE(at, file.npos) << file;
    openData(changed.replace(at, std::string(change.from).size(), change.to));
    EXPECT_EQ(status(), "2");
  }
}

TEST_F(SigningData, IsRefusedWithAReason) {
  host::setConfiguration(kSigningPassword, "wrong");
  EXPECT_NE(sign().find("The password doesn't open the identity"), std::string::npos) << sign();
  become({});
  // A text is no date, so signing is refused, and the next check shows that the data stay
  // unsigned.
  EXPECT_EQ(run("fdf.signatureSign({oSig: {name: 'Kelvo.TRKLite'}, oInfo: {date: 'today'}, nUI: 0})"),
            "14: The date to sign with is none.");
  EXPECT_EQ(run("fdf.isSigned"), "false");

  // 5000000000 doesn't fit into 32 bits, where even an unsigned number ends at 4294967295.
  std::string large = kData;
  openData(large.replace(large.find("2.5"), 3, "5000000000"));
  EXPECT_EQ(sign(), "14: The data hold a number that is too large to be signed.");
}
