// The plug-in as other plug-ins and the forms layer see it: through its two tables, on files written out
// here.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "host/api/forms.h"
#include "host/api/support.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/atoms.h"
#include "plugin/foundation/cos_document.h"
#include "tests/support/test_handler.h"

// Writes small PDF files by hand and opens them in a host that runs for one test at a time. The
// constructor makes a temporary folder and starts the host, and the destructor undoes both in
// reverse order. A test hands fields and the objects behind them to write(), passes the path on to
// open(), which sets `window` and `document`, and then asks field() or signatures(), which both
// read `document`. close() needs the window that open() has set.
inline std::string bytesOf(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

inline std::string utf8(const _t_QSTextRec* text) {
  i32 length = 0;
  // The length comes back beside the bytes, so the string is built from both and doesn't stop at a
  // zero byte inside the text.
  const HostBlock<char> bytes = CQSText(text).getStringCopy(&length, CQSText::kUserInterface);
  return {bytes.get(), static_cast<size_t>(length)};
}

class SelectorsTest : public testing::Test {
 protected:
  SelectorsTest() {
    // mkdtemp replaces the six X in place, so `folder` holds the real name afterwards.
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
    // Nine objects are filled up with "null" so that the first of `more` becomes object 10, which
    // the page's /Annots names.
    std::vector<std::string> objects(9, "null");
    objects[0] = "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[" + fields + "]>>" + catalogEntries + ">>";
    objects[1] = "<</Type/Pages/Count 1/Kids[3 0 R]>>";
    objects[2] = "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Resources<<>>/Annots[10 0 R 11 0 R]>>";
    objects.insert(objects.end(), more.begin(), more.end());

    // One more than the objects, since the table also counts the free entry 0.
    const std::string size = std::to_string(objects.size() + 1);
    std::string file = "%PDF-1.6\n", table = "xref\n0 " + size + "\n0000000000 65535 f \n";
    for (size_t i = 0; i < objects.size(); ++i) {
      // An entry has exactly 20 bytes, 10 + 1 + 5 + 1 + 1 and then space and line feed, and one
      // more is for the closing zero.
      char entry[21];
      // The size before the object is appended is the offset at which it starts.
      std::snprintf(entry, sizeof entry, "%010zu 00000 n \n", file.size());
      table += entry;
      file += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
    }
    const std::string start = std::to_string(file.size());
    file += table + "trailer\n<</Size " + size + "/Root 1 0 R>>\nstartxref\n" + start + "\n%%EOF\n";
    const std::string path = folder + "/document.pdf";
    std::ofstream(path, std::ios::binary) << file;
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
    // Captures nothing, so that it converts to a plain function pointer. The list travels through
    // the void pointer instead.
    const auto add = [](_t_PDDoc*, CosObj field, void* names) -> HostBool {
      static_cast<std::vector<std::string>*>(names)->push_back(
          hostQuenForm_FieldGetName(hostQuenForm_FieldFromCosObj(field)));
      return 1;
    };
    hostVerane_EnumSignatures(document, add, &names);
    // Sorted, so that tests can compare the names without relying on the order of the enumeration.
    std::ranges::sort(names);
    return names;
  }

  std::string folder;
  _t_QVDoc* window = nullptr;
  _t_PDDoc* document = nullptr;
};

// An unsigned field that is its own widget.
inline std::string emptyField(const std::string& name, int left) {
  // With `left` at 100 the rectangle is [100 700 200 750].
  return "<</Type/Annot/Subtype/Widget/FT/Sig/F 4/P 3 0 R/T(" + name + ")/Rect[" + std::to_string(left) +
         " 700 " + std::to_string(left + 100) + " 750]>>";
}
