/*
 * Splits a content stream into parts that hold either bare operators or an element with its box in
 * page space, in the order of painting. Tokens feeds ContentReader, which gathers operands up to
 * an operator, follows the graphics state with it and files its text through addState or
 * addElement. Paths and text blocks are collected until they end, and share bounds_ for that. What
 * lies on a hidden layer loses its painting but keeps its effect on what follows. The matrix
 * arithmetic and a count of unbalanced q and Q stand at the end.
 */
#include <qpdf/BufferInputSource.hh>
#include <qpdf/QPDFTokenizer.hh>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <tuple>
#include <vector>

#include "host/api/support.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/glyph_reach.h"
#include "host/forms/page_content.h"

namespace host {
namespace {

constexpr size_t kDeepestState = 512;  // levels of q that are remembered

std::string readAll(CosObj contents) {
  if (hostCos_ObjGetType(contents) == kCosStream) return readStream(contents);
  std::string data;
  // The line break keeps the last token of one stream and the first of the next apart; q and Q
  // would otherwise become one word.
  for (i32 i = 0; i < lengthOf(contents); ++i)
    if (const CosObj part = elementOf(contents, i); hostCos_ObjGetType(part) == kCosStream)
      data += readStream(part) + '\n';
  return data;
}

bool isIn(std::string_view name, std::initializer_list<std::string_view> names) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

// What q saves and Q brings back, as far as boxes depend on it. Text settings belong to it as
// well, so they outlast ET.
struct State {
  Matrix matrix;
  double lineWidth = 1, miterLimit = 10;
  GlyphReach glyphs;
  double fontSize = 0, characterSpace = 0, wordSpace = 0, scale = 1, leading = 0, rise = 0;
  int renderMode = 0;

  // How far a line goes beyond its path, in page space. The thinnest one still has a pixel.
  double strokeReach() const {
    // The corner of a square line end lies 1.41 half widths from the end of the path, so this
    // covers it even when the miter limit is lower.
    constexpr double kSquareEnd = 1.5;
    return std::max(std::abs(lineWidth) / 2 * std::max(miterLimit, kSquareEnd) * matrix.largestScale(), 1.0);
  }
};

class Bounds {
 public:
  void add(const Box& box) {
    // The first box replaces the initial one; joining them would pull the origin into the bounds.
    box_ = isEmpty_ ? box : box_.around(box);
    isEmpty_ = false;
  }
  const Box& box() const { return box_; }

 private:
  Box box_;
  bool isEmpty_ = true;
};

// An operator between BT and ET, with its operands.
struct TextOperator {
  static constexpr int kInvisible = 3, kClips = 4, kOnlyClips = 7;

  std::string text;
  bool shows = false, sets = true;  // letters, and what holds behind it
  bool isHidden = false, isType3 = false;
  int renderMode = 0;

  bool clips() const { return shows && renderMode >= kClips; }
  // Moves on, and clips, but paints nothing. Glyphs of a Type 3 font are painted in any mode.
  std::string unpainted() const {
    if (!shows) return text;
    if (isType3) return {};
    // Mode 0 turns into 3 and back: "3 Tr", the letters, "0 Tr". Modes from 4 on turn into 7,
    // which still adds the letters to the clip.
    const int silent = renderMode < kClips ? kInvisible : kOnlyClips;
    return std::to_string(silent) + " Tr\n" + text + std::to_string(renderMode) + " Tr\n";
  }
};

class Tokens {
 public:
  explicit Tokens(const std::string& data) : input_(std::make_shared<BufferInputSource>("contents", data)) {
    // The end of the data then arrives as a token of its own rather than as an error, and the
    // loops stop at that.
    tokenizer_.allowEOF();
  }

  // The last argument has malformed tokens returned instead of thrown, so that damaged content can
  // still be read.
  QPDFTokenizer::Token next() { return tokenizer_.readToken(input_, "contents", true); }
  // Behind "ID": the data of the image. Its "EI" is taken too.
  std::string inlineImage() {
    // A single blank separates ID from the data. It has to go before the tokenizer is told to
    // expect an image, or it would count as the first byte.
    char blank = 0;
    input_->read(&blank, 1);
    tokenizer_.expectInlineImage(input_);
    std::string data = next().getRawValue();
    next();
    return data;
  }

 private:
  std::shared_ptr<InputSource> input_;
  QPDFTokenizer tokenizer_;
};

class ContentReader {
 public:
  explicit ContentReader(_t_PDEContent& out) : out_(out) {}

  void read(const std::string& data) {
    Tokens tokens(data);
    while (true) {
      const QPDFTokenizer::Token token = tokens.next();
      if (token.getType() == QPDFTokenizer::tt_eof) break;
      // Brackets of arrays and dictionaries aren't words either, so they are gathered with the
      // operands, and so are the numbers between them.
      if (token.getType() != QPDFTokenizer::tt_word) {
        addOperand(token);
        continue;
      }
      std::string operators = operands_ + token.getRawValue();
      if (token.getValue() == "ID") operators += ' ' + tokens.inlineImage() + "EI";
      run(token.getValue(), operators + '\n');
      operands_.clear();
      numbers_.clear();
      tag_.clear();
      name_.clear();
      stringLength_ = 0;
    }
    // Content may stop without ET or in the middle of a path; what was gathered is still passed
    // on.
    endText();
    addState(group_);
  }

 private:
  void addOperand(const QPDFTokenizer::Token& token) {
    operands_ += token.getRawValue() + ' ';
    if (token.getType() == QPDFTokenizer::tt_integer || token.getType() == QPDFTokenizer::tt_real)
      numbers_.push_back(std::strtod(token.getValue().c_str(), nullptr));
    if (token.getType() == QPDFTokenizer::tt_string) stringLength_ += token.getValue().size();
    // For "/OC /MC0 BDC" this leaves /OC in tag_ and /MC0 in name_. With a single name, tag_ stays
    // empty.
    if (token.getType() == QPDFTokenizer::tt_name) tag_ = std::exchange(name_, token.getValue());
  }

  // A missing operand counts as 0, so that short operand lists do no harm.
  double number(size_t index) const { return index < numbers_.size() ? numbers_[index] : 0; }
  CosObj resource(Atom category) const {
    // The tokenizer's names begin with a slash, which the atoms of the dictionary keys don't have.
    return entryOf(entryOf(out_.resources, category),
                   hostCore_AtomFromString(name_.c_str() + !name_.empty()));
  }

  void run(const std::string& name, const std::string& operators) {
    // Marks may open and close inside text as well as outside, so they are noted before the ways
    // part.
    noteMark(name);
    if (name == "BT") {
      // A BT inside another text block closes that one first. The new block starts with a fresh
      // line matrix.
      endText();
      isInText_ = true;
      beginLine({});
    }
    if (isInText_) return runText(name, operators);
    if (isIn(name, {"m", "l", "c", "v", "y", "re", "h", "W", "W*"})) return addSegment(name, operators);
    if (isIn(name, {"S", "s", "f", "F", "f*", "B", "B*", "b", "b*", "n"})) return endPath(name, operators);
    if (name == "Do") return addXObject(operators);
    if (isIn(name, {"ID", "BI"})) {
      group_ += operators;
      // The group holds BI by now, and ID came with the image's dictionary and data, so the
      // element gets all of it. An image fills the unit square of its space.
      if (name == "ID")
        addElement(ElementType::kImage, state_.matrix.map({0, 0, 1, 1}), std::exchange(group_, {}), {});
      return;
    }
    // A shading fills the whole clip, which isn't tracked here, so the box is made large enough
    // for any usual page.
    if (name == "sh") return addElement(ElementType::kShading, {-32000, -32000, 32000, 32000}, operators, {});
    if (name == "q" && saved_.size() < kDeepestState) saved_.push_back(state_);
    if (name == "Q" && !saved_.empty()) {
      state_ = saved_.back();
      saved_.pop_back();
    }
    // The new matrix applies first, then the old one. After "2 0 0 2 10 0 cm", the point (1, 1)
    // goes to (12, 2) and from there through the former matrix.
    if (name == "cm")
      state_.matrix =
          Matrix{number(0), number(1), number(2), number(3), number(4), number(5)}.then(state_.matrix);
    setState(name);
    // Operators that nothing above has handled end here unchanged, even on a hidden layer, so that
    // q and Q or BDC and EMC stay paired.
    addState(operators);
  }

  void setState(const std::string& name) {
    if (name == "w") state_.lineWidth = number(0);
    if (name == "M") state_.miterLimit = number(0);
    if (name == "Tf") setFont(resource("Font"_name), number(0));
    if (name == "Tc") state_.characterSpace = number(0);
    if (name == "Tw") state_.wordSpace = number(0);
    // Tz is a percentage: 100 gives the scale 1.
    if (name == "Tz") state_.scale = number(0) / 100;
    if (name == "TL") state_.leading = number(0);
    if (name == "Ts") state_.rise = number(0);
    if (name == "Tr") state_.renderMode = int(number(0));
    if (name == "gs") setStateOf(resource("ExtGState"_name));
  }

  void setStateOf(CosObj dict) {
    if (const auto width = fixedOf(entryOf(dict, "LW"_name))) state_.lineWidth = toDouble(*width);
    if (const auto limit = fixedOf(entryOf(dict, "ML"_name))) state_.miterLimit = toDouble(*limit);
    if (const CosObj font = entryOf(dict, "Font"_name); lengthOf(font) == 2)
      setFont(elementOf(font, 0), toDouble(fixedOf(elementOf(font, 1)).value_or(0)));
  }

  void setFont(CosObj font, double size) {
    // Each font is measured once per reader, however often the content switches back to it.
    const auto [known, isNew] = reaches_.try_emplace(keyOf(font));
    if (isNew) known->second = reachOf(font);
    state_.glyphs = known->second;
    state_.fontSize = size;
  }

  // --- stretches of content, one inside another, that may lie on layers

  void noteMark(const std::string& name) {
    // A mark inside a hidden one is hidden itself, whatever its own layer says. Its EMC removes
    // just that entry, so the outer stretch remains hidden.
    if (name == "BMC") marks_.push_back(isHidden());
    if (name == "BDC")
      marks_.push_back(isHidden() || (tag_ == "/OC" && !isOnShownLayer(resource("Properties"_name))));
    if (name == "EMC" && !marks_.empty()) marks_.pop_back();
  }
  bool isHidden() const { return !marks_.empty() && marks_.back(); }

  // --- paths

  void addSegment(const std::string& name, const std::string& operators) {
    group_ += operators;
    // Matches W and W*. The clip takes effect only with the painting operator that follows, so
    // endPath has to know of it.
    hasClip_ |= name[0] == 'W';
    if (name == "re")
      bounds_.add(state_.matrix.map({number(0), number(1), number(0) + number(2), number(1) + number(3)}));
    // Takes the operands as pairs of coordinates. Control points of curves count like ends, as a
    // Bézier curve never leaves the hull of its points.
    for (size_t i = 0; name != "re" && i + 1 < numbers_.size(); i += 2)
      bounds_.add(state_.matrix.map({number(i), number(i + 1), number(i), number(i + 1)}));
  }

  void endPath(const std::string& name, const std::string& operators) {
    const std::string path = std::exchange(group_, {});
    // A plain fill stays within its path; the other operators here get the reach of a stroke, and
    // n uses none.
    const double reach = name[0] == 'f' || name == "F" ? 0 : state_.strokeReach();
    // A path that ends with n paints nothing but may clip, so it is kept as state.
    if (name == "n")
      addState(path + operators);
    else
      addElement(ElementType::kPath, bounds_.box().grown(reach), path + operators,
                 hasClip_ ? path + "n\n" : "");
    bounds_ = {};
    hasClip_ = false;
  }

  // --- text: one element from BT to ET

  void beginLine(const Matrix& matrix) {
    lineMatrix_ = matrix;
    lineLeft_ = lineRight_ = 0;
  }
  // The shift is in units of the current line, so it goes before the line matrix: at a scale of 2,
  // "5 0 Td" moves by 10.
  void moveLine(double x, double y) { beginLine(Matrix{1, 0, 0, 1, x, y}.then(lineMatrix_)); }

  void runText(const std::string& name, const std::string& operators) {
    setState(name);
    if (name == "Td" || name == "TD") moveLine(number(0), number(1));
    // "0 -14 TD" sets the leading to 14, and a later T* goes down by 14 again.
    if (name == "TD") state_.leading = -number(1);
    if (name == "Tm") beginLine({number(0), number(1), number(2), number(3), number(4), number(5)});
    if (isIn(name, {"T*", "'", "\""})) moveLine(0, -state_.leading);
    // This operator brings word and character spacing before its string. They have to be set
    // before addLetters measures it.
    if (name == "\"") std::tie(state_.wordSpace, state_.characterSpace) = std::tuple(number(0), number(1));

    const bool shows = isIn(name, {"Tj", "TJ", "'", "\""});
    text_.push_back({.text = operators,
                     .shows = shows,
                     .sets = !shows || name == "\"",
                     .isHidden = isHidden(),
                     .isType3 = state_.glyphs.isType3,
                     .renderMode = state_.renderMode});
    // Only the numbers of TJ are shifts between letters; those before a quotation mark are the
    // spacings set above.
    if (shows) addLetters(name == "TJ" ? numbers_ : std::vector<double>());
    if (name == "ET") endText();
  }

  // Nobody knows here how wide they are: the box may be too large, never too small.
  void addLetters(const std::vector<double>& shifts) {
    const double size = state_.fontSize;
    // Ways to the left and right are summed apart and never cancel. At size 10, a TJ number of
    // -500 adds 5 on the right, and 500 adds 5 on the left.
    const auto advance = [&](double way) { (way < 0 ? lineLeft_ : lineRight_) += way; };
    // Each byte counts as a letter and as a blank, which is the most that a string can hold, even
    // when its codes take two bytes.
    for (const double step : {state_.glyphs.advance * size, state_.characterSpace, state_.wordSpace})
      advance(double(stringLength_) * step * state_.scale);
    for (const double shift : shifts) advance(-shift / 1000 * size * state_.scale);
    // Hidden letters have moved the line for those behind them, but add nothing to the box. A
    // block with no others becomes mere state.
    if (isHidden()) return;

    const Box glyph = Matrix{size * state_.scale, 0, 0, size, 0, state_.rise}.map(state_.glyphs.box);
    const Box line(lineLeft_ + glyph.left, glyph.bottom, lineRight_ + glyph.right, glyph.top);
    // Modes 4 to 7 paint like 0 to 3 and clip besides, so 5 strokes like 1 and 6 fills and strokes
    // like 2.
    const int painting = state_.renderMode % TextOperator::kClips;
    const bool isStroked = painting == 1 || painting == 2;
    bounds_.add(lineMatrix_.then(state_.matrix).map(line).grown(isStroked ? state_.strokeReach() : 0));
    hasText_ = true;
  }

  void endText() {
    // BT and the end of the data call this without knowing whether a block is open.
    if (!isInText_) return;
    const bool clips = std::ranges::any_of(text_, &TextOperator::clips);
    std::string all, state;
    for (const TextOperator& part : text_) {
      all += part.isHidden ? part.unpainted() : part.text;
      // The place reached in the text is lost at ET, so letters can be left out of the state. When
      // some of them clip, all are kept, unpainted where their font allows it.
      if (part.sets || clips) state += part.unpainted();
    }
    if (hasText_)
      addElement(ElementType::kText, bounds_.box(), all, state);
    else
      addState(state);
    text_.clear();
    bounds_ = {};
    isInText_ = hasText_ = false;
  }

  // --- images and forms

  void addXObject(const std::string& operators) {
    const CosObj object = resource("XObject"_name);
    if (nameOf(entryOf(object, "Subtype"_name)) == "Image"_name)
      return addElement(ElementType::kImage, state_.matrix.map({0, 0, 1, 1}), operators, {});
    const Matrix matrix = matrixOf(entryOf(object, "Matrix"_name)).value_or(Matrix());
    // A form without a readable /BBox gets an empty box at its origin.
    const Box box(rectOf(entryOf(object, "BBox"_name)).value_or(_t_QSFixedRect{}));
    addElement(ElementType::kForm, matrix.then(state_.matrix).map(box), operators, {});
  }

  // --- parts

  void addState(const std::string& operators) {
    if (operators.empty()) return;
    // Operators in a row share one part; a new one begins only at the start or behind an element.
    if (out_.parts.empty() || out_.parts.back().element) out_.parts.emplace_back();
    out_.parts.back().operators += operators;
  }

  void addElement(ElementType kind, const Box& box, std::string operators, std::string withoutPainting) {
    // Hidden content never becomes an element. What it does to the clip or the text state stays,
    // as later content relies on it.
    if (isHidden()) return addState(withoutPainting);
    auto* element = new _t_PDEElement;
    out_.parts.push_back({{}, Counting<_t_PDEElement>(element)});
    element->kind = kind;
    element->box = box;
    element->operators = std::move(operators);
    element->withoutPainting = std::move(withoutPainting);
  }

  _t_PDEContent& out_;
  std::string operands_, tag_, name_;  // the last two names among them
  std::vector<double> numbers_;
  size_t stringLength_ = 0;

  State state_;
  std::vector<State> saved_;
  std::map<u64, GlyphReach> reaches_;  // by font
  std::vector<bool> marks_;            // whether what is inside is hidden
  std::string group_;                  // operators of the path or image that isn't complete yet
  Bounds bounds_;
  bool hasClip_ = false;

  bool isInText_ = false, hasText_ = false;
  std::vector<TextOperator> text_;
  Matrix lineMatrix_;
  double lineLeft_ = 0, lineRight_ = 0;  // how far its letters may have gone either way
};

}  // namespace

// Maps by this matrix first and by the next one afterwards, so the order matters: a shift by 10
// and then a scale of 2 gives a shift of 20.
Matrix Matrix::then(const Matrix& next) const {
  return {a * next.a + b * next.c, a * next.b + b * next.d,          c * next.a + d * next.c,
          c * next.b + d * next.d, e * next.a + f * next.c + next.e, e * next.b + f * next.d + next.f};
}

// The horizontal and vertical sides add up independently, so the least and greatest of each give
// the exact bounds. A quarter turn (0 1 -1 0) maps the box 0 0 2 1 to -1 0 0 2.
Box Matrix::map(const Box& box) const {
  const double x[] = {a * box.left, a * box.right}, y[] = {b * box.left, b * box.right};
  const double u[] = {c * box.bottom, c * box.top}, v[] = {d * box.bottom, d * box.top};
  // The results are references, so the products need the named arrays to live in.
  const auto [left, right] = std::minmax(x[0], x[1]);
  const auto [low, high] = std::minmax(u[0], u[1]);
  const auto [bottom, top] = std::minmax(y[0], y[1]);
  const auto [under, over] = std::minmax(v[0], v[1]);
  return {left + low + e, bottom + under + f, right + high + e, top + over + f};
}

// At least the greatest stretch in any direction, and at most 1.41 times it: the identity gives
// 1.41. Boxes of strokes may thus be too large, not too small.
double Matrix::largestScale() const { return std::sqrt(a * a + b * b + c * c + d * d); }

std::optional<Matrix> matrixOf(CosObj array) {
  double value[6];
  for (i32 i = 0; i < 6; ++i) {
    const CosObj number = elementOf(array, i);
    // Serves only as the test for a number; the value itself is read as a double, without rounding
    // to 1/65536. One entry that fails it voids the matrix.
    if (!fixedOf(number)) return {};
    value[i] = hostCos_DoubleValue(number);
  }
  return Matrix{value[0], value[1], value[2], value[3], value[4], value[5]};
}

void readContent(CosObj contents, CosObj resources, _t_PDEContent& out) {
  // The reader looks up fonts, layers and XObjects here while it reads, so this has to be set
  // first.
  out.resources = resources;
  ContentReader(out).read(readAll(contents));
}

HostStateBalance stateBalanceOf(CosObj contents) {
  HostStateBalance balance;
  for (Tokens tokens(readAll(contents));;) {
    const QPDFTokenizer::Token token = tokens.next();
    if (token.getType() == QPDFTokenizer::tt_eof) return balance;
    if (token.getType() != QPDFTokenizer::tt_word) continue;
    // Takes the image data out of the way, as its bytes could look like q or Q.
    if (token.getValue() == "ID") tokens.inlineImage();
    if (token.getValue() == "q") ++balance.unclosed;
    // A Q closes the latest open q, and counts as unopened if there is none: "Q q q Q" gives one
    // unopened and one unclosed.
    if (token.getValue() == "Q") balance.unclosed > 0 ? --balance.unclosed : ++balance.unopened;
  }
}

}  // namespace host
