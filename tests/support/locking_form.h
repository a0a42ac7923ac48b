// A small form whose two signature fields can lock the others.
#pragma once

#include <string>
#include <vector>

// The text fields are "free", "group.a", which has two widgets, and "group.b", which inherits its flags. The
// signature fields "first" and "second" get these entries in their /Lock, or have none.
inline std::vector<std::string> lockingForm(const std::string& firstLock,
                                            const std::string& secondLock = "") {
  const std::string widget = "<</Type/Annot/Subtype/Widget/P 3 0 R/F 4/Rect[10 10 90 30]";
  const auto signature = [&](const char* name, const std::string& lock, const char* place) {
    return widget + "/FT/Sig/T(" + name + ")" + (lock.empty() ? "" : std::string("/Lock ") + place) + ">>";
  };
  return {
      /* 1 */ "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R 5 0 R 10 0 R 11 0 R]/DA(/Helv 9 Tf)>>>>",
      /* 2 */ "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      /* 3 */
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Resources<<>>"
      "/Annots[4 0 R 7 0 R 8 0 R 9 0 R 10 0 R 11 0 R<</Type/Annot/Subtype/Text/Rect[0 0 9 9]>>]>>",
      /* 4 */ widget + "/FT/Tx/T(free)/V(1)>>",
      /* 5 */ "<</T(group)/FT/Tx/Ff 2/Kids[6 0 R 9 0 R]>>",
      /* 6 */ "<</T(a)/Parent 5 0 R/Ff 4/V(2)/Kids[7 0 R 8 0 R]>>",
      /* 7 */ widget + "/Parent 6 0 R>>",
      /* 8 */ widget + "/Parent 6 0 R>>",
      /* 9 */ widget + "/T(b)/Parent 5 0 R>>",
      /* 10 */ signature("first", firstLock, "12 0 R"),
      /* 11 */ signature("second", secondLock, "13 0 R"),
      /* 12 */ "<</Type/SigFieldLock" + firstLock + ">>",
      /* 13 */ "<</Type/SigFieldLock" + secondLock + ">>",
      /* 14 */ "[(group)]",
  };
}
