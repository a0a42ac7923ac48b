// Which language a user gets: the plug-in starts with a preference, an environment and modules beside it.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "host/api/unix.h"
#include "host/api/userinterface.h"
#include "host/test/driver.h"
#include "plugin/foundation/platform/icon_data.h"
#include "plugin/foundation/platform/strings_resource.h"

namespace {

constexpr i32 kGerman = 0x444555, kEnglish = 0x454E55;
constexpr const char* kEnglishText = "Signature is valid";
constexpr const char* kGermanText = "Unterschrift ist gültig";

// A user's settings and the text expected for them. A null environment leaves the variable alone,
// and a null module means that none is copied.
struct User {
  const char* name;
  i32 preference;
  const char* environment;
  const char* module;  // where the German module lies, seen from the plug-in
  const char* text;
  // Found by googletest through its argument, so failures show the name and not the raw bytes of
  // the structure.
  friend void PrintTo(const User& user, std::ostream* out) { *out << user.name; }
};

class Language : public testing::TestWithParam<User> {
 protected:
  Language() {
    // Static because the replacement below can't capture, and because the pointer it returns has
    // to stay valid after the call.
    static std::string plugin;
    char name[] = "/tmp/verane-languages-XXXXXX";
    folder_ = mkdtemp(name);
    plugin = folder_ / "verane.so";
    // The plug-in seems to lie in the test's own folder, so it looks for modules there and not
    // beside the real one.
    hostTest_Replace(hostUnix_GetPluginFilePath, [](ExtID, i32) { return plugin.c_str(); });
    hostTest_SetFolder(0, 2, folder_.c_str());
  }
  ~Language() override { std::filesystem::remove_all(folder_); }

  std::filesystem::path folder_;
};

std::string text(StrIDS id) {
  char buffer[100];
  const char* found = mdGetString(id, buffer, sizeof buffer);
  return found ? found : "";
}

}  // namespace

TEST_P(Language, IsTheOneChosenWhenThereIsAModuleForIt) {
  if (const char* module = GetParam().module) {
    // Needed for the last user, whose module lies one folder deeper.
    std::filesystem::create_directories((folder_ / module).parent_path());
    std::filesystem::copy_file(BUILD_FOLDER "/tests/languages/Verane.DEU", folder_ / module);
  }
  // Preference, environment and module must be in place before the start, which chooses the
  // language.
  hostQuenViewUserInterface_PrefSetInt32("QVPrivate", "UnixLanguageStartup", GetParam().preference);
  if (GetParam().environment) setenv("QUEN_LANG", GetParam().environment, 1);

  ASSERT_TRUE(hostTest_Start({""}));
  EXPECT_EQ(text(IDS_STATUS_VALID), GetParam().text);
  // The fallback works text by text: a German module that lacks this one still gives the English
  // sentence.
  EXPECT_EQ(text(IDS_STATUS_INVALID), "Signature invalid") << "what the module lacks comes from the plug-in";
  u32 size = 0;
  EXPECT_TRUE(mdGetDataFromName("C_Sign_Md_N.png", &size)) << "icons too";
  // The host ends before the destructor removes the folder that the module was loaded from.
  hostTest_End();
}

// A preference other than 0 wins over the environment, even if it names no known language: 1 with
// "DEU" gives English. With 0 the environment decides. In the last case "Verane." and "../x" would
// join to "Verane.../x", a file that does exist, so the English text shows that such a value isn't
// used to build a path.
INSTANTIATE_TEST_SUITE_P(
    Users, Language,
    testing::Values(User{"PrefersGerman", kGerman, nullptr, "Verane.DEU", kGermanText},
                    User{"PrefersGermanWithoutModule", kGerman, nullptr, nullptr, kEnglishText},
                    User{"PrefersEnglish", kEnglish, "DEU", "Verane.DEU", kEnglishText},
                    User{"PrefersTheUnknown", 1, "DEU", "Verane.DEU", kEnglishText},
                    User{"HasGermanEnvironment", 0, "DEU", "Verane.DEU", kGermanText},
                    User{"HasEnvironmentThatNamesAFile", 0, "../x", "Verane.../x", kEnglishText}),
    [](const auto& info) { return info.param.name; });
