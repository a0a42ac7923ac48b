// Small documents of a few pages, written out by a test.
#pragma once

#include <string>
#include <vector>

#include "tests/support/small_pdf.h"

struct PageText {
  PageText(std::string content, std::string entries = "") : content(content), entries(entries) {}
  PageText(const char* content) : content(content) {}
  std::string content, entries;
};

// Pages of 300 by 300 points, unless they say otherwise, with one set of resources: object 3. /F1 is
// Helvetica and /F2 Times. Further objects are numbered from 4.
struct DocumentText {
  std::vector<PageText> pages;
  std::vector<std::string> objects = {};
  std::string resources = "", catalog = "";
};

inline std::string streamObject(const std::string& data, const std::string& entries = "") {
  return "<<" + entries + "/Length " + std::to_string(data.size()) + ">>\nstream\n" + data + "\nendstream";
}

inline std::vector<std::string> objectsOf(const DocumentText& text) {
  const std::string font = "<</Type/Font/Subtype/Type1/Encoding/WinAnsiEncoding/BaseFont/";
  std::vector<std::string> objects{
      "<</Type/Catalog/Pages 2 0 R" + text.catalog + ">>", "",
      "<</Font<</F1" + font + "Helvetica>>/F2" + font + "Times-Roman>>>>" + text.resources + ">>"};
  objects.insert(objects.end(), text.objects.begin(), text.objects.end());
  std::string kids;
  for (const PageText& page : text.pages) {
    objects.push_back(streamObject(page.content));
    objects.push_back("<</Type/Page/Parent 2 0 R/Resources 3 0 R/Contents " + std::to_string(objects.size()) +
                      " 0 R" + page.entries + ">>");
    kids += std::to_string(objects.size()) + " 0 R ";
  }
  objects[1] = "<</Type/Pages/MediaBox[0 0 300 300]/Kids[" + kids + "]/Count " +
               std::to_string(text.pages.size()) + ">>";
  return objects;
}
inline std::string pdfOf(const DocumentText& text) { return pdfOf("1.6", objectsOf(text)); }

// Forms that draw each other, each twenty times the next: nobody would live to see the page.
inline DocumentText endlessDrawing() {
  constexpr int kFirst = 4, kLast = 11;
  DocumentText text{{"/4 Do"}, {}, "/XObject<<"};
  for (int i = kFirst; i <= kLast; ++i) {
    std::string content;
    for (int j = 0; j < 20; ++j) content += "/" + std::to_string(i + 1) + " Do ";
    text.objects.push_back(streamObject(content, "/Subtype/Form/BBox[0 0 99 99]/Resources 3 0 R"));
    text.resources += "/" + std::to_string(i) + " " + std::to_string(i) + " 0 R";
  }
  text.resources += ">>";
  return text;
}

// Each below the one before; the first stands on y = 266. A line that begins with "*" is set in Times.
inline std::string linesOfText(const std::vector<std::string>& lines) {
  std::string content = "BT 14 TL 20 280 Td\n";
  for (const std::string& line : lines)
    content += (line[0] == '*' ? "/F2 10 Tf (" + line.substr(1) : "/F1 10 Tf (" + line) + ")'\n";
  return content + "ET";
}

// "a1 a2 … a9"
inline std::string wordsNamed(const std::string& name, int count = 9) {
  std::string words;
  for (int i = 1; i <= count; ++i) words += (i > 1 ? " " : "") + name + std::to_string(i);
  return words;
}
