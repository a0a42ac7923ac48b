/*
 * Builds a signed three-page PDF with a form, whose objects include traps: names that lead
 * nowhere, stream ends that aren't ends, and a cross-reference section with a second page content
 * that the true one doesn't list. The put functions write objects under fixed numbers and refer to
 * each other by those, so they may run in any order before the signing. draft puts everything in
 * and signs last; make runs it twice, because the hidden section has to name the place of the true
 * one, which comes later in the file. That works as long as both runs give the same number of
 * bytes.
 */
#include "tests/support/later_updates.h"

namespace signed_form {
namespace {

// The box is 100 by 20, the size of the rectangle that widget() writes, so the look is drawn
// unscaled. The words go into a PDF string as they are, so parentheses in them must balance and a
// backslash would start an escape.
std::string look(const std::string& words) {
  return streamOf("/Subtype/Form/BBox[0 0 100 20]/Resources" + ref(kResources),
                  "BT /F 9 Tf (" + words + ") Tj ET");
}

// Entries start with their own slash and follow the rectangle directly. A bottom of 70 gives
// Rect[10 70 110 90]; putFields goes up in steps of 30, which leaves gaps of 10 between fields.
std::string widget(const std::string& entries, int bottom) {
  return "<</Subtype/Widget/F 4/Rect[10 " + std::to_string(bottom) + " 110 " + std::to_string(bottom + 20) +
         "]" + entries + ">>";
}

std::string appearance(int stream) { return "/AP<</N" + ref(stream) + ">>"; }

// None is packed: with a reference that leads nowhere, some readers would lose it.
void putPages(HandMadePdf& pdf) {
  // Left open on purpose: each page adds its own entries and the closing brackets.
  const std::string page = "<</Type/Page/Parent" + ref(kPages) + "/Resources" + ref(kResources);
  // The spawned page comes first, so kPage is the second page of the document.
  pdf.put(kPages, "<</Type/Pages/MediaBox[0 0 612 792]/Count 3/Kids[" + ref(kSpawnedPage) + ref(kPage) +
                      ref(kSecondPage) + "]>>");
  pdf.put(kPage, page + "/Contents" + ref(kContent) + "/Annots[" + ref(kSigned) + ref(kFree) + ref(kTotal) +
                     ref(kName) + ref(kBare) + ref(kAddressWidget) + ref(kComment) + ref(kSquare) +
                     ref(kLink) + "]>>");
  pdf.put(kSecondPage, page + "/Contents" + ref(kSecondContent) +
                           "/Annots[<</Subtype/Text/Rect[0 0 9 9]/Contents(one)>>" +
                           "<</Subtype/Text/Rect[20 0 29 9]/Contents(two)>>]>>");
  pdf.put(kSpawnedPage, page + "/TemplateInstantiated/Sheet/Annots[" + ref(kSpawnedField) + "]>>");
  // The image stands behind a percent sign, so it is a comment and isn't drawn, though a plain
  // search finds it. The line break ends the comment and Drawing is drawn. #69 is the letter i, so
  // the last name is Missing, which kResources doesn't have.
  pdf.put(kContent,
          streamOf("", "BT /F 12 Tf 10 700 Td (Pay 100) Tj ET % /Image Do\n/Drawing Do /Miss#69ng Do"));
  // The length is 12, just "0 0 9 9 re f", so the content is a small square. A reader that looks
  // for the last endstream instead would take in the fill of the whole page as well.
  pdf.put(kSecondContent, "<</Length" + ref(kLength) +
                              ">>stream\n0 0 9 9 re f\nendstream\nendobj\n0 0 612 792 re f\nendstream")
      .put(kLength, "12");
  pdf.put(kResources, "<</Font<</F" + ref(kFont) + ">>/XObject<</Drawing" + ref(kDrawing) + "/Image" +
                          ref(kImage) + "/Disguised" + ref(kDisguised) + "/Dangling" + ref(kNeverWritten) +
                          ">>/ExtGState<</G" + ref(kState) + "/H" + ref(kPacked) + ">>>>");
  pdf.put(kFont,
          "<</Type/Font/Subtype/Type1/BaseFont/Own/FontDescriptor<</FontFile" + ref(kFontProgram) + ">>>>");
  pdf.put(kFontProgram, streamOf("", "glyphs"));
  // It has no resources of its own, so names are looked up in the page's: Inner isn't among them,
  // and Dangling refers to an object that isn't put here.
  pdf.put(kDrawing,
          streamOf("/Subtype/Form/BBox[0 0 9 9]/OC" + ref(kLayer), "0 0 9 9 re f /Inner Do /Dangling Do"));
  pdf.put(kImage, streamOf("/Subtype/Image/Width 1/Height 1/Filter/DCTDecode", "dots"));
  // Its Type claims an object stream, but it is reached as a form from the resources and has none
  // of the entries that unpacking would need.
  pdf.put(kDisguised, streamOf("/Type/ObjStm/Subtype/Form/BBox[0 0 9 9]", "1 g"));
  pdf.put(kState, "<</CA 0.05>>").put(kPacked, "<</ca 1>>");
}

void putFields(HandMadePdf& pdf) {
  // Lists the address field but not its widget, which hangs below it as a kid; the page's Annots
  // do it the other way round.
  pdf.put(kForm, "<</SigFlags 3/Fields[" + ref(kSigned) + ref(kFree) + ref(kTotal) + ref(kName) + ref(kBare) +
                     ref(kUnplaced) + ref(kAddress) + ref(kSpawnedField) + "]>>");
  pdf.put(kSigned, widget("/FT/Sig/T(signed)/V" + ref(kSignature) + appearance(kSignedLook), 10))
      .put(kSignedLook, look("Ada"));
  pdf.put(kFree, "<</Subtype/Widget/Rect[10 40 110 60]/FT/Sig/T(free)>>");
  pdf.put(kTotal, widget("/FT/Tx/T(total)/V(100)" + appearance(kTotalLook), 70)).put(kTotalLook, look("100"));
  pdf.put(kName, widget("/FT/Tx/T(name)/V()" + appearance(kNameLook), 100)).put(kNameLook, look(""));
  pdf.put(kBare, widget("/FT/Ch/T(bare)/V(a)/Opt[[(a)(Yes)]]/DA(/F 9 Tf)", 130));
  pdf.put(kUnplaced, "<</FT/Tx/T(unplaced)/V(1)>>");
  pdf.put(kAddress,
          "<</FT/Tx/T(address)/AA<</K<</S/JavaScript/JS(1)>>>>/Kids[" + ref(kAddressWidget) + "]>>");
  pdf.put(kAddressWidget, widget("/Parent" + ref(kAddress) + "/AA<<>>", 160));
  // The same text as the widget inside kTemplate, as for a page spawned from that template; change
  // both together.
  pdf.put(kSpawnedField, widget("/FT/Tx/T(line)", 10));
  pdf.put(kComment,
          "<</Subtype/FreeText/NM(remark)/T(Bob)/Rect[200 10 300 30]" + appearance(kCommentLook) + ">>")
      .put(kCommentLook, look("Fine"));
  // Lies across the comment: it covers 210 to 290 of the comment's 200 to 300.
  pdf.put(kSquare, "<</Subtype/Square/Rect[210 0 290 700]>>");
  pdf.put(kLink, "<</Subtype/Link/Rect[400 0 409 9]/Dest[" + ref(kPage) + "/Fit]/A<</S/ResetForm/Fields[" +
                     ref(kName) + "]>>>>");
}

// Serves the true catalog and the spare one, which differ just in the page tree. The two layers
// have the same name and only the twin is off, so they can be told apart by object number alone.
std::string catalogWith(int pages, const std::string& entries) {
  return "<</Type/Catalog/Pages" + ref(pages) + "/AcroForm" + ref(kForm) + "/Metadata" + ref(kMetadata) +
         "/Outlines" + ref(kOutlines) + "/OCProperties<</OCGs[" + ref(kLayer) + ref(kTwinLayer) +
         "]/D<</OFF[" + ref(kTwinLayer) + "]>>>>" + "/Names<</JavaScript<</Names[(start)<</S/JavaScript/JS" +
         ref(kScript) + ">>]>>/EmbeddedFiles<</Names[(terms)" + ref(kFileSpec) +
         "]>>/Templates<</Names[(Sheet)" + ref(kTemplate) + "]>>>>" + entries + ">>";
}

// Cross-reference entries need exactly ten digits, and a fixed width keeps both drafts equally
// long: 0 becomes 0000000000 and 4711 becomes 0000004711. A longer number would make the
// subtraction wrap.
std::string tenDigits(size_t number) {
  const std::string digits = std::to_string(number);
  return std::string(10 - digits.size(), '0') + digits;
}

void putHidden(HandMadePdf& pdf, const std::string& inCatalog, size_t section) {
  pdf.put(kSparePage, "<</Type/Page/Parent" + ref(kPages) + ">>");
  pdf.put(kSpareCatalog, catalogWith(kSparePages, inCatalog));
  pdf.put(kSparePages, "<</Type/Pages/Count 1/Kids[" + ref(kSparePage) + "]>>");
  // Taken before the twin is added, since the hidden table must point to its first byte.
  const size_t twin = pdf.bytes().size();
  pdf.hide(std::to_string(kContent) + " 0 obj %twin\n" +
           streamOf("", "BT /F 12 Tf 10 700 Td (Pay 900) Tj ET") + "\nendobj\n");
  // Lists a single object, the content, and leaves the rest to the section in Prev. A reader that
  // starts here shows "Pay 900" where the true table leads to "Pay 100".
  pdf.hide("xref %hidden\n" + std::to_string(kContent) + " 1\n" + tenDigits(twin) +
           " 00000 n \ntrailer\n<</Size 901/Prev " + tenDigits(section) + ">>\n");
}

HandMadePdf draft(HandMadePdf::Signer signer, const Extras& extras, size_t section) {
  HandMadePdf pdf(std::move(signer));
  putHidden(pdf, extras.catalog, section);
  putPages(pdf);
  putFields(pdf);
  pdf.put(kCatalog, catalogWith(kPages, extras.catalog)).put(kSpare, extras.spare);
  pdf.put(kLayer, "<</Type/OCG/Name(Layer)>>").put(kTwinLayer, "<</Type/OCG/Name(Layer)>>");
  // The statement stands behind 5000 spaces and an escaped zero byte, so whoever cuts the script
  // short or stops at the zero doesn't show it.
  pdf.put(kScript, "(" + std::string(5000, ' ') + "\\000pay = 100)");
  pdf.put(kFileSpec, "<</F(terms.txt)/EF<</F" + ref(kAttachment) + ">>>>")
      .put(kAttachment, streamOf("", "30 days"));
  pdf.put(kTemplate, "<</Type/Template/MediaBox[0 0 612 792]/Resources" + ref(kResources) + "/Contents" +
                         ref(kTemplateContent) + "/Annots[" + widget("/FT/Tx/T(line)", 10) + "]>>");
  pdf.put(kTemplateContent, streamOf("", "/Image Do"));
  pdf.put(kMetadata, streamOf("/Type/Metadata", "<old/>")).put(kOutlines, "<</Count 0>>");
  return pdf.sign(kSignature, "/Type/Sig/SubFilter/adbe.pkcs7.detached" + extras.signature).endRevision();
}

}  // namespace

// The hidden section leads on to the true one, whose place is known after a first try.
HandMadePdf make(HandMadePdf::Signer signer, const Extras& extras) {
  // The first draft has 0 as its Prev and serves only to learn the place. The signer is copied for
  // it and moved into the second.
  const size_t section = draft(signer, extras, 0).lastSection();
  return draft(std::move(signer), extras, section);
}

}  // namespace signed_form
