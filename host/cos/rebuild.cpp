/*
 * Finds the objects and the trailer of a file by going through its bytes for "obj" and "trailer".
 * For an "obj", entryAt() reads backwards to get the two numbers before it, and look() reads the
 * dictionary behind it and tells how far its stream can be skipped. look() leaves the dictionary
 * in dict_ and dictText_, which the check for XRef and keepTrailer() use, so it has to run before
 * them. Entries stay in the order of the file, also when a number comes twice.
 */
#include "host/cos/rebuild.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "host/cos/characters.h"
#include "host/cos/text_window.h"

namespace host::cos {
namespace {

constexpr size_t kStep = 1 << 20;
constexpr std::string_view kObject = "obj", kTrailer = "trailer";
// Room for the two numbers before "obj".
constexpr i64 kHead = 40;
// Some programs count the line end behind "stream" as data.
constexpr i64 kLineEnd = 2;
// Longer dictionaries belong to no container or trailer.
constexpr size_t kLongestDictionary = 1 << 16;

class Search {
 public:
  explicit Search(const FileBytes& file) : file_(file) {}

  FoundObjects run() {
    i64 at = 0;
    while (const std::optional<Keyword> keyword = next(at)) {
      const i64 behind =
          keyword->place + static_cast<i64>(keyword->isTrailer ? kTrailer.size() : kObject.size());
      at = behind;
      if (keyword->isTrailer) {
        look(behind);
        keepTrailer();
      } else if (const std::optional<Entry> entry = entryAt(keyword->place)) {
        if (found_.entries.size() >= kMostObjects) break;
        found_.entries.push_back(*entry);
        at = std::max(at, look(behind));
        // The dictionary of a cross-reference stream also serves as a trailer, so it competes with
        // the others for its place.
        if (store_.isName(store_.value(dict_, "Type"), "XRef")) keepTrailer();
      }
    }
    return std::move(found_);
  }

 private:
  struct Keyword {
    i64 place;
    bool isTrailer;
  };

  std::optional<Keyword> next(i64 from) {
    while (true) {
      if (from < start_ ||
          from + static_cast<i64>(kTrailer.size()) > start_ + static_cast<i64>(text_.size())) {
        start_ = from;
        text_ = file_.read(from, kStep);
      }
      const std::string_view text = text_;
      for (size_t i = static_cast<size_t>(from - start_); i < text.size(); ++i) {
        if (text[i] == 'o' && text.substr(i, kObject.size()) == kObject)
          return Keyword{start_ + i64(i), false};
        if (text[i] == 't' && text.substr(i, kTrailer.size()) == kTrailer)
          return Keyword{start_ + i64(i), true};
      }
      if (text.size() < kStep) return std::nullopt;
      // Goes back by six bytes, one less than "trailer" has, so that a word cut by the end of this
      // piece is whole in the next.
      from = start_ + static_cast<i64>(text.size() - kTrailer.size() + 1);
    }
  }

  // The whole of "12 0 obj", of which the last word stands here.
  std::optional<Entry> entryAt(i64 place) const {
    const i64 from = std::max<i64>(0, place - kHead);
    size_t at = static_cast<size_t>(place - from);
    const std::string text = file_.read(from, at + kObject.size() + 1);
    // Steps back over one number in each round: from the "obj" of "12 0 obj" first to the 0, then
    // to the 12. Before the "obj" in "endobj" there is no digit, so the scanner finds no number
    // and there is no entry.
    for (int number = 0; number < 2; ++number) {
      while (at > 0 && classOf(text[at - 1]) == kSpace) --at;
      while (at > 0 && isDigit(text[at - 1])) --at;
    }
    Scanner scanner(text, at);
    const std::optional<i64> number = scanner.integer(), generation = scanner.integer();
    if (!number || !generation || !scanner.take(kObject) || *number < 1 || *number > INT32_MAX ||
        *generation > 0xFFFF)
      return std::nullopt;
    return Entry{.number = static_cast<u32>(*number),
                 .generation = static_cast<u16>(*generation),
                 .kind = Entry::Kind::kPlain,
                 .place = from + static_cast<i64>(at)};
  }

  // Reads the dictionary here. Answers where its stream ends, since what is inside a stream is no object of
  // this file; 0 when that isn't known.
  i64 look(i64 at) {
    // Everything from the last dictionary goes first, so that an early return leaves an empty text
    // and no /Type of another object.
    store_.clear();
    dict_ = store_.add();
    dictText_.clear();
    TextWindow window(file_, at, 1024, kLongestDictionary);
    const size_t end = window.endOfObject(0);
    Scanner scanner(window.text());
    scanner.skipSpace();
    if (end == std::string::npos || scanner.peek() != '<') return 0;
    dictText_ = window.text().substr(0, end);
    Parser(dictText_, store_).object(dict_);
    const std::optional<i32> length = store_.integer(dict_, "Length");
    if (!length || *length < 0) return 0;
    const std::optional<size_t> data = window.scan(end, std::mem_fn(&Scanner::streamStart));
    if (!data) return 0;
    const i64 streamEnd = at + static_cast<i64>(*data) + *length;
    // The length is believed when "endstream" stands near the end it gives. With data at 1000 and
    // a length of 50, this reads 24 bytes from 1048, and the search goes on at 1048. Otherwise 0
    // lets it go through the data, since a wrong length could skip real objects.
    const std::string mark = file_.read(streamEnd - kLineEnd, 24);
    return mark.find("endstream") == mark.npos ? 0 : streamEnd - kLineEnd;
  }

  // A reference is null here, so the text tells whether there is a root.
  void keepTrailer() {
    const auto hasRoot = [](const std::string& text) { return text.find("/Root") != text.npos; };
    // The last one with a /Root wins. One without it replaces just another without it, so a later
    // trailer that lacks the root can't push out a useful one.
    if (hasRoot(dictText_) || !hasRoot(found_.trailer)) found_.trailer = dictText_;
  }

  const FileBytes& file_;
  FoundObjects found_;
  std::string text_;
  i64 start_ = 0;
  NameTable names_;
  ObjectStore store_{names_, nullptr};
  Slot dict_ = 0;
  std::string dictText_;
};

}  // namespace

FoundObjects findObjects(const FileBytes& file) { return Search(file).run(); }

}  // namespace host::cos
