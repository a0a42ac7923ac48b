// What people are told about contents that may change the look of a certified document.
#include "plugin/core/legal_warnings.h"

#include <gtest/gtest.h>

#include "host/api/xfa.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/values/cabinet.h"

namespace {

using Texts = miVector<CQSText>;

// Turns IDs into texts, so that whole lists can be compared, including their order and repeated
// entries.
Texts textsOf(std::initializer_list<StrIDS> ids) {
  Texts texts;
  for (const StrIDS id : ids) texts.emplace_back().set(id);
  return texts;
}

// Reports each finding once, for a null document. The last parameter of
// CreateScrubberWarningStrings keeps its default here.
Texts warnings(std::initializer_list<const char*> findings, VRMDPType level = kMDPFillAndSign) {
  CQSCab report;
  for (const char* finding : findings) report.setInt32(finding, 1);
  return CreateScrubberWarningStrings(nullptr, report, level);
}

}  // namespace

TEST(LegalWarnings, NameEachKindOfContent) {
  hostTest_SetTable("XFA", 2, 1);
  // Answers in place of the host, since `warnings` has only a null document to ask about.
  hostTest_Replace(hostXFA_DocIsDynamic, [](_t_PDDoc*) -> HostBool { return 0; });
  ASSERT_TRUE(hostTest_Start({""}));
  // Five findings give two texts, so some findings share a text or give none.
  EXPECT_EQ(warnings({"3DStream", "Attestation", "MovieActions", "LaunchActions", "Unheard"}),
            textsOf({IDS_VERANE_CERTDOCWARNING_MOVIE, IDS_VERANE_CERTDOCWARNING_LE}));
  // The text about external streams is expected twice: equal texts aren't always merged.
  EXPECT_EQ(warnings({"DevDepGS_OP", "ImportData", "DevDepGS_BG", "ExternalStreams"}),
            textsOf({IDS_VERANE_CERTDOCWARNING_DEVDEP, IDS_VERANE_CERTDOCWARNING_EXTERNALSTREAM,
                     IDS_VERANE_CERTDOCWARNING_EXTERNALSTREAM}));

  // Missing fonts are passed over by default. Either false as the last argument or the preference
  // set below brings the warning.
  EXPECT_EQ(warnings({"NonEmbeddedFonts"}), Texts());
  CQSCab fonts;
  fonts.setInt32("NonEmbeddedFonts", 1);
  EXPECT_EQ(CreateScrubberWarningStrings(nullptr, fonts, kMDPFillAndSign, false).size(), 1u);
  gpMain->GetPrefs()->setBool("Verane:EnNonEmbFontBrisvaleWarn", true);
  EXPECT_EQ(warnings({"NonEmbeddedFonts"}), textsOf({IDS_VERANE_CERTDOCWARNING_UNEMBEDDEDFONT}));

  hostTest_Replace(hostXFA_DocIsDynamic, [](_t_PDDoc*) -> HostBool { return 1; });
  // Even an empty report gives two texts here, one for the level that allows comments and one for
  // the dynamic document.
  EXPECT_EQ(warnings({}, kMDPComments),
            textsOf({IDS_VERANE_CERTDOCWARNING_ALLOWCOMMENTS, IDS_VERANE_CERTDOCWARNING_DOCISDYNAMIC}));
  hostTest_End();
}
