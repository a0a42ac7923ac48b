#include "plugin/modanalysis/looks/appearance_content.h"

#include <algorithm>
#include <array>
#include <utility>

#include "plugin/modanalysis/objects/content_tokens.h"

namespace modanalysis {
namespace {

enum Level { kState, kText, kMarkedContent, kLevels };
constexpr struct Bracket {
  std::string_view name;
  Level level;
  int step;
  size_t operands;  // with fewer, some readers pass it over
} kBrackets[] = {{"q", kState, 1, 0},           {"Q", kState, -1, 0},          {"BT", kText, 1, 0},
                 {"ET", kText, -1, 0},          {"BMC", kMarkedContent, 1, 1}, {"BDC", kMarkedContent, 1, 2},
                 {"EMC", kMarkedContent, -1, 0}};

// The resources that have content of their own, by the operators that name them.
constinit struct Use {
  std::string_view name;
  CLazyAtom category;
} kUses[] = {{"Do", {.name = "XObject"}},    {"Tf", {.name = "Font"}},     {"gs", {.name = "ExtGState"}},
             {"scn", {.name = "Pattern"}},   {"SCN", {.name = "Pattern"}}, {"cs", {.name = "ColorSpace"}},
             {"CS", {.name = "ColorSpace"}}, {"sh", {.name = "Shading"}}};

constexpr std::string_view kTextOperators[] = {"Tj", "TJ", "'", "\""};
constexpr std::string_view kPaintingOperators[] = {"f", "F",  "f*", "S",  "s",  "B", "B*",
                                                   "b", "b*", "sh", "Tj", "TJ", "'", "\""};

class AppearanceReader {
 public:
  explicit AppearanceReader(const Extent& box) : m_reach(box) {}

  AppearanceContent read(std::string_view content) {
    m_content.length = content.size();
    ContentTokens tokens(content);
    ContentToken token = tokens.next();
    while (token.kind != ContentToken::kEnd && take(token)) token = tokens.next();
    m_content.isSound = token.kind == ContentToken::kEnd && m_nesting.empty() && m_open == decltype(m_open){};
    m_content.isSoundGlyph = m_content.isSound && m_reach.isSoundGlyph();
    m_content.glyphSize = m_reach.glyphSize();
    m_content.largestLetter = m_reach.largestLetter();
    m_content.thickestCurve = m_reach.thickestCurve();
    m_content.farthestOrigin = m_reach.farthestOrigin();
    m_content.strayLines = m_reach.strayLines();
    m_content.takesLineWidth = m_reach.takesLineWidth();
    return std::move(m_content);
  }

 private:
  bool take(const ContentToken& token) {
    switch (token.kind) {
      case ContentToken::kOperator:
      case ContentToken::kImage:
        return m_nesting.empty() && run(token.text, std::exchange(m_operands, {}));
      case ContentToken::kOpening:
        m_nesting += token.text == "[" ? ']' : '>';
        return true;
      case ContentToken::kClosing:
        if (!m_nesting.ends_with(token.text.front())) return false;
        m_nesting.pop_back();
        [[fallthrough]];
      case ContentToken::kName:
      case ContentToken::kOperand:
        if (token.text.front() == '(' || token.text.front() == '<') m_shown.add(bytesOf(token.text));
        if (m_nesting.empty()) m_operands.push_back(token);
        return token.kind != ContentToken::kName || unescaped(token.text) != "/OC";
      default:
        return token.kind == ContentToken::kComment;
    }
  }

  bool run(std::string_view name, const std::vector<ContentToken>& operands) {
    const ShownCodes shown = std::exchange(m_shown, {});
    if (std::ranges::count(kTextOperators, name)) m_content.texts[m_fonts.back()].add(shown);
    m_content.paints |= std::ranges::count(kPaintingOperators, name) > 0 || name.starts_with("BI");
    if (!m_reach.run(name, operands)) return false;
    if (Use* use = std::ranges::find(kUses, name, &Use::name); use != std::end(kUses))
      return noteNames(use->category, operands) || use->category == Pattern_K;
    const Bracket* bracket = std::ranges::find(kBrackets, name, &Bracket::name);
    if (bracket == std::end(kBrackets)) return true;
    if (bracket->level == kState) bracket->step > 0 ? m_fonts.push_back(m_fonts.back()) : m_fonts.pop_back();
    const bool hasTag = operands.size() == bracket->operands && !operands.empty() &&
                        operands.front().kind == ContentToken::kName;
    return (hasTag || bracket->operands == 0) && (m_open[bracket->level] += bracket->step) >= 0;
  }

  // False when there is none: some readers then take one that another operator left.
  bool noteNames(Atom category, const std::vector<ContentToken>& operands) {
    bool hasName = false;
    for (const ContentToken& operand : operands) {
      if (operand.kind != ContentToken::kName) continue;
      const Atom name = hostCore_AtomFromString(unescaped(operand.text.substr(1)).c_str());
      ++m_content.uses[{category, name}];
      if (category == ExtGState_K && m_open[kState] == 0) m_content.lastingStates.push_back(name);
      if (category == Font_K) m_fonts.back() = name;
      if (category == XObject_K) {
        std::vector<Placement>& placements = m_content.placements[name];
        if (placements.empty() || placements.back() != m_reach.placement())
          placements.push_back(m_reach.placement());
        m_content.givesLineWidth |= m_reach.lineWidth() > 1;
      }
      hasName = true;
    }
    return hasName;
  }

  AppearanceContent m_content;
  std::array<i64, kLevels> m_open = {};
  std::string m_nesting;  // the brackets that are awaited
  std::vector<ContentToken> m_operands;
  ShownCodes m_shown;                  // among them, in arrays too
  std::vector<Atom> m_fonts{kNoAtom};  // chosen now, and outside each q
  DrawingReach m_reach;
};

}  // namespace

AppearanceContent readAppearanceContent(std::string_view content, const Extent& box) {
  return AppearanceReader(box).read(content);
}

}  // namespace modanalysis
