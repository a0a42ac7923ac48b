// What viewers show of comments and pages, and what a copy of a page takes along.
#include "tests/host/documents/fixture.h"
#include "tests/support/document_text.h"

namespace {

// Builds a small PDF around one page and opens it. The layer objects are all alike; which of them
// are on is decided by the configuration alone.
class Layers : public Documents {
 protected:
  // Objects 4 to 7 are layers: on, off, off and on; the last isn't listed.
  Doc openWith(const PageText& page, const std::string& configuration = "/OFF[5 0 R 6 0 R 7 0 R]") {
    const std::string layer = "<</Type/OCG/Name(layer)>>";
    const std::string form = "/Subtype/Form/BBox[0 0 300 300]";
    // The six strings become objects 4 to 9. Object 8 is a form that is hidden as a whole by its
    // own /OC entry. Object 9 hides just its first square, inside an ordinary marked sequence, so
    // the square at 20 stays visible.
    write(file("layers.pdf"),
          pdfOf(DocumentText{
              {page},
              {layer, layer, layer, layer, streamObject("0 0 1 rg 0 0 10 10 re f", form + "/OC 5 0 R"),
               streamObject("/P BMC /OC /L BDC 0 0 10 10 re f EMC EMC 20 0 10 10 re f",
                            form + "/Resources<</Properties<</L 5 0 R>>>>")},
              "/Properties<</On 4 0 R/Off 5 0 R>>/XObject<</Hidden 8 0 R/Mixed 9 0 R>>",
              "/OCProperties<</OCGs[4 0 R 5 0 R 6 0 R]/D<<" + configuration + ">>>>"}));
    return open(file("layers.pdf"));
  }
};

TEST_F(Layers, AndFlagsDecideWhatIsShownOfAComment) {
  // The last string leaves its dictionary open, so the cases that use it add their entries and the
  // closing brackets.
  const std::string on = "4 0 R", off = "5 0 R", offToo = "6 0 R", member = "/OC<</Type/OCMD";
  // In /F, 2 is Hidden, 4 is Print and 36 is NoView with Print. Without /P, one layer that is on
  // is enough. A /VE expression overrules /OCGs: the layer that is off would hide the comment, but
  // /Not shows it.
  const std::pair<std::string, bool> cases[] = {
      {"", true},
      {"/F 4", true},
      {"/F 2", false},
      {"/F 36", false},
      {"/Subtype/Popup", false},
      {"/IRT 4 0 R", false},
      {"/IRT 4 0 R/RT/Group", true},
      {"/OC " + on, true},
      {"/OC " + off, false},
      {"/OC 7 0 R", true},
      {member + ">>", true},
      {member + "/OCGs " + off + ">>", false},
      {member + "/OCGs[" + on + ' ' + off + "]>>", true},
      {member + "/OCGs[" + off + ' ' + offToo + "]>>", false},
      {member + "/OCGs[" + on + ' ' + off + "]/P/AllOn>>", false},
      {member + "/OCGs[" + on + ' ' + off + "]/P/AnyOff>>", true},
      {member + "/OCGs[" + on + ' ' + off + "]/P/AllOff>>", false},
      {member + "/OCGs[" + off + "]/P/AllOff>>", true},
      {member + "/OCGs " + off + "/VE[/Not " + off + "]>>", true},
      {member + "/VE[/And " + on + "[/Not " + off + "]]>>", true},
      {member + "/VE[/Or " + off + "[/And " + on + ' ' + offToo + "]]>>", false},
  };
  for (const auto& [entries, isShown] : cases) {
    // A case that brings its own subtype must not get a second one.
    const std::string subtype = entries.starts_with("/Subtype") ? "" : "/Subtype/Stamp";
    // Each round writes the same file again; the document of the round before is closed by then.
    const Doc doc = openWith({"", "/Annots[<<" + subtype + entries + ">>]"});
    EXPECT_EQ(hostPDModel_AnnotIsShown(hostPDModel_PageGetAnnot(page(doc.get(), 0).get(), 0)), isShown)
        << entries;
  }
  // The other way round: everything starts off and /ON lists object 5, so the second comment shows
  // and the first doesn't.
  const Doc doc = openWith({"", "/Annots[<</Subtype/Stamp/OC 4 0 R>><</Subtype/Stamp/OC 5 0 R>>]"},
                           "/BaseState/OFF/ON[5 0 R]");
  const auto isShown = [&](i32 index) {
    return hostPDModel_AnnotIsShown(hostPDModel_PageGetAnnot(page(doc.get(), 0).get(), index));
  };
  EXPECT_TRUE(!isShown(0) && isShown(1));
}

// Black squares stand where something is shown.
TEST_F(Layers, ThatAreHiddenStayBehindWhenAPageIsCopied) {
  // The number is the left edge of the one square that remains. Hidden content still moves and
  // clips what follows: the cm in the first case shifts the later square to 50, and the W in the
  // fourth cuts the wide bar down to 40 to 50.
  const std::pair<std::string, std::string> cases[] = {
      {"/OC /Off BDC 1 0 0 1 50 0 cm 0 0 10 10 re f EMC 0 0 10 10 re f", "50"},
      {"/OC /Off BDC /P BMC 0 0 10 10 re f EMC 10 0 10 10 re f EMC /OC /On BDC 20 0 10 10 re f EMC", "20"},
      {"/OC /Off BDC BT /F1 20 Tf (seen) Tj ET EMC 30 0 10 10 re f", "30"},
      {"/OC /Off BDC 40 0 10 10 re W f EMC 0 0 300 10 re f", "40"},
      {"/Hidden Do 50 0 10 10 re f", "50"},
      {"/Mixed Do", "20"},
  };
  for (const auto& [content, left] : cases) {
    const Doc doc = openWith(content), copy(hostPDModel_DocCreate());
    hostPDModel_DocInsertPages(copy.get(), -2, doc.get(), 0, 1, 0, nullptr, nullptr, nullptr, nullptr);
    const Picture picture(page(copy.get(), 0).get(), box(0, 0, 100, 10));
    // Samples the middle of each column ten pixels wide; x / 10 * 10 gives its left edge, so 45
    // stands for 40.
    for (i32 x = 5; x < 100; x += 10)
      EXPECT_EQ(picture.at(x, 5) == 0, x / 10 * 10 == std::stoi(left)) << content << x;
  }
}

}  // namespace
