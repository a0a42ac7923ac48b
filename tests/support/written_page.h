// A page for the writer of page content to draw on, with fonts and texts to draw.
#pragma once

#include <string_view>

#include "plugin/appearance/content/layout.h"
#include "tests/support/one_page.h"
#include "tests/support/shown_page.h"

class WrittenPage : public OnePage {
 public:
  static Atom atom(const char* name) { return hostCore_AtomFromString(name); }
  static CEStr ucs(std::u16string_view units) { return EStrNewFromQSUns16(std::u16string(units).c_str()); }

  static std::string contentOf(const CLayout& layout) {
    const CEStr content = EStrNewImpl(nullptr, kESPDFDoc);
    layout.getDesc(content);
    return std::string(EStrGetContent(content));
  }
  static std::string dataOf(CCosStream stream) {
    return std::string(std::string_view(restOf(stream.openStream(CCosStream::kDecoded))));
  }
  // 0 when nothing is raised.
  static i32 errorOf(const std::function<void()>& work) {
    return guard([&] { return work(), 0; }, answerCode);
  }

 protected:
  // Goes on with a file of these objects, the first of which is the catalog.
  void open(const std::vector<std::string>& objects) {
    ++files;
    writePdf(path(), "1.7", objects);
    document.close();
    document.open(CQSPathName(path().c_str()), false);
  }
  CCosDict object(u32 number) const { return hostCoreTool_CosDocGetObjByID(objects(), number); }

  // Goes on with an empty page and these fonts, given by the entries of their dictionaries.
  std::vector<_t_PDFont*> openWithFonts(const std::vector<std::string>& fonts) {
    std::vector<std::string> all{"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                                 "<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 300]/Resources<<>>>>"};
    for (const std::string& entries : fonts) all.push_back("<</Type/Font" + entries + ">>");
    open(all);
    std::vector<_t_PDFont*> handles;
    for (u32 number = 4; number <= all.size(); ++number)
      handles.push_back(hostPDModel_FontFromCosObj(object(number)));
    return handles;
  }
  static std::string helvetica(const std::string& encoding) {
    return "/Subtype/Type1/BaseFont/Helvetica/Encoding" + encoding;
  }
  // The codes 1 to 100 of its collection are half an em wide.
  static std::string asianFont(const std::string& ordering, const std::string& cmap,
                               const std::string& registry = "Kelvo") {
    return "/Subtype/Type0/BaseFont/Asian/Encoding/" + cmap +
           "/DescendantFonts[<</Type/Font/Subtype/CIDFontType0/BaseFont/Asian/W[1 100 500]"
           "/CIDSystemInfo<</Registry(" +
           registry + ")/Ordering(" + ordering + ")/Supplement 2>>>>]";
  }

  // Adds the content to the first page, and looks at that in the saved file.
  ShownPage shown(CLayout& layout) {
    layout.addPageContents(CSmartPDPage(document.acquirePage(0)));
    reopen();
    return ShownPage(path());
  }
};
