// Sound files in which something happens to stand just where a reader or the writer could stumble.
#include "tests/host/cos/cos_test.h"

namespace {

// Where a file may have as much white space as it likes.
enum Gap {
  kBeforeObject,
  kInDictionary,
  kBeforeStream,
  kBehindStream,
  kBeforeEndOfStream,
  kBeforeSection,
  kBeforeSubsection,
  kInLine,
  kBeforeTrailer,
  kBeforeStart,
};

struct Layout {
  const char* name;
  Gap gap;
  bool hasTable;
  std::vector<size_t> edges;  // of the windows that a reader may look through
  const char *opening = "", *closing = "";
};

// A catalog with a stream. When there is no table, the cross-reference stream has the gaps of streams too.
std::string fileWith(const Layout& layout, size_t blanks, size_t size = 4) {
  const auto at = [&](Gap gap) {
    return gap == layout.gap ? layout.opening + std::string(blanks, ' ') + layout.closing : "";
  };
  const auto stream = [&](const std::string& entries, const std::string& data) {
    return "<<" + at(kInDictionary) + entries + "/Length " + std::to_string(data.size()) + ">>" +
           at(kBeforeStream) + "stream" + at(kBehindStream) + "\r\n" + data + at(kBeforeEndOfStream) +
           "\nendstream\nendobj\n";
  };
  const auto line = [&](size_t place) {
    if (!layout.hasTable) return std::string{char(place >> 16), char(place >> 8), char(place)};
    const std::string digits = std::to_string(place);
    return std::string(10 - digits.size(), '0') + digits + at(kInLine) + " 00000 n \n";
  };

  std::string file = "%PDF-1.7\n";
  const std::string first = line(file.size());
  file += "1 0 obj<</Type/Catalog/Words 2 0 R>>endobj\n";
  const std::string second = line(file.size());
  file += at(kBeforeObject) + "2 0 obj" + stream("", "Pay 100");
  const std::string start = std::to_string(file.size()), trailer = "/Root 1 0 R/Size " + std::to_string(size);
  file += at(kBeforeSection);
  if (layout.hasTable) {
    file += "xref\n0 2\n0000000000 65535 f \n" + first + at(kBeforeSubsection) + "002 001\n" + second +
            at(kBeforeTrailer) + "trailer<<" + at(kInDictionary) + trailer + ">>\n";
  } else {
    file += "3 0 obj" + stream("/Type/XRef/W[0 3 0]/Index[1 2]" + trailer, first + second);
  }
  return file + "startxref\n" + at(kBeforeStart) + start + "\n%%EOF\n";
}

const Layout kLayouts[] = {
    {"before an object", kBeforeObject, true, {2048, 16384}},
    {"in an object and a trailer", kInDictionary, true, {2048, 4096}},
    {"in a section's dictionary", kInDictionary, false, {1024}},
    {"blanks before streams", kBeforeStream, false, {1024, 2048, 8192, 16384}},
    {"a comment before streams", kBeforeStream, false, {1024, 2048}, "%", "words\n"},
    {"behind the word stream", kBehindStream, false, {1024, 2048}},
    {"before the end of streams", kBeforeEndOfStream, false, {32, 256}},
    {"before a table", kBeforeSection, true, {4096}},
    {"before a section's stream", kBeforeSection, false, {1024, 4096}},
    {"before a subsection", kBeforeSubsection, true, {4096, 32768}},
    {"in a line", kInLine, true, {4096}},
    {"before the trailer", kBeforeTrailer, true, {4096, 32768}},
    {"behind startxref", kBeforeStart, true, {64}},
};

class Edges : public CosTest {
 protected:
  // Of the catalog's stream, when the file is read without repairs.
  std::string wordsIn(const std::string& file) const {
    host::cos::OpenOptions options;
    options.repair = false;
    std::string words(20, '\0');
    try {
      _t_CosDoc* const doc = open(file, options);
      _t_QSStmRec* const stream = hostCos_StreamOpen(at(hostCos_DocGetRoot(doc), "Words"), 2);
      words.resize(size_t(hostQuenSupport_StreamRead(words.data(), 1, i32(words.size()), stream)));
      hostQuenSupport_StreamClose(stream);
      host::cos::close(doc);
    } catch (const HostError&) {
      return "an error";
    }
    return words;
  }
};

TEST_F(Edges, TokensSlideOverTheEndOfEachWindow) {
  constexpr size_t kLongestText = 120;  // from the start of a window to the last token behind a gap
  for (const Layout& layout : kLayouts) {
    for (const size_t edge : layout.edges) {
      for (size_t blanks = edge - std::min(edge, kLongestText); blanks <= edge + 1; ++blanks) {
        write(path("file.pdf"), fileWith(layout, blanks));
        const std::string words = wordsIn(path("file.pdf"));
        EXPECT_EQ(words, "Pay 100") << layout.name << ", " << blanks << " blanks";
        if (words != "Pay 100") break;
      }
    }
  }
}

// The entry of a compressed object has its container's number where others have their place.
TEST_F(Edges, AContainersNumberIsNoPlaceInTheFile) {
  const auto sectionAfterSaving = [&](size_t nextNumber) {
    write(path("old.pdf"), fileWith({"", kBeforeStart, false, {}}, 0, nextNumber - 1));
    _t_CosDoc* const doc = open(path("old.pdf"));
    hostCos_DictPut(hostCos_DocGetRoot(doc), atom("Packed"), hostCos_NewDict(doc, 1, 0));
    save(doc, true, path("new.pdf"));
    host::cos::close(doc);
    const std::string saved = contents(path("new.pdf"));
    return std::stoul(saved.substr(saved.rfind("startxref") + 10));
  };
  const size_t place = sectionAfterSaving(200);
  ASSERT_EQ(sectionAfterSaving(place), place);
  EXPECT_NE(contents(path("new.pdf")).find(std::to_string(place + 1) + " 0 obj"), std::string::npos);
  EXPECT_EQ(wordsIn(path("new.pdf")), "Pay 100");
}

}  // namespace
