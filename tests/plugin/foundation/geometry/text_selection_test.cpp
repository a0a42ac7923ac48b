/*
 * Checks what is made of a text selection, with two host functions replaced by ones that tell
 * fixed runs and quads. The first test collects the runs into one string, and the second collects
 * the quads and joins them line by line. The replacements capture nothing, so what they share with
 * a test must be static.
 */
#include "plugin/foundation/geometry/text_selection.h"

#include <gtest/gtest.h>

#include <string>

#include "host/api/pdmodel.h"
#include "host/test/driver.h"

using namespace std::string_literals;

// The host itself selects no text; these are the runs that one would tell.

TEST(TextSelections, SayWhatIsSelected) {
  static bool fails = false;
  hostTest_Replace(hostPDModel_TextSelectEnumText, [](void*, auto tell, void* data) {
    // The line break is split between the runs: a carriage return ends the first and a line feed
    // begins the second. The result keeps just the carriage return.
    for (const std::string& run : {"\0a\0\r"s, "\0\n\x67\x71"s})
      tell(data, nullptr, 0, nullptr, run.data(), static_cast<i32>(run.size()));
    // The error comes after both runs have been told. It must not reach the caller, and the text
    // collected so far has to stay.
    if (fails) throw HostError{kErrGeneral};
  });
  const CEStr text = EStrNewImpl("before", kESPDFDoc);
  PDTextSelectToEStr(nullptr, text);
  EXPECT_EQ(EStrGetContent(text), "\xFE\xFF\0a\0\r\x67\x71"s);
  fails = true;
  PDTextSelectToEStr(nullptr, text);
  EXPECT_EQ(EStrGetContent(text).substr(0, 4), "\xFE\xFF\0a"s);
}

TEST(TextSelections, CoverEachLineOnce) {
  hostTest_Replace(hostPDModel_TextSelectEnumQuads, [](void*, auto tell, void* data) {
    constexpr QSFixed u = kFixedOne;
    const _t_QSFixedQuad last{{60 * u, 10 * u}, {90 * u, 10 * u}, {60 * u, 0}, {90 * u, 0}};
    const _t_QSFixedQuad first{{0, 10 * u}, {55 * u, 10 * u}, {0, 0}, {55 * u, 0}};
    // The right part is told first, so the quads must be sorted before they can be joined over the
    // gap of 5.
    tell(data, 0, &last);
    tell(data, 0, &first);
  });
  FixedQuadVector quads;
  PDTextSelectToGlommedFixedQuadVector(nullptr, quads, 0);
  ASSERT_EQ(quads.size(), 1u);
  EXPECT_TRUE(quads[0].bl.h == 0 && quads[0].br.h == 90 * kFixedOne);
}
