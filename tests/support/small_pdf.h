// PDF files made of a few objects that a test writes out, and the bytes of any file.
#pragma once

#include <cstdio>
#include <fstream>
#include <iterator>
#include <span>
#include <string>

inline std::string bytesOf(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// The objects are numbered from 1; the first is the catalog.
inline std::string pdfOf(const char* version, std::span<const std::string> objects) {
  std::string file = std::string("%PDF-") + version + "\n", table = "0000000000 65535 f \n";
  int number = 0;
  for (const std::string& object : objects) {
    char place[32];
    std::snprintf(place, sizeof place, "%010zu 00000 n \n", file.size());
    table += place;
    file += std::to_string(++number) + " 0 obj\n" + object + "\nendobj\n";
  }
  const std::string size = std::to_string(number + 1), start = std::to_string(file.size());
  return file + "xref\n0 " + size + '\n' + table + "trailer\n<</Size " + size +
         "/Root 1 0 R/ID[<0123><0123>]>>\nstartxref\n" + start + "\n%%EOF\n";
}

inline void writePdf(const std::string& path, const char* version, std::span<const std::string> objects) {
  std::ofstream(path, std::ios::binary) << pdfOf(version, objects);
}
