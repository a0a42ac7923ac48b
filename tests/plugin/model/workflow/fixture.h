// Signing as people and scripts do it: real files, the test handler, and an observer.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "host/api/forms.h"
#include "host/test/driver.h"
#include "plugin/core/error_handler.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/model/document/document_script.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "tests/support/signing.h"

// Gives each test a started host, a registered test handler and a folder of its own for real PDF
// files. A test writes a page with write(), opens it in a window with open(), adds signature
// fields through a script as a user's form would, and then signs. Failures are read back from the
// plug-in's error log with errors() and isLogged(), and told collects the notifications that came
// meanwhile.
class Workflows : public testing::Test {
 protected:
  Workflows() {
    std::string path = testing::TempDir() + "workflows-XXXXXX";
    // mkdtemp() puts the unique name into path itself and returns a pointer to it, so it is copied
    // to folder before path goes.
    folder = mkdtemp(path.data());
    EXPECT_TRUE(hostTest_Start({""}));
    handler.emplace();
    listen(&told);
  }
  ~Workflows() override {
    // The host ends first, so that nothing of it still works on the files when the folder goes.
    // The handler outlives both, as members go after this body.
    hostTest_End();
    std::filesystem::remove_all(folder);
  }

  // A page of PDF 1.4. The catalog gets more entries.
  std::string write(const char* name, const std::string& catalogEntries = "") const {
    // The references count on this order: the catalog is object 1, the page tree 2 and the page 3.
    const std::string objects[] = {
        "<</Type/Catalog/Pages 2 0 R" + catalogEntries + ">>",
        "<</Type/Pages/Count 1/Kids[3 0 R]>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Resources<<>>>>",
    };
    const std::string path = folder + "/" + name;
    writePdf(path, "1.4", objects);
    return path;
  }

  // In a window.
  CVeraneDocument* open(const std::string& path) { return gpMain->GetDoc(hostTest_OpenDoc(path.c_str())); }

  // A field that the form has already.
  static CVeraneSignature* addField(CVeraneDocument* document, const char* name = "Approval",
                                    i32 left = 100) {
    {
      // The script object goes before the field is looked up. With left = 100 the rectangle runs
      // from 100 to 250, so a second field at 300 doesn't overlap it.
      const DocumentScript script(*document);
      script.call("addField", {script.value(name), script.value("signature"), script.value(0),
                               script.array({script.value(left), script.value(200), script.value(left + 150),
                                             script.value(150)})});
    }
    return document->FindSigField(
        hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(*document, name)));
  }

  // What the error log says.
  static std::string errors() { return utf8(gpMain->GetErrorHandler()->GetLogText(true)); }
  static bool isLogged(StrIDS id) { return errors().find(text(id)) != std::string::npos; }
  static std::string text(StrIDS id) {
    CQSText message;
    message.set(id);
    return utf8(message);
  }

  std::string folder;
  // Optional, because it can be made only after the host has started.
  std::optional<TestHandler> handler;
  std::string told;  // the types of all notifications
};
