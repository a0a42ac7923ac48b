// The document as other readers may show it.
#include <set>

#include "tests/host/documents/fixture.h"

namespace {

class Views : public Documents {
 protected:
  // Its language was changed twice. The last change begins in the line of a mark, where readers that repair
  // the file don't see it.
  Doc changedTwice(const char* testFile) {
    const std::string path = copyOf(testFile);
    signedEnd = std::ssize(bytesIn(path));
    std::string changed;
    for (const char* language : {"de", "fr"}) {
      const Doc doc = open(path);
      setLanguage(doc.get(), language);
      save(doc.get());
      if (changed.empty()) changed = bytesIn(path);
    }
    std::string bytes = bytesIn(path);
    bytes[changed.find_last_not_of("\r\n") + 1] = ' ';
    write(path, bytes);
    return open(path);
  }
  static void setLanguage(_t_PDDoc* doc, const std::string& language) {
    _t_CosDoc* const cos = hostPDModel_DocGetCosDoc(doc);
    hostCos_DictPut(hostCos_DocGetRoot(cos), "Lang"_name,
                    hostCos_NewString(cos, 0, language.data(), static_cast<i32>(language.size())));
  }
  static std::string languageOf(_t_PDDoc* doc) {
    const CosObj root = hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(doc));
    return hostCos_DictKnown(root, "Lang"_name)
               ? hostCos_StringValue(hostCos_DictGet(root, "Lang"_name), nullptr)
               : "none";
  }

  i64 signedEnd = 0;
};

TEST_F(Views, LackWhatOtherReadersMissAndWhatIsUnsaved) {
  for (const char* testFile : {"cairo.pdf", "object_streams.pdf", "encrypted_aes256.pdf"}) {
    const Doc doc = changedTwice(testFile);
    EXPECT_EQ(languageOf(doc.get()), "fr");
    setLanguage(doc.get(), "en");
    static std::vector<_t_PDDoc*> views;
    static std::set<std::string> languages;
    views.clear();
    languages.clear();
    const auto look = [](_t_PDDoc* view, HostBool, void*) {
      views.push_back(view);
      languages.insert(languageOf(view));
      EXPECT_NE(codeOf([&] { save(view); }), 0);
    };
    hostCoreTool_DocEnumViews(doc.get(), signedEnd, look, nullptr);
    EXPECT_EQ(languages, (std::set<std::string>{"de", "none"})) << testFile;
    for (_t_PDDoc* view : views) EXPECT_NE(codeOf([&] { hostPDModel_DocGetNumPages(view); }), 0);
    EXPECT_EQ(languageOf(doc.get()), "en");
  }
}

TEST_F(Views, AreClosedWhenTheProcedureRaises) {
  const Doc doc = changedTwice("cairo.pdf");
  static _t_PDDoc* last;
  const auto raise = [](_t_PDDoc* view, HostBool, void*) {
    last = view;
    throw HostError{kErrFileIO};
  };
  EXPECT_EQ(codeOf([&] { hostCoreTool_DocEnumViews(doc.get(), signedEnd, raise, nullptr); }), kErrFileIO);
  EXPECT_NE(codeOf([&] { hostPDModel_DocGetNumPages(last); }), 0);
}

TEST_F(Views, OutlastADocumentThatClosesMeanwhile) {
  Doc doc = changedTwice("cairo.pdf");
  static std::string language;
  const auto closeAll = [](_t_PDDoc* view, HostBool, void* document) {
    hostPDModel_DocClose(static_cast<_t_PDDoc*>(document));
    if (language.empty()) language = languageOf(view);
    hostPDModel_DocClose(view);
  };
  _t_PDDoc* const handle = doc.release();
  hostCoreTool_DocEnumViews(handle, signedEnd, closeAll, handle);
  EXPECT_EQ(language, "de");
  EXPECT_NE(codeOf([&] { hostPDModel_DocGetNumPages(handle); }), 0);
}

}  // namespace
