// Idle procedures, alerts, files, strings and signature appearances.
#include <gtest/gtest.h>

#include <dlfcn.h>
#include <unistd.h>

#include <array>
#include <filesystem>

#include "host/api/core.h"
#include "host/api/extra.h"
#include "host/api/keyward.h"
#include "host/api/support.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/extensions.h"
#include "host/test/driver.h"

namespace {

std::string calls;
void note(void* name) { calls += static_cast<const char*>(name); }
// Registration takes a mutable pointer, but note just reads through it, so passing a literal does
// no harm.
void* named(const char* name) { return const_cast<char*>(name); }

// Changes the others, and lets a dialog's turn pass in which everybody runs but itself.
void once(void*) {
  // Runs in the second step of the first test. The idle call inside is step 3, where "3" is due
  // and the new "b" joins in, while this procedure isn't entered again. The log therefore reads "
  // once " and then "3b".
  calls += " once ";
  hostQuenView_UnregisterIdleProc(note, named("a"));
  hostQuenView_RegisterIdleProc(note, named("b"), 0);
  hostTest_Idle(1);
  hostQuenView_UnregisterIdleProc(once, nullptr);
}

TEST(IdleProcedures, ComeAndGoWhileTheyRun) {
  hostQuenView_RegisterIdleProc(note, named("a"), 0);
  hostQuenView_RegisterIdleProc(note, named("3"), 3);
  hostQuenView_RegisterIdleProc(once, nullptr, 2);
  hostTest_Idle(2);
  // Step 1 runs a; step 2 runs a and then once, whose inner step adds "3b". The three steps after
  // that are 4, 5 and 6: b, b, and at 6 both "3" and b.
  EXPECT_EQ(calls, "aa once 3b");
  calls.clear();
  hostTest_Idle(3);
  EXPECT_EQ(calls, "bb3b");
  calls.clear();
  // The same procedure with the same data replaces its entry. Were the old one kept, b would be
  // noted three times in two steps and not once.
  hostQuenView_RegisterIdleProc(note, named("b"), 2);
  hostTest_Idle(2);
  EXPECT_EQ(calls, "b");
}

TEST(Alerts, PressTheQueuedButtonOrTheLastOne) {
  _t_QSTextRec* message = hostQSExtra_TextFromEncoded("Sign?", kPlatformEncoding);
  _t_QSTextRec* label = hostQSExtra_TextFromEncoded("Later", kPlatformEncoding);
  struct Case {
    u16 buttonSet;
    int shown;  // buttons
    i32 last;
  };
  // With nothing queued, an alert answers with its last button. In set 0 that follows from the
  // buttons shown, and showing none still counts as one.
  for (const Case& each :
       {Case{0, 0, 1}, {0, 1, 1}, {0, 2, 2}, {0, 3, 3}, {1, 0, 1}, {2, 0, 2}, {3, 0, 2}, {4, 0, 3}}) {
    AlertParams params;
    params.message = message;
    params.buttonSet = each.buttonSet;
    for (int i = 0; i < each.shown; ++i) params.button[i].shown = 1;
    EXPECT_EQ(hostQuenView_AlertWithParams(&params), each.last) << each.buttonSet << ", " << each.shown;
  }
  hostTest_Log().clear();

  AlertParams params;
  params.icon = 3;
  params.message = message;
  params.buttonSet = 2;
  params.button[1].label = label;
  params.checkBoxShown = 1;
  // Queued answers count buttons from 1, whereas the button array counts from 0: the label at
  // index 1 belongs to the second button. The second argument ticks the check box. The answer 3
  // waits for the second call.
  hostTest_QueueAlert(1, 1);
  hostTest_QueueAlert(3);
  EXPECT_EQ(hostQuenView_AlertWithParams(&params), 1);
  EXPECT_EQ(params.checkBoxValue, 1);
  // The first button keeps the label of its set, and the check box gets a default wording because
  // none was given.
  EXPECT_EQ(hostTest_Log().back(), "alert 3: Sign? [x] Do not show this message again <*&OK> <Later>");
  EXPECT_THROW(hostQuenView_AlertWithParams(&params), HostError);  // there is no third button
  hostQSExtra_TextDestroy(message);
  hostQSExtra_TextDestroy(label);
}

std::string zString(host::Extension& extension, const char* tag) {
  _t_QSTextRec* text = hostQSExtra_TextNew();
  hostQuenViewUserInterface_GetZString(&extension, tag, text);
  // Copied before the text is destroyed, since the bytes belong to the text.
  const std::string found = hostQSExtra_TextGetEncoded(text, kPlatformEncoding);
  hostQSExtra_TextDestroy(text);
  return found;
}

TEST(Strings, ComeFromAddedOnesThenFromTheModules) {
  host::Extension extension;
  extension.module = dlopen(BUILD_FOLDER "/tests/extension_texts.so", RTLD_NOW);
  ASSERT_NE(extension.module, nullptr) << dlerror();
  EXPECT_EQ(zString(extension, "$$$C"), "é");
  // "Aa" and "BB" collide in the common hash that multiplies by 31: 65 * 31 + 97 and 66 * 31 + 66
  // are both 2112. A lookup that trusted such a hash alone would mix them up.
  EXPECT_EQ(zString(extension, "$$$Aa") + zString(extension, "$$$BB"), "onetwo");
  EXPECT_EQ(zString(extension, "$$$Unknown"), "");
  // The tag ends at the first equals sign, and the second one belongs to the value. The added
  // string wins over the module's "one".
  hostQuenViewUserInterface_AddZString(&extension, "$$$Aa=a = é");
  EXPECT_EQ(zString(extension, "$$$Aa"), "a = é");
}

TEST(Files, NamesSplitAtTheLastDot) {
  // A dot in a folder's name doesn't count. Without a dot the extension is null, while a trailing
  // dot gives an empty one; EXPECT_STREQ tells these two apart.
  for (const auto& [file, base, extension] :
       std::initializer_list<std::array<const char*, 3>>{{"/a.b/signed.v2.pdf", "signed.v2", "pdf"},
                                                         {"/a.b/signed", "signed", nullptr},
                                                         {"/x/y.", "y", ""}}) {
    _t_QSPathNameRec* path =
        hostQuenSupport_FileSysCreatePath(nullptr, hostCore_AtomFromString("Cstring"), file, nullptr);
    char *gotBase = nullptr, *gotExtension = nullptr;
    EXPECT_TRUE(hostQuenView_GetBaseNameAndExtension(nullptr, path, 0, nullptr, &gotBase, &gotExtension));
    EXPECT_STREQ(gotBase, base);
    EXPECT_STREQ(gotExtension, extension);
    hostQuenSupport_Free(gotBase);
    hostQuenSupport_Free(gotExtension);
    hostQuenSupport_FileSysReleasePath(nullptr, path);
  }
}

TEST(Files, SpecialOnesStayInTheirFolder) {
  // The process number keeps runs that overlap out of each other's folders. The part "/made" adds
  // a level that doesn't exist yet.
  const std::string folder = testing::TempDir() + "viewer_folder_" + std::to_string(getpid()) + "/made";
  hostTest_SetFolder(0, 2, folder.c_str());
  _t_QSPathNameRec* path = nullptr;
  EXPECT_EQ(hostQuenView_GetSpecialFolderPath(0, 2, 1, nullptr, &path), 0);
  // A path record is read here as the plain characters of the path.
  EXPECT_EQ(reinterpret_cast<char*>(path), folder);
  EXPECT_TRUE(std::filesystem::is_directory(folder));
  hostQuenSupport_FileSysReleasePath(nullptr, path);
  EXPECT_EQ(hostQuenView_GetSpecialFilePath(0, 2, "new.txt", nullptr, &path), 0);
  EXPECT_EQ(reinterpret_cast<char*>(path), folder + "/new.txt");
  hostQuenSupport_FileSysReleasePath(nullptr, path);
  // A name that leads out of the folder is refused. The variable still holds the released path
  // from before, so finding null shows that the failing call has overwritten it.
  EXPECT_NE(hostQuenView_GetSpecialFilePath(0, 2, "../new.txt", nullptr, &path), 0);
  EXPECT_EQ(path, nullptr);
  std::filesystem::remove_all(std::filesystem::path(folder).parent_path());
}

std::string appearanceNames() {
  std::string names;
  for (i32 i = 0; i < hostKeyward_AppearanceGetCount(); ++i) {
    _t_QSTextRec* name = hostKeyward_AppearanceGetName(i);
    names += hostQSExtra_TextGetEncoded(name, kPlatformEncoding) + std::string(" ");
    hostQSExtra_TextDestroy(name);
  }
  return names;
}

TEST(SignatureAppearances, LastOnlyWhenTheirBatchIsCommitted) {
  // An index beyond the existing entries asks for a new one.
  constexpr i32 kNew = 0x7FFFFFFF;
  EXPECT_TRUE(hostKeyward_AppearanceEditBegin(1, 1));
  // A second batch can't begin while the first is open.
  EXPECT_FALSE(hostKeyward_AppearanceEditBegin(1, 1));
  for (const char* name : {"Plain", "Drawn"}) {
    _t_APPreviewRec preview;
    preview.reason = hostQSExtra_TextNew();
    hostTest_QueueAnswer(name);
    EXPECT_TRUE(hostKeyward_AppearanceEdit(&preview, kNew));
  }
  // Fixes the state "Plain Drawn". The steps after it stay uncommitted: deleting entry 0 leaves
  // Drawn, and copying entry 0 doubles it.
  hostKeyward_AppearanceEditCommit();
  hostKeyward_AppearanceDelete(0);
  hostKeyward_AppearanceCopy(0);
  EXPECT_EQ(appearanceNames(), "Drawn Drawn ");
  // Ending without another commit goes back to the last committed state, so Plain returns and the
  // copy is gone.
  hostKeyward_AppearanceEditEnd();
  EXPECT_EQ(appearanceNames(), "Plain Drawn ");
}

}  // namespace
