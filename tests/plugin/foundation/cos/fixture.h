// Documents for the tests of the wrappers, in a folder that goes when a test ends.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/geometry/geometry.h"

// Returns 0 when the action ends normally. Exceptions other than HostError pass through and fail
// the test.
template <class Action>
i32 codeOf(Action action) {
  try {
    action();
    return 0;
  } catch (const HostError& error) {
    return error.code;
  }
}

constexpr QSFixed points(double value) { return fixedFromDouble(value); }

class CosWrappers : public testing::Test {
 protected:
  CosWrappers() {
    folder_ = testing::TempDir() + "wrappers-XXXXXX";
    // mkdtemp writes the final name over the six X's, so it needs the string's own buffer.
    if (!mkdtemp(folder_.data())) std::abort();
    // Sends temporary files into the folder too, where filesInFolder() can count them.
    setenv("TMPDIR", folder_.c_str(), 1);
  }
  ~CosWrappers() override { std::filesystem::remove_all(folder_); }

  CQSPathName path(const char* name) const { return CQSPathName((folder_ + "/" + name).c_str()); }
  CQSPathName copyOf(const char* testFile) const {
    // Tests work on a copy and may save over it. The copying throws if the name is already there,
    // so a test can open each file once.
    std::filesystem::copy_file(std::string(TEST_FILES "/") + testFile, folder_ + "/" + testFile);
    return path(testFile);
  }
  CPDDoc open(const char* testFile) const {
    CPDDoc doc;
    doc.open(copyOf(testFile), false);
    return doc;
  }
  i64 filesInFolder() const {
    // Entries of the folder itself are counted, not what lies in folders below it.
    return std::distance(std::filesystem::directory_iterator(folder_), std::filesystem::directory_iterator());
  }

  std::string folder_;
};

inline CCosDict firstPage(CPDDoc doc) {
  _t_PDPage* const page = doc.acquirePage(0);
  const CosObj dict = hostPDModel_PageGetCosObj(page);
  hostPDModel_PageRelease(page);
  return dict;
}

inline std::string dataOf(CCosStream stream) {
  const CQSStm source = stream.openStream(CCosStream::kDecoded);
  std::string data;
  char piece[100];
  // A read of 0 bytes marks the end; a shorter piece is appended as it is.
  while (const i32 count = source.read(piece, 1, sizeof piece))
    data.append(piece, static_cast<size_t>(count));
  return data;
}

inline CCosStream newStream(CCosDoc doc, std::string_view data) { return doc.newStream(CQSStm(data)); }

template <class... Objects>
CCosArray newArray(CCosDoc doc, Objects... objects) {
  // The number given here doesn't fill the array. Its size starts at 0, and each put at size()
  // appends, which keeps the order of the arguments.
  const CCosArray array = doc.newArray(sizeof...(objects));
  (array.put(array.size(), objects), ...);
  return array;
}
