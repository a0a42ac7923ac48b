// Documents for the tests of the object layer: copies of small files that may be changed.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/extra.h"
#include "host/api/support.h"
#include "host/core/paths.h"
#include "host/cos/document_files.h"

inline Atom atom(const std::string& name) { return hostCore_AtomFromString(name.c_str()); }

// The value behind a path of keys and indexes, such as "Pages/Kids/0/Annots".
inline CosObj at(CosObj obj, const std::string& path) {
  for (size_t from = 0; from < path.size();) {
    const size_t to = std::min(path.size(), path.find('/', from));
    const std::string step = path.substr(from, to - from);
    obj = hostCos_ObjGetType(obj) == kCosArray ? hostCos_ArrayGet(obj, std::stoi(step))
                                               : hostCos_DictGet(obj, atom(step));
    from = to + 1;
  }
  return obj;
}

inline std::string text(CosObj string) {
  i32 length = 0;
  const char* bytes = hostCos_StringValue(string, &length);
  return {bytes, static_cast<size_t>(length)};
}

inline CosObj newText(_t_CosDoc* doc, const std::string& bytes) {
  return hostCos_NewString(doc, 0, bytes.data(), static_cast<i32>(bytes.size()));
}

inline std::string contents(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

inline void write(const std::string& path, const std::string& bytes) {
  std::ofstream(path, std::ios::binary).write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
}

// Names a case after its file.
inline std::string caseName(const testing::TestParamInfo<const char*>& info) {
  return std::filesystem::path(info.param).stem();
}

class CosTest : public testing::Test {
 protected:
  CosTest() {
    char name[] = "/tmp/cos-test-XXXXXX";
    folder_ = mkdtemp(name);
  }
  ~CosTest() override { std::filesystem::remove_all(folder_); }

  std::string path(const std::string& name) const { return folder_ + "/" + name; }

  // A copy of a file of the tests.
  std::string copy(const std::string& name) const {
    const std::string target = path(std::filesystem::path(name).filename());
    std::filesystem::copy_file(std::string(TEST_FILES) + "/" + name, target,
                               std::filesystem::copy_options::overwrite_existing);
    return target;
  }

  static _t_CosDoc* open(const std::string& path, const host::cos::OpenOptions& options = {}) {
    _t_QSPathNameRec* const name = host::newPath(path);
    struct Release {
      _t_QSPathNameRec* path;
      ~Release() { hostQuenSupport_Free(path); }
    } release{name};
    return host::cos::open(name, nullptr, options);
  }

  static void save(_t_CosDoc* doc, bool whole = false, const std::string& path = {}) {
    host::cos::SaveOptions options;
    options.whole = whole;
    if (!path.empty()) options.path = host::newPath(path);
    host::cos::save(doc, options);
    hostQuenSupport_Free(options.path);
  }

  // What qpdf has to say against the file; empty when it is content. Newer releases also miss the resources
  // of pages that need none.
  std::string complaints(const std::string& file) const {
    const std::string report = path("report");
    std::ignore =
        std::system(("qpdf --check " + file + " 2>&1 >/dev/null | grep -v -e 'Resources is missing'" +
                     " -e 'operation succeeded with warnings' >" + report)
                        .c_str());
    return contents(report);
  }

 private:
  std::string folder_;
};
