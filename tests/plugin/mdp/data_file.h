// Forms data in files, as other programs write it.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "host/test/driver.h"
#include "plugin/foundation/cos/cos_document.h"

// Writes FDF text to a file named after the process and opens it as a private document while the
// host runs. Calling save and then reopen takes the data through the file and back.
class DataFile : public testing::Test {
 protected:
  DataFile() { EXPECT_TRUE(hostTest_Start({""})); }
  ~DataFile() override {
    // Closed here because the member itself is destroyed only after the host has ended.
    data.close();
    hostTest_End();
    std::filesystem::remove(path);
  }

  // The catalog is object 1.
  void open(const std::string& objects) {
    // The temporary stream closes at the end of this statement, so the file is complete before it
    // is opened.
    std::ofstream(path, std::ios::binary) << "%FDF-1.2\n" + objects + "\ntrailer\n<</Root 1 0 R>>\n%%EOF\n";
    reopen();
  }
  void reopen() { data.open(CQSPathName(path.c_str()), "%FDF-"); }
  void save() { data.save(CQSPathName(path.c_str()), "%FDF-1.2"); }

  const std::string path = testing::TempDir() + "data-" + std::to_string(getpid()) + ".fdf";
  CPrivateCosDoc data;
};
