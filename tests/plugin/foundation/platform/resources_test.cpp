// What the plug-in carries: texts by id, icons by name, dialog layouts.
#include <gtest/gtest.h>

#include <sstream>

#include "host/api/resources.h"
#include "host/api/support.h"
#include "host/api/tansyrel.h"
#include "host/test/driver.h"
#include "plugin/foundation/platform/icon_data.h"
#include "plugin/foundation/platform/resource_module.h"
#include "plugin/foundation/platform/strings_resource.h"
#include "plugin/foundation/text/estring.h"

namespace {

// The host starts and ends around each test, because texts and icons are looked up in the running
// plug-in.
struct Resources : testing::Test {
  Resources() { EXPECT_TRUE(hostTest_Start({""})); }
  ~Resources() override { hostTest_End(); }

  // Gives a tag another text for the rest of the run.
  static void say(StrIDS id, const std::string& text) {
    // An added line has the form tag=text and wins over the text the tag had before.
    miAddZString(hostQuenViewTansyrel_GetPluginRef(), (miZStrings[id] + ("=" + text)).c_str());
  }
};

std::string utf8(const CQSText& text) {
  const char* bytes = text.getString(nullptr, CQSText::kUserInterface);
  return bytes ? bytes : "";
}

}  // namespace

TEST_F(Resources, EveryIdHasATextButTwo) {
  std::vector<std::string> without;
  for (i16 id = 0; id < IDS_COUNT; ++id) {
    CQSText text;
    text.set(static_cast<StrIDS>(id));
    // Number and tag are joined without a space, so a bare "60" also shows that this id has no
    // tag.
    if (text.isEmpty()) without.push_back(std::to_string(id) + miZStrings[id]);
  }
  EXPECT_EQ(without, (std::vector<std::string>{"60", "281"}));
}

TEST_F(Resources, TextsComeWholeOrCutBetweenCharacters) {
  const std::string sentence = "Zürich ist schön";
  say(IDS_STATUS_VALID, sentence);
  CQSText text;
  text.set(IDS_STATUS_VALID);
  EXPECT_EQ(utf8(text), sentence);
  EXPECT_EQ(utf8(QSTextFromEStr(EStrNewFromIDImpl(IDS_STATUS_VALID))), sentence);
  char buffer[100];
  // A size of 11 leaves ten bytes and the closing zero. "Zürich is" takes exactly ten, since the ü
  // needs two.
  EXPECT_STREQ(mdGetString(IDS_STATUS_VALID, buffer, 11), "Zürich is");
  EXPECT_STREQ(mdGetString(IDS_STATUS_VALID, buffer, 3), "Z") << "half an ü would be no text";
  // There is room for the closing zero alone, which counts as no text.
  EXPECT_STREQ(mdGetString(IDS_STATUS_VALID, buffer, 1), nullptr);
  say(IDS_STATUS_VALID, "&Save && Close");
  // A single & marks a shortcut key and is dropped, while a double one stands for the character
  // itself.
  EXPECT_STREQ(mdGetButtonString(IDS_STATUS_VALID, buffer, sizeof buffer), "Save & Close");

  // These ids lie just below, just above and far below the valid ones. The text object keeps the
  // sentence it held, and the buffer version returns null.
  for (const i16 id : {i16{-1}, i16{IDS_COUNT}, i16{-32768}}) {
    miGetZStringEx(static_cast<StrIDS>(id), text);
    EXPECT_EQ(utf8(text), sentence) << id;
    EXPECT_EQ(mdGetString(static_cast<StrIDS>(id), buffer, sizeof buffer), nullptr) << id;
  }
  EXPECT_EQ(miGetZStringID("IDS_STATUS_VALID"), 108);
  // An unknown tag gives the number behind the last id, which the calls above treat as invalid.
  EXPECT_EQ(miGetZStringID("IDS_NOTHING"), IDS_COUNT);
}

TEST_F(Resources, IconsAreFoundByTheirExactName) {
  // Closes the stream when the test leaves early, too.
  const std::unique_ptr<_t_QSStmRec, void (*)(_t_QSStmRec*)> icon(
      mdGetIconDataFromName("C_Sign_Md_N.png"),
      [](_t_QSStmRec* stream) { hostQuenSupport_StreamClose(stream); });
  ASSERT_TRUE(icon);
  char begin[4] = {};
  EXPECT_EQ(hostQuenSupport_StreamRead(begin, 1, 4, icon.get()), 4);
  EXPECT_EQ(std::string(begin, 4), "\x89PNG");
  // The names differ from a real one by case, extension or a missing part, so neither loose nor
  // partial matches may count.
  for (const char* name : {"C_Sign_Md_N.PNG", "C_Sign_Md_N.bundle", "C_Sign_Md_N", "png", ""})
    EXPECT_EQ(mdGetIconDataFromName(name), nullptr) << name;
}

TEST_F(Resources, EveryIconIsThereInItsSize) {
  std::istringstream names(
      "C_Alert_Xl C_BlueSeal_Md C_DocumentSigned_Md C_DocumentSigned_Xl C_IDUnknownMod_Md C_IDUnknownMod_Xl "
      "C_IdentityUnknown_Md C_IdentityUnknown_Xl C_OfficialSeal_Xl C_QuestionBubble_Xl C_RedTag_Md "
      "C_RedTag_Xl "
      "C_Sign_Lg C_Sign_Md C_VaildityQuestion_Md C_VaildityQuestion_XL C_ValidityCheck2_Md "
      "C_ValidityCheck2_XL "
      "C_ValidityCheck_Md C_ValidityCheck_XL C_ValidityCross_Md C_ValidityCross_XL C_iBubble_Xl");
  for (std::string name; names >> name;) {
    u32 bytes = 0;
    const HostBlock<char> png = mdGetDataFromName((name + "_N.png").c_str(), &bytes);
    // The check must stop the test before byte 19 is read from a block that is missing or too
    // short.
    ASSERT_TRUE(png && bytes > 24) << name;
    // The letter before the last tells the size: M in "Md" is 16, L in "Lg" is 24, and X in "Xl"
    // or "XL" is 32.
    const char size = name[name.size() - 2];
    // A PNG file begins with eight bytes of signature and eight of chunk header. The width follows
    // in bytes 16 to 19, highest first, so for small icons byte 19 holds it all.
    EXPECT_EQ(png.get()[19], size == 'M' ? 16 : size == 'L' ? 24 : 32) << name << ": its width";
  }
}

TEST_F(Resources, EveryLabelOfADialogHasAText) {
  void* module = mdGetLocaleDependentResourceHandle();
  size_t layouts = 0;
  for (u32 id = 128; id <= 147; ++id) {
    void* layout = KvlFindResource(module, id, "EXVW", 0);
    if (!layout) continue;
    ++layouts;
    // The length is given, so the resource needs no closing zero.
    std::istringstream lines(std::string(static_cast<const char*>(KvlLoadResource(module, layout)),
                                         KvlSizeofResource(module, layout)));
    std::string keys;
    for (std::string line; std::getline(lines, line);) {
      if (line.starts_with('#')) continue;
      std::istringstream pieces(line);
      // Skips to the next opening quote and reads up to the closing one, so the loop visits each
      // quoted text of a line and ends when no quote is left.
      for (std::string key; std::getline(pieces.ignore(line.size(), '"'), key, '"');) {
        if (line.starts_with("dialog")) keys = key;  // the title's key, or the one behind "keys="
        // A key that begins with a slash is short for one below the dialog's own: with keys "A",
        // "/B" is looked up as "A/B". The dialog line therefore has to come before its labels.
        if (key.starts_with('/')) key = keys + key;
        if (key.ends_with("/WidestAttestText")) continue;  // known only when the dialog runs
        char text[300];
        EXPECT_TRUE(miGetZStringRaw(key.c_str(), text, sizeof text)) << id << " " << key;
      }
    }
  }
  // Without this count the test would pass even if no layout were found. The loop tries 20 ids, so
  // one of them has none.
  EXPECT_EQ(layouts, 19u);
}
