// A system whose only fonts are those that a test installs: copies of DejaVu, changed as it needs them.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "tests/support/small_pdf.h"

// Made, and filled, before anybody asks the system for a font: it is asked once a process.
class InstalledFonts {
 public:
  // What a font's licence says about embedding.
  enum Rights : uint16_t { kInstallable = 0, kNoEmbedding = 2, kPreviewAndPrint = 4 };

  // The fonts go into a new folder inside this one, which the test removes.
  explicit InstalledFonts(const std::string& parent) : m_folder(parent + "/fonts/") {
    std::filesystem::create_directories(m_folder);
    std::ofstream(m_folder + "fonts.conf") << "<fontconfig><dir>" << m_folder << "</dir><cachedir>" << parent
                                           << "/font-cache</cachedir></fontconfig>";
    setenv("FONTCONFIG_FILE", (m_folder + "fonts.conf").c_str(), 1);
  }

  // By its file's name, such as "DejaVuSans-Bold.ttf". A weight of 0 is the font's own.
  void install(const std::string& file, Rights rights = kInstallable, bool claimsJapanese = false,
               uint16_t weight = 0) const {
    constexpr size_t kWeight = 4, kRights = 8, kAsianCodePages = 79;
    std::string font = bytesOf("/usr/share/fonts/truetype/dejavu/" + file);
    font.replace(placeOfTable(font, "OS/2") + kRights, 2, {0, static_cast<char>(rights)});
    if (weight) font.replace(placeOfTable(font, "OS/2") + kWeight, 2, {char(weight >> 8), char(weight)});
    if (claimsJapanese) font[placeOfTable(font, "OS/2") + kAsianCodePages] |= 2;
    std::ofstream(m_folder + file, std::ios::binary) << font;
  }

 private:
  // A row of the directory at the file's beginning: tag, checksum, place, length.
  static size_t placeOfTable(const std::string& font, const char* tag) {
    size_t place = 0;
    for (const char byte : font.substr(font.find(tag) + 8, 4))
      place = place << 8 | static_cast<uint8_t>(byte);
    return place;
  }

  const std::string m_folder;
};
