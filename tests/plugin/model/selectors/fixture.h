// The plug-in as other plug-ins and the forms layer see it: through its two tables, on files written out
// here.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "host/api/forms.h"
#include "host/api/support.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "tests/support/signing.h"

class SelectorsTest : public testing::Test {
 protected:
  SelectorsTest() {
    folder = testing::TempDir() + "selectors-XXXXXX";
    if (!mkdtemp(folder.data())) std::abort();
    EXPECT_TRUE(hostTest_Start({""}));
  }
  ~SelectorsTest() override {
    hostTest_End();
    std::filesystem::remove_all(folder);
  }

  // A page whose annotations are objects 10 and 11, a form that holds `fields`, and more objects from 10 on.
  std::string write(const std::string& fields, const std::vector<std::string>& more,
                    const std::string& catalogEntries = "") const {
    std::vector<std::string> objects(9, "null");
    objects[0] = "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[" + fields + "]>>" + catalogEntries + ">>";
    objects[1] = "<</Type/Pages/Count 1/Kids[3 0 R]>>";
    objects[2] = "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Resources<<>>/Annots[10 0 R 11 0 R]>>";
    objects.insert(objects.end(), more.begin(), more.end());

    const std::string path = folder + "/document.pdf";
    writePdf(path, "1.6", objects);
    return path;
  }

  void open(const std::string& path) {
    window = hostTest_OpenDoc(path.c_str());
    document = hostQuenView_DocGetPDDoc(window);
  }
  void close() { hostQuenView_DocClose(window, 1); }

  CosObj field(const char* name) const {
    return hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(document, name));
  }
  // Of the fields that have a signature object.
  std::vector<std::string> signatures() const {
    std::vector<std::string> names;
    const auto add = [](_t_PDDoc*, CosObj field, void* names) -> HostBool {
      static_cast<std::vector<std::string>*>(names)->push_back(
          hostQuenForm_FieldGetName(hostQuenForm_FieldFromCosObj(field)));
      return 1;
    };
    hostVerane_EnumSignatures(document, add, &names);
    std::ranges::sort(names);
    return names;
  }

  std::string folder;
  _t_QVDoc* window = nullptr;
  _t_PDDoc* document = nullptr;
};

// An unsigned field that is its own widget.
inline std::string emptyField(const std::string& name, int left) {
  return "<</Type/Annot/Subtype/Widget/FT/Sig/F 4/P 3 0 R/T(" + name + ")/Rect[" + std::to_string(left) +
         " 700 " + std::to_string(left + 100) + " 750]>>";
}
