#include <gtest/gtest.h>

#include <map>

#include "host/api/auditor.h"
#include "host/api/extra.h"
#include "host/api/optional.h"
#include "tests/host/forms/documents.h"

namespace {

// Asks for some objects and writes down how they are reported.
struct Agent : tagAuditorAgent {
  Agent* self = this;  // right behind the record, as callers do
  std::vector<ObjId> wanted;
  std::vector<std::string> reports;
  std::map<u32, int> undecided;  // reports to answer so, by object number
  bool isDone = false;

  explicit Agent(std::vector<u32> numbers) {
    for (u32 number : numbers) wanted.push_back({number, 0, 0});
    ids = wanted.data();
    numIds = u32(wanted.size());
    objIDFound = report;
    postProcess = [](tagAuditorAgent* record) { of(record).isDone = true; };
  }
  static Agent& of(tagAuditorAgent* record) { return *reinterpret_cast<Agent**>(record + 1)[0]; }

  static u32 report(tagAuditorAgent* record, CosObj object, const u32* codes, u32, tagAuditorStack* stack,
                    CosObj*) {
    std::string path;
    for (u32 at = 0; at < hostAuditor_StackGetDepth(stack); ++at) {
      if (hostAuditor_StackEntryIsDictKey(stack, at))
        path += std::string("/") + hostCore_AtomGetString(hostAuditor_StackEntryGetKey(stack, at));
      else
        path += "[" + std::to_string(hostAuditor_StackEntryGetIndex(stack, at)) + "]";
    }
    const u32 number = hostCoreTool_CosObjGetID(object);
    char code[16];
    std::snprintf(code, sizeof code, " %02X", codes[0]);
    of(record).reports.push_back(std::to_string(number) + " " + path + code);
    return of(record).undecided[number]-- > 0 ? kAuditorUndecided : kAuditorSettled;
  }

  void walk(CosObj start, AuditorWalk kind = kAuditorChangedObjects) {
    void* walker = hostAuditor_Create(0);
    hostAuditor_RegisterAgent(walker, this, kind);
    hostAuditor_Traverse(walker, &start, 23);
    hostAuditor_Destroy(walker);
  }
};

using Reports = std::vector<std::string>;

const std::vector<std::string> kSignedForm = {
    "<< /Type /Catalog /Pages 2 0 R /Perms << /DocMDP 5 0 R >> /AcroForm << /Fields [4 0 R] >> /Metadata 9 0 "
    "R >>",
    "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
    "<< /Type /Page /Parent 2 0 R /Annots [4 0 R] /Contents 6 0 R >>",
    "<< /FT /Sig /T (a) /Type /Annot /Subtype /Widget /P 3 0 R /V 5 0 R /AP << /N 7 0 R >> >>",
    "<< /Type /Sig /Reference [<< /Data 1 0 R >>] >>",
    "<< /Length 8 0 R >> stream\nq Q\nendstream",
    "<< /Subtype /Form /BBox [0 0 1 1] /Length 8 0 R >> stream\nq Q\nendstream",
    "3",
    "<< /Type /Metadata /Subtype /XML /Length 8 0 R >> stream\n   \nendstream",
};

TEST(Walker, ReportsEachObjectOnceByAShortWay) {
  TestDocument document(kSignedForm);
  Agent agent({1, 2, 3, 4, 5, 6, 7, 8, 9, 77});
  agent.walk(document.root());
  EXPECT_EQ(agent.reports,
            (Reports{"1  17", "2 /Pages 27", "9 /Metadata 44", "5 /Perms/DocMDP 2D", "8 /Metadata/Length 2F",
                     "3 /Pages/Kids[0] 10", "4 /QuenForm/Fields[0] 12", "6 /Pages/Kids[0]/Contents 01",
                     "7 /QuenForm/Fields[0]/AP/N 2C"}));
  EXPECT_TRUE(agent.isDone);
}

TEST(Walker, ComesBackByOtherWaysWhileAnObjectIsUndecided) {
  TestDocument document(kSignedForm);
  Agent agent({5});
  agent.undecided = {{5, 1}};
  agent.walk(document.root());
  EXPECT_EQ(agent.reports, (Reports{"5 /Perms/DocMDP 2D", "5 /QuenForm/Fields[0]/V 2D"}));

  // Never settled: every way once, though pages, fields and the catalog refer to each other.
  Agent doubtful({5});
  doubtful.undecided = {{5, 100}};
  doubtful.walk(document.root());
  EXPECT_EQ(doubtful.reports,
            (Reports{"5 /Perms/DocMDP 2D", "5 /QuenForm/Fields[0]/V 2D", "5 /Pages/Kids[0]/Annots[0]/V 2D"}));
}

TEST(Walker, KnowsWhatMayVanish) {
  TestDocument document(std::vector<std::string>{
      "<< /Pages 2 0 R /AcroForm << /Fields 4 0 R >> /DSS 8 0 R /StructTreeRoot 9 0 R /Other 10 0 R >>",
      "<< /Type /Pages /Kids [3 0 R] /Count 1 >>", "<< /Type /Page /Annots 11 0 R >>", "[5 0 R]",
      "<< /Subtype /Widget /Rect [0 0 1 1] >>", "<< /Subtype /Text /Rect [0 0 1 1] /A 7 0 R >>",
      "<< /S /Named >>", "<< >>", "<< >>", "<< /Type /Catalog >>", "[6 0 R]"});
  Agent agent({3, 4, 5, 6, 7, 8, 9, 10, 11});
  agent.walk(document.root(), kAuditorDeletedObjects);
  EXPECT_EQ(agent.reports,
            (Reports{"8 /DSS EA", "9 /StructTreeRoot EA", "10 /Other 01", "4 /QuenForm/Fields EA",
                     "3 /Pages/Kids[0] 10", "5 /QuenForm/Fields[0] 12", "11 /Pages/Kids[0]/Annots EA",
                     "6 /Pages/Kids[0]/Annots[0] EA", "7 /Pages/Kids[0]/Annots[0]/A EA"}));
}

TEST(LegalWarnings, CountWhatMayChangeTheLook) {
  TestDocument document(std::vector<std::string>{
      "<< /Type /Catalog /Pages 2 0 R /OpenAction << /S /JavaScript /JS (1) /Next [<< /S /URI >> << /S "
      "/JavaScript "
      ">>] >> /OCProperties << /OCGs [<< /Type /OCG >>] >> >>",
      "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
      "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 9 9] /Resources << /Font << /F << /Type /Font /Subtype "
      "/Type1 "
      "/BaseFont /Helvetica >> >> /ExtGState << /G 4 0 R >> /XObject << /X 5 0 R >> >> >>",
      "<< /OP true /TR /Identity >>",
      "<< /Subtype /Image /Width 1 /Height 1 /F (elsewhere) /Alternates [] /Length 0 >> stream\n\nendstream",
  });
  _t_QSCabinet* warnings = hostBrisvalePriv_DocGetLegalWarnings(document);
  std::string all;
  hostQSExtra_CabEnum(
      warnings,
      [](_t_QSCabinet* cabinet, const char* key, i16, void* data) -> HostBool {
        static_cast<std::string*>(data)->append(key) +=
            "=" + std::to_string(hostQSExtra_CabGetInt(cabinet, key, 0)) + " ";
        return 1;
      },
      &all);
  hostQSExtra_CabDestroy(warnings);
  EXPECT_EQ(all,
            "AlternateImages=1 DevDepGS_OP=1 DevDepGS_TR=1 ExternalStreams=1 JavaScriptActions=2 "
            "NonEmbeddedFonts=1 "
            "OptionalContent=1 URIActions=1 ");

  TestDocument harmless(kOnePage);
  EXPECT_EQ(hostBrisvalePriv_DocGetLegalWarnings(harmless), nullptr);
}

}  // namespace
