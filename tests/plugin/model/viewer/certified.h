// A small certified document with a text field, a comment and its pop-up, and a signature handler that says
// about it what a test wants to hear.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "host/api/core.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/values/cabinet.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "tests/support/small_pdf.h"

namespace certified {

// Writes a one-page PDF from a list of object bodies, opens it in the test host and answers for
// its signature through a handler registered under the filter name that the signature dictionary
// carries. The handler looks at none of the documents or dictionaries it is given: it works
// through the globals verdict, known and shown, so a test sets verdict before opening and reads
// known afterwards. The strings are numbered from 1 in their order here, and they refer to each
// other by these numbers, so a new object belongs at the end.
inline const std::string kObjects[] = {
    "<</Type /Catalog /Pages 2 0 R /AcroForm <</Fields [4 0 R 5 0 R] /SigFlags 3>> /Perms <</DocMDP 6 0 "
    "R>>>>",
    "<</Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 200 200]>>",
    "<</Type /Page /Parent 2 0 R /Annots [4 0 R 5 0 R 7 0 R 8 0 R]>>",
    "<</Type /Annot /Subtype /Widget /Rect [10 10 90 40] /P 3 0 R /FT /Sig /T (Author) /V 6 0 R>>",
    "<</Type /Annot /Subtype /Widget /Rect [10 50 90 70] /P 3 0 R /FT /Tx /T (Town) /DA (/Helv 12 Tf)>>",
    "<</Type /Sig /Filter /Test.Handler /SubFilter /test /Name (A. Author) /M (D:20260102030405Z)"
    " /ByteRange [0 100 120 100] /Contents <00> /Reference [<</Type /SigRef /TransformMethod /DocMDP"
    " /TransformParams <</Type /TransformParams /P 2 /V /1.2>>>>]>>",
    "<</Type /Annot /Subtype /Text /Rect [100 10 120 30] /P 3 0 R /Contents (Hello) /Popup 8 0 R /AP <<>>>>",
    "<</Type /Annot /Subtype /Popup /Rect [130 10 190 60] /P 3 0 R /Parent 7 0 R>>"};

// The handler: what it finds when it verifies, and what it says until then.
inline VRSigStatus verdict = kSigValid;
// Outlives a single document, which is why both ways of opening set it back before the host sees
// the file.
inline VRSigStatus known = kSigNotValidated;
inline std::string shown;

inline void registerHandler() {
  _t_VeraneHandlerRec record;
  record.uiName = "Test";
  record.filterKey = hostCore_AtomFromString("Test.Handler");
  // Stores and returns the verdict in one step, so that a later GetValidState agrees with what
  // validation said.
  record.ValidateSig = [](_t_PDDoc*, CosObj, CosObj) -> i32 { return known = verdict; };
  record.GetValidState = [](_t_PDDoc*, CosObj, CosObj) -> i32 { return known; };
  record.UnValidateSig = [](_t_PDDoc*, CosObj, CosObj) { known = kSigNotValidated; };
  record.NotifySig = [](_t_PDDoc*, CosObj, CosObj, u16, u16) { known = kSigNotValidated; };
  record.PropertiesEx = [](_t_PDDoc*, CosObj, CosObj, Atom, i32, i32 mode) {
    shown += mode == 1 ? "properties " : "legal notice ";
  };
  // Gives the same issuer whichever property is asked for; release() hands the cabinet over to the
  // caller.
  record.GetSigProp = [](_t_PDDoc*, CosObj, CosObj, Atom) {
    CQSCab properties;
    CQSText issuer;
    issuer.set("Test CA");
    properties.putText("IssuerCN", std::move(issuer));
    return properties.release();
  };
  hostVerane_RegisterFilter(0, &record);
}

class Document : public testing::Test {
 protected:
  Document() {
    // mkdtemp replaces the X's in place, so folder_ must be a writable array and the path can only
    // be put together afterwards.
    if (!mkdtemp(folder_)) std::abort();
    path = std::string(folder_) + "/certified.pdf";
    writePdf(path, "1.6", kObjects);
    EXPECT_TRUE(hostTest_Start({""}));
    registerHandler();
  }
  ~Document() override {
    // The host ends before the folder goes, so that nothing is deleted under a document still
    // open.
    hostTest_End();
    std::filesystem::remove_all(folder_);
  }

  CVeraneDocument* open() {
    known = kSigNotValidated;
    viewer = hostTest_OpenDoc(path.c_str());
    return gpMain->FindDoc(viewer);
  }
  // In a web browser, its only page still to come.
  CVeraneDocument* openIncomplete() {
    known = kSigNotValidated;
    viewer = hostTest_OpenDoc(path.c_str(), 1, 1);
    return gpMain->FindDoc(viewer);
  }

  std::string path;
  _t_QVDoc* viewer = nullptr;

 private:
  char folder_[32] = "/tmp/certified-XXXXXX";
};

}  // namespace certified
