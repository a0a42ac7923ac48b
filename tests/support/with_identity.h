// The program's plug-ins and a person with an identity, whom a test authority vouches for.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "host/api/core.h"
#include "host/api/cos.h"
#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/api/signing.h"
#include "host/api/userinterface.h"
#include "host/api/verane.h"
#include "host/api/view.h"
#include "host/core/settings.h"
#include "host/test/driver.h"
#include "host/test/script_driver.h"
#include "tests/support/certificates.h"

// Starts the host with both plug-ins, makes the test authority trusted and gives the user an
// identity from it, so a test can sign at once and the signer is known. Tests open one document at
// a time; window and document belong to that one.
class WithIdentity : public testing::Test {
 protected:
  // An empty name is the plug-in that is linked into the test program.
  explicit WithIdentity(const char* plugin = BUILD_FOLDER "/verane.so") {
    folder = testing::TempDir() + "signing-XXXXXX";
    if (!mkdtemp(folder.data())) std::abort();
    EXPECT_TRUE(hostTest_Start({plugin, BUILD_FOLDER "/handler.so"}));
    // Fetched after the start, as the table comes from a plug-in that has to be loaded first.
    gVeraneHFT = hostCore_GetFunctionTable(hostCore_AtomFromString("VeraneHFT"), 1);
    handler = hostCore_AtomFromString(kCertificateHandler);
    // As the program does, so that signatures made elsewhere are verified too.
    hostQuenViewUserInterface_PrefSetAtom("Security", "Handlers:Verify", handler);
    hostQuenViewUserInterface_PrefSetBool("Security", "Handlers:VerifyUseAlways", 1);

    authority.writeCertificate(path("authority.pem"));
    // become() issues its identities from the same authority, so their signatures lead back to
    // this certificate.
    host::setConfiguration(kTrustedCertificates, path("authority.pem"));
    become({});
  }
  // The document has to close while the host still runs, and the folder goes last because the open
  // file lies in it.
  ~WithIdentity() override {
    close();
    hostTest_End();
    std::filesystem::remove_all(folder);
  }

  std::string path(const char* name) const { return folder + "/" + name; }
  // Can be called again to change who signs from then on, as it writes over the same file. The
  // password given to the file and to the settings must be the same.
  void become(const Person& person) const {
    authority.writeIdentity(authority.issue(person), path("identity.p12"), "secret");
    host::setConfiguration(kSigningIdentity, path("identity.p12"));
    host::setConfiguration(kSigningPassword, "secret");
  }

  // The parameter hides the member of the same name, so opening some other path leaves the member
  // at the last copy. Fields fetched before belong to the closed document.
  void open(const std::string& file) {
    close();
    window = hostTest_OpenDoc(file.c_str());
    document = hostQuenView_DocGetPDDoc(window);
  }
  // Does nothing without a window, so open and the destructor can call it freely. document isn't
  // reset, so don't use it until the next open.
  void close() {
    if (window) hostQuenView_DocClose(window, 1);
    window = nullptr;
  }
  // Works on a copy, so the shared test file stays as it is. copy_file throws when the target
  // exists, so a test can call this once, and openForm counts as that call.
  void copyAndOpen(const char* source) {
    file = path("document.pdf");
    std::filesystem::copy_file(std::string(TEST_FILES "/") + source, file);
    open(file);
  }
  // A document with two fields to sign, a visible and an invisible one.
  void openForm() {
    copyAndOpen("libreoffice.pdf");
    std::string result;
    // The visible field is 300 wide and 80 high, from 700 down to 620; a rectangle of zeros makes
    // the other invisible.
    EXPECT_TRUE(hostTest_RunScript("Console", "Exec", document,
                                   "this.addField('visible', 'signature', 0, [100, 700, 400, 620]);"
                                   "this.addField('invisible', 'signature', 0, [0, 0, 0, 0]);",
                                   &result))
        << result;
    // Saved and opened again, so that tests start with fields read from the file and not with
    // unsaved changes.
    hostPDModel_DocSave(document, 1, nullptr, nullptr, nullptr, nullptr);
    open(file);
  }

  CosObj field(const char* name) const {
    return hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(document, name));
  }
  // In a new, invisible field when it is none.
  void sign(CosObj field) const { hostVerane_SignDoc(document, field, handler); }
  bool isSigned(CosObj field) const { return hostVerane_IsSigSigned(document, field); }
  i32 verify(CosObj field) const { return hostVerane_VerifySig(document, field, 0); }

  // What the user was shown, and more.
  static std::string logged() {
    std::string text;
    for (const std::string& line : hostTest_Log()) text += line + '\n';
    return text;
  }

  static std::string contents(const std::string& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
  }
  // Replaces the whole file; with contents() a test can change a few bytes of a saved document and
  // open the result.
  static void write(const std::string& file, const std::string& bytes) {
    std::ofstream(file, std::ios::binary) << bytes;
  }

  std::string folder, file;
  // Built before the constructor's body runs, which already writes its certificate. There is one
  // per test, so everyone from become() shares it.
  Authority authority{"Test Authority"};
  Atom handler = kNoAtom;
  _t_QVDoc* window = nullptr;
  _t_PDDoc* document = nullptr;
};
