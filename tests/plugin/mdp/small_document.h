// A document of objects that a test writes out, open in the host.
#pragma once

#include <vector>

#include "tests/support/one_page.h"
#include "tests/support/small_pdf.h"

// Writes a PDF from plain object texts, opens it and gives tests its objects by number. A test can
// call open() again, which replaces the document that was open. The texts from everyPart() refer
// to each other by their places in that list, and streamOf() makes the ones that carry data.
// digest() hashes whatever document is open when it is called.
class SmallDocument : public OnePage {
 protected:
  // The objects are numbered from 1; the first is the catalog.
  void open(const std::vector<std::string>& all) {
    // Counted up before path() is asked and not again, so path() still gives this file after
    // open() returns.
    ++files;
    writePdf(path(), "1.7", all);
    document.close();
    document.open(CQSPathName(path().c_str()), false);
  }
  CCosDict object(u32 number) const { return hostCoreTool_CosDocGetObjByID(objects(), number); }

  std::string digest(Callback<VRSelectiveHashProc> isPart = nullptr, void* data = nullptr) const {
    return std::string(CCosString(hostVeranePriv_SelectiveHash(document, isPart, data)).value());
  }
};

inline std::string streamOf(const std::string& data) {
  // Length covers the data alone, without the line break before endstream: for the text "file" it
  // is 4.
  return "<</Length " + std::to_string(data.size()) + ">>\nstream\n" + data + "\nendstream";
}

// Something of every kind that the digest of a document takes.
inline std::vector<std::string> everyPart() {
  // The place in the list is the object number, so a further part belongs at the end, where it
  // becomes 23. One put in between would leave the references behind it, and the numbers that
  // tests pass to object(), pointing to the wrong objects.
  return {
      /* 1 */
      "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[8 0 R 9 0 R 22 0 R]/DR 13 0 R>>/AA<</WS 14 0 R>>"
      "/Legal<</Attestation(ok)>>/Perms<</UR3<</A 1>>>>/Names<</Templates<</Names[(t)16 0 R]>>"
      "/Pages<</Names[(p)4 0 R]>>/EmbeddedFiles<</Names[(aa)17 0 R(z)<</F(z)>>]>>"
      "/JavaScript<</Names[(s)<</S/JavaScript/JS(s)>>]>>>>>>",
      /* 2 */ "<</Type/Pages/Kids[3 0 R 4 0 R]/Count 2/MediaBox[0 0 9 9]>>",
      /* 3 */
      "<</Type/Page/Parent 2 0 R/Contents 5 0 R/Resources 13 0 R/Rotate 90/AA<</C 14 0 R>>"
      "/Annots[6 0 R 7 0 R 8 0 R 11 0 R 12 0 R 15 0 R 19 0 R 20 0 R 22 0 R]>>",
      /* 4 */ "<</Type/Page/Parent 2 0 R/TemplateInstantiated/t>>",
      /* 5 */ streamOf("0 0 m"),
      /* 6 */ "<</Subtype/Text/NM(z)/T(Ada)/Contents(\\(\\))/F 4/Name/Note/AP<</N 5 0 R>>/AA<</D 14 0 R>>>>",
      /* 7 */ "<</Subtype/Link/NM(_link)/Contents(no)/Dest[4 0 R/Fit]/AA<</D 1/U 14 0 R>>/QuadPoints[1]>>",
      /* 8 */ "<</Subtype/Widget/FT/Tx/T(name)/V(Ada)/DV(-)/Ff 3/F 196/AA<</K 14 0 R>>>>",
      /* 9 */ "<</T(group)/FT/Ch/Kids[10 0 R]>>",
      /* 10 */ "<</T<FEFF012E2E01>/Parent 9 0 R/Kids[11 0 R 12 0 R]/I[0]/V(x)/A 14 0 R>>",
      /* 11 */ "<</Subtype/Widget/Parent 10 0 R>>",
      /* 12 */ "<</Subtype/Widget/Parent 10 0 R/F 2>>",
      /* 13 */ "<</Font<<>>>>",
      /* 14 */ "<</S/JavaScript/JS(go)/Next<</S/Named>>>>",
      /* 15 */ "<</Subtype/Stamp/NM(Stamp)/AS/On/AP<</N<</On 5 0 R/Off 1>>>>>>",
      /* 16 */
      "<</Type/Template/Contents 5 0 R/Annots[<</Subtype/Movie/Movie<</F(m)/Poster true/Rotate 1>>>>]>>",
      /* 17 */ "<</F(aa)/EF<</F 18 0 R>>>>",
      /* 18 */ streamOf("file"),
      /* 19 */ "<</Subtype/Popup/Parent 6 0 R>>",
      /* 20 */ "<</Subtype/Screen/A<</S/Rendition/OP 0/R<</S/SR/R[21 0 R]>>>>>>",
      /* 21 */ "<</S/MR/C<</S/MCD/D(clip)>>>>",
      /* 22 */ "<</Subtype/Widget/FT/Sig/T(sign)/Lock<</Action/All>>/SV<<>>>>",
  };
}
