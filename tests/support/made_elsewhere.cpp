#include "tests/support/made_elsewhere.h"

#include <algorithm>
#include <cstdio>

#include "tests/support/small_pdf.h"

// The digits of /ByteRange and /Contents are still to be filled in.
static std::string draft(const char* form, const MoreEntries& more) {
  std::vector<std::string> objects = {
      "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R " + more.fields + "]/SigFlags 3" + more.form +
          ">>" + more.catalog + ">>",
      "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Annots[4 0 R]>>",
      "<</Type/Annot/Subtype/Widget/Rect[0 0 0 0]/FT/Sig/T(made)/P 3 0 R/V 5 0 R>>",
      std::string("<</Type/Sig/Filter/Other.Program/Reason(Agreed)/SubFilter/") + form + "/ByteRange[" +
          std::string(43, ' ') + "]/Contents<" + std::string(2 * kMostContents, '0') + ">" + more.signature +
          ">>"};
  objects.insert(objects.end(), more.objects.begin(), more.objects.end());
  return pdfOf("1.7", objects);
}

std::string makeSigned(const char* form, const std::function<Range(Gap)>& choose,
                       const std::function<std::string(const std::string& bytes)>& sign,
                       const MoreEntries& more) {
  std::string file = draft(form, more);
  const size_t contents = file.find("/Contents<") + 9;
  const Range range =
      choose({static_cast<long>(contents), static_cast<long>(contents + 2 * kMostContents + 2),
              static_cast<long>(file.size())});
  std::string numbers, bytes;
  for (const long number : range) numbers += std::to_string(number) + ' ';
  file.replace(file.find("/ByteRange[") + 11, numbers.size(), numbers);
  for (size_t i = 0; i + 1 < range.size(); i += 2)
    bytes += file.substr(std::clamp<long>(range[i], 0, std::ssize(file)), std::max(range[i + 1], 0L));

  std::string digits;
  for (const unsigned char byte : sign(bytes)) {
    char text[3];
    std::snprintf(text, sizeof text, "%02X", byte);
    digits += text;
  }
  digits.resize(std::min(digits.size(), 2 * kMostContents));
  return file.replace(contents + 1, digits.size(), digits);
}
