// A page with a font store, and what tools say about its file.
#pragma once

#include <string>

#include "plugin/appearance/fonts/font_store.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "tests/support/one_page.h"
#include "tests/support/small_pdf.h"

class FontStoreTest : public OnePage {
 protected:
  static Atom atom(const char* name) { return hostCore_AtomFromString(name); }
  static std::string nameOf(Atom name) { return name == kNoAtom ? "(none)" : hostCore_AtomGetString(name); }

  // An object much as files have it, without a dictionary's entries.
  static std::string shown(CCosObj object) {
    std::string words;
    switch (object.getType()) {
      case kCosName:
        return '/' + nameOf(CCosName(object).value());
      case kCosInteger:
        return std::to_string(CCosInteger(object).value());
      case kCosString:
        return '(' + std::string(CCosString(object).value()) + ')';
      case kCosArray:
        for (i32 i = 0; i < CCosArray(object).size(); ++i)
          words += (i ? " " : "") + shown(CCosArray(object).get(i));
        return '[' + words + ']';
      default:
        return object == CosObj() ? "null" : "<<>>";
    }
  }
  static std::string shown(CCosDict dict, std::initializer_list<Atom> keys) {
    std::string words;
    for (const Atom key : keys) words += (words.empty() ? "" : " ") + shown(dict.get(key));
    return words;
  }

  CCosDict store() const { return FontGetDefaultStore(objects()); }

  // Puts the content on the page, with the store as its resources, and answers what a reader of the saved
  // file finds there.
  std::string textRead(std::string_view content) {
    {
      const CSmartPDPage page(document.acquirePage(0));
      const CCosDict dict = hostPDModel_PageGetCosObj(page);
      dict.put(Contents_K, PKCreateStreamFromString(objects(), content, nullptr, nullptr, false));
      dict.put(Resources_K, hostCos_ObjCopy(store(), objects(), 0));
    }
    reopen();
    EXPECT_EQ(std::system(("qpdf --check " + path() + " >/dev/null").c_str()), 0);
    EXPECT_EQ(std::system(("pdftotext -nopgbrk " + path() + ' ' + folder + "/text").c_str()), 0);
    std::string words = bytesOf(folder + "/text");
    return words.erase(words.find_last_not_of('\n') + 1);
  }
};
