/*
 * Loads copies of a probe library as extensions and follows them through the host's start and end.
 * The probes append their steps to a file whose path they get from the configuration, so the
 * fixture sets it before hostTest_Start is called. What the probes contribute is watched from
 * outside, through their function tables, a widget string and their resources. hostTest_End has to
 * undo this, and a parameterised test lets the second probe fail at one step after another while
 * the first keeps running.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "host/api/core.h"
#include "host/api/resources.h"
#include "host/api/support.h"
#include "host/api/unix.h"
#include "host/core/files.h"
#include "host/core/settings.h"
#include "host/test/driver.h"

namespace {

// Two copies of the probe, which write down what they are asked for.
class Extensions : public testing::Test {
 protected:
  // The temporary file serves to get an unused name. It has to go before a folder can be created
  // under that name.
  Extensions() : folder_(host::makeTemporaryFile(host::temporaryFolder())) {
    std::filesystem::remove(folder_);
    std::filesystem::create_directory(folder_);
    // The loader recognises a library by its file, so loading one file twice would give one module
    // with shared data. Separate copies become separate modules.
    for (const char* name : {"anna", "bert"}) {
      paths_.push_back(folder_ + "/" + name + ".so");
      std::filesystem::copy_file(BUILD_FOLDER "/tests/extension_probe.so", paths_.back());
    }
    host::setConfiguration("Steps", folder_ + "/steps");
  }
  ~Extensions() override { std::filesystem::remove_all(folder_); }

  std::string steps() const {
    std::ifstream file(folder_ + "/steps");
    return {std::istreambuf_iterator<char>(file), {}};
  }
  static HostTable* table(const char* name, u32 version) {
    return hostCore_GetFunctionTable(hostCore_AtomFromString(name), version);
  }
  static std::string widgetString() { return hostUnix_GetWidgetResourceString(nullptr, "qvOKButton", "OK"); }
  bool isLoaded(int index) const {
    // RTLD_NOLOAD gives a handle only if the library is loaded already. That handle counts as a
    // reference, so without the dlclose the check itself would keep the module in memory.
    void* module = dlopen(paths_[index].c_str(), RTLD_NOW | RTLD_NOLOAD);
    if (module) dlclose(module);
    return module != nullptr;
  }

  std::string folder_;
  std::vector<std::string> paths_;
};

TEST_F(Extensions, GoThroughTheStartTogetherAndLeaveNothingBehind) {
  ASSERT_TRUE(hostTest_Start(paths_)) << testing::PrintToString(hostTest_Log());
  // Each stage passes through both extensions before the next stage begins, so anna can't export
  // before bert has shaken hands.
  EXPECT_EQ(steps(),
            "anna sets up\nbert sets up\nanna shakes hands\nbert shakes hands\nanna exports\nbert exports\n"
            "anna imports\nbert imports\nanna begins\nbert begins\n");

  std::string names;
  hostCore_EnumExtensions(
      [](ExtID extension, void* data) -> HostBool {
        *static_cast<std::string*>(data) += hostCore_AtomGetString(hostCore_ExtensionGetName(extension));
        return 1;
      },
      &names);
  // The names are joined without separators: Annots, which is not among paths_, then anna and bert
  // in the order of their paths.
  EXPECT_EQ(names, "Annotsannabert");

  HostTable* anna = table("anna", 1);
  ASSERT_TRUE(anna);
  EXPECT_EQ(anna, table("anna", 1));
  EXPECT_EQ(hostQuenSupport_TableGetVersion(anna), 1u);
  EXPECT_EQ(table("anna", 2), nullptr);
  EXPECT_STREQ(anna->entry(1).as<const char*()>()(), "anna");
  EXPECT_THROW(anna->entry(3).as<void()>()(), HostError);
  // Bert's answer wins while both run. Anna's shows up when bert is dropped, and the fallback "OK"
  // returns after the end.
  EXPECT_EQ(widgetString(), "bert");

  // Entry 2 answers the module of the copy it belongs to, and resources are looked up by that
  // handle. A null module finds nothing.
  void* module = anna->entry(2).as<void*()>()();
  EXPECT_NE(module, table("bert", 1)->entry(2).as<void*()>()());
  void* texts = KvlFindResource(module, 1, "ZDCT", 0);
  ASSERT_TRUE(texts);
  EXPECT_EQ(
      std::string(static_cast<const char*>(KvlLoadResource(module, texts)), KvlSizeofResource(module, texts)),
      "texts");
  EXPECT_EQ(KvlFindResource(module, 2, "ZDCT", 0), nullptr);
  EXPECT_EQ(KvlFindResource(nullptr, 1, "ZDCT", 0), nullptr);

  hostTest_End();
  // The ends run in the reverse order of the beginnings.
  EXPECT_TRUE(steps().ends_with("bert begins\nbert ends\nanna ends\n"));
  EXPECT_FALSE(isLoaded(0));
  EXPECT_FALSE(isLoaded(1));
  EXPECT_EQ(table("anna", 1), nullptr);
  EXPECT_EQ(widgetString(), "OK");
}

class RefusedExtension : public Extensions, public testing::WithParamInterface<std::string> {};

TEST_P(RefusedExtension, IsDroppedWhileTheOthersRun) {
  const std::string step = GetParam();
  // For "imports" the probe is told to raise, for the other steps to refuse, so dropping an
  // extension is tested for both kinds of failure.
  host::setConfiguration(step == "imports" ? "Raise" : "Refuse", "bert " + step);
  // The start answers false as soon as one extension is dropped, yet anna is running and still
  // needs hostTest_End.
  EXPECT_FALSE(hostTest_Start(paths_));
  // Only the handshake tells how to end it.
  EXPECT_EQ(steps().find("bert ends\n") != std::string::npos, step != "sets up");
  EXPECT_NE(steps().find("anna begins\n"), std::string::npos);
  EXPECT_FALSE(isLoaded(1));
  EXPECT_EQ(table("bert", 1), nullptr);
  EXPECT_EQ(widgetString(), "anna");
  hostTest_End();
}

INSTANTIATE_TEST_SUITE_P(AtEachStep, RefusedExtension,
                         testing::Values("sets up", "shakes hands", "exports", "imports", "begins"));

TEST(MissingExtension, IsRefusedWithItsReason) {
  EXPECT_FALSE(hostTest_Start({"/nowhere/missing.so", ""}));
  // One entry for the missing library and one for the empty path.
  ASSERT_EQ(hostTest_Log().size(), 2u);
  EXPECT_NE(hostTest_Log()[0].find("No such file"), std::string::npos) << hostTest_Log()[0];
  hostTest_End();
}

}  // namespace
