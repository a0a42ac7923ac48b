#include <GfxFont.h>
#include <TextOutputDev.h>
#include <UnicodeMapFuncs.h>

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/documents/pages.h"
#include "host/documents/poppler/arabic_stretches.h"
#include "host/documents/poppler/coordinates.h"
#include "host/documents/poppler/drawn_text.h"
#include "host/documents/poppler/found_words.h"
#include "host/documents/poppler/library.h"
#include "host/documents/poppler/releases.h"
#include "host/documents/scripts.h"

namespace host {
namespace {

Unicode unknownGlyph(CharCode code) { return kFirstUnknown + (code & 0xFFFF); }

// What stands for a glyph that the library would drop, or whose meaning its font calls unknown; 0 for all
// others. In fonts without a Unicode map the digits are often among them.
Unicode standIn(const GfxFont* font, CharCode code, const Unicode* text, int length) {
  constexpr Unicode kControlPictures = 0x2400, kUnknown = 0xFFFD;
  if (length == 0 || text[0] == 0 || text[0] == kUnknown) return unknownGlyph(code);
  if (length > 1 || text[0] >= ' ') return 0;
  const bool isSpace = text[0] >= '\t' && text[0] <= '\r' && font && font->hasToUnicodeCMap();
  return isSpace ? 0 : kControlPictures + text[0];
}

using TextPart = std::unique_ptr<TextPage, GiveUp>;

// Collects the text of a page in reading order, so that each change of colour begins a new piece. Of a page
// with very much text it makes several parts: the library drops small glyphs behind the first 50,000, and
// scattered strings cost it the square of their number.
class TextCollector : public OutputDev {
 public:
  explicit TextCollector(XRef* objects) : stretches_(objects) {}

  const std::vector<TextPart>& parts() const { return parts_; }
  const GfxFont* fontOf(const TextFontInfo& info) const {
    for (const auto& font : fonts_)
      if (info.matches(font->getID())) return font.get();
    return nullptr;
  }

  bool isStretch(const TextFontInfo& info, Unicode character) const {
    constexpr Unicode kTatweel = 0x640;
    return character == kTatweel ||
           (character >= kFirstUnknown && stretches_.contains(fontOf(info), character));
  }

  bool upsideDown() override { return true; }
  bool useDrawChar() override { return true; }
  bool interpretType3Chars() override { return false; }
  bool needNonText() override { return false; }
  bool needCharCount() override { return true; }

  void startPage(int, GfxState* state, XRef*) override {
    parts_.emplace_back(new TextPage(false));
    drawn_.emplace(text());
    strings_ = glyphs_ = 0;
    text().startPage(state);
    text().updateFont(state);
  }
  void endPage() override {
    text().endPage();
    text().coalesce(false, 0, false);
  }
  void beginStringOp(GfxState* state) override {
    constexpr int kMostStrings = 20'000, kManyGlyphs = kMostGlyphs / 2;
    if (++strings_ > kMostStrings || glyphs_ > kManyGlyphs) beginPart(state);
  }
  void restoreState(GfxState* state) override { text().updateFont(state); }
  void updateFont(GfxState* state) override {
    text().updateFont(state);
    const std::shared_ptr<GfxFont>& font = state->getFont();
    if (font && std::find(fonts_.begin(), fonts_.end(), font) == fonts_.end()) fonts_.push_back(font);
  }
  void drawChar(GfxState* state, double x, double y, double dx, double dy, double, double, CharCode code,
                int bytes, const Unicode* u, int length) override {
    GfxRGB colour;
    state->getFillRGB(&colour);
    if (colour.r != colour_.r || colour.g != colour_.g || colour.b != colour_.b) {
      colour_ = colour;
      text().endWord();
      text().incCharCount(1);  // pieces are joined again when nothing lies between them
    }
    if (++glyphs_ > kMostGlyphs) beginPart(state);
    const Unicode other = standInFor(state->getFont().get(), code, u, length);
    drawn_->add(state, {x, y, dx, dy, code, bytes},
                other ? std::span(&other, 1) : std::span(u, static_cast<size_t>(length)));
  }
  void endTextObject(GfxState* state) override { drawn_->addRest(state); }
  void incCharCount(int count) override { text().incCharCount(count); }
  void beginActualText(GfxState*, ActualTextBytes text) override { drawn_->beginPassage(bytesOf(text)); }
  void endActualText(GfxState* state) override { drawn_->endPassage(state); }

 private:
  static constexpr int kMostGlyphs = 50'000;

  // In an Arabic word also for what only the library takes for a letter.
  Unicode standInFor(const GfxFont* font, CharCode code, const Unicode* u, int length) {
    Unicode other = standIn(font, code, u, length);
    if (isInArabic_ && font && !other && !isLeftward(u[0]) && stretches_.isGuessed(*font, code))
      other = unknownGlyph(code);
    if (!other)
      isInArabic_ = isLeftward(u[0]);
    else if (isInArabic_ && font && !drawn_->isInPassage())
      stretches_.addUnknown(*font, other);
    return other;
  }

  TextPage& text() { return *parts_.back(); }
  void beginPart(GfxState* state) {
    if (drawn_->isInPassage()) return;
    drawn_->addRest(state);
    endPage();
    startPage(0, state, nullptr);
  }

  std::vector<TextPart> parts_;
  std::optional<DrawnText> drawn_;  // of the last part
  int strings_ = 0, glyphs_ = 0;    // in that
  GfxRGB colour_{-1, -1, -1};
  std::vector<std::shared_ptr<GfxFont>> fonts_;
  ArabicStretches stretches_;
  bool isInArabic_ = false;
};

bool isHyphen(Unicode u) { return u == '-' || u == 0xAD || u == 0x2010 || u == 0x2011; }

// Ligatures as their letters.
std::string textOf(Unicode u) {
  if (u < ' ') return {};
  if (isHyphen(u)) return "-";
  if (u < 0x80) return std::string(1, static_cast<char>(u));
  std::string text;
  char utf8[8];
  for (const Unicode letter : lettersIn(u)) text.append(utf8, mapUTF8(letter, utf8, sizeof utf8));
  return text;
}

// Puts characters together to words: their text, a box for each line, a style for each run.
class WordBuilder {
 public:
  explicit WordBuilder(const PDFRectangle& page) : page_(page) {}

  void add(const ::TextWord& piece, int index, const GfxFont* font) {
    const Unicode u = *piece.getChar(index);
    const std::string character = textOf(u);
    if (character.empty()) return;
    if ((!isMark(u) && (isWhole_ || isWordByItself(u))) ||
        word_.text.size() + character.size() > kLongestWord)
      end();
    word_.text += character;

    Box box;
    piece.getCharBBox(index, &box.left, &box.top, &box.right, &box.bottom);
    box.rotation = piece.getRotation();
    if (boxes_.empty() || isNewLine_) {
      boxes_.push_back(box);
    } else {
      boxes_.back().left = std::min(boxes_.back().left, box.left);
      boxes_.back().top = std::min(boxes_.back().top, box.top);
      boxes_.back().right = std::max(boxes_.back().right, box.right);
      boxes_.back().bottom = std::max(boxes_.back().bottom, box.bottom);
    }
    isNewLine_ = false;
    addStyle(piece, font);
    endsInHyphen_ = isHyphen(u) && word_.text.size() > 1;
    isWhole_ = isWhole_ || isWordByItself(u) || isDash(u);
  }

  // Goes on behind the hyphen at the end of a line, once in a word.
  bool goesOn() const { return endsInHyphen_ && !word_.isHyphenated; }
  void goOnInNextLine() { word_.isHyphenated = isNewLine_ = true; }

  void end() {
    if (word_.text.empty()) return;
    if (std::string text = composed(word_.text); text.size() <= kLongestWord) word_.text = std::move(text);
    for (const Box& box : boxes_) word_.quads.push_back(quadOf(box));
    words_.push_back(std::move(word_));
    word_ = {};
    boxes_.clear();
    font_ = nullptr;
    endsInHyphen_ = isWhole_ = false;
  }
  std::vector<PageWord> take() { return std::move(words_); }

 private:
  static constexpr std::size_t kLongestWord = 255;
  struct Box {  // y downward
    double left = 0, top = 0, right = 0, bottom = 0;
    int rotation = 0;
  };

  void addStyle(const ::TextWord& piece, const GfxFont* font) {
    double red, green, blue;
    piece.getColor(&red, &green, &blue);
    WordStyle style;
    // Hundredths: the same text placed elsewhere has the same size.
    style.size = toFixed(std::round(piece.getFontSize() * 100) / 100);
    style.colour.space = 1;
    style.colour.value[0] = toFixed(red);
    style.colour.value[1] = toFixed(green);
    style.colour.value[2] = toFixed(blue);
    const auto same = [](const WordStyle& a, const WordStyle& b) {
      return a.size == b.size && std::equal(a.colour.value, a.colour.value + 3, b.colour.value);
    };
    if (!word_.styles.empty() && font == font_ && same(word_.styles.back(), style)) return;
    font_ = font;
    if (font) {
      style.fontName = font->getName().value_or("");
      style.fontObject = font->getID()->num;
    }
    word_.styles.push_back(std::move(style));
  }

  // Corners as the reader of the word sees them, whichever way it runs.
  _t_QSFixedQuad quadOf(const Box& box) const {
    const QSFixed left = toFixed(page_.x1 + box.left), right = toFixed(page_.x1 + box.right);
    const QSFixed top = toFixed(page_.y2 - box.top), bottom = toFixed(page_.y2 - box.bottom);
    const _t_QSFixedPoint corner[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    const auto at = [&](int i) { return corner[(i + box.rotation) % 4]; };
    return {.tl = at(0), .tr = at(1), .bl = at(3), .br = at(2)};
  }

  PDFRectangle page_;
  std::vector<PageWord> words_;
  PageWord word_;
  std::vector<Box> boxes_;
  const GfxFont* font_ = nullptr;
  bool isNewLine_ = false, endsInHyphen_ = false;
  bool isWhole_ = false;  // only marks may follow
};

// A character of a piece; a blank has none.
struct Letter {
  const ::TextWord* piece = nullptr;
  int index = 0;
  char32_t character = ' ';
};

// The dots that lead to a page number are no text: there are as many as the line has room for. An ellipsis
// has fewer.
void dropLeaders(std::vector<Letter>& letters) {
  constexpr int kFewest = 5;
  const auto isText = [](char32_t character) { return character != '.' && character != ' '; };
  for (auto first = letters.begin(); first != letters.end();) {
    const auto end = std::ranges::find_if(first, letters.end(), isText, &Letter::character);
    if (std::ranges::count(first, end, U'.', &Letter::character) >= kFewest) std::fill(first, end, Letter());
    first = std::ranges::find_if_not(end, letters.end(), isText, &Letter::character);
  }
}

// An Arabic word is the same however wide its line made it.
void dropStretches(std::vector<Letter>& letters, const TextCollector& page) {
  constexpr char32_t kDropped = 0;
  const auto isStretch = [&](const Letter& letter) {
    return letter.piece && page.isStretch(*letter.piece->getFontInfo(letter.index), letter.character);
  };
  const auto isArabic = [&](auto at) { return isLeftward(at->character); };
  auto end = letters.begin();
  while (true) {
    const auto first = std::find_if(end, letters.end(), isStretch);
    if (first == letters.end()) break;
    end = std::find_if_not(first, letters.end(), isStretch);
    if (first != letters.begin() && isArabic(first - 1) && end != letters.end() && isArabic(end))
      std::fill(first, end, Letter{nullptr, 0, kDropped});
  }
  std::erase_if(letters, [](const Letter& letter) { return letter.character == kDropped; });
}

std::vector<Letter> lettersOf(FoundWords line, const TextCollector& page) {
  constexpr size_t kUsualLine = 120;
  std::vector<Letter> letters;
  letters.reserve(kUsualLine);
  for (const FoundWord& word : line) {
    if (!letters.empty() && !word.beginsWithMark()) letters.push_back({});
    for (const ::TextWord* piece = word.piece; piece; piece = word.behind(*piece))
      for (int i = 0; i < piece->getLength(); ++i) letters.push_back({piece, i, *piece->getChar(i)});
  }
  dropLeaders(letters);
  const bool isReadLeftward = line.front().isReadLeftward;
  if (!isReadLeftward && std::ranges::none_of(letters, isLeftward, &Letter::character)) return letters;

  dropStretches(letters, page);
  std::vector<char32_t> text;
  for (const Letter& letter : letters) text.push_back(letter.character);
  std::vector<Letter> ordered;
  for (const size_t place : readingOrder(text, isReadLeftward)) ordered.push_back(letters[place]);
  return ordered;
}

bool isInLineBelow(const FoundWord& word, const FoundWord& other) {
  return word.block == other.block && word.line != other.line && word.found > other.found;
}

}  // namespace

PageWords Drawing::words(CosObj dict) {
  Library& library = this->library();
  const PDFRectangle media = toRectangle(mediaBoxOf(dict));
  Page* const page = library.findPage(dict);
  if (!page) return {{}, false};
  const u64 faultsBefore = faults;
  TextCollector collector(library.document->getXRef());
  library.showContents(*page, collector, kPointsPerInch, media, media);

  WordBuilder builder(media);
  for (const TextPart& part : collector.parts()) {
    std::vector<FoundWord> words = wordsInOrder(*part);
    const FoundWord* before = nullptr;
    for (const FoundWords line : groupsOf(FoundWords(words), &FoundWord::line)) {
      if (before && builder.goesOn() && isInLineBelow(line.front(), *before))
        builder.goOnInNextLine();
      else
        builder.end();
      before = &line.back();
      for (const auto& [piece, index, character] : lettersOf(line, collector)) {
        if (piece)
          builder.add(*piece, index, collector.fontOf(*piece->getFontInfo(index)));
        else
          builder.end();
      }
    }
    builder.end();
  }
  return {builder.take(), faults == faultsBefore && !isCutOff(dict) && isInPlace(dict)};
}

}  // namespace host
