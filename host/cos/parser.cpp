/*
 * Reads PDF syntax from a text into the slots of an object store. The Scanner functions move one
 * shared position over the characters and return words, numbers, names and strings; the Parser
 * functions use them to fill a slot, calling each other for nested containers. Attempts such as
 * take(), integer() and reference() put the position back when they fail, so that another reading
 * can start from the same place. Malformed input doesn't stop the work: it is recorded with
 * note(), and reading goes on with the best guess.
 */
#include "host/cos/parser.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "host/cos/characters.h"

namespace host::cos {
namespace {

// Digits with at most one point, behind at most one sign.
bool isProperNumber(std::string_view word) {
  if (word.starts_with('+') || word.starts_with('-')) word.remove_prefix(1);
  const auto digits = std::ranges::count_if(word, isDigit);
  // What is no digit must be exactly the one point, if there is one. "-1.5" leaves one such
  // character and has a point, so it is proper; "1.2.3" leaves two, and "--5" leaves a sign
  // without any point.
  return digits > 0 && std::ssize(word) - digits == (word.find('.') != word.npos);
}

// The document's information holds nothing but texts, and hardly anything else does.
bool isInformation(const ObjectStore& store, const Dict& dict) {
  return std::ranges::all_of(dict.entries, [&](const auto& entry) {
    const Object& value = store.unread(entry.second);
    return value.as<String>() || value.as<NameId>();
  });
}

// What pdfTeX writes there twice when an author has set it. No page shows it.
bool isSetByAuthors(std::string_view key) {
  constexpr std::string_view kKeys[] = {"Title", "Author", "Subject", "Keywords", "Creator", "Producer"};
  return std::ranges::count(kKeys, key) > 0;
}

}  // namespace

void Scanner::skipSpace() {
  for (; at_ < text_.size(); ++at_) {
    if (text_[at_] == '%') {
      note(kComment);
      // Stops on the line end, which the loop then steps over. Without one, find_first_of gives
      // npos, and min() holds the position at the end of the text.
      at_ = std::min(text_.size(), text_.find_first_of("\r\n", at_));
    } else if (classOf(text_[at_]) != kSpace) {
      return;
    } else if (text_[at_] == '\0') {
      note(kOddSpace);
    }
  }
  // A comment that runs to the end leaves the position one too far, as the loop still adds 1.
  // Later calls of substr() need it within the text.
  at_ = std::min(at_, text_.size());
}

// Gives an empty word at a bracket or another delimiter and doesn't move past it. A loop that
// reads words must skip that character itself, or it would never end.
std::string_view Scanner::word() {
  skipSpace();
  const size_t start = at_;
  while (at_ < text_.size() && classOf(text_[at_]) == kRegular) ++at_;
  return text_.substr(start, at_ - start);
}

// Compares whole words, so "R" is not taken from "Rx". On failure the space in front is given
// back, too.
bool Scanner::take(std::string_view expected) {
  const size_t start = at_;
  if (word() == expected) return true;
  setPosition(start);
  return false;
}

std::optional<i64> Scanner::integer() {
  const size_t start = at_;
  skipSpace();
  const size_t first = at_;
  i64 value = 0;
  // Stops before the value could overflow. Digits left over then make the test below fail, so a
  // number that is too long gives nothing rather than a wrong value.
  for (; isDigit(peek()) && value < std::numeric_limits<i64>::max() / 10; ++at_)
    value = value * 10 + peek() - '0';
  note(kBeyondLimits, at_ - first > kLongestNumber);
  // The number must end where the digits do: "12 " and "12/" give 12, while "12.5" and "12ab" give
  // nothing and leave the position where it was.
  if (at_ > first && classOf(peek()) != kRegular) return value;
  setPosition(start);
  return std::nullopt;
}

// Returns the offset of the first byte of data, or nothing when the word "stream" doesn't follow.
std::optional<size_t> Scanner::streamStart() {
  if (!take("stream")) return std::nullopt;
  const size_t behindWord = at_;
  while (peek() == ' ') skip();
  if (!isLineEnd(peek())) {
    note(kStrayToken);
    // Spaces are passed over only in front of a line end. Without one they may already be data, so
    // reading starts right behind the word.
    setPosition(behindWord);
  }
  // Takes CR LF, a lone LF or a lone CR, but never more than one line end, since the next one
  // would belong to the data.
  if (peek() == '\r') skip();
  if (peek() == '\n') skip();
  return at_;
}

std::string Scanner::name() {
  std::string name;
  for (; at_ < text_.size() && classOf(text_[at_]) == kRegular; ++at_) {
    const int high = text_[at_] == '#' ? hexDigit(peek(1)) : -1;
    const int low = high >= 0 ? hexDigit(peek(2)) : -1;
    // "#00" is noted but still decoded to a zero byte. With "#4G" the low digit is missing, and
    // the "#" stays in the name as an ordinary character.
    note(kBadEscape, text_[at_] == '#' && (low < 0 || high + low == 0));
    note(kOddSpace, text_[at_] == '\x80' || text_[at_] == '\xFF');  // for PDFium
    if (low >= 0) {
      name += static_cast<char>(high * 16 + low);
      // Two for the digits; the loop adds the one for "#". So "#41" becomes "A".
      at_ += 2;
    } else {
      name += text_[at_];
    }
  }
  note(kBeyondLimits, name.size() > kLongestName);
  return name;
}

std::string Scanner::literalString() {
  std::string bytes;
  // Starts behind the opening bracket, which is why the count begins at 1. Inner pairs belong to
  // the string: in "a(b)c)" the count goes 1, 2, 1, 0, and the result is "a(b)c".
  for (int open = 1; at_ < text_.size();) {
    char c = text_[at_++];
    if (c == ')' && --open == 0) return bytes;
    if (c == '(') ++open;
    if (c != '\\') {
      bytes += c;  // a line end, too: it may stand for two colours of a palette
      continue;
    }
    c = peek();
    skip();
    if (c >= '0' && c <= '7') {
      int code = c - '0';
      // At most three digits in all: "\0534" is the character of octal 053, "+", followed by "4".
      // A code above 255 keeps its low eight bits.
      for (int more = 0; more < 2 && peek() >= '0' && peek() <= '7'; ++more)
        code = code * 8 + text_[at_++] - '0';
      bytes += static_cast<char>(code);
    } else if (c == '\r' || c == '\n') {  // the string goes on in the next line
      if (c == '\r' && peek() == '\n') ++at_;
    } else {
      constexpr std::string_view kLetters = "nrtbf", kMeanings = "\n\r\t\b\f";
      const size_t letter = kLetters.find(c);
      // An unknown letter stands for itself without the backslash, which also covers escaped
      // brackets and the backslash.
      bytes += letter == kLetters.npos ? c : kMeanings[letter];
    }
  }
  note(kMissingBracket);
  return bytes;
}

std::string Scanner::hexString() {
  std::string bytes;
  int pending = -1;
  for (; !atEnd() && peek() != '>'; ++at_) {
    const int digit = hexDigit(peek());
    if (digit < 0) {
      // Ordinary space between the digits is allowed and not noted; a zero byte and any other
      // character are noted and left out.
      note(peek() == '\0' ? kOddSpace : kStrayToken, peek() == '\0' || classOf(peek()) != kSpace);
      continue;
    }
    if (pending < 0) {
      pending = digit;
    } else {
      bytes += static_cast<char>(pending * 16 + digit);
      pending = -1;
    }
  }
  note(kMissingBracket, atEnd());
  skip();
  // A last digit without a partner counts as the high one: "901FA" gives the bytes 90, 1F and A0.
  if (pending >= 0) bytes += static_cast<char>(pending * 16);
  return bytes;
}

// Parses into a store and name table of its own that are thrown away, so no document is changed.
// When the text runs out, npos says that the end is unknown: "12" at the end might go on as "123".
size_t endOfObject(std::string_view text, size_t at) {
  NameTable names;
  ObjectStore store(names, nullptr);
  Parser parser(text, store, at);
  parser.object(store.add());
  return parser.atEnd() ? std::string_view::npos : parser.position();
}

void Parser::object(Slot into) {
  // The functions call each other for each level, so nesting without a limit would exhaust the
  // stack. Beyond the limit the rest of the text is given up.
  if (++depth_ > kDeepestNesting) skipAll();
  skipSpace();
  const char c = peek();
  // This reference is used again after members have been added to the store, so the store must not
  // move its objects when it grows.
  Object& object = store_[into];
  if (isDigit(c) || c == '+' || c == '-' || c == '.') {
    number(into);
  } else if (c == '/') {
    skip();
    object.value = store_.names().id(name());
  } else if (c == '(') {
    skip();
    object.value = String(literalString());
  } else if (c == '<' && peek(1) == '<') {
    // Must be tested before the single "<", which would read the dictionary as a hexadecimal
    // string.
    skip(2);
    dictionary(into);
  } else if (c == '<') {
    skip();
    object.value = String(hexString());
    object.isHex = true;
  } else if (c == '[') {
    skip();
    array(into);
  } else if (const std::string_view word = this->word(); word == "true" || word == "false") {
    object.value = word == "true";
  } else {
    note(kStrayToken, word != "null");
    // An empty word means a delimiter such as ")" that starts no object. Without this step the
    // container around it would meet it again forever.
    if (word.empty()) skip();
  }
  note(kBeyondLimits, depth_ > kDeepestUsualNesting && object.isContainer());
  --depth_;
}

void Parser::number(Slot into) {
  const std::string_view spelling = word();
  const bool isProper = isProperNumber(spelling);
  note(kStrayToken, !isProper);
  note(kBeyondLimits, spelling.size() > kLongestNumber);
  std::string_view digits = spelling;
  // std::from_chars takes no plus sign and only one minus: "+5" becomes "5" and "--5" becomes
  // "-5".
  while (digits.size() > 1 && (digits[0] == '+' || (digits[0] == '-' && digits[1] == '-')))
    digits.remove_prefix(1);
  const char* const end = digits.data() + digits.size();
  i32 integer = 0;
  const auto [integerEnd, integerError] = std::from_chars(digits.data(), end, integer);
  // An integer may have a stray tail: "12-3" gives 12. With a point behind the digits, or a value
  // too large for an i32, it goes on as a real: 3000000000 is kept that way.
  if (integerError == std::errc{} && (integerEnd == end || *integerEnd != '.')) {
    store_[into].value = integer;
    return;
  }
  const bool hasPoint = digits.find('.') != digits.npos;
  note(kBeyondLimits, !hasPoint);
  Real real;
  const auto [realEnd, realError] = std::from_chars(digits.data(), end, real.value, std::chars_format::fixed);
  if (realError == std::errc::result_out_of_range)
    real.value = digits[0] == '-' ? std::numeric_limits<float>::lowest() : std::numeric_limits<float>::max();
  // The value can't tell "0.50" from "0.5", so a proper spelling is kept beside it if it fits.
  if (isProper && hasPoint && spelling.size() <= real.spelling.size())
    std::ranges::copy(spelling, real.spelling.begin());
  store_[into].value = real;
}

std::optional<Slot> Parser::reference() {
  const size_t start = position();
  if (const std::optional<i64> number = integer()) {
    const std::optional<i64> generation = integer();
    if (generation && take("R")) {
      // Checked before the casts below, which would cut larger numbers down to those of some other
      // object.
      const bool isPossible = *number <= std::numeric_limits<i32>::max() && *generation <= 0xFFFF;
      note(kStrayToken, !isPossible);
      // 0 means that a reference was read and counts as null. Returning nothing instead would make
      // the caller read its digits as numbers.
      if (!isPossible) return 0;
      const Reference found{static_cast<u32>(*number), static_cast<u16>(*generation)};
      if (references_) references_->push_back(found);
      return found.number > 0 ? store_.reference(found.number, found.generation) : 0;
    }
  }
  // Two numbers in a row look like a reference up to the "R": in "[12 0 5]" the position goes back
  // to 12, which is then read as an integer.
  setPosition(start);
  return std::nullopt;
}

// Null for what is no object, so that a container goes on behind it.
Slot Parser::member(Slot holder) {
  skipSpace();
  if (isDigit(peek())) {
    if (const std::optional<Slot> known = reference()) return *known;
  }
  // Handled before a slot is added, so that a plain null takes up none.
  if (peek() == 'n' && take("null")) return 0;
  const Slot slot = store_.add(holder);
  object(slot);
  return store_[slot].isNull() ? 0 : slot;
}

// Poppler writes "/ 0 0 R" among the fonts for each line break and each letter that none has, and "/ none"
// when it writes them again. All readers pass over it.
bool Parser::takeNoFont() {
  const size_t start = position();
  if (take("none") || (take("0") && take("0") && take("R"))) return true;
  setPosition(start);
  return false;
}

void Parser::dictionary(Slot into) {
  Dict dict;
  bool isClosed = false;
  for (skipSpace(); !atEnd(); skipSpace()) {
    if (peek() == '>') {
      // A single ">" ends the dictionary as well, but it is noted as a missing bracket.
      isClosed = peek(1) == '>';
      skip(isClosed ? 2 : 1);
      break;
    }
    if (peek() != '/') {
      const std::string_view stray = word();
      // These words show that the dictionary was never closed; reading on would swallow the
      // objects behind it.
      if (stray == "endobj" || stray == "endstream") break;
      note(kStrayToken);
      if (stray.empty()) skip();
      continue;
    }
    skip();
    const std::string name = this->name();
    const NameId key = store_.names().id(name);
    if (name.empty() && takeNoFont()) {
      // The entry with 0 is dropped again in settleEntries.
      dict.entries.emplace_back(key, 0);
      continue;
    }
    skipSpace();
    note(kStrayToken, peek() == '>');
    const bool isText = peek() == '(';
    const bool isNull = peek() == 'n';
    // In "/Key >>" the value is missing. The brackets are left in place to close the dictionary in
    // the next round.
    const Slot value = peek() == '>' ? 0 : member(into);
    if (isNull && !value) dict.nulls.push_back(key);
    note(kNullValue, !value);
    // While references are collected, a null value gets an empty object of its own. It then has a
    // slot that can be compared with a repeated one, and isn't dropped as 0.
    dict.entries.emplace_back(key, value || !references_ ? value : store_.add(into));
    const String* const text = isText && dict.entries.size() == 1 ? store_[value].as<String>() : nullptr;
    note(kLongText, text && text->bytes().size() > kLongestSafeText);
  }
  note(kMissingBracket, !isClosed);
  // Has to come before the move, since it still works on the local dictionary.
  settleEntries(dict);
  store_[into].value = std::move(dict);
}

// The last value of a key counts, at the place where the key stood first; a null value is no entry.
void Parser::settleEntries(Dict& dict) {
  std::vector<std::pair<NameId, size_t>> order;
  order.reserve(dict.entries.size());
  for (const auto& [key, value] : dict.entries) order.emplace_back(key, order.size());
  // Sorting by key and place brings equal keys together, the first place in front. "/A 1 /B 2 /A
  // 3" gives (A,0), (A,2), (B,1) if A has the lower id, without comparing each entry with all
  // others.
  std::sort(order.begin(), order.end());
  size_t first = 0;
  std::optional<bool> hasRange;
  bool isOfDocument = false;
  for (size_t i = 1; i < order.size(); ++i) {
    if (order[i].first != order[first].first) {
      first = i;
      continue;
    }
    Slot& repeated = dict.entries[order[i].second].second;
    Slot& kept = dict.entries[order[first].second].second;
    if (references_) {
      if (!hasRange) {
        // Worked out at the first repeated key only, as few dictionaries have one, and before any
        // value has been moved.
        hasRange = dict.get(store_.names().id("ByteRange")) != 0;
        isOfDocument = isInformation(store_, dict);
      }
      note(kRepeatedKey, !mayRepeat(order[i].first, kept, repeated, *hasRange) &&
                             !(isOfDocument && isSetByAuthors(store_.names().text(order[i].first))));
    }
    // Each later value replaces the one before, so the last remains: A gets 3 at place 0, and
    // place 2 becomes 0. If the last value is 0, the key disappears.
    kept = std::exchange(repeated, 0);
  }
  // Forgets the nulls of keys that got a value after all, as in "/A null /A 3". This must happen
  // before the entries are erased, because the places in order would no longer fit.
  std::erase_if(dict.nulls, [&](NameId key) {
    return dict.entries[std::ranges::lower_bound(order, std::pair(key, size_t{0}))->second].second != 0;
  });
  std::erase_if(dict.entries, [](const auto& entry) { return entry.second == 0; });
}

// Some programs write the type of a signature twice, and not always the same.
bool Parser::mayRepeat(NameId key, Slot value, Slot other, bool hasRange) {
  const auto isOfSignature = [&](Slot type) {
    // Only direct names count; a type with an object number of its own isn't looked at.
    return !store_.unread(type).number && (store_.isName(type, "Sig") || store_.isName(type, "DocTimeStamp"));
  };
  // Equal values may always be repeated. Different ones pass only for "Type" beside a "ByteRange",
  // and one of the two being a signature type is enough.
  return isSameValue(store_, value, store_, other) ||
         (hasRange && store_.names().text(key) == "Type" && (isOfSignature(value) || isOfSignature(other)));
}

void Parser::array(Slot into) {
  // Nulls stay in as 0, unlike in a dictionary, because the items are known by their position.
  Array array;
  // Without its bracket it ends with the dictionary around it, or at "endobj".
  for (skipSpace(); !atEnd() && peek() != ']' && peek() != '>' && peek() != 'e'; skipSpace())
    array.items.push_back(member(into));
  note(kMissingBracket, peek() != ']');
  // Another character that ended the loop is left alone: a ">" still has to close the dictionary
  // around the array.
  if (peek() == ']') skip();
  store_[into].value = std::move(array);
}

}  // namespace host::cos
