#include <qpdf/BufferInputSource.hh>
#include <qpdf/QPDFTokenizer.hh>

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "host/api/support.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/page_content.h"

namespace host {
namespace {

constexpr size_t kDeepestState = 512;  // levels of q that are remembered

std::string readAll(CosObj contents) {
  if (hostCos_ObjGetType(contents) == kCosStream) return readStream(contents);
  std::string data;
  for (i32 i = 0; i < lengthOf(contents); ++i)
    if (const CosObj part = elementOf(contents, i); hostCos_ObjGetType(part) == kCosStream)
      data += readStream(part) + '\n';
  return data;
}

bool isIn(std::string_view name, std::initializer_list<std::string_view> names) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

struct State {
  Matrix matrix;
  double fontSize = 0, characterSpace = 0, wordSpace = 0, scale = 1, leading = 0;
};

class Bounds {
 public:
  void add(const Box& box) {
    box_ = isEmpty_ ? box
                    : Box(std::min(box_.left, box.left), std::min(box_.bottom, box.bottom),
                          std::max(box_.right, box.right), std::max(box_.top, box.top));
    isEmpty_ = false;
  }
  const Box& box() const { return box_; }

 private:
  Box box_;
  bool isEmpty_ = true;
};

class Tokens {
 public:
  explicit Tokens(const std::string& data) : input_(std::make_shared<BufferInputSource>("contents", data)) {
    tokenizer_.allowEOF();
  }

  QPDFTokenizer::Token next() { return tokenizer_.readToken(input_, "contents", true); }
  // Behind "ID": the data of the image. Its "EI" is taken too.
  std::string inlineImage() {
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
      if (token.getType() != QPDFTokenizer::tt_word) {
        addOperand(token);
        continue;
      }
      std::string operators = operands_ + token.getRawValue();
      if (token.getValue() == "ID") operators += ' ' + tokens.inlineImage() + "EI";
      run(token.getValue(), operators + '\n');
      operands_.clear();
      numbers_.clear();
      stringLength_ = 0;
    }
    endText();
    addState(group_);
  }

 private:
  void addOperand(const QPDFTokenizer::Token& token) {
    operands_ += token.getRawValue() + ' ';
    if (token.getType() == QPDFTokenizer::tt_integer || token.getType() == QPDFTokenizer::tt_real)
      numbers_.push_back(std::strtod(token.getValue().c_str(), nullptr));
    if (token.getType() == QPDFTokenizer::tt_string) stringLength_ += token.getValue().size();
    if (token.getType() == QPDFTokenizer::tt_name) name_ = token.getValue();
  }

  double number(size_t index) const { return index < numbers_.size() ? numbers_[index] : 0; }

  void run(const std::string& name, const std::string& operators) {
    if (name == "BT") {
      endText();
      isInText_ = true;
      textMatrix_ = lineMatrix_ = {};
    }
    if (isInText_) return runText(name, operators);
    if (isIn(name, {"m", "l", "c", "v", "y", "re", "h", "W", "W*"})) return addSegment(name, operators);
    if (isIn(name, {"S", "s", "f", "F", "f*", "B", "B*", "b", "b*", "n"})) return endPath(name, operators);
    if (name == "Do") return addXObject(operators);
    if (isIn(name, {"ID", "BI"})) {
      group_ += operators;
      if (name == "ID")
        addElement(ElementType::kImage, state_.matrix.map({0, 0, 1, 1}), std::exchange(group_, {}), {});
      return;
    }
    if (name == "sh") return addElement(ElementType::kShading, {-32000, -32000, 32000, 32000}, operators, {});
    if (name == "q" && saved_.size() < kDeepestState) saved_.push_back(state_);
    if (name == "Q" && !saved_.empty()) {
      state_ = saved_.back();
      saved_.pop_back();
    }
    if (name == "cm")
      state_.matrix =
          Matrix{number(0), number(1), number(2), number(3), number(4), number(5)}.then(state_.matrix);
    setTextState(name);
    addState(operators);
  }

  // --- paths

  void addSegment(const std::string& name, const std::string& operators) {
    group_ += operators;
    hasClip_ |= name[0] == 'W';
    if (name == "re")
      bounds_.add(state_.matrix.map({number(0), number(1), number(0) + number(2), number(1) + number(3)}));
    for (size_t i = 0; name != "re" && i + 1 < numbers_.size(); i += 2)
      bounds_.add(state_.matrix.map({number(i), number(i + 1), number(i), number(i + 1)}));
  }

  void endPath(const std::string& name, const std::string& operators) {
    const std::string path = std::exchange(group_, {});
    if (name == "n")
      addState(path + operators);
    else
      addElement(ElementType::kPath, bounds_.box(), path + operators, hasClip_ ? path + "n\n" : "");
    bounds_ = {};
    hasClip_ = false;
  }

  // --- text: one element from BT to ET

  void setTextState(const std::string& name) {
    if (name == "Tf") state_.fontSize = number(0);
    if (name == "Tc") state_.characterSpace = number(0);
    if (name == "Tw") state_.wordSpace = number(0);
    if (name == "Tz") state_.scale = number(0) / 100;
    if (name == "TL") state_.leading = number(0);
  }

  void moveLine(double x, double y) {
    textMatrix_ = lineMatrix_ = Matrix{1, 0, 0, 1, x, y}.then(lineMatrix_);
  }

  void runText(const std::string& name, const std::string& operators) {
    group_ += operators;
    if (name == "ET") return endText();
    setTextState(name);
    if (name == "Td" || name == "TD") moveLine(number(0), number(1));
    if (name == "TD") state_.leading = -number(1);
    if (name == "Tm")
      textMatrix_ = lineMatrix_ = {number(0), number(1), number(2), number(3), number(4), number(5)};
    if (isIn(name, {"T*", "'", "\""})) moveLine(0, -state_.leading);
    if (!isIn(name, {"Tj", "TJ", "'", "\""})) {
      textState_ += operators;
      return;
    }
    // No glyph is wider than the em for this purpose: the box may be too large, never too small.
    double width = double(stringLength_) *
                   (std::abs(state_.fontSize) + std::abs(state_.characterSpace) + std::abs(state_.wordSpace));
    if (name == "TJ")
      for (double shift : numbers_) width += std::abs(shift * state_.fontSize) / 1000;
    width *= state_.scale;
    bounds_.add(
        textMatrix_.then(state_.matrix).map({0, -0.4 * state_.fontSize, width, 1.1 * state_.fontSize}));
    textMatrix_ = Matrix{1, 0, 0, 1, width, 0}.then(textMatrix_);
    hasText_ = true;
  }

  void endText() {
    if (!isInText_) return;
    const std::string text = std::exchange(group_, {}), state = std::exchange(textState_, {}) + "ET\n";
    if (hasText_)
      addElement(ElementType::kText, bounds_.box(), text, state);
    else
      addState(text);
    bounds_ = {};
    isInText_ = hasText_ = false;
  }

  // --- images and forms

  void addXObject(const std::string& operators) {
    const CosObj object = entryOf(entryOf(out_.resources, "XObject"_name),
                                  hostCore_AtomFromString(name_.c_str() + !name_.empty()));
    if (nameOf(entryOf(object, "Subtype"_name)) == "Image"_name)
      return addElement(ElementType::kImage, state_.matrix.map({0, 0, 1, 1}), operators, {});
    Matrix matrix;
    if (const CosObj own = entryOf(object, "Matrix"_name); lengthOf(own) == 6) {
      const auto at = [&](i32 i) { return toDouble(fixedOf(elementOf(own, i)).value_or(0)); };
      matrix = {at(0), at(1), at(2), at(3), at(4), at(5)};
    }
    const Box box(rectOf(entryOf(object, "BBox"_name)).value_or(_t_QSFixedRect{}));
    addElement(ElementType::kForm, matrix.then(state_.matrix).map(box), operators, {});
  }

  // --- parts

  void addState(const std::string& operators) {
    if (operators.empty()) return;
    if (out_.parts.empty() || out_.parts.back().element) out_.parts.emplace_back();
    out_.parts.back().operators += operators;
  }

  void addElement(ElementType kind, const Box& box, std::string operators, std::string withoutPainting) {
    auto* element = new _t_PDEElement;
    out_.parts.push_back({{}, Counting<_t_PDEElement>(element)});
    element->kind = kind;
    element->box = box;
    element->operators = std::move(operators);
    element->withoutPainting = std::move(withoutPainting);
  }

  _t_PDEContent& out_;
  std::string operands_, name_;
  std::vector<double> numbers_;
  size_t stringLength_ = 0;

  State state_;
  std::vector<State> saved_;
  std::string group_;  // operators of the path, text or image that isn't complete yet
  Bounds bounds_;
  bool hasClip_ = false;

  bool isInText_ = false, hasText_ = false;
  std::string textState_;  // of the text, without what shows it
  Matrix textMatrix_, lineMatrix_;
};

}  // namespace

Matrix Matrix::then(const Matrix& next) const {
  return {a * next.a + b * next.c, a * next.b + b * next.d,          c * next.a + d * next.c,
          c * next.b + d * next.d, e * next.a + f * next.c + next.e, e * next.b + f * next.d + next.f};
}

Box Matrix::map(const Box& box) const {
  const double x[] = {a * box.left, a * box.right}, y[] = {b * box.left, b * box.right};
  const double u[] = {c * box.bottom, c * box.top}, v[] = {d * box.bottom, d * box.top};
  const auto [left, right] = std::minmax(x[0], x[1]);
  const auto [low, high] = std::minmax(u[0], u[1]);
  const auto [bottom, top] = std::minmax(y[0], y[1]);
  const auto [under, over] = std::minmax(v[0], v[1]);
  return {left + low + e, bottom + under + f, right + high + e, top + over + f};
}

void readContent(CosObj contents, CosObj resources, _t_PDEContent& out) {
  out.resources = resources;
  ContentReader(out).read(readAll(contents));
}

HostStateBalance stateBalanceOf(CosObj contents) {
  HostStateBalance balance;
  for (Tokens tokens(readAll(contents));;) {
    const QPDFTokenizer::Token token = tokens.next();
    if (token.getType() == QPDFTokenizer::tt_eof) return balance;
    if (token.getType() != QPDFTokenizer::tt_word) continue;
    if (token.getValue() == "ID") tokens.inlineImage();
    if (token.getValue() == "q") ++balance.unclosed;
    if (token.getValue() == "Q") balance.unclosed > 0 ? --balance.unclosed : ++balance.unopened;
  }
}

}  // namespace host
