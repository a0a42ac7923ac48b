// The plug-in as the program meets it: a shared object, taken through the whole start and end.
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cstdio>

#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/forms.h"
#include "host/api/support.h"
#include "host/test/driver.h"

namespace {

const std::string kPlugin = BUILD_FOLDER "/verane.so";
const std::string kCaller = BUILD_FOLDER "/tests/extension_caller.so";

std::vector<std::string> requests;

template <const auto& operation>
void noteRequests() {
  static Callback<HostTable*(Atom, u32)> real;
  real = hostTest_Replace(operation, [](Atom name, u32 version) {
    char line[80];
    std::snprintf(line, sizeof line, "%s %x", hostCore_AtomGetString(name), version);
    requests.push_back(line);
    return real(name, version);
  });
}

bool isLoaded(const std::string& path) {
  void* module = dlopen(path.c_str(), RTLD_LAZY | RTLD_NOLOAD);
  if (module) dlclose(module);
  return module;
}

}  // namespace

TEST(Load, AsksForItsTablesInOrderServesAnotherPluginAndLeavesNothing) {
  static i64 blocks = 0;
  static Callback<void*(size_t)> allocate;
  static Callback<void(void*)> release;
  allocate = hostTest_Replace(hostQuenSupport_Malloc, [](size_t size) { return ++blocks, allocate(size); });
  release = hostTest_Replace(hostQuenSupport_Free, [](void* block) {
    if (block) --blocks;
    release(block);
  });
  noteRequests<hostCore_GetFunctionTable>();
  noteRequests<hostCoreTool_AcquireHFT>();

  ASSERT_TRUE(hostTest_Start({kPlugin, kCaller}));
  const std::vector<std::string> expected = {
      "QuenSupport 60000", "QuenSupport 50000", "Core 50000", "Cos 60000", "PDModel 50000",
      "PDFEditWrite 40000", "PDFEditRead 40000", "PDSysFont 40000", "PagePDEContent 40000", "QuenView 70000",
      "PDSWrite 60000", "PDSRead 60000", "Unix 80040001", "QSExtra 50000", "QuenViewTansyrel 50000",
      // import, when every plug-in has exported its tables
      "CoreTool 80070005", "QuenView 70000", "QuenViewUserInterface 60000", "Forms 10001", "PDModel 70000",
      "JVHFT 100", "QuenTextServices 10000", "BrisvalePrivHFT 1", "KeywardHFT 1", "Hopnet 2", "XFA 2",
      "AuditorUI 10000", "PDFAuditor 20000", "FeatHFT 1", "NetSpan 70500"};
  ASSERT_GE(requests.size(), expected.size());
  EXPECT_EQ(std::vector(requests.begin(), requests.begin() + expected.size()), expected);
  EXPECT_TRUE(isLoaded(kPlugin));
  EXPECT_GT(blocks, 0);

  hostTest_End();
  EXPECT_FALSE(isLoaded(kPlugin));
  EXPECT_FALSE(isLoaded(kCaller));
  EXPECT_EQ(blocks, 0) << "blocks of host memory were not given back";
}

TEST(Load, NamesTheOperationThatTheHostLacks) {
  gQuenFormHFT->entries[hostQuenForm_RegisterFieldEvent.slot()] = nullptr;
  EXPECT_FALSE(hostTest_Start({kPlugin}));
  ASSERT_EQ(hostTest_Log().size(), 1u);
  EXPECT_NE(hostTest_Log()[0].find(hostQuenForm_RegisterFieldEvent.name()), std::string::npos)
      << hostTest_Log()[0];
  hostTest_End();
}

struct Offer {
  const char* name;
  void (*prepare)();
  bool loads;
  friend void PrintTo(const Offer& offer, std::ostream* out) { *out << offer.name; }
};

class LoadWith : public testing::TestWithParam<Offer> {};

TEST_P(LoadWith, LoadsOrIsRefused) {
  GetParam().prepare();
  EXPECT_EQ(hostTest_Start({kPlugin, kCaller}) != 0, GetParam().loads);
  hostTest_End();
  EXPECT_FALSE(isLoaded(kPlugin));
}

INSTANTIATE_TEST_SUITE_P(
    Hosts, LoadWith,
    testing::Values(
        Offer{"NoUserInterface",
              [] { hostTest_Replace(hostCore_GetConfiguration, [](Atom) { return "Sollenar"; }); }, true},
        Offer{"NoTableOfPDFObjects", [] { hostTest_SetTable("Cos", 0, 1); }, false},
        Offer{"OldSupportTable", [] { hostTest_SetTable("QuenSupport", 0x50000, 1); }, false},
        Offer{"NoToolTable", [] { hostTest_SetTable("CoreTool", 0, 1); }, false},
        Offer{"UnusableTextServices", [] { hostTest_SetTable("QuenTextServices", 0x10000, 0); }, false},
        Offer{"VersionsNotTold",
              [] {
                hostTest_SetTable("QuenView", 0xFFFFFFFF, 1);
                hostTest_SetTable("PDModel", 0xFFFFFFFF, 1);
              },
              true}),
    [](const auto& info) { return info.param.name; });
