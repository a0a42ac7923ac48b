// Documents for these tests: files that stand beside them, and small ones written object by object.
#pragma once

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/core/files.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

using host::operator""_name;

inline const std::vector<std::string> kOnePage = {"<< /Type /Catalog /Pages 2 0 R >>",
                                                  "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
                                                  "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] >>"};

class TestDocument {
 public:
  // A copy of the file, so that it can be saved.
  explicit TestDocument(const std::string& name) : path_(host::makeTemporaryFile(host::temporaryFolder())) {
    std::filesystem::copy_file(TEST_FILES "/" + name, path_,
                               std::filesystem::copy_options::overwrite_existing);
    open();
  }
  // Objects 1, 2, …; the first is the catalog.
  explicit TestDocument(const std::vector<std::string>& objects)
      : path_(host::makeTemporaryFile(host::temporaryFolder())) {
    std::string file = "%PDF-1.7\n", places = "0000000000 65535 f \n";
    for (size_t i = 0; i < objects.size(); ++i) {
      char place[32];
      std::snprintf(place, sizeof place, "%010zu 00000 n \n", file.size());
      places += place;
      file += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
    }
    const std::string count = std::to_string(objects.size() + 1), start = std::to_string(file.size());
    file += "xref\n0 " + count + "\n" + places + "trailer\n<< /Root 1 0 R /Size " + count +
            " >>\nstartxref\n" + start + "\n%%EOF\n";
    std::ofstream(path_, std::ios::binary) << file;
    open();
  }
  ~TestDocument() {
    hostPDModel_DocClose(document_);
    std::filesystem::remove(path_);
  }

  operator _t_PDDoc*() const { return document_; }
  _t_CosDoc* objects() const { return hostPDModel_DocGetCosDoc(document_); }
  CosObj root() const { return hostCos_DocGetRoot(objects()); }
  CosObj object(u32 number) const { return hostCoreTool_CosDocGetObjByID(objects(), number); }
  const std::string& path() const { return path_; }
  void save() { hostPDModel_DocSave(document_, 0, nullptr, nullptr, nullptr, nullptr); }

  // The words of a page as poppler reads them, appearances of annotations not included.
  std::string words(i32 page) const {
    _t_PDWordFinder* finder =
        hostPDModel_DocCreateWordFinder(document_, nullptr, nullptr, nullptr, nullptr, 2, nullptr);
    i32 count = 0;
    hostPDModel_WordFinderAcquireWordList(finder, page, nullptr, nullptr, nullptr, &count);
    std::string all;
    for (i32 i = 0; i < count; ++i) {
      char word[258];
      hostPDModel_WordGetString(hostPDModel_WordFinderGetNthWord(finder, i), word, sizeof word);
      all += (i ? " " : "") + std::string(word);
    }
    hostPDModel_WordFinderReleaseWordList(finder, page);
    hostPDModel_WordFinderDestroy(finder);
    return all;
  }

 private:
  void open() {
    _t_QSPathNameRec* path =
        hostQuenSupport_FileSysCreatePath(nullptr, "Cstring"_name, path_.c_str(), nullptr);
    document_ = hostPDModel_DocOpen(path, nullptr, nullptr, 1);
    hostQuenSupport_FileSysReleasePath(nullptr, path);
  }

  std::string path_;
  _t_PDDoc* document_ = nullptr;
};

// A new last page that shows a form XObject at its lower left corner.
inline void addPageWith(const TestDocument& document, CosObj drawing, const _t_QSFixedRect& size) {
  _t_PDPage* page = hostPDModel_DocCreatePage(document, -2, size);
  hostPDModel_PageAddResource(page, "XObject"_name, "Drawing"_name, drawing);
  _t_QSStmRec* source = hostQuenSupport_MemReadStreamOpen("/Drawing Do", 11);
  hostPDModel_PageAddContentStream(page, hostCos_NewStream(document.objects(), 1, source, 0, 1, {}, {}, -1));
  hostQuenSupport_StreamClose(source);
  hostPDModel_PageRelease(page);
}
