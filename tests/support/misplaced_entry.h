// An update after which the cross-references are wrong about one object.
#pragma once

#include <string>

// The file ends with a table. The new entry points at the last table; the object stays where it is.
inline std::string withEntryMisplaced(const std::string& file, int object) {
  const auto numberBehind = [&](const std::string& word) {
    return std::to_string(std::stoll(file.substr(file.rfind(word) + word.size())));
  };
  const std::string table = numberBehind("startxref");
  return file + "xref\n" + std::to_string(object) + " 1\n" + std::string(10 - table.size(), '0') + table +
         " 00000 n \ntrailer\n<</Size " + numberBehind("/Size") + "/Root " + numberBehind("/Root") +
         " 0 R/Prev " + table + ">>\nstartxref\n" + std::to_string(file.size()) + "\n%%EOF\n";
}
