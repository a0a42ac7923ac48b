/*
 * Colours and dates are stored in a document's root, saved to a temporary file, looked for as text
 * in its bytes and then read back through a newly opened document. That checks both the written
 * form and the way back. The File helper owns the path through all of this: save() must come
 * before open(), and its destructor removes the file.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "host/api/coretool.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/foundation/time/time_record.h"

namespace {

// A file of the test, removed with it.
class File {
 public:
  File() : path_(hostQuenSupport_FileSysGetTempPath(nullptr, nullptr)) {}
  ~File() { std::filesystem::remove(name()); }
  const char* name() const { return reinterpret_cast<const char*>(path_.get()); }

  std::string save(_t_CosDoc* document) const {
    _t_QSFileRec* file = nullptr;
    EXPECT_EQ(hostQuenSupport_FileSysOpenFile(nullptr, path_.get(), kFileWrite | kFileCreate, &file), 0);
    const HostCosSaveParams parameters{.header = "%PDF-1.7"};
    hostCoreTool_CosDocSaveToFile(document, file, 0, &parameters);
    hostQuenSupport_FileClose(file);
    // Read after the host has closed the file, so that everything written is there.
    std::ifstream bytes(name(), std::ios::binary);
    return {std::istreambuf_iterator<char>(bytes), {}};
  }
  _t_CosDoc* open() const {
    const HostCosOpenParams parameters{.path = path_.get()};
    return hostCos_DocOpenWithParams(&parameters);
  }

 private:
  HostBlock<_t_QSPathNameRec> path_;
};

}  // namespace

TEST(PDFObjects, HoldColoursAndDates) {
  // The number of components tells the kinds apart: none, one for grey, three for RGB and four for
  // CMYK. The negative value shows that components aren't held between 0 and 1.
  const struct {
    CLazyAtom& key;
    _t_PDColorValueRec colour;
    const char* written;
  } colours[] = {
      {C_K, {kNoColour}, "[]"},
      {CA_K, {kGray, {kFixedOne / 2}}, "[0.5]"},
      {BM_K, {kRGB, {kFixedOne, 0, kFixedOne / 4}}, "[1.0 0.0 0.25]"},
      {MK_K, {kCMYK, {0, kFixedOne, 0, -kFixedOne / 8}}, "[0.0 1.0 0.0 -0.125]"},
  };
  // The last field counts half hours: -11 is five and a half hours behind, written as -05'30'.
  const _t_QSTimeRec date{2024, 3, 5, 14, 7, 9, 0, 0, -11};

  const File file;
  _t_CosDoc* document = hostCos_DocCreate(0);
  CosObj root = hostCos_DocGetRoot(document);
  for (const auto& each : colours)
    hostCos_DictPut(root, each.key, QFPDColorValueGetCosObj(document, &each.colour));
  miTimeCosDictSetDate(root, M_K, &date);
  miTimeCosDictSetDate(root, ModDate_K, &date);
  // A null date takes the entry away again, so the reading of ModDate_K below must fail.
  miTimeCosDictSetDate(root, ModDate_K, nullptr);
  const std::string bytes = file.save(document);
  hostCos_DocClose(document);
  for (const auto& each : colours) EXPECT_NE(bytes.find(each.written), bytes.npos) << each.written;
  EXPECT_NE(bytes.find("(D:20240305140709-05'30')"), bytes.npos);

  document = file.open();
  root = hostCos_DocGetRoot(document);
  for (const auto& each : colours) {
    _t_PDColorValueRec read;
    EXPECT_EQ(QFPDColorValueFromCosObj(hostCos_DictGet(root, each.key), &read), &read);
    EXPECT_TRUE(QFPDColorValueEqual(&read, &each.colour)) << each.written;
  }
  _t_PDColorValueRec untouched{kGray};
  // The root is a dictionary and not an array of components, so no colour is found.
  EXPECT_EQ(QFPDColorValueFromCosObj(root, &untouched), nullptr);
  _t_QSTimeRec read;
  EXPECT_TRUE(miTimeCosDictGetDate(root, M_K, &read));
  EXPECT_TRUE(read.hour == 14 && read.zone == -11);
  EXPECT_FALSE(miTimeCosDictGetDate(root, ModDate_K, &read));
  // A failed read clears the record, which still held the date of the successful read above.
  EXPECT_EQ(read.year, 0);
  hostCos_DocClose(document);
}
