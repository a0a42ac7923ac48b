// A one-page document with what a test puts into it, made, saved and read again through the host.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "host/api/forms.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/foundation/geometry/geometry.h"
#include "tests/support/text.h"

// Host geometry is fixed-point with 16 fraction bits; marksIn relies on that when it shifts them
// away.
constexpr QSFixed points(double value) { return fixedFromDouble(value); }
// Takes the corners as left, bottom, right, top, but fills the host's order, which has top second:
// rectOf(0, 0, 612, 792) becomes {0, 792, 612, 0} in fixed-point.
constexpr _t_QSFixedRect rectOf(double left, double bottom, double right, double top) {
  return {points(left), points(top), points(right), points(bottom)};
}

constexpr i32 kHidden = 0x2, kPrint = 0x4;

// Brings up the folder, the host, the document and its page in that order, and the destructor
// takes them down with the document first, while the host still runs, and the folder last.
class OnePage : public testing::Test {
 protected:
  OnePage() {
    folder = testing::TempDir() + "parts-XXXXXX";
    // Fills in the six X's in place, so folder holds the real name from here on, and the
    // destructor deletes that.
    if (!mkdtemp(folder.data())) std::abort();
    hostTest_SetFolder(0, 2, folder.c_str());
    EXPECT_TRUE(hostTest_Start({""}));
    document.create();
    // The new page is let go at once; addAnnotation and marksIn acquire it again as page 0.
    hostPDModel_PageRelease(document.createPage(-1, rectOf(0, 0, 612, 792)));
  }
  ~OnePage() override {
    document.close();
    hostTest_End();
    std::filesystem::remove_all(folder);
  }

  CCosDoc objects() const { return document.getCosDoc(); }
  CCosDict catalog() const { return objects().getRoot(); }

  // Writes the document to a file and goes on with what was read from there.
  void reopen() {
    // Counting up first gives a fresh name, 1.pdf, then 2.pdf, so a save doesn't land on the file
    // the document was read from. Objects taken before belong to the closed document and must be
    // fetched again, say with field().
    ++files;
    document.save(CQSPathName(path().c_str()), kSaveWhole);
    document.close();
    document.open(CQSPathName(path().c_str()), false);
  }
  std::string path() const { return folder + "/" + std::to_string(files) + ".pdf"; }

  CCosDict addAnnotation(Atom subtype, const _t_QSFixedRect& rect) const {
    const CSmartPDPage page(document.acquirePage(0));
    const CCosDict annotation = hostPDModel_PageCreateAnnot(page, -2, subtype, &rect);
    annotation.put(F_K, objects().newInteger(kPrint));
    return annotation;
  }
  // Makes it a field of the form.
  CCosDict addField(CCosDict dict, const char* name, Atom type) const {
    dict.put(FT_K, objects().newName(type));
    dict.put(T_K, objects().newString(name));
    const CCosArray fields =
        PICosArrayEnsure(PICosDictEnsureEx(catalog(), QuenForm_K, true), Fields_K, false);
    // Putting at the index that equals the size appends.
    fields.put(fields.size(), dict);
    return dict;
  }
  // One that is its own widget.
  CCosDict addField(const char* name, Atom type, const _t_QSFixedRect& rect) const {
    return addField(addAnnotation(Widget_K, rect), name, type);
  }
  CCosDict field(const char* name) const {
    return hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(document, name));
  }

  // How many dots of this part of the page aren't white.
  i64 marksIn(const _t_QSFixedRect& area) const {
    // At 72 dots to the inch a point is a dot, so the area's size in points is the size of the
    // picture: rectOf(10, 20, 60, 40) gives 50 by 20, or 1000 dots. Fractions of a point are
    // dropped.
    const i32 width = (area.right - area.left) >> 16, height = (area.top - area.bottom) >> 16;
    std::vector<u16> dots(static_cast<size_t>(width * height));
    const CSmartPDPage page(document.acquirePage(0));
    EXPECT_TRUE(hostPDModel_PageDrawToPixels(page, &area, 72, dots.data(), width, height));
    return std::ranges::count_if(dots, [](u16 dot) { return dot != 0x7FFF; });
  }

  std::string folder;
  CPDDoc document;
  int files = 0;
};
