// A PDF file that is written by hand, revision after revision, as a forger would.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

// The text of a stream object.
std::string streamOf(const std::string& entries, const std::string& data);
// Of their digits, two for each.
std::string fromHex(const std::string& digits);

class HandMadePdf {
 public:
  // Gets the bytes of a range and answers their signature.
  using Signer = std::function<std::string(const std::string& bytes)>;
  explicit HandMadePdf(Signer signer) : m_signer(std::move(signer)) {}

  // --- objects of the revision under way; the catalog is number 1 ---

  HandMadePdf& put(int number, const std::string& text);
  // Writes an object anew, with one part of its text replaced, or with more entries.
  HandMadePdf& edit(int number, const std::string& part, const std::string& replacement);
  HandMadePdf& add(int number, const std::string& entries) { return edit(number, "<<", "<<" + entries); }
  HandMadePdf& free(int number);
  // Moves objects of this revision into an object stream.
  HandMadePdf& pack(int container, const std::vector<int>& numbers);
  // A signature dictionary, which is filled in when the revision ends.
  HandMadePdf& sign(int number, const std::string& entries = "/Type/Sig/SubFilter/adbe.pkcs7.detached");
  const std::string& textOf(int number) const { return m_texts.at(number); }

  // --- what honest programs don't write ---

  // Bytes that no cross-reference names. They can be found again by a part of them.
  HandMadePdf& hide(const std::string& bytes);
  size_t placeOf(const std::string& part) const { return m_bytes.find(part); }
  // A cross-reference without an object.
  HandMadePdf& point(int number, size_t place);
  HandMadePdf& chainTo(size_t section);
  // They replace the usual ones.
  HandMadePdf& inTrailer(const std::string& entries);
  // White space behind the mark of this revision.
  HandMadePdf& trail(const std::string& space) {
    m_space = space;
    return *this;
  }
  // Ends the revision, and replaces the last such part of the file. What stands behind it moves.
  HandMadePdf& spoil(const std::string& part, const std::string& replacement);

  // Nothing when nothing was written since the last one.
  HandMadePdf& endRevision();
  const std::string& bytes() const { return m_bytes; }

  size_t firstEnd() const { return m_firstEnd; }
  size_t lastSection() const { return m_section; }

 private:
  struct Entry {
    int type = 0;  // as in a stream of cross-references
    size_t place = 0;
    int index = 0;
  };
  void write(int number, const std::string& text);
  void writeSection();
  void seal();

  Signer m_signer;
  std::string m_bytes = "%PDF-1.7\n", m_trailer, m_space;
  std::map<int, std::string> m_texts, m_unwritten;
  std::map<int, Entry> m_entries;
  size_t m_section = 0, m_firstEnd = 0;
  int m_size = 1;
  bool m_isSigning = false;
};
