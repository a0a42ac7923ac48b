// Signing as people and scripts do it: real files, the test handler, and an observer.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "host/api/forms.h"
#include "host/test/driver.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/notification_server.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/atoms.h"
#include "plugin/foundation/cos_document.h"
#include "plugin/foundation/smart_page.h"
#include "plugin/model/document.h"
#include "plugin/model/document_script.h"
#include "plugin/model/signature.h"
#include "plugin/model/signature_value.h"
#include "tests/support/test_handler.h"

// Sets up a host with a test handler and an observer, so that tests can sign real files and see
// what was reported. The constructor makes the folder, starts the host, creates the handler and
// registers the observer, in this order. A test writes a file with write(), opens it in a window
// and signs it with signPage(), or gets a form's field from addField(). What happened can then be
// read from `told`, which the observer fills, and from the error log through errors() and
// isLogged().
inline std::string bytesOf(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Null gives an empty string. `copy` owns the bytes that `bytes` points to, so the result is made
// while it still lives.
inline std::string utf8(const _t_QSTextRec* text) {
  const CQSText copy(text);
  const char* bytes = text ? copy.getString(nullptr, CQSText::kUserInterface) : nullptr;
  return bytes ? bytes : "";
}

class Workflows : public testing::Test {
 protected:
  Workflows() {
    std::string path = testing::TempDir() + "workflows-XXXXXX";
    folder = mkdtemp(path.data());
    EXPECT_TRUE(hostTest_Start({""}));
    // Held as an optional so that it is created only now that the host runs. As a member it is
    // destroyed after the destructor's body, thus after hostTest_End().
    handler.emplace();
    // Takes in both ends and relies on the types between them being consecutive numbers.
    for (u32 type = kSigWillSign; type <= kSigClearFailed; ++type) {
      // The observer gets the address of `told`, so it writes straight into the fixture, one
      // number and a space for each notification, in the order of arrival.
      gpMain->GetNotificationServer()->RegisterObserver(
          type,
          [](VRNotification* notification, void* told) {
            *static_cast<std::string*>(told) += std::to_string(notification->type) + " ";
          },
          nullptr, &told);
    }
  }
  ~Workflows() override {
    hostTest_End();
    std::filesystem::remove_all(folder);
  }

  // A page of PDF 1.4. The catalog gets more entries.
  std::string write(const char* name, const std::string& catalogEntries = "") const {
    const std::string objects[] = {
        "<</Type/Catalog/Pages 2 0 R" + catalogEntries + ">>",
        "<</Type/Pages/Count 1/Kids[3 0 R]>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Resources<<>>>>",
    };
    // The table's size is fixed at 4: the three objects and the free entry 0. Another object needs
    // a change here and in the trailer's /Size.
    std::string file = "%PDF-1.4\n", table = "xref\n0 4\n0000000000 65535 f \n";
    int number = 0;
    for (const std::string& object : objects) {
      char entry[21];
      // Taken before the object is appended, so it is the offset of its first byte.
      std::snprintf(entry, sizeof entry, "%010zu 00000 n \n", file.size());
      table += entry;
      file += std::to_string(++number) + " 0 obj\n" + object + "\nendobj\n";
    }
    const std::string start = std::to_string(file.size());
    file += table + "trailer\n<</Size 4/Root 1 0 R>>\nstartxref\n" + start + "\n%%EOF\n";
    const std::string path = folder + "/" + name;
    std::ofstream(path, std::ios::binary) << file;
    return path;
  }

  // In a window.
  CVeraneDocument* open(const std::string& path) { return gpMain->GetDoc(hostTest_OpenDoc(path.c_str())); }

  // Draws a field on the first page and signs it.
  static bool signPage(CVeraneDocument* document, CVeraneSigningWorkflow& workflow, i32 left = 100) {
    const CSmartPDPage page(hostPDModel_DocAcquirePage(*document, 0));
    // In fixed point with 16 bits behind the point. For a `left` of 100 the field reaches from 100
    // to 250 across and from 200 down to 150.
    const _t_QSFixedRect rect{left << 16, 200 << 16, (left + 150) << 16, 150 << 16};
    return document->SignPage(workflow, nullptr, page, rect, false);
  }

  // One that a form has already.
  static CVeraneSignature* addField(CVeraneDocument* document) {
    {
      // The block ends the script object's life before the field is looked up.
      const DocumentScript script(*document);
      script.call(
          "addField",
          {script.value("Approval"), script.value("signature"), script.value(0),
           script.array({script.value(100), script.value(200), script.value(250), script.value(150)})});
    }
    // The script only makes the field in the form. The signature object is found through the
    // field's Cos object.
    return document->FindSigField(
        hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(*document, "Approval")));
  }

  // What the error log says.
  static std::string errors() { return utf8(gpMain->GetErrorHandler()->GetLogText(true)); }
  static bool isLogged(StrIDS id) { return errors().find(text(id)) != std::string::npos; }
  // The message as the log would hold it, so that isLogged() can search for it without repeating
  // its wording.
  static std::string text(StrIDS id) {
    CQSText message;
    message.set(id);
    return utf8(message);
  }

  std::string folder;
  std::optional<TestHandler> handler;
  std::string told;  // the types of all notifications
};
