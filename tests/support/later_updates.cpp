#include "tests/support/later_updates.h"

#include <stdexcept>

using namespace signed_form;

namespace {

using Pdf = HandMadePdf&;

constexpr char kNothing[] = "Nothing that it shows has changed.";
constexpr char kUntold[] =
    "What was changed since can't be listed. Other programs may show something that wasn't signed.";
// Its three pages share their resources, and so do the appearances and the template.
constexpr char kEverything[] =
    "3 pages changed; Fields filled in: name, total; Fields changed: signed; 1 comment changed; Document "
    "changes: name trees";
// A signed font that has changed isn't harmless in fields either.
constexpr char kTheirFont[] =
    "3 pages changed; Fields changed: name, signed, total; 1 comment changed; Document changes: name "
    "trees";
constexpr char kTimeStamp[] = "/Type/DocTimeStamp/SubFilter/ETSI.RFC3161";

void addAnnot(Pdf pdf, int number, const std::string& text) {
  pdf.put(number, text).edit(kPage, "]>>", ref(number) + "]>>");
}

void addField(Pdf pdf, const std::string& entries) {
  addAnnot(pdf, kNew, "<</Subtype/Widget" + entries + ">>");
  pdf.edit(kForm, "]", ref(kNew) + "]");
}

void addSignature(Pdf pdf, const std::string& entries, const char* form = "/SubFilter/adbe.pkcs7.detached") {
  addField(pdf, "/FT/Sig/T(second)/V" + ref(kNew + 1) + entries);
  pdf.sign(kNew + 1, form);
}

void fillIn(Pdf pdf) { pdf.edit(kName, "/V()", "/V(Eve)").edit(kNameLook, "9 Tf ()", "9 Tf(E)"); }

void fillInWith(Pdf pdf, const std::string& content) {
  pdf.edit(kName, "/V()", "/V(Eve)")
      .put(kNameLook, streamOf("/BBox[0 0 100 20]/Resources" + ref(kResources), content));
}

void addStraySignature(Pdf pdf, const std::string& rect) {
  addAnnot(pdf, kNew, "<</Subtype/Widget/FT/Sig/T(second)/Rect[" + rect + "]/V" + ref(kNew + 1) + ">>");
  pdf.sign(kNew + 1);
}

void addSignatureBelow(Pdf pdf, const std::string& inParent) {
  addSignature(pdf, "/Rect[0 0 0 0]/Parent" + ref(kNew + 2));
  pdf.edit(kForm, ref(kNew), ref(kNew + 2))
      .put(kNew + 2, "<</T(group)/Kids[" + ref(kNew) + "]" + inParent + ">>");
}

void removeField(Pdf pdf, int field) { pdf.edit(kForm, ref(field), "").edit(kPage, ref(field), ""); }

// As iText does with what a visible signature draws: it adds that to the form's resources, and LibreOffice
// has all pages share them.
void addDrawing(Pdf pdf, const std::string& name, const std::string& resources) {
  pdf.edit(kResources, "/XObject<<", "/XObject<</" + name + ref(kNew));
  pdf.put(kNew, streamOf("/Subtype/Form/BBox[0 0 9 9]/Resources<<" + resources + ">>", "0 0 9 9 re f"));
}

void setKids(Pdf pdf, const std::vector<int>& pages) {
  std::string kids;
  for (const int page : pages) kids += ref(page);
  pdf.put(kPages, "<</Type/Pages/MediaBox[0 0 612 792]/Count " + std::to_string(pages.size()) + "/Kids[" +
                      kids + "]>>");
}

void spawn(Pdf pdf, const std::string& drawing, const std::string& more = "") {
  setKids(pdf, {kSpawnedPage, kPage, kNew, kSecondPage});
  pdf.put(kNew, "<</Type/Page/Parent" + ref(kPages) + "/TemplateInstantiated/Sheet/Contents" + ref(kNew + 1) +
                    "/Resources<</XObject<</Sheet" + ref(kNew + 2) + ">>>>/Annots[" + ref(kNew + 4) + "]>>");
  pdf.put(kNew + 1, streamOf("", "q 1 0 0 1 306 396 cm /Sheet Do Q\n" + more));
  pdf.put(
      kNew + 2,
      streamOf("/Type/XObject/Subtype/Form/FormType 1/BBox[0 0 612 792]/Matrix[1 0 0 1 -306 -396]/Resources" +
                   ref(kResources),
               "q\n" + drawing + "\nQ\n"));
  pdf.put(kNew + 3, "<</T(P2)/Kids[" + ref(kNew + 4) + "]>>").edit(kForm, "]", ref(kNew + 3) + "]");
  pdf.put(kNew + 4, "<</Subtype/Widget/F 4/Rect[10 10 110 30]/FT/Tx/T(line)/Parent" + ref(kNew + 3) + ">>");
}

// The first page's content in three streams, the first two ending behind these words.
void cutContent(Pdf pdf, const std::string& first, const std::string& second) {
  const std::string& object = pdf.textOf(kContent);
  const size_t cuts[] = {object.find("BT"), object.find(first) + first.size(),
                         object.find(second) + second.size(), object.rfind("\nendstream")};
  for (int i = 0; i < 3; ++i) pdf.put(kNew + i, streamOf("", object.substr(cuts[i], cuts[i + 1] - cuts[i])));
  pdf.edit(kPage, ref(kContent), "[" + ref(kNew) + ref(kNew + 1) + ref(kNew + 2) + "]").free(kContent);
}

// Something that goes again with the next revision, where some readers still find it.
void turn(Pdf pdf) { pdf.add(kPage, "/Rotate 180"); }
void turnBack(Pdf pdf) { pdf.edit(kPage, "/Rotate 180", ""); }
void comment(Pdf pdf) { addAnnot(pdf, kNew, "<</Subtype/Text/NM(new)/Rect[0 0 9 9]>>"); }
void takeBack(Pdf pdf) { pdf.edit(kPage, ref(kNew), ""); }
// The only object of the revision.
void putIntoNextGeneration(Pdf pdf, int number) {
  const std::string text = std::to_string(number);
  pdf.spoil(text + " 0 obj", text + " 1 obj").spoil("00000 n", "00001 n");
}
// What begins there goes unnoticed.
Pdf behindMark(Pdf pdf) { return pdf.spoil("%%EOF\n", "%%EOF"); }

std::string bytesOf(auto... values) { return {static_cast<char>(values)...}; }

// Deflated data that are stored as they are, the last block marked or not.
std::string storedBlocks(const std::string& data, bool isWhole) {
  constexpr size_t kLargestBlock = 0xFFFF;
  std::string blocks;
  for (size_t at = 0; at == 0 || at < data.size(); at += kLargestBlock) {
    const size_t size = std::min(data.size() - at, kLargestBlock);
    blocks += bytesOf(isWhole && at + size == data.size(), size, size >> 8, ~size, ~size >> 8) +
              data.substr(at, size);
  }
  return blocks;
}

// The data end with a flush before a mere line feed, as a widespread reader writes them. Only long ones
// matter.
constexpr size_t kLong = 129;
std::string unendedStreamOf(const std::string& entries, const std::string& data, size_t least = kLong) {
  std::string blocks = storedBlocks(data, false) + storedBlocks("", false);
  while (blocks.size() < least) blocks += storedBlocks("", false);
  return streamOf("/Filter/FlateDecode" + entries, "\x78\1" + blocks);
}
// The same stream again, whose length comes first.
std::string unended(const std::string& stream, size_t least = kLong) {
  const size_t end = stream.find(">>stream\n"), data = end + 9;
  const size_t entries = std::min(stream.find('/', std::string_view("<</").size()), end);
  return unendedStreamOf(stream.substr(entries, end - entries),
                         stream.substr(data, stream.rfind("\nendstream") - data), least);
}

// clang-format off
const std::vector<LaterUpdate> kHonest = {
  {"filled in", fillIn, "-+++", 0, "Fields filled in: name"},
  {"filled in through an object stream", [](Pdf pdf) { fillIn(pdf); pdf.pack(kNew, {kName, kPage}); },
   "-+++", 0, "Fields filled in: name"},
  {"filled in with a new font, the old appearance freed", [](Pdf pdf) {
     pdf.edit(kName, "/V()", "/V(Eve)").edit(kName, ref(kNameLook), ref(kNew)).free(kNameLook);
     pdf.put(kNew, streamOf("/BBox[0 0 100 20]/Resources" + ref(kResources), "BT /Helv 9 Tf (Eve) Tj ET"));
     pdf.edit(kResources, "/Font<<", "/Font<</Helv" + ref(kNew + 1)).put(kNew + 1, "<</Type/Font/BaseFont/Helvetica>>");
   }, "-+++", 0, "Fields filled in: name"},
  {"filled in above its widget", [](Pdf pdf) { pdf.add(kAddress, "/V(London)"); }, "-+++", 0, "Fields filled in: address"},
  {"a first appearance", [](Pdf pdf) { pdf.add(kAddressWidget, "/AP<</N" + ref(kNameLook) + ">>"); },
   "-+++", 0, "Fields filled in: address"},
  {"a free field signed", [](Pdf pdf) { pdf.add(kFree, "/V" + ref(kNew) + "/AP<</N" + ref(kSignedLook) + ">>").sign(kNew); },
   "-+++", 0, "Signatures added: free"},
  {"a free field signed with all that programs add", [](Pdf pdf) {
     pdf.add(kFree, "/Type/Annot/F 132/P" + ref(kPage) + "/V" + ref(kNew)).edit(kFree, "10 40 110 60", "0 0 0 0").sign(kNew);
   }, "-+++", 0, "Signatures added: free"},
  {"an invisible signature", [](Pdf pdf) {
     addSignature(pdf, "/Rect[0 0 0 0]");
     pdf.add(kForm, "/DA(/Helv 0 Tf)/DR<</Font<</Helv" + ref(kNew + 2) + ">>>>").put(kNew + 2, "<</Type/Font>>");
   }, "-+++", 0, "Signatures added: second"},
  {"a time stamp", [](Pdf pdf) { addSignature(pdf, "/Rect[0 0 0 0]", kTimeStamp); pdf.add(kForm, "/DA(/Helv 0 Tf)/DR<<>>"); },
   "++++", 1, "Signatures added: second"},
  {"a time stamp without a type", [](Pdf pdf) { addSignature(pdf, "/Rect[0 0 0 0]", "/SubFilter/ETSI.RFC3161"); },
   "++++", 1, "Signatures added: second"},
  {"a visible signature", [](Pdf pdf) { addSignature(pdf, "/Rect[0 0 99 99]"); }, "---+", 0, "Signatures added: second"},
  {"an invisible one outside the form", [](Pdf pdf) { addStraySignature(pdf, "0 0 0 0"); }, "-+++", 0, "Signatures added: second"},
  {"a visible one outside the form", [](Pdf pdf) { addStraySignature(pdf, "0 0 99 99"); }, "---+", 0, "Signatures added: second"},
  {"validation data", [](Pdf pdf) {
     pdf.add(kCatalog, "/Version/2.0/Extensions" + ref(kNew) + "/DSS" + ref(kNew + 1)).put(kNew, "<</ESIC<</ExtensionLevel 5>>>>");
     pdf.put(kNew + 1, "<</Certs[" + ref(kNew + 2) + "]>>").put(kNew + 2, streamOf("", "certificate"));
     pdf.edit(kCatalog, ref(kMetadata), ref(kNew + 3)).put(kNew + 3, streamOf("/Type/Metadata", "<new/>")).free(kMetadata);
     pdf.put(kNew + 4, "<</Producer(Other)>>").inTrailer("/Info" + ref(kNew + 4));
   }, "++++", 0, kNothing},
  {"rewritten, but equal", [](Pdf pdf) {
     pdf.edit(kPages, "612", "612.0").add(kTotal, "").add(kComment, "").add(kImage, "").add(kFileSpec, "");
     pdf.put(kFontProgram, flatedStreamOf("", "glyphs"));
   }, "++++", 0, kNothing},
  {"equal under other numbers", [](Pdf pdf) {
     pdf.put(kNew, pdf.textOf(kFont)).edit(kResources, ref(kFont), ref(kNew)).free(kFont);
     pdf.edit(kResources, ref(kState), pdf.textOf(kState));
     pdf.put(kNew + 1, pdf.textOf(kTotal)).edit(kPage, ref(kTotal), ref(kNew + 1)).edit(kForm, ref(kTotal), ref(kNew + 1)).free(kTotal);
   }, "++++", 0, kNothing},
  {"content cut into three", [](Pdf pdf) { cutContent(pdf, "12 Tf", "Td "); }, "++++", 0, kNothing},
  {"made read-only by a lock", [](Pdf pdf) {
     pdf.add(kTotal, "/Ff 1").add(kFree, "/V" + ref(kNew));
     pdf.sign(kNew, "/SubFilter/adbe.pkcs7.detached/Reference[<</TransformMethod/FieldMDP/TransformParams<</Action/All>>>>]");
   }, "-+++", 0, "Signatures added: free"},
  {"a drawing that no page draws", [](Pdf pdf) { addDrawing(pdf, "FRM", "/Font<</F1<</BaseFont/Helvetica>>>>"); }, "++++", 0, kNothing},
  {"white space", [](Pdf pdf) { pdf.hide("\r\n \n"); }, "++++", 0, kNothing},
};

const std::vector<LaterUpdate> kReplaced = {
  {"content", [](Pdf pdf) { pdf.edit(kContent, "100", "900"); }, "---+", 3, "1 page changed"},
  {"content by a copy, and something else has its number", [](Pdf pdf) {
     pdf.put(kNew, pdf.textOf(kContent)).edit(kPage, ref(kContent), ref(kNew)).edit(kContent, "100", "900");
   }, "++++", 0, kNothing},
  {"the form by a copy, and it changes itself", [](Pdf pdf) {
     pdf.put(kNew, pdf.textOf(kForm)).edit(kCatalog, ref(kForm), ref(kNew)).add(kForm, "/NeedAppearances true");
   }, "++++", 0, kNothing},
  {"content cut inside a number", [](Pdf pdf) { cutContent(pdf, "/F", " 70"); }, "---+", 3, "1 page changed"},
  {"content cut inside a comment", [](Pdf pdf) { cutContent(pdf, "12 Tf", "% "); }, "---+", 3, "1 page changed"},
  {"content with a length that cuts it", [](Pdf pdf) { pdf.edit(kContent, "/Length ", "/Length 9%").edit(kContent, ">>", "\n>>"); },
   "????", 1, kUntold},
  {"a length", [](Pdf pdf) { pdf.put(kLength, "46"); }, "---+", 3, "1 page changed"},
  {"a font program", [](Pdf pdf) { pdf.edit(kFontProgram, "glyphs", "Glyphs"); }, "----", 3, kTheirFont},
  {"a font program with more behind damage", [](Pdf pdf) {
     pdf.put(kFontProgram, streamOf("/Filter/ASCIIHexDecode", "676C79706873 x 6D6F7265>"));
   }, "----", 3, kTheirFont},
  {"a drawing", [](Pdf pdf) { pdf.edit(kDrawing, "re f", "re n"); }, "----", 3, kEverything},
  {"a drawing under a false type", [](Pdf pdf) { pdf.edit(kDisguised, "1 g", "0 g"); }, "----", 3, kEverything},
  {"the filter of an image", [](Pdf pdf) { pdf.edit(kImage, "DCTDecode", "JPXDecode"); }, "----", 3, kEverything},
  {"an opacity, by a little", [](Pdf pdf) { pdf.put(kState, "<</CA 0.0>>"); }, "----", 3, kEverything},
  {"an object stream", [](Pdf pdf) { pdf.edit(kPacked, "/ca 1", "/ca 0").pack(kContainer, {kPacked}); }, "----", 3, kEverything},
  {"one byte of a long script", [](Pdf pdf) { pdf.edit(kScript, "pay", "Pay"); }, "---+", 3, "Document changes: scripts"},
  {"a script that only some readers find", [](Pdf pdf) { pdf.edit(kCatalog, "/JavaScript<</Names[", "/JavaScript<</Names[/a<</S/JavaScript/JS(1)>>"); },
   "---+", 3, "Document changes: scripts"},
  {"an attachment", [](Pdf pdf) { pdf.edit(kAttachment, "30", "90"); }, "---+", 3, "Document changes: attachments"},
  {"a template", [](Pdf pdf) { pdf.edit(kTemplateContent, "Do", "  "); }, "---+", 3, "Document changes: name trees"},
  {"the look of a field", [](Pdf pdf) { pdf.edit(kNameLook, "9 Tf ()", "9 Tf(E)"); }, "-+++", 0, "Fields filled in: name"},
  {"the look of the signature", [](Pdf pdf) { pdf.edit(kSignedLook, "Ada", "Eve"); }, "---+", 3, "Fields changed: signed"},
  {"the look of a comment", [](Pdf pdf) { pdf.edit(kCommentLook, "Fine", "Void"); }, "--++", 3, "1 comment changed"},
  {"the script of a field above its widget", [](Pdf pdf) { pdf.edit(kAddress, "/JS(1)", "/JS(2)"); }, "---+", 3, "Fields changed: address"},
};

const std::vector<LaterUpdate> kHiddenOrRevealed = {
  {"a font freed", [](Pdf pdf) { pdf.free(kFont); }, "----", 3, kEverything},
  {"an image freed", [](Pdf pdf) { pdf.free(kImage); }, "----", 3, kEverything},
  {"a layer switched", [](Pdf pdf) { pdf.edit(kCatalog, "/OFF[", "/OFF[" + ref(kLayer)); }, "---+", 3, "Document changes: layers"},
  {"a layer switched for its twin", [](Pdf pdf) { pdf.edit(kCatalog, "/OFF[" + ref(kTwinLayer), "/OFF[" + ref(kLayer)); },
   "---+", 3, "Document changes: layers"},
  {"a missing resource supplied", [](Pdf pdf) { pdf.edit(kResources, "/XObject<<", "/XObject<</Missing" + ref(kDisguised)); },
   "----", 3, kEverything},
  {"one that a drawing misses", [](Pdf pdf) { pdf.edit(kResources, "/XObject<<", "/XObject<</Inner" + ref(kDisguised)); },
   "----", 3, kEverything},
  {"the same, new", [](Pdf pdf) { addDrawing(pdf, "Inner", ""); }, "----", 3, kEverything},
  {"a new one that blends", [](Pdf pdf) { addDrawing(pdf, "FRM", "/ExtGState<</M<</BM/Multiply>>>>"); }, "----", 3, kEverything},
  {"a new one that overprints", [](Pdf pdf) { addDrawing(pdf, "FRM", "/ExtGState<</M<</op true>>>>"); }, "----", 3, kEverything},
  {"a new one with an ink of its own", [](Pdf pdf) { addDrawing(pdf, "FRM", "/ColorSpace<</C[/Separation/Gold/DeviceGray<<>>]>>"); },
   "----", 3, kEverything},
  {"a resource that nothing draws", [](Pdf pdf) { pdf.edit(kResources, "/XObject<<", "/XObject<</New" + ref(kDisguised)); },
   "----", 3, kEverything},
  {"a missing object supplied", [](Pdf pdf) { pdf.put(kNeverWritten, pdf.textOf(kDisguised)); }, "----", 3, kEverything},
  {"a spare page put in", [](Pdf pdf) { setKids(pdf, {kSpawnedPage, kPage, kSecondPage, kSparePage}); }, "---+", 3, "1 page added"},
  {"pages swapped", [](Pdf pdf) { setKids(pdf, {kSpawnedPage, kSecondPage, kPage}); }, "---+", 3, "1 page changed"},
  {"the first page moved to the end", [](Pdf pdf) { setKids(pdf, {kPage, kSecondPage, kSpawnedPage}); }, "---+", 3, "1 page changed"},
  {"a page for a comment and a signature", [](Pdf pdf) {
     setKids(pdf, {kSpawnedPage, kPage, kSecondPage, kNew + 2});
     pdf.put(kNew + 2, "<</Type/Page/Parent" + ref(kPages) + "/Annots[" + ref(kNew) + ref(kNew + 3) + ref(kNew + 4) + "]>>");
     pdf.put(kNew, "<</Subtype/Widget/FT/Sig/T(second)/Rect[0 0 99 99]/V" + ref(kNew + 1) + ">>").sign(kNew + 1).edit(kForm, "]", ref(kNew) + "]");
     pdf.put(kNew + 3, "<</Subtype/Text/Rect[0 0 9 9]/Popup" + ref(kNew + 4) + ">>");
     pdf.put(kNew + 4, "<</Subtype/Popup/Rect[0 0 99 99]/Parent" + ref(kNew + 3) + ">>");
   }, "---+", 3, "1 page added; Signatures added: second; 1 comment added"},
  {"a page copied with its annotations", [](Pdf pdf) {
     setKids(pdf, {kSpawnedPage, kPage, kSecondPage, kNew});
     pdf.put(kNew, pdf.textOf(kPage));
   }, "----", 3, "1 page added"},
  {"a page doubled", [](Pdf pdf) { setKids(pdf, {kSpawnedPage, kPage, kSecondPage, kSecondPage}); }, "---+", 3, "1 page added"},
  {"a page removed", [](Pdf pdf) { setKids(pdf, {kSpawnedPage, kPage}); }, "---+", 3, "1 page removed"},
  {"a page before another one removed", [](Pdf pdf) { setKids(pdf, {kSpawnedPage, kSecondPage}); }, "----", 3, "1 page removed"},
  {"a page not counted", [](Pdf pdf) { pdf.edit(kPages, "/Count 3", "/Count 2"); }, "---+", 3, "Document changes: page tree"},
  {"pages cropped, which name another parent", [](Pdf pdf) {
     pdf.put(kNew, pdf.textOf(kPages)).add(kPages, "/CropBox[0 0 612 100]");
     for (const int page : {kSpawnedPage, kPage, kSecondPage}) pdf.edit(page, "/Parent" + ref(kPages), "/Parent" + ref(kNew));
   }, "---+", 3, "3 pages changed"},
  {"another unit", [](Pdf pdf) { pdf.add(kPage, "/UserUnit 9"); }, "---+", 3, "1 page changed"},
  {"another way of blending", [](Pdf pdf) { pdf.add(kPage, "/Group<</S/Transparency/K true>>"); }, "---+", 3, "1 page changed"},
  {"an attachment shown first", [](Pdf pdf) { pdf.add(kCatalog, "/Collection<</D(terms)>>"); }, "---+", 3, "Document changes: attachments"},
  {"a signature that the form lists no more", [](Pdf pdf) { pdf.edit(kForm, ref(kSigned), ""); }, "---+", 3, "Fields removed: signed"},
  {"a field that it lists no more", [](Pdf pdf) { pdf.edit(kForm, ref(kName), ""); }, "---+", 3, "Fields removed: name"},
  {"one above its widget", [](Pdf pdf) { pdf.edit(kForm, ref(kAddress), ""); }, "---+", 3, "Fields removed: address"},
  {"one drawn elsewhere by another field", [](Pdf pdf) {
     pdf.edit(kForm, ref(kSigned), "").edit(kPage, ref(kSigned), ref(kNew)).put(kNew, pdf.textOf(kSigned)).edit(kNew, "/Rect[", "/Rect[0 0 600 700]/Own[");
   }, "---+", 3, "Fields added: signed; Fields removed: signed"},
  {"a field in another state", [](Pdf pdf) { pdf.add(kTotal, "/AS/Off"); }, "-++-", 0, "Fields filled in: total"},
  {"a signed spawned page drawn on", [](Pdf pdf) { pdf.add(kSpawnedPage, "/Contents" + ref(kContent)); }, "---+", 3, "1 page changed"},
  {"annotations in another order", [](Pdf pdf) { pdf.edit(kPage, ref(kComment) + ref(kSquare), ref(kSquare) + ref(kComment)); },
   "--++", 3, "1 comment changed"},
};

const std::vector<LaterUpdate> kFileTricks = {
  {"a cross-reference moved to a twin", [](Pdf pdf) { pdf.point(kContent, pdf.placeOf(std::to_string(kContent) + " 0 obj %twin")); },
   "????", 1, kUntold},
  {"a hidden section chained in", [](Pdf pdf) { pdf.chainTo(pdf.placeOf("xref %hidden")); }, "????", 1, kUntold},
  {"another catalog", [](Pdf pdf) { pdf.inTrailer("/Root" + ref(kSpareCatalog)); }, "----", 3, "1 page added; 3 pages removed"},
  {"objects without cross-references", [](Pdf pdf) { pdf.hide(std::to_string(kLength) + " 0 obj 39 endobj\n"); }, "????", 1, kUntold},
  {"the same, before the old cross-references are named again", [](Pdf pdf) {
     pdf.hide(std::to_string(kLength) + " 0 obj 39 endobj\nstartxref\n" + std::to_string(pdf.lastSection()) + "\n%%EOF\n");
   }, "????", 1, kUntold},
  {"damaged cross-references", [](Pdf pdf) { fillIn(pdf); pdf.chainTo(3); }, "????", 1, kUntold},
  {"a chain that ends too early", [](Pdf pdf) {
     for (int number = kCatalog; number < kNew; ++number)
       if (number != kSignature && number != kNeverWritten && number != kContainer) pdf.put(number, pdf.textOf(number));
     pdf.inTrailer("/Prev 0");
   }, "????", 1, kUntold},
  {"an object that isn't where it should be", [](Pdf pdf) { pdf.point(kMetadata, 3); }, "????", 1, kUntold},
  {"too much white space to find the end", [](Pdf pdf) { pdf.hide(std::string(2000, ' ')); }, "????", 1, kUntold},
  {"a catalog that only others find", [](Pdf pdf) {
     const std::string start = std::to_string(pdf.bytes().size());
     pdf.hide("xref\n0 0\ntrailer<</Size 901/R#6Fot" + ref(kSpareCatalog) + "/Prev " + std::to_string(pdf.lastSection()) +
              ">>\nstartxref\n" + start + "\n%%EOF\n");
   }, "????", 1, kUntold},
  {"a form that only we find", [](Pdf pdf) { pdf.edit(kCatalog, "/AcroForm", "/QuenForm"); }, "????", 1, kUntold},
  {"a size that leaves objects out", [](Pdf pdf) { pdf.inTrailer("/Size 9"); }, "++++", 0, kNothing},
  {"an object below an unknown key", [](Pdf pdf) { pdf.add(kCatalog, "/Unknown" + ref(kNew)).put(kNew, "<</Type/Pages>>"); },
   "---+", 3, "Document changes: document settings"},
};

const std::vector<LaterUpdate> kCovered = {
  {"filled in and enlarged", [](Pdf pdf) { fillIn(pdf); pdf.edit(kName, "110", "112"); },
   "---+", 3, "Fields filled in: name; Fields changed: name"},
  {"filled in and put on a layer", [](Pdf pdf) { fillIn(pdf); pdf.add(kName, "/OC" + ref(kTwinLayer)); },
   "---+", 3, "Fields filled in: name; Fields changed: name"},
  {"a new text field", [](Pdf pdf) { addField(pdf, "/FT/Tx/T(a\\nb: valid\\033[2K)/Rect[0 0 99 99]"); },
   "---+", 3, "Fields added: \"a b: valid [2K #85820560\""},
  {"a new field without a widget", [](Pdf pdf) { pdf.put(kNew, "<</T(new)>>").edit(kForm, "]", ref(kNew) + "]"); }, "---+", 3, "Fields added: new"},
  {"an unsigned signature field", [](Pdf pdf) { addField(pdf, "/FT/Sig/T(second)/Rect[0 0 0 0]"); }, "---+", 3, "Fields added: second"},
  {"a new field with the old signature", [](Pdf pdf) { addField(pdf, "/FT/Sig/T(second)/Rect[0 0 0 0]/V" + ref(kSignature)); },
   "---+", 3, "Fields added: second"},
  {"the free field with the old signature", [](Pdf pdf) { pdf.add(kFree, "/V" + ref(kSignature)); }, "---+", 3, "Fields changed: free"},
  {"an invisible signature with an action", [](Pdf pdf) { addSignature(pdf, "/Rect[0 0 0 0]/AA<</PO<</S/JavaScript/JS(1)>>>>"); },
   "---+", 0, "Signatures added: second"},
  {"a widget without a field", [](Pdf pdf) { addAnnot(pdf, kNew, "<</Subtype/Widget/Rect[0 0 99 99]>>"); }, "---+", 3, "1 comment added"},
  {"a pop-up with an appearance", [](Pdf pdf) { addAnnot(pdf, kNew, "<</Subtype/Popup/Rect[0 0 99 99]/AP<</N" + ref(kDrawing) + ">>>>"); },
   "--++", 3, "1 comment added"},
  {"a comment that is a stream", [](Pdf pdf) {
     addAnnot(pdf, kNew, streamOf("/Subtype/Stamp/Rect[0 0 99 99]/AP<</N" + ref(kDrawing) + ">>", ""));
   }, "--++", 3, "1 comment added"},
  {"an action on opening", [](Pdf pdf) { pdf.add(kCatalog, "/OpenAction<</S/JavaScript/JS(1)>>"); }, "---+", 3, "Document changes: actions"},
  {"XFA", [](Pdf pdf) { pdf.add(kForm, "/XFA" + ref(kNew)).put(kNew, streamOf("", "<template/>")); }, "---+", 3, "Document changes: XFA"},
  {"appearances to be made anew", [](Pdf pdf) { pdf.add(kForm, "/NeedAppearances true"); }, "---+", 3, "Document changes: form settings"},
  {"a comment added", [](Pdf pdf) { addAnnot(pdf, kNew, "<</Subtype/Redact/NM(new)/Rect[0 0 99 99]>>"); }, "--++", 3, "1 comment added"},
  {"a comment changed", [](Pdf pdf) { pdf.add(kComment, "/Contents(Void)"); }, "--++", 3, "1 comment changed"},
  {"a comment dated", [](Pdf pdf) { pdf.add(kComment, "/M(D:2026)/StructParent 1/Contents()"); }, "++++", 0, kNothing},
  {"a comment with a rich text", [](Pdf pdf) { pdf.add(kComment, "/RC(Void)"); }, "--++", 3, "1 comment changed"},
  {"a direct one with a caption", [](Pdf pdf) { pdf.edit(kSecondPage, "(two)", "(two)/Cap true"); }, "--++", 3, "1 comment changed"},
  {"a comment with its pop-up", [](Pdf pdf) {
     addAnnot(pdf, kNew, "<</Subtype/Text/Rect[0 0 9 9]/Popup" + ref(kNew + 1) + ">>");
     addAnnot(pdf, kNew + 1, "<</Subtype/Popup/Rect[0 0 99 99]/Parent" + ref(kNew) + ">>");
   }, "--++", 3, "1 comment added"},
  {"a comment that draws itself", [](Pdf pdf) {
     addAnnot(pdf, kNew, "<</Subtype/Stamp/Rect[0 0 9 9]/AP<</N" + ref(kNew + 1) + ">>>>");
     pdf.put(kNew + 1, streamOf("/BBox[0 0 9 9]/Resources<</XObject<</Self" + ref(kNew + 1) + ">>>>", "/Self Do"));
   }, "---+", 3, "1 comment added"},
  {"a comment that draws with an object that isn't there", [](Pdf pdf) {
     addAnnot(pdf, kNew, "<</Subtype/Stamp/Rect[0 0 9 9]/AP<</N" + ref(kNew + 1) + ">>>>");
     pdf.put(kNew + 1, streamOf("/BBox[0 0 9 9]", "[999 0 R]0 d 0 0 9 9 re f"));
   }, "---+", 3, "1 comment added"},
  {"a pop-up by itself", [](Pdf pdf) { addAnnot(pdf, kNew, "<</Subtype/Popup/Rect[0 0 99 99]/Parent<</Contents(Void)>>>>"); },
   "--++", 3, "1 comment added"},
  {"a pop-up of its own", [](Pdf pdf) { addAnnot(pdf, kNew, "<</Subtype/Popup/Rect[0 0 99 99]/Contents(Void)/Parent" + ref(kNew) + ">>"); },
   "--++", 3, "1 comment added"},
  {"a frame filled with white", [](Pdf pdf) { pdf.add(kSquare, "/IC[1]"); }, "--++", 3, "1 comment changed"},
  {"a direct comment changed", [](Pdf pdf) { pdf.edit(kSecondPage, "(two)", "(Two)"); }, "--++", 3, "1 comment changed"},
  {"a comment removed and freed", [](Pdf pdf) { pdf.edit(kPage, ref(kComment), "").free(kComment).free(kCommentLook); },
   "--++", 3, "1 comment removed"},
};

const std::vector<LaterUpdate> kLocksAndTemplates = {
  {"a locked field filled in", [](Pdf pdf) { pdf.edit(kTotal, "(100)", "(900)"); }, "-++-", 0, "Fields filled in: total"},
  {"a locked field redrawn", [](Pdf pdf) { pdf.edit(kTotalLook, "(100)", "(900)"); }, "-++-", 0, "Fields filled in: total"},
  {"a locked choice renamed", [](Pdf pdf) { pdf.edit(kBare, "(Yes)", "(No)"); }, "-++-", 0, "Fields filled in: bare"},
  {"a locked field removed", [](Pdf pdf) { removeField(pdf, kTotal); }, "----", 3, "Fields removed: total"},
  {"a locked field taken off its page", [](Pdf pdf) { pdf.edit(kPage, ref(kTotal), ""); }, "----", 3, "Fields removed: total"},
  {"a locked field put on another page", [](Pdf pdf) { pdf.edit(kPage, ref(kTotal), "").edit(kSecondPage, "/Annots[", "/Annots[" + ref(kTotal)); },
   "----", 3, "Fields added: total; Fields removed: total"},
  {"a locked field made read-only", [](Pdf pdf) { pdf.add(kTotal, "/Ff 1"); }, "-++-", 0, "Fields filled in: total"},
  {"a locked field moved", [](Pdf pdf) { pdf.edit(kTotal, "110", "110.5"); }, "---+", 3, "Fields changed: total"},
  {"one without a widget filled in", [](Pdf pdf) { pdf.edit(kUnplaced, "(1)", "(9)"); }, "-++-", 0, "Fields filled in: unplaced"},
  {"one without a widget removed", [](Pdf pdf) { pdf.edit(kForm, ref(kUnplaced), ""); }, "----", 3, "Fields removed: unplaced"},
  {"a page spawned", [](Pdf pdf) { spawn(pdf, "/Image Do"); }, "-+++", 3, "1 page added"},
  {"spawned with one more operator", [](Pdf pdf) { spawn(pdf, "/Image Do", "/Sheet Do"); }, "---+", 3, "1 page changed; 1 page added"},
  {"spawned from something else", [](Pdf pdf) { spawn(pdf, "/Drawing Do"); }, "---+", 3, "1 page changed; 1 page added"},
  {"a spawned page removed and freed", [](Pdf pdf) {
     setKids(pdf, {kPage, kSecondPage});
     pdf.edit(kForm, ref(kSpawnedField), "").free(kSpawnedPage).free(kSpawnedField);
   }, "-+++", 3, "1 page removed"},
};

// What objects of each kind may change, and nothing else.
const std::vector<LaterUpdate> kAllowedKeys = {
  {"marked as tagged", [](Pdf pdf) { pdf.add(kCatalog, "/MarkInfo" + ref(kNew)).put(kNew, "<</Marked true>>"); }, "-+++", 0, kNothing},
  {"opened with its attachments", [](Pdf pdf) { pdf.add(kCatalog, "/PageMode/UseAttachments"); }, "++++", 0, kNothing},
  {"a bookmark", [](Pdf pdf) { pdf.add(kOutlines, "/First" + ref(kNew)).put(kNew, "<</Title(Void)>>"); }, "---+", 3, "Document changes: bookmarks"},
  {"a structure that speaks", [](Pdf pdf) { pdf.add(kCatalog, "/StructTreeRoot<</K<</S/P/ActualText(Pay 900)>>>>"); },
   "---+", 3, "Document changes: tags for screen readers"},
  {"a structure that speaks below an object", [](Pdf pdf) {
     pdf.add(kCatalog, "/StructTreeRoot<</K<</S/P/Obj" + ref(kPage) + "/K<</S/Span/ActualText(Pay 900)>>>>>>");
   }, "---+", 3, "Document changes: tags for screen readers"},
  {"an output intent", [](Pdf pdf) { pdf.add(kCatalog, "/OutputIntents[<</S/GTS_PDFX>>]"); }, "---+", 3, "Document changes: document settings"},
  {"the form with an unknown key", [](Pdf pdf) { pdf.add(kForm, "/Unknown 1"); }, "---+", 3, "Document changes: form settings"},
  {"the form's type", [](Pdf pdf) { pdf.add(kForm, "/Type/AcroForm"); }, "++++", 0, kNothing},
  {"the form that needs no new looks", [](Pdf pdf) { pdf.add(kForm, "/NeedAppearances false"); }, "++++", 0, kNothing},
  {"a page with an order for tabs", [](Pdf pdf) { pdf.add(kPage, "/Tabs/S/StructParents 0"); pdf.add(kPages, "/ITXT(5)"); }, "++++", 0, kNothing},
  {"a page with what it inherited", [](Pdf pdf) { pdf.add(kPage, "/MediaBox[0 0 612 792]/LastModified(D:2026)"); }, "++++", 0, kNothing},
  {"what programs keep there for themselves", [](Pdf pdf) {
     pdf.add(kCatalog, "/PieceInfo" + ref(kNew)).put(kNew, "<</Pen<</Private" + ref(kNew + 1) + ">>>>").put(kNew + 1, "<</Step 2>>");
     pdf.add(kPage, "/PieceInfo" + ref(kNew + 2)).put(kNew + 2, "<</Pen" + ref(kNew + 3) + ">>").put(kNew + 3, "<</Private 1>>");
   }, "++++", 0, kNothing},
  {"a page whose annotations are no list", [](Pdf pdf) { pdf.edit(kSpawnedPage, "/Annots[" + ref(kSpawnedField) + "]", "/Annots 5"); }, "---+", 3,
   "1 page changed; Fields removed: line"},
  {"a page trimmed", [](Pdf pdf) { pdf.add(kPage, "/TrimBox[0 0 9 9]"); }, "---+", 3, "1 page changed"},
  {"comments to be inherited", [](Pdf pdf) { pdf.add(kPages, "/Annots[" + ref(kComment) + "]"); }, "---+", 3, "3 pages changed"},
  {"resources to be merged", [](Pdf pdf) { pdf.add(kPages, "/Resources<</XObject<</Missing" + ref(kDisguised) + ">>>>"); },
   "---+", 3, "3 pages changed"},
  {"a page below a new node", [](Pdf pdf) {
     pdf.edit(kPages, ref(kSecondPage), ref(kNew)).put(kNew, "<</Type/Pages/Count 1/Kids[" + ref(kSecondPage) + "]>>");
   }, "---+", 3, "1 page changed"},
  {"a node without pages", [](Pdf pdf) { pdf.edit(kPages, "/Kids[", "/Kids[" + ref(kNew)).put(kNew, "<</Type/Pages/Count 0/Kids[]>>"); },
   "---+", 3, "Document changes: page tree"},
  {"a signature below a new field", [](Pdf pdf) { addSignatureBelow(pdf, ""); }, "-+++", 0, "Signatures added: group.second"},
  {"below one that hands something down", [](Pdf pdf) { addSignatureBelow(pdf, "/DA(1 g)"); },
   "---+", 3, "Fields changed: group; Signatures added: group.second"},
  {"below one that is on a page", [](Pdf pdf) {
     addSignatureBelow(pdf, "/Subtype/Widget/Rect[0 0 99 99]");
     pdf.edit(kPage, "]>>", ref(kNew + 2) + "]>>");
   }, "---+", 3, "Fields added: group; Signatures added: group.second"},
  {"with a widget that has a script, and no page", [](Pdf pdf) {
     addSignature(pdf, "/Rect[0 0 0 0]/Kids[" + ref(kNew + 2) + "]");
     pdf.put(kNew + 2, "<</Subtype/Widget/FT/Tx/Parent" + ref(kNew) + "/AA<</F<</S/JavaScript/JS(1)>>>>>>");
   }, "---+", 3, "Fields added: second"},
  {"a signature that is only inherited", [](Pdf pdf) {
     pdf.put(kNew, "<</T(group)/V" + ref(kNew + 1) + "/Kids[" + ref(kNew + 2) + "]>>").sign(kNew + 1).edit(kForm, "]", ref(kNew) + "]");
     pdf.put(kNew + 2, "<</FT/Sig/T(second)/Parent" + ref(kNew) + ">>");
   }, "---+", 1, "Fields filled in: group; Fields changed: group; Signatures added: group.second"},
  {"a name in Unicode, and a date", [](Pdf pdf) { pdf.edit(kTotal, "(total)", "<FEFF0074006F00740061006C>/M(D:2026)"); }, "++++", 0, kNothing},
  {"a border that covers the value", [](Pdf pdf) { pdf.add(kBare, "/Border[0 0 300]"); }, "----", 3, "Fields changed: bare"},
  {"options beside an appearance", [](Pdf pdf) { pdf.add(kTotal, "/Opt[[(100)(900)]]"); }, "----", 3, "Fields changed: total"},
  {"a field above its widget aligned", [](Pdf pdf) { pdf.add(kAddress, "/Q 2"); }, "---+", 3, "Fields changed: address"},
  {"a field below another parent", [](Pdf pdf) { pdf.add(kTotal, "/Parent" + ref(kNew)).put(kNew, "<</Q 2>>"); }, "----", 3, "Fields changed: total"},
  {"filled in with all that programs add", [](Pdf pdf) {
     fillIn(pdf);
     pdf.add(kName, "/RV(Eve)/Type/Annot/AS/N/M(D:2026)/DA(/F 0 Tf)/MK<</R 0>>/BS<</W 1>>/TU()/Ff 0/DR<</Font<</F" + ref(kFont) + ">>>>");
   }, "-+++", 0, "Fields filled in: name"},
  {"filled in and called otherwise", [](Pdf pdf) { fillIn(pdf); pdf.add(kName, "/TU(Pay 900)"); }, "---+", 3, "Fields filled in: name; Fields changed: name"},
  {"filled in with options", [](Pdf pdf) { fillIn(pdf); pdf.add(kName, "/Opt[]"); }, "---+", 3, "Fields filled in: name; Fields changed: name"},
  {"a choice made with a new option", [](Pdf pdf) { pdf.edit(kBare, "/V(a)/Opt[", "/V(b)/I[0]/TI 0/Opt[(b)"); }, "-++-", 0, "Fields filled in: bare"},
  {"a field that prints", [](Pdf pdf) { pdf.add(kFree, "/F 4"); }, "---+", 3, "Fields changed: free"},
  {"a field that names another page", [](Pdf pdf) { pdf.add(kTotal, "/P" + ref(kSecondPage)); }, "----", 3, "Fields changed: total"},
  {"another type", [](Pdf pdf) { pdf.add(kTotal, "/Type/Page"); }, "----", 3, "Fields changed: total"},
  {"signed with a lock of its own", [](Pdf pdf) { pdf.add(kFree, "/Lock<</Action/All>>/V" + ref(kNew)).sign(kNew); },
   "---+", 3, "Fields changed: free; Signatures added: free"},
};

// What only some readers would show, or what shows elsewhere than it stands.
const std::vector<LaterUpdate> kDrawnOtherwise = {
  {"content behind which some read on", [](Pdf pdf) { pdf.put(kContent, unended(pdf.textOf(kContent))); }, "???+", 1, kUntold},
  {"the same for a time, in an object stream", [](Pdf pdf) {
     const std::string page = pdf.textOf(kPage);
     pdf.edit(kPage, ref(kContent), ref(kNew + 1)).put(kNew + 1, unended(pdf.textOf(kContent)));
     pdf.pack(kNew, {kPage}).endRevision().put(kPage, page);
   }, "???+", 1, kUntold},
  {"the short look of a field, written so again", [](Pdf pdf) { pdf.put(kTotalLook, unended(pdf.textOf(kTotalLook), 0)); }, "?++?", 0, "Fields filled in: total"},
  {"another with a blank at its end, without which Ghostscript loses the last word", [](Pdf pdf) {
     fillIn(pdf);
     pdf.put(kNameLook, unendedStreamOf("/BBox[0 0 100 20]", "q Q ", 0));
   }, "-+++", 0, "Fields filled in: name"},
  {"a comment behind whose look they do", [](Pdf pdf) {
     addAnnot(pdf, kNew, "<</Subtype/Square/Rect[0 0 9 9]/AP<</N" + ref(kNew + 1) + ">>>>");
     pdf.put(kNew + 1, unendedStreamOf("/BBox[0 0 9 9]", "0 0 9 9 re f"));
   }, "--++", 3, "1 comment added"},
  {"the same as a part of its page", [](Pdf pdf) {
     pdf.edit(kSecondPage, "]>>", "<</Subtype/Square/Rect[0 0 9 9]/AP<</N" + ref(kNew) + ">>>>]>>");
     pdf.put(kNew, unendedStreamOf("/BBox[0 0 9 9]", "0 0 9 9 re f"));
   }, "--++", 3, "1 comment added"},
  {"the form gains the font of a value", [](Pdf pdf) { pdf.add(kForm, "/DR<</Font<</F" + ref(kFont) + ">>>>"); }, "-++-", 0, "Fields filled in: bare"},
  {"the field gains it", [](Pdf pdf) { pdf.add(kBare, "/DR<</Font<</F" + ref(kFont) + ">>>>"); }, "-++-", 0, "Fields filled in: bare"},
  {"the field gains another", [](Pdf pdf) { pdf.add(kBare, "/DR<</Font<</G" + ref(kFont) + ">>>>"); }, "++++", 0, kNothing},
  {"an unsigned field that looks signed", [](Pdf pdf) { pdf.add(kFree, "/AP<</N" + ref(kSignedLook) + ">>"); }, "---+", 3, "Fields changed: free"},
  {"filled in, closing what the page opened", [](Pdf pdf) { fillInWith(pdf, "Q q"); }, "---+", 3, "Fields filled in: name; Fields changed: name"},
  {"filled in, leaving a layer open", [](Pdf pdf) { fillInWith(pdf, "/OC /Off BDC"); }, "---+", 3, "Fields filled in: name; Fields changed: name"},
  {"filled in with a form that is on a layer", [](Pdf pdf) { fillInWith(pdf, "/Drawing Do"); }, "---+", 3, "Fields filled in: name; Fields changed: name"},
  {"filled in without limits", [](Pdf pdf) {
     fillIn(pdf);
     pdf.edit(kNameLook, "0 0 100 20", "-2147483648 -2147483648 2147483520 2147483520").add(kNameLook, "/Matrix[9 0 0 9 0 0]");
   }, "---+", 3, "Fields filled in: name; Fields changed: name"},
  {"filled in with an image", [](Pdf pdf) { fillInWith(pdf, "/Tx BMC q /G gs /Image Do EMC Q"); }, "-+++", 0, "Fields filled in: name"},
  {"a first appearance that leaves text open", [](Pdf pdf) {
     pdf.add(kAddressWidget, "/AP<</N" + ref(kNameLook) + "/D<</On" + ref(kNew) + ">>>>").put(kNew, streamOf("", "BT"));
   }, "---+", 3, "Fields changed: address"},
  {"filled in with operators in its default appearance", [](Pdf pdf) { pdf.add(kAddress, "/V(London)/DA(Q /F 9 Tf)"); },
   "---+", 3, "Fields filled in: address; Fields changed: address"},
  {"an invisible signature that draws outside", [](Pdf pdf) {
     addSignature(pdf, "/Rect[0 0 0 0]/AP<</N" + ref(kNew + 2) + ">>");
     pdf.put(kNew + 2, streamOf("", "Q Q 0 0 612 792 re f"));
   }, "---+", 3, "Fields changed: second; Signatures added: second"},
  {"one that paints a page, which Ghostscript shows", [](Pdf pdf) {
     addSignature(pdf, "/Rect[0 0 0 0]/AP<</N" + ref(kNew + 2) + ">>");
     pdf.put(kNew + 2, streamOf("/BBox[0 0 612 792]", "0 0 612 792 re f"));
   }, "---+", 3, "Fields changed: second; Signatures added: second"},
  {"one that paints nothing, as programs write it", [](Pdf pdf) {
     addSignature(pdf, "/Rect[0 0 0 0]/AP<</N" + ref(kNew + 2) + ">>");
     pdf.put(kNew + 2, streamOf("/BBox[0 0 0 0]", "q Q"));
   }, "-+++", 0, "Signatures added: second"},
  {"a font program in another filter", [](Pdf pdf) { pdf.put(kFontProgram, streamOf("/Filter/ASCIIHexDecode", "676C79706873>")); },
   "----", 3, kTheirFont},
  {"one with parameters", [](Pdf pdf) { pdf.put(kFontProgram, flatedStreamOf("/DecodeParms<</Predictor 1>>", "glyphs")); }, "----", 3, kTheirFont},
  {"content as metadata", [](Pdf pdf) { pdf.add(kContent, "/Type/Metadata"); }, "---+", 3, "1 page changed"},
  {"a piece of content with another key", [](Pdf pdf) { cutContent(pdf, "12 Tf", "Td "); pdf.add(kNew + 1, "/Type/Metadata"); },
   "---+", 3, "1 page changed"},
  {"content cut inside a string", [](Pdf pdf) { cutContent(pdf, "12 Tf", "(Pay"); }, "---+", 3, "1 page changed"},
  {"an image's width as a real", [](Pdf pdf) { pdf.edit(kImage, "/Width 1", "/Width 1.0"); }, "----", 3, kEverything},
  {"flags as a real", [](Pdf pdf) { pdf.edit(kTotal, "/F 4", "/F 4.0"); }, "----", 3, "Fields changed: total"},
  {"a type behind a reference", [](Pdf pdf) { pdf.edit(kTotal, "/FT/Tx", "/FT" + ref(kNew)).put(kNew, "/Tx"); }, "----", 3, "Fields changed: total"},
  {"a count as a real", [](Pdf pdf) { pdf.edit(kPages, "/Count 3", "/Count 3.0"); }, "---+", 3, "3 pages changed"},
  {"rectangles as reals", [](Pdf pdf) { pdf.edit(kTotal, "110", "110.0").edit(kComment, "300", "300.0"); }, "++++", 0, kNothing},
  {"the box of an appearance as reals", [](Pdf pdf) { pdf.edit(kTotalLook, "100 20]", "100.0 20]"); }, "++++", 0, kNothing},
  {"a form that gains resources", [](Pdf pdf) { pdf.add(kDrawing, "/Resources<<>>"); }, "----", 3, kEverything},
  {"spawned and cropped", [](Pdf pdf) { spawn(pdf, "/Image Do"); pdf.add(kNew, "/CropBox[6 6 606 786]"); }, "---+", 3, "1 page changed; 1 page added"},
  {"spawned below another parent", [](Pdf pdf) {
     spawn(pdf, "/Image Do");
     pdf.edit(kNew, ref(kPages), ref(kNew + 5)).put(kNew + 5, "<</MediaBox[0 0 612 792]/Annots[" + ref(kComment) + "]>>");
   }, "---+", 3, "1 page changed; 1 page added"},
  {"spawned with a missing resource", [](Pdf pdf) { spawn(pdf, "/Image Do"); pdf.edit(kNew, "/XObject<<", "/XObject<</Missing" + ref(kDisguised)); },
   "---+", 3, "1 page changed; 1 page added"},
  {"spawned with a larger widget", [](Pdf pdf) { spawn(pdf, "/Image Do"); pdf.edit(kNew + 4, "110 30", "110 700"); },
   "---+", 3, "1 page added; Fields changed: P2.line"},
  {"spawned with a widget elsewhere", [](Pdf pdf) { spawn(pdf, "/Image Do"); pdf.edit(kNew + 4, "10 110 30]", "500 110 520]/NM(copy)"); },
   "-+++", 3, "1 page added"},
};

// What readers show that repair the file, and then take other copies of its objects.
const std::vector<LaterUpdate> kFoundAgain = {
  {"a page turned in an object stream, then back", [](Pdf pdf) { turn(pdf); turnBack(pdf.pack(kNew, {kPage}).endRevision()); },
   "???+", 1, kUntold},
  {"then back in one with a lower number", [](Pdf pdf) {
     turn(pdf);
     turnBack(pdf.pack(kNew + 1, {kPage}).endRevision());
     pdf.pack(kNew, {kPage});
   }, "???+", 1, kUntold},
  {"turned, then back in an object stream", [](Pdf pdf) { turn(pdf); turnBack(pdf.endRevision()); pdf.pack(kNew, {kPage}); }, "???+", 1, kUntold},
  {"turned as a stream, then back", [](Pdf pdf) {
     turn(pdf);
     pdf.add(kPage, "/Length" + ref(kNew)).put(kPage, pdf.textOf(kPage) + "stream\n1\nendstream").put(kNew, "1").endRevision();
     turnBack(pdf.edit(kPage, "/Length" + ref(kNew), "").edit(kPage, "stream\n1\nendstream", ""));
     pdf.pack(kNew + 1, {kPage}).endRevision().add(kPage, "");
   }, "????", 1, kUntold},
  {"turned, then back in the line of a mark", [](Pdf pdf) { turn(pdf); turnBack(behindMark(pdf)); }, "????", 1, kUntold},
  {"the same behind another object", [](Pdf pdf) { turn(pdf); turnBack(behindMark(pdf).add(kCatalog, "")); }, "????", 1, kUntold},
  {"another page in the line of a mark, and its content has changed", [](Pdf pdf) {
     pdf.put(kNew, pdf.textOf(kContent)).endRevision();
     behindMark(pdf).edit(kPage, ref(kContent), ref(kNew)).edit(kContent, "100", "900");
   }, "????", 1, kUntold},
  {"another content in a later generation", [](Pdf pdf) {
     putIntoNextGeneration(pdf.edit(kContent, "100", "900"), kContent);
     pdf.edit(kContent, "900", "100");
   }, "???+", 1, kUntold},
  {"no content, by a stream that frees it", [](Pdf pdf) {
     pdf.free(kContent).put(kNew, "1").pack(kNew + 1, {kNew}).spoil("stream\n" + fromHex("00000000000000"), "stream\n" + fromHex("00000000000001"));
     pdf.add(kContent, "");
   }, "???+", 1, kUntold},
  {"a missing object for a time", [](Pdf pdf) { pdf.put(kNeverWritten, pdf.textOf(kDisguised)).endRevision().free(kNeverWritten); }, "????", 1, kUntold},
  {"content that seems to go on in the next object", [](Pdf pdf) {
     pdf.edit(kContent, "\nendstream", "endstream").put(kNew, streamOf("", "0 0 612 792 re f"));
   }, "????", 1, kUntold},
  {"its number in other words", [](Pdf pdf) { pdf.put(kNew, streamOf("", std::to_string(kContent) + " 0 objects")); }, "????", 1, kUntold},
  {"another catalog in the last trailer", [](Pdf pdf) {
     pdf.inTrailer("/Root" + ref(kSpareCatalog)).endRevision().put(kNew, "1").pack(kNew + 1, {kNew});
   }, "????", 1, kUntold},
  {"one in the first trailer with an identifier", [](Pdf pdf) {
     pdf.inTrailer("/ID[(i)(i)]/Root" + ref(kSpareCatalog)).endRevision().inTrailer("");
   }, "????", 1, kUntold},

  {"a comment taken back", [](Pdf pdf) { comment(pdf); takeBack(pdf.pack(kNew + 1, {kPage}).endRevision()); }, "??++", 3, "1 comment added and removed again"},
  {"the same, and its object stream freed", [](Pdf pdf) { comment(pdf); takeBack(pdf.pack(kNew + 1, {kPage}).endRevision().free(kNew + 1)); },
   "??++", 3, "1 comment added and removed again"},
  {"a link taken back", [](Pdf pdf) {
     addAnnot(pdf, kNew, "<</Subtype/Link/Rect[0 0 9 9]>>");
     takeBack(pdf.pack(kNew + 1, {kPage}).endRevision());
   }, "??++", 3, "1 link added and removed again"},
  {"a comment marked for a time", [](Pdf pdf) {
     const std::string comment = pdf.textOf(kComment);
     pdf.add(kComment, "/Contents(Void)").pack(kNew, {kComment}).endRevision().put(kComment, comment);
   }, "??++", 3, "1 comment changed and changed back"},
  {"a comment that Firefox removed but for its window", [](Pdf pdf) {
     addAnnot(pdf, kNew, "<</Subtype/Popup/Rect[0 0 9 9]/Parent" + ref(kNew + 1) + ">>");
     pdf.put(kNew + 1, "<</Subtype/Highlight/Rect[0 0 9 9]/AP<</N" + ref(kNew + 2) + ">>>>");
     pdf.put(kNew + 2, streamOf("/Subtype/Form/BBox[0 0 9 9]", "0 0 9 9 re f"));
   }, "--++", 3, "1 comment added and removed again"},
  {"a font with the number of a comment", [](Pdf pdf) {
     comment(pdf);
     takeBack(pdf.pack(kNew + 1, {kPage}).endRevision());
     pdf.put(kNew, "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>");
   }, "++++", 0, kNothing},
  {"a font among the comments", [](Pdf pdf) { addAnnot(pdf, kNew, "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"); },
   "++++", 0, kNothing},
  {"a comment in a later generation taken back", [](Pdf pdf) {
     const std::string page = pdf.textOf(kPage);
     putIntoNextGeneration(pdf.edit(kPage, "]>>", "<</Subtype/Text/Rect[0 0 9 9]>>]>>"), kPage);
     pdf.put(kPage, page);
   }, "????", 1, kUntold},
  {"a comment that was a widget", [](Pdf pdf) {
     addAnnot(pdf, kNew, "<</Subtype/Widget/Rect[0 0 99 99]>>");
     pdf.pack(kNew + 1, {kNew}).endRevision().put(kNew, "<</Subtype/Text/Rect[0 0 99 99]>>").pack(kNew + 2, {kNew});
   }, "--?+", 3, "1 comment added; 1 comment added and removed again"},
  {"a signed comment gone for a time", [](Pdf pdf) {
     const std::string page = pdf.textOf(kPage);
     pdf.edit(kPage, ref(kComment), "").pack(kNew, {kPage}).endRevision().put(kPage, page);
   }, "??++", 3, "1 comment removed and put back"},
  {"one more comment", [](Pdf pdf) {
     comment(pdf);
     addAnnot(pdf.pack(kNew + 1, {kPage}).endRevision(), kNew + 2, "<</Subtype/Text/Rect[0 0 9 9]>>");
   }, "--++", 3, "2 comments added"},
  {"a field filled in, then emptied", [](Pdf pdf) {
     pdf.edit(kName, "/V()", "/V(Eve)").pack(kNew, {kName}).endRevision().edit(kName, "/V(Eve)", "/V()");
   }, "?+++", 0, "Fields filled in: name"},
  {"a look without a box that only a packed copy has", [](Pdf pdf) { lookForATime(pdf, ""); }, "???+", 1, kUntold},
  {"the same enlarged, as Ghostscript draws it", [](Pdf pdf) { lookForATime(pdf, "/Matrix[612 0 0 792 0 0]"); }, "???+", 1, kUntold},
  {"a locked field filled in for a time", [](Pdf pdf) {
     pdf.edit(kTotal, "(100)", "(900)").pack(kNew, {kTotal}).endRevision().edit(kTotal, "(900)", "(100)");
   }, "?++?", 0, "Fields filled in: total"},
};
// clang-format on

}  // namespace

std::string flatedStreamOf(const std::string& entries, const std::string& data) {
  size_t low = 1, high = 0;
  for (const unsigned char byte : data) high = (high + (low = (low + byte) % 65521)) % 65521;
  return streamOf("/Filter/FlateDecode" + entries,
                  bytesOf(0x78, 1) + storedBlocks(data, true) + bytesOf(high >> 8, high, low >> 8, low));
}

void lookForATime(HandMadePdf& pdf, const std::string& entries) {
  const std::string field = pdf.textOf(kName), looks = "<</N" + ref(kNameLook) + ">>";
  pdf.edit(kName, looks, ref(kNew)).put(kNew, "<</N" + ref(kNew + 1) + ">>").pack(kNew + 3, {kName, kNew});
  pdf.put(kNew + 1, streamOf("/Subtype/Form" + entries, "0 0 1 1 re f")).endRevision();
  pdf.put(kNew, looks).pack(kNew + 2, {kNew}).endRevision().put(kNew, looks).put(kName, field);
}

const std::vector<LaterUpdates>& laterUpdates() {
  static const std::vector<LaterUpdates> all = {{"Honest", kHonest},
                                                {"Replaced", kReplaced},
                                                {"HiddenOrRevealed", kHiddenOrRevealed},
                                                {"FileTricks", kFileTricks},
                                                {"Covered", kCovered},
                                                {"LocksAndTemplates", kLocksAndTemplates},
                                                {"AllowedKeys", kAllowedKeys},
                                                {"DrawnOtherwise", kDrawnOtherwise},
                                                {"FoundAgain", kFoundAgain}};
  return all;
}

const LaterUpdate& laterUpdate(const std::string& what) {
  for (const LaterUpdates& group : laterUpdates())
    for (const LaterUpdate& update : group.updates)
      if (update.what == what) return update;
  throw std::logic_error("no update " + what);
}

std::string withUpdate(HandMadePdf form, const std::string& what) {
  laterUpdate(what).write(form);
  return form.endRevision().bytes();
}
