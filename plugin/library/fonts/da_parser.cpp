/*
 * Runs a default appearance string as a small stack machine. parseString reads token by token,
 * collects operands in m_operands and hands every other word to execOperator, which pops what it
 * needs from the back and writes straight into the caller's record. What was set before an error
 * therefore stays set when one is raised. A dictionary is skipped by consumeDictionary and leaves
 * a single operand behind.
 */
#include "plugin/library/fonts/da_parser.h"

#include <algorithm>

#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/geometry/colour.h"

namespace {

// Limits the recursion of consumeDictionary, so that a string of nested "<<" can't use up the
// stack; the 33rd level raises.
constexpr i32 kDeepestDictionary = 32;

// Accepted but ignored. They empty the operand stack, so nothing of theirs reaches the next
// operator.
constexpr std::string_view kWithoutEffect[] = {"cs", "CS",  "d",   "gs",  "i",  "j",  "J",  "M",
                                               "ri", "scn", "SCN", "Td",  "Tj", "TJ", "T*", "w",
                                               "'",  "BMC", "BDC", "EMC", "MP", "DP"};

// Operators with one number, each with the member it sets.
constexpr std::pair<std::string_view, QSFixed TextAppearance_t::*> kNumbers[] = {
    {"Tc", &TextAppearance_t::charSpacing},
    {"Tw", &TextAppearance_t::wordSpacing},
    {"Tz", &TextAppearance_t::horizontalScale},
    {"TL", &TextAppearance_t::leading},
    {"Ts", &TextAppearance_t::rise},
};

// The number of parts also serves "sc" and "SC", which take as many operands as one of these
// spaces has.
constexpr struct {
  std::string_view fill, stroke;
  ColourSpace space;
  size_t parts;
} kColours[] = {{"g", "G", kGray, 1}, {"rg", "RG", kRGB, 3}, {"k", "K", kCMYK, 4}};

bool isWord(const PDStmToken& token, std::string_view word) {
  return token.type == kTokenWord && token.text == word;
}
bool isName(const PDStmToken& token) { return token.type == kTokenWord && token.text[0] == '/'; }
// The end token counts as null too, so a missing operand and the word "null" are treated alike.
bool isNull(const PDStmToken& token) { return token.type == kTokenEnd || isWord(token, "null"); }
// Decides between operand and operator: a word that is no name, null, boolean or opened dictionary
// is taken for an operator.
bool isOperand(const PDStmToken& token) {
  return token.type != kTokenWord || isName(token) || isNull(token) || isWord(token, "true") ||
         isWord(token, "false") || isWord(token, "<<");
}

}  // namespace

void DAParser::parseString(TextAppearance_t* appearance) {
  if (hostCos_ObjGetType(m_string) != kCosString) hostCore_Raise(kErrBadParameter);
  std::string text(CCosString(m_string).value());
  // Those of free text put their colour in brackets.
  std::erase_if(text, [](char c) { return c == '[' || c == ']'; });
  m_stream = CQSStm(text);
  // What an earlier run left, for instance after an error, must not serve as operands of this one.
  m_operands.clear();
  for (PDStmToken token = nextToken(); token.type != kTokenEnd; token = nextToken()) {
    // Reads up to the matching ">>". The "<<" token itself is then pushed below and stands for the
    // whole dictionary.
    if (isWord(token, "<<")) consumeDictionary(1);
    if (isOperand(token))
      m_operands.push_back(token);
    else
      execOperator(token.text, *appearance);
  }
}

PDStmToken DAParser::nextToken() const {
  PDStmToken token;
  hostPDModel_StmReadToken(m_stream, 1, 0, 0, &token);
  return token;
}

// No operator looks into one.
void DAParser::consumeDictionary(i32 depth) const {
  if (depth > kDeepestDictionary) hostCore_Raise(kErrBadParameter);
  // Reads a key and its value in turn. If the string ends first, the end token is no word and
  // raises, so the loop can't run on for ever.
  for (PDStmToken key = nextToken(); !isWord(key, ">>"); key = nextToken()) {
    if (key.type != kTokenWord) hostCore_Raise(kErrKeyNotName);
    if (isWord(nextToken(), "<<")) consumeDictionary(depth + 1);
  }
}

// Operands that an operator with an effect doesn't need stay for the next.
void DAParser::execOperator(std::string_view name, TextAppearance_t& appearance) {
  if (std::ranges::count(kWithoutEffect, name)) return m_operands.clear();
  for (const auto& [word, number] : kNumbers) {
    if (name != word) continue;
    appearance.*number = popNumber();
    return;
  }
  for (const auto& kind : kColours) {
    if (name != kind.fill && name != kind.stroke) continue;
    _t_PDColorValueRec& colour = name == kind.fill ? appearance.fill : appearance.stroke;
    popColour(colour, kind.parts);
    colour.space = kind.space;
    return;
  }

  if (name == "sc" || name == "SC") {
    // Counts all operands on the stack, including any that an earlier operator left. One, three or
    // four pass; none, two or five raise. The colour space stays as it was.
    if (!std::ranges::count(kColours, m_operands.size(), [](const auto& kind) { return kind.parts; }))
      hostCore_Raise(kErrOperandCount);
    popColour(name == "sc" ? appearance.fill : appearance.stroke, m_operands.size());
  } else if (name == "Tf") {
    // Operands come off in reverse: for "/Helv 12 Tf" the size 12 is on top and the name below it.
    appearance.fontSize = popNumber();
    appearance.font = popName();
  } else if (name == "TD") {
    // The vertical offset, negated, becomes the leading, so "0 -14 TD" sets 14. The lowest fixed
    // number has no positive counterpart, hence the wider type and saturate. The horizontal offset
    // is dropped.
    appearance.leading = saturate<QSFixed>(-i64{popNumber()});
    popOperand();
  } else if (name == "Tm") {
    _t_QSFixedMatrix& matrix = appearance.matrix;
    // From last to first, because the last operand is on top.
    for (QSFixed* entry : {&matrix.v, &matrix.h, &matrix.d, &matrix.c, &matrix.b, &matrix.a})
      *entry = popNumber();
  } else if (name == "Tr") {
    // From fixed point back to a whole number: "2 Tr" pops 131072 and gives 2.
    appearance.renderMode = popNumber() / 0x10000;
  } else if (name == "\"") {
    // The string to show is on top and isn't needed; below it come the character spacing and then
    // the word spacing.
    popOperand();
    appearance.charSpacing = popNumber();
    appearance.wordSpacing = popNumber();
  } else {
    hostCore_Raise(kErrUnknownOperator);
  }
}

// --- operands; a missing one is null ---

PDStmToken DAParser::popOperand() {
  if (m_operands.empty()) return {};
  const PDStmToken top = m_operands.back();
  m_operands.pop_back();
  return top;
}

QSFixed DAParser::popNumber() {
  const PDStmToken number = popOperand();
  if (number.type != kTokenInteger && number.type != kTokenReal) hostCore_Raise(kErrOperandNotNumber);
  // Reals arrive in fixed point already, integers are brought to it: 12 becomes 786432. An integer
  // such as 40000 is too large for the format and ends at its limit.
  return number.type == kTokenReal ? number.value : saturate<QSFixed>(i64{number.value} * 0x10000);
}

Atom DAParser::popName() {
  const PDStmToken name = popOperand();
  if (isNull(name)) return kNoAtom;
  if (!isName(name)) hostCore_Raise(kErrNotName);
  // Leaves out the slash.
  return hostCore_AtomFromString(name.text + 1);
}

void DAParser::popColour(_t_PDColorValueRec& colour, size_t parts) {
  while (parts > 0) colour.value[--parts] = popNumber();
}
