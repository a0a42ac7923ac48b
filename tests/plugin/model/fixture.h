// The plug-in at work on real files: each test has a folder of its own, and the host runs as long as it does.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <string>

#include "host/api/coretool.h"
#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/view.h"
#include "host/core/files.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/files/path_name.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "tests/support/small_pdf.h"

class ModelTest : public testing::Test {
 protected:
  ModelTest() : folder_(host::makeTemporaryFile(host::temporaryFolder())) {
    std::filesystem::remove(folder_);
    std::filesystem::create_directory(folder_);
    setenv("TMPDIR", folder_.c_str(), 1);  // other tests run meanwhile, and this one counts its files
  }
  ~ModelTest() override { std::filesystem::remove_all(folder_); }

  void SetUp() override { ASSERT_TRUE(hostTest_Start({""})); }
  void TearDown() override { hostTest_End(); }

  // A copy of a test file.
  std::string copy(const std::string& testFile) const {
    const std::string path = folder_ + "/" + testFile;
    std::filesystem::copy_file(TEST_FILES "/" + testFile, path);
    return path;
  }
  static _t_PDDoc* open(const std::string& path) {
    return hostPDModel_DocOpen(CQSPathName(path.c_str()), nullptr, nullptr, 0);
  }
  // Appends a revision in which the document has another title.
  static void append(_t_PDDoc* document, const std::string& title) {
    CPDDoc(document).setInfo("Title", title.data(), static_cast<i32>(title.size()));
    hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
  }
  static std::string titleOf(_t_PDDoc* document) {
    char title[100] = {};
    hostPDModel_DocGetInfo(document, "Title", title, sizeof title);
    return title;
  }

  std::string folder_;
};
