// A folder of its own for each test, and short names for texts and files.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "plugin/foundation/files/path_name.h"
#include "tests/support/text.h"

inline std::string utf8(const CQSText& text) {
  // The bytes pass through a C string, so the result ends at the first zero byte. If no copy is
  // made, the result is an empty string.
  const HostBlock<char> bytes = text.getStringCopy(nullptr, CQSText::kUnicode, kTextUtf8);
  return bytes ? bytes.get() : "";
}

inline i32 codeOf(auto action) {
  // Zero stands for a normal return. Exceptions other than HostError pass through and fail the
  // test.
  try {
    action();
    return 0;
  } catch (const HostError& error) {
    return error.code;
  }
}

class InFolder : public testing::Test {
 protected:
  InFolder() {
    // mkdtemp writes the chosen name over the X's, so this has to be a writable array.
    char name[] = "/tmp/cabinets-XXXXXX";
    folder_ = mkdtemp(name);
  }
  ~InFolder() override { std::filesystem::remove_all(folder_); }

  CQSPathName path(const std::string& name) const { return CQSPathName((folder_ + "/" + name).c_str()); }
  CQSPathName write(const std::string& name, const std::string& bytes) const {
    // The unnamed stream closes at the end of the statement, so the bytes are in the file before
    // the path is returned.
    std::ofstream(folder_ + "/" + name, std::ios::binary) << bytes;
    return path(name);
  }
  std::string contents(const std::string& name) const {
    std::ifstream file(folder_ + "/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

  std::string folder_;
};
