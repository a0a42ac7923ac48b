// Records of values among the preferences: what is stored, and what is read from it.
#include "plugin/library/ini_records.h"

#include <gtest/gtest.h>

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/foundation/text/strings.h"

namespace {

using namespace std::string_literals;

// Starts the host anew for each test. What is written through the record is checked in its raw
// form with stored(), which looks in the section "VERANE" unless told otherwise.
class IniRecords : public testing::Test {
 protected:
  IniRecords() { hostTest_Start({}); }
  ~IniRecords() override {
    // The record goes first, while the host is still running.
    Ini_Delete(ini);
    hostTest_End();
  }
  static std::string stored(const char* key, const char* section = "VERANE") {
    const HostBlock<char> value(hostQuenView_PrefGetString(section, key));
    return value ? value.get() : "missing";
  }

  // Members are initialised before the constructor's body, so this is made before hostTest_Start
  // runs.
  IniRec* const ini = Ini_New();
};

TEST_F(IniRecords, ReadBackAUCSStringBehindNumbers) {
  // The s suffix keeps the zero bytes. The text has two characters, 0041 and 0416, between the
  // byte order mark and a double zero.
  const std::string name = "\xFE\xFF\0A\x04\x16\0\0"s;
  Ini_Printf(ini, "Item", 3, "bdlxs", 1, 7, -2, 0x18000, name.c_str());
  // 0x18000 is 98304 / 65536 = 1.5. The byte order mark is stored as it is, the characters as four
  // hexadecimal digits each, and the closing zeros not at all.
  EXPECT_EQ(stored("Item3"),
            "Y 7 -2 1.5 \xFE\xFF"
            "00410416");

  HostBool truth = 0;
  i16 small = 0;
  i32 number = 0, untouched = 9;
  QSFixed fixed = 0;
  char string[8] = {};
  // Asks for one value more than was stored. The call still succeeds and leaves that variable
  // alone.
  EXPECT_TRUE(Ini_Scanf(ini, "Item", 3, "bdlxsl", &truth, &small, &number, &fixed, string, 8, &untouched));
  EXPECT_EQ(std::tuple(truth, small, number, fixed, untouched), std::tuple(1, 7, -2, 0x18000, 9));
  EXPECT_EQ(std::string(string, 8), name);
  EXPECT_FALSE(Ini_Scanf(ini, "Item", kIniNoIndex, "l", &number));

  hostQuenViewUserInterface_PrefSetString("Other", "Key", "12,, 3.25 -1");
  Ini_SetSection(ini, "Other");
  float real = 0;
  // The ? passes over the empty value between the two commas.
  Ini_Scanf(ini, "Key", kIniNoIndex, "l?fxl", &number, &real, &fixed, &untouched);
  EXPECT_EQ(std::tuple(number, real, fixed, untouched), std::tuple(12, 3.25f, -65535, 9));

  hostQuenViewUserInterface_PrefSetString("Other", "Key", " 12  Y text");
  Ini_Scanf(ini, "Key", kIniNoIndex, "lbs", &number, &truth, string, 8);
  EXPECT_EQ(std::tuple(number, truth, std::string(string)), std::tuple(12, 1, "text"));
  Ini_SaveString("Other", "Key", " -7");
  EXPECT_EQ(Ini_ReadInt("Other", "Key", 4), -7);
  Ini_ReadString("Other", "Key", nullptr, string, 8);
  EXPECT_STREQ(string, " -7") << "a string keeps its blanks";
}

TEST_F(IniRecords, CutWhatIsTooLong) {
  std::string wide = "\xFE\xFF";
  for (int i = 0; i < 64; ++i) wide += "\0x"s;
  Ini_SaveString("S", "wide", (wide + "\0\0"s).c_str());
  // Of 64 characters 62 are kept: 2 bytes for the mark and 62 * 4 for the digits make 250.
  EXPECT_EQ(stored("wide", "S").size(), 2u + 62 * 4);
  char out[7];
  // Seven bytes hold the mark, one character and two closing zeros. A second character would need
  // eight, so the length is 4.
  EXPECT_EQ(Ini_ReadString("S", "wide", nullptr, out, sizeof out), 4);

  Ini_SaveString("S", std::string(40, 'k').c_str(), std::string(300, 'v').c_str());
  // The key is cut to 31 characters and the value to 255.
  EXPECT_EQ(stored(std::string(31, 'k').c_str(), "S"), std::string(255, 'v'));
}

TEST_F(IniRecords, AnswerTheDefaultForWhatIsMissingOrEmpty) {
  char out[6], other[6] = "stays";
  Ini_SaveString("S", "empty", nullptr);
  // The default is cut as well: six bytes hold five letters and the closing zero.
  EXPECT_EQ(Ini_ReadString("S", "empty", "default", out, sizeof out), 5);
  EXPECT_STREQ(out, "defau");
  EXPECT_EQ(Ini_ReadInt("S", "n", 4), 4);
  Ini_SaveInt("S", "n", -70000);
  EXPECT_EQ(Ini_ReadInt("S", "n", 4), -70000);

  const char* const places[] = {nullptr, "there"};
  Ini_SaveURL("Place", places);
  // The first place was saved as null, so `other` keeps its text, while the second is read into
  // `out`.
  char* const buffers[] = {other, out, nullptr};
  Ini_RestoreURL("Place", buffers, sizeof out);
  EXPECT_EQ(stored("Place1", "URL") + out + other, "theretherestays");
}

}  // namespace
