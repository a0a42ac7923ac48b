// A page of a saved file as other programs see it: qpdf checks the file, poppler reads and draws the page.
// Places are in points, from the lower left corner.
#pragma once

#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <sstream>
#include <string>
#include <vector>

#include "tests/support/small_pdf.h"

class ShownPage {
 public:
  struct Area {
    double left = 0, bottom = 0, right = 0, top = 0;
  };
  struct Word : Area {
    std::string text;
  };
  using Colour = std::array<int, 3>;  // red, green and blue, up to 255

  // Pages count from 1. Leaves files beside this one.
  explicit ShownPage(const std::string& path, int number = 1) {
    const std::string page = " -f " + std::to_string(number) + " -l " + std::to_string(number) + ' ' + path;
    run("qpdf --check " + path + " >/dev/null", path);
    run("pdftoppm -r 72 -singlefile" + page + ' ' + path, path);
    run("pdftotext -bbox" + page + ' ' + path + ".html", path);
    readPicture(bytesOf(path + ".ppm"));
    readWords(bytesOf(path + ".html"));
  }

  // In reading order.
  const std::vector<Word>& words() const { return m_words; }
  std::string text() const {
    std::string all;
    for (const Word& word : m_words) all += (all.empty() ? "" : " ") + word.text;
    return all;
  }

  Colour colourAt(int x, int y) const {
    const auto* dot =
        reinterpret_cast<const unsigned char*>(&m_dots.at(3 * ((m_height - 1 - y) * m_width + x)));
    return {dot[0], dot[1], dot[2]};
  }
  // How many dots aren't white.
  int inkIn(const Area& area) const {
    int count = 0;
    for (int y = static_cast<int>(area.bottom); y < area.top; ++y)
      for (int x = static_cast<int>(area.left); x < area.right; ++x)
        count += colourAt(x, y) != Colour{255, 255, 255};
    return count;
  }
  int inkOutside(const Area& area) const {
    return inkIn({0, 0, 1.0 * m_width, 1.0 * m_height}) - inkIn(area);
  }

 private:
  // The tools get over many faults of a content, but complain of them.
  static void run(const std::string& command, const std::string& path) {
    EXPECT_EQ(std::system((command + " 2>" + path + ".errors").c_str()), 0) << command;
    const std::string complaints = bytesOf(path + ".errors");
    EXPECT_TRUE(complaints.empty() || complaints == "no word list\n") << command << '\n' << complaints;
  }

  void readPicture(const std::string& file) {
    std::string kind;
    std::istringstream(file.substr(0, 32)) >> kind >> m_width >> m_height;
    m_dots = file.substr(file.size() - 3 * m_width * m_height);
  }

  void readWords(const std::string& file) {
    std::istringstream lines(file);
    for (std::string line; std::getline(lines, line);) {
      Word word;
      char text[256] = {};
      if (std::sscanf(line.c_str(), R"( <word xMin="%lf" yMin="%lf" xMax="%lf" yMax="%lf">%255[^<])",
                      &word.left, &word.top, &word.right, &word.bottom, text) != 5)
        continue;
      word.top = m_height - word.top;
      word.bottom = m_height - word.bottom;
      word.text = text;
      m_words.push_back(word);
    }
  }

  int m_width = 0, m_height = 0;
  std::string m_dots;
  std::vector<Word> m_words;
};
