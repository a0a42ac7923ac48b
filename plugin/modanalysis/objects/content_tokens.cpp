/*
 * Splits page content into tokens that are views of the caller's text, so this must outlive them.
 * ContentTokens keeps only the unread rest: each call of next() cuts one token off its front, and
 * where readers could disagree it hands out all that is left as kUnclear, after which only kEnd
 * follows. An inline image is passed over whole, once its entries give a length and the bytes
 * around EI leave no second place for its end. The free functions decode names and strings, and
 * countNames() searches the raw bytes without tokens.
 */
#include "plugin/modanalysis/objects/content_tokens.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <optional>

namespace modanalysis {
namespace {

using std::string_view;
using enum ContentToken::Kind;
constexpr size_t npos = string_view::npos;

// They open, close or draw something. Some readers find them inside longer words too: "QQ", "1Q".
constexpr string_view kWeightyOperators[] = {"q",  "Q",  "BT", "ET", "BMC", "BDC", "EMC", "BI",
                                             "ID", "EI", "Do", "Tf", "gs",  "scn", "SCN"};

bool isWhite(char c) { return kWhiteSpace.find(c) != npos; }

// --- inline images ---

// By the short forms of their keys. Of an array only its first element.
using ImageEntries = std::map<string_view, string_view>;

// Other names come back unchanged, so keys and values can both pass through here.
string_view shortFormOf(string_view name) {
  constexpr std::pair<string_view, string_view> kNames[] = {
      {"/Width", "/W"},       {"/Height", "/H"},           {"/BitsPerComponent", "/BPC"},
      {"/ColorSpace", "/CS"}, {"/ImageMask", "/IM"},       {"/Filter", "/F"},
      {"/DeviceGray", "/G"},  {"/DeviceRGB", "/RGB"},      {"/DeviceCMYK", "/CMYK"},
      {"/Indexed", "/I"},     {"/ASCIIHexDecode", "/AHx"}, {"/ASCII85Decode", "/A85"}};
  const auto found = std::ranges::find(kNames, name, &std::pair<string_view, string_view>::first);
  return found == std::end(kNames) ? name : found->second;
}

// 0 for anything but a small positive integer.
size_t sizeIn(string_view text) {
  // The type sets the limit of 65535: for "70000" from_chars leaves the size at 0. A sign, a
  // fraction or a missing entry gives 0 too.
  unsigned short size = 0;
  const char* const end = text.data() + text.size();
  return std::from_chars(text.data(), end, size).ptr == end ? size : 0;
}

// Looking up a missing key adds it with an empty text, so the map can't be const. An unknown
// colour space has 0 colours, so without a filter lengthOf() finds no length.
size_t bitsPerSample(ImageEntries& image) {
  if (image["/IM"] == "true") return 1;
  const string_view space = image["/CS"];
  const size_t colours = space == "/G" || space == "/I" ? 1 : space == "/RGB" ? 3 : space == "/CMYK" ? 4 : 0;
  return colours * sizeIn(image["/BPC"]);
}

// At others some readers stop.
bool isDrawable(ImageEntries& image) {
  constexpr size_t kMostPixels = 1 << 24, kDepths[] = {1, 2, 4, 8, 16};
  const size_t pixels = sizeIn(image["/W"]) * sizeIn(image["/H"]);
  return pixels > 0 && pixels <= kMostPixels &&
         (image["/IM"] == "true" || std::ranges::count(kDepths, sizeIn(image["/BPC"])) > 0);
}

// How much of the data belongs to the image for a reader that decodes it. For compressed ones nobody can tell
// without doing so.
std::optional<size_t> lengthOf(ImageEntries& image, string_view data) {
  const string_view filter = image["/F"];
  // With a filter this is where its end mark begins, and EI is looked for from there. Without one
  // each row fills whole bytes: a mask 10 wide and 4 high has 10 bits a row, so 2 bytes, and 8 in
  // all. Any other filter gives 0, which means unknown.
  const size_t length = filter == "/AHx"   ? data.find('>')
                        : filter == "/A85" ? data.find("~>")
                        : filter.empty()
                            ? (sizeIn(image["/W"]) * bitsPerSample(image) + 7) / 8 * sizeIn(image["/H"])
                            : 0;
  return length > 0 && length < data.size() ? std::optional(length) : std::nullopt;
}

// Other readers decode nothing, and look for an EI behind which the content goes on as text.
bool isEndForAll(string_view data, size_t end) {
  constexpr size_t kLookedAhead = 15;
  const auto isText = [](char c) { return c == '\n' || c == '\r' || (c >= ' ' && c <= '~'); };
  // An EI inside the data with white space behind it is where a reader that decodes nothing could
  // stop.
  for (size_t early = data.find("EI"); early < end; early = data.find("EI", early + 1))
    if (isWhite(data[early + 2])) return false;
  const string_view after = data.substr(end + 2, kLookedAhead);
  // The end is at least 1, as lengthOf() never gives 0, so there is a byte before it.
  return isWhite(data[end - 1]) && (after.empty() || isWhite(after.front())) &&
         std::ranges::all_of(after, isText);
}

}  // namespace

// A # stays as it is unless two hex digits follow: "A#42" gives "AB", but "A#4G" and "A#4" don't
// change. At most kLongestName bytes are made, so longer names that begin alike become one.
std::string unescaped(string_view written) {
  std::string name;
  for (size_t i = 0; i < written.size() && name.size() < kLongestName; ++i) {
    unsigned char byte = static_cast<unsigned char>(written[i]);
    if (byte == '#' && i + 2 < written.size()) {
      unsigned char meant = 0;
      const char* const digits = &written[i + 1];
      if (std::from_chars(digits, digits + 2, meant, 16).ptr == digits + 2) {
        byte = meant;
        i += 2;
      }
    }
    name += static_cast<char>(byte);
  }
  return name.c_str();  // as atoms do, it ends at a zero
}

std::unordered_map<std::string, size_t> countNames(string_view content) {
  std::unordered_map<std::string, size_t> names;
  for (size_t slash = content.find('/'); slash != npos; slash = content.find('/', slash + 1)) {
    const string_view rest = content.substr(slash + 1);
    ++names[unescaped(rest.substr(0, rest.find_first_of(kEndsOfWord)))];
  }
  return names;
}

std::string bytesOf(string_view written) {
  std::string bytes;
  const bool isHex = written.starts_with('<');
  written = written.substr(1, written.size() - 2);
  if (isHex) {
    std::string digits(written);
    std::erase_if(digits, isWhite);
    // An odd last digit gets a 0 behind it: <414> is read as 41 40.
    digits.resize((digits.size() + 1) / 2 * 2, '0');
    for (size_t i = 0; i < digits.size(); i += 2) {
      unsigned char byte = 0;
      std::from_chars(&digits[i], &digits[i] + 2, byte, 16);
      bytes += static_cast<char>(byte);
    }
    return bytes;
  }
  constexpr string_view kEscapes = "nrtbf", kMeant = "\n\r\t\b\f";
  for (size_t i = 0; i < written.size(); ++i) {
    if (written[i] != '\\' || ++i == written.size()) {
      if (i < written.size()) bytes += written[i];
      continue;
    }
    // Up to three octal digits count: "\101" gives 65, the letter A. Above 255 the cast keeps the
    // low eight bits. Afterwards i stands on the last digit, as the loop itself steps on.
    unsigned code = 0;
    const char* const digits = &written[i];
    const char* const end =
        std::from_chars(digits, digits + std::min<size_t>(3, written.size() - i), code, 8).ptr;
    if (end != digits) {
      bytes += static_cast<char>(code);
      i += static_cast<size_t>(end - digits) - 1;
    } else if (written[i] == '\r' || written[i] == '\n') {
      if (written.substr(i).starts_with("\r\n")) ++i;
    } else {
      const size_t escape = kEscapes.find(written[i]);
      bytes += escape == npos ? written[i] : kMeant[escape];
    }
  }
  return bytes;
}

ContentToken ContentTokens::next() {
  const ContentToken token = nextOutsideImages();
  if (token.text != "BI" && token.text != "ID" && token.text != "EI") return token;
  const bool isImage = token.text == "BI" && skipImage();
  if (!isImage) giveUp();
  // Both pointers lie in the same content, so the text runs from BI to where reading stopped:
  // behind EI, or at the very end after giveUp().
  return {isImage ? kImage : kUnclear, {token.text.data(), m_rest.data()}};
}

ContentToken ContentTokens::nextOutsideImages() {
  m_rest.remove_prefix(std::min(m_rest.find_first_not_of(kWhiteSpace), m_rest.size()));
  if (m_rest.empty()) return take(kEnd, 0);
  if (m_rest.starts_with("<<")) return take(kOpening, 2);
  if (m_rest.starts_with(">>")) return take(kClosing, 2);
  switch (m_rest.front()) {
    case '[':
      return take(kOpening, 1);
    case ']':
      return take(kClosing, 1);
    case '%':
      return take(kComment, m_rest.find_first_of("\r\n"));
    case '/':
      return takeName();
    case '(':
      return takeString();
    case '<': {
      const size_t end = m_rest.find_first_not_of("0123456789ABCDEFabcdef \t\r\n", 1);
      return end != npos && m_rest[end] == '>' ? take(kOperand, end + 1) : giveUp();
    }
    default:
      return takeWord();
  }
}

ContentToken ContentTokens::takeWord() {
  const string_view word = m_rest.substr(0, m_rest.find_first_of(kEndsOfWord));
  if (word.empty()) return giveUp();
  if (word.find_first_not_of("0123456789.+-") == npos || word == "true" || word == "false" || word == "null")
    return take(kOperand, word.size());
  const auto isHidden = [&](string_view weighty) { return word != weighty && word.find(weighty) != npos; };
  return std::ranges::any_of(kWeightyOperators, isHidden) ? giveUp() : take(kOperator, word.size());
}

ContentToken ContentTokens::takeName() {
  const string_view name = m_rest.substr(0, m_rest.find_first_of(kEndsOfWord, 1));
  // A # that is left after decoding is unclear, even one that was itself escaped: "/A#23" gives
  // "/A#".
  const bool hasBadEscape =
      name.find('#') != npos && (name.find("#00") != npos || unescaped(name).find('#') != npos);
  return name.size() > kLongestName || hasBadEscape ? giveUp() : take(kName, name.size());
}

ContentToken ContentTokens::takeString() {
  // The first character is the opening bracket, so depth is at least 1 when a closing one comes.
  // Escaped brackets don't count: "(a(b)\))" is one token of 8 characters.
  size_t depth = 0;
  for (size_t i = 0; i < m_rest.size(); ++i) {
    if (m_rest[i] == '\\')
      ++i;
    else if (m_rest[i] == '(')
      ++depth;
    else if (m_rest[i] == ')' && --depth == 0)
      return take(kOperand, i + 1);
  }
  return giveUp();
}

// From behind BI to behind EI. False where readers may find different ends.
bool ContentTokens::skipImage() {
  ImageEntries image;
  // At the end of the content, or behind an unclear token, no valid value follows, so the loop
  // ends without an ID too.
  for (ContentToken key = nextOutsideImages(); key.text != "ID"; key = nextOutsideImages()) {
    ContentToken value = nextOutsideImages(), last = value;
    if (value.kind == kOpening) {
      last = value = nextOutsideImages();
      // Only the first element is kept, so a /JPXDecode further on would go unnoticed. It ends
      // this loop and the image is refused, as it is for an array within the array.
      while ((last.kind == kName && unescaped(last.text) != "/JPXDecode") || last.kind == kOperand)
        last = nextOutsideImages();
      if (last.kind != kClosing) return false;
    } else if (value.kind != kName && value.kind != kOperand) {
      return false;
    }
    // A key may come only once, in either form: /W 5 together with /Width 6 is refused.
    if (key.kind != kName || key.text.find('#') != npos ||
        !image.emplace(shortFormOf(key.text), shortFormOf(value.text)).second)
      return false;
  }
  if (m_rest.empty() || !isWhite(m_rest.front())) return false;
  // Exactly one white space belongs to ID. What follows is data already, even if it is white too.
  m_rest.remove_prefix(1);
  const std::optional<size_t> length = isDrawable(image) ? lengthOf(image, m_rest) : std::nullopt;
  const size_t end = length ? m_rest.find("EI", *length) : npos;
  if (end == npos || !isEndForAll(m_rest, end)) return false;
  m_rest.remove_prefix(end + 2);
  return true;
}

ContentToken ContentTokens::take(ContentToken::Kind kind, size_t length) {
  const string_view text = m_rest.substr(0, length);
  m_rest.remove_prefix(text.size());
  return {kind, text};
}

}  // namespace modanalysis
