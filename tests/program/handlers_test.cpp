// Signature handlers of others beside the plug-in.
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "host/api/core.h"
#include "host/api/verane.h"
#include "host/api/view.h"
#include "host/core/settings.h"
#include "host/test/driver.h"

namespace {

class OtherHandlers : public testing::TestWithParam<bool> {
 protected:
  OtherHandlers() { std::filesystem::copy_file(TEST_FILES "/two_pages.pdf", path_); }
  ~OtherHandlers() override {
    hostTest_End();
    std::filesystem::remove(path_);
  }

  const std::string path_ = testing::TempDir() + "handlers-" + std::to_string(getpid()) + ".pdf";
};

}  // namespace

// One that refuses after it has registered is unloaded, with all that it has registered.
TEST_P(OtherHandlers, SignAsLongAsTheyAreThere) {
  const bool isThere = GetParam();
  if (!isThere) host::setConfiguration("Refuse", "yes");
  EXPECT_EQ(hostTest_Start({BUILD_FOLDER "/verane.so", BUILD_FOLDER "/tests/extension_handler.so"}), isThere);
  gVeraneHFT = hostCore_GetFunctionTable(hostCore_AtomFromString("VeraneHFT"), 1);

  _t_PDDoc* const document = hostQuenView_DocGetPDDoc(hostTest_OpenDoc(path_.c_str()));
  hostVerane_SignDoc(document, {}, hostCore_AtomFromString("Test.Digest"));
  int valid = 0;
  const auto count = [](_t_PDDoc* document, CosObj field, void* valid) -> HostBool {
    *static_cast<int*>(valid) += hostVerane_VerifySig(document, field, 0) == kSigValid;
    return 1;
  };
  hostVerane_EnumSignatures(document, count, &valid);
  EXPECT_EQ(valid, isThere);
}

INSTANTIATE_TEST_SUITE_P(, OtherHandlers, testing::Bool(),
                         [](const auto& info) { return info.param ? "Loaded" : "Refused"; });
