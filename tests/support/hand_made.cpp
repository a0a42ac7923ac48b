#include "tests/support/hand_made.h"

#include <algorithm>
#include <cstdio>
#include <stdexcept>
#include <utility>

using std::to_string;

namespace {

constexpr size_t kRangeLength = 43, kContentsLength = 4000;
// No test has an object of this number. Newer releases of qpdf take a much higher one, in so small a file,
// for damage.
constexpr int kFirstSectionNumber = 100;

std::string formatted(const char* format, auto... values) {
  char text[40];
  return {text, static_cast<size_t>(std::snprintf(text, sizeof text, format, values...))};
}

}  // namespace

std::string streamOf(const std::string& entries, const std::string& data) {
  return "<</Length " + to_string(data.size()) + entries + ">>stream\n" + data + "\nendstream";
}

std::string fromHex(const std::string& digits) {
  std::string bytes;
  for (size_t i = 0; i < digits.size(); i += 2)
    bytes += static_cast<char>(std::stoi(digits.substr(i, 2), nullptr, 16));
  return bytes;
}

HandMadePdf& HandMadePdf::put(int number, const std::string& text) {
  m_texts[number] = m_unwritten[number] = text;
  return *this;
}

HandMadePdf& HandMadePdf::edit(int number, const std::string& part, const std::string& replacement) {
  std::string text = textOf(number);
  if (text.find(part) == text.npos) throw std::logic_error("object " + to_string(number) + " has no " + part);
  return put(number, text.replace(text.find(part), part.size(), replacement));
}

HandMadePdf& HandMadePdf::free(int number) {
  m_entries[number] = {};
  return *this;
}

HandMadePdf& HandMadePdf::pack(int container, const std::vector<int>& numbers) {
  std::string places, texts;
  int index = 0;
  for (const int number : numbers) {
    places += to_string(number) + ' ' + to_string(texts.size()) + ' ';
    texts += textOf(number) + '\n';
    m_unwritten.erase(number);
    m_entries[number] = {2, static_cast<size_t>(container), index++};
  }
  return put(container, streamOf("/Type/ObjStm/N " + to_string(index) + "/First " + to_string(places.size()),
                                 places + texts));
}

HandMadePdf& HandMadePdf::sign(int number, const std::string& entries) {
  m_isSigning = true;
  return put(number, "<</Filter/Other.Program/ByteRange[" + std::string(kRangeLength, ' ') + "]/Contents<" +
                         std::string(kContentsLength, '0') + ">" + entries + ">>");
}

HandMadePdf& HandMadePdf::hide(const std::string& bytes) {
  m_bytes += bytes;
  return *this;
}

HandMadePdf& HandMadePdf::point(int number, size_t place) {
  m_entries[number] = {1, place};
  return *this;
}

HandMadePdf& HandMadePdf::chainTo(size_t section) {
  m_section = section;
  return inTrailer("");
}

HandMadePdf& HandMadePdf::inTrailer(const std::string& entries) {
  m_trailer += entries;
  return free(0);
}

HandMadePdf& HandMadePdf::spoil(const std::string& part, const std::string& replacement) {
  const size_t place = endRevision().m_bytes.rfind(part);
  if (place == m_bytes.npos) throw std::logic_error("the file has no " + part);
  m_bytes.replace(place, part.size(), replacement);
  if (place < m_firstEnd) m_firstEnd += replacement.size() - part.size();
  return *this;
}

HandMadePdf& HandMadePdf::endRevision() {
  for (const auto& [number, text] : std::exchange(m_unwritten, {})) write(number, text);
  if (m_entries.empty()) return *this;
  writeSection();
  if (std::exchange(m_isSigning, false)) seal();
  if (!m_firstEnd) m_firstEnd = m_bytes.size();
  return *this;
}

void HandMadePdf::write(int number, const std::string& text) {
  point(number, m_bytes.size());
  m_bytes += to_string(number) + " 0 obj\n" + text + "\nendobj\n";
}

// A stream when objects are packed, else a table.
void HandMadePdf::writeSection() {
  const size_t start = m_bytes.size();
  const bool isStream =
      std::ranges::any_of(m_entries, [](const auto& entry) { return entry.second.type == 2; });
  m_size = std::max(m_size, m_entries.rbegin()->first + 1);
  const int own = std::max(m_size, kFirstSectionNumber);
  if (isStream) {
    point(own, start);
    m_size = own + 1;
  }
  std::string trailer = std::exchange(m_trailer, "");
  const auto usually = [&](const std::string& key, const std::string& value) {
    if (trailer.find(key) == trailer.npos) trailer += key + ' ' + value;
  };
  usually("/Size", to_string(m_size));
  usually("/Root", "1 0 R");
  if (m_section) usually("/Prev", to_string(m_section));
  std::string index, rows;
  for (const auto& [number, entry] : m_entries) {
    index += to_string(number) + " 1 ";
    rows += isStream ? fromHex(formatted("%02X%08zX%04X", entry.type, entry.place, entry.index))
                     : formatted("%d 1\n%010zu %05d %c \n", number, entry.place, entry.type ? 0 : 1,
                                 entry.type ? 'n' : 'f');
  }
  if (isStream)
    write(own, streamOf("/Type/XRef/W[1 4 2]/Index[" + index + "]" + trailer, rows));
  else
    m_bytes += "xref\n" + rows + "trailer\n<<" + trailer + ">>\n";
  m_bytes += "startxref\n" + to_string(start) + "\n%%EOF\n" + std::exchange(m_space, "");
  m_section = start;
  m_entries.clear();
}

void HandMadePdf::seal() {
  const size_t range = m_bytes.rfind("/ByteRange[  ") + 11, gap = m_bytes.find('<', range);
  const size_t afterGap = gap + kContentsLength + 2;
  const std::string numbers =
      "0 " + to_string(gap) + ' ' + to_string(afterGap) + ' ' + to_string(m_bytes.size() - afterGap);
  m_bytes.replace(range, numbers.size(), numbers);
  std::string digits;
  for (const unsigned char byte : m_signer(m_bytes.substr(0, gap) + m_bytes.substr(afterGap)))
    digits += formatted("%02X", byte);
  m_bytes.replace(gap + 1, digits.size(), digits);
}
