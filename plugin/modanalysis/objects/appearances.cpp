#include "plugin/modanalysis/objects/appearances.h"

#include <algorithm>
#include <array>

#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/content_tokens.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

LAZY_ATOM(CharProcs, "CharProcs")
LAZY_ATOM(G, "G")
LAZY_ATOM(None, "None")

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
} kUses[] = {{"Do", {.name = "XObject"}},
             {"Tf", {.name = "Font"}},
             {"gs", {.name = "ExtGState"}},
             {"scn", {.name = "Pattern"}},
             {"SCN", {.name = "Pattern"}}};

class BalanceReader {
 public:
  BalanceReader(std::set<std::pair<Atom, Atom>>& uses, std::vector<Atom>& lastingStates)
      : m_uses(uses), m_lastingStates(lastingStates) {}

  bool isBalanced(std::string_view content) {
    ContentTokens tokens(content);
    for (ContentToken token = tokens.next(); token.kind != ContentToken::kEnd; token = tokens.next())
      if (!take(token)) return false;
    return m_nesting.empty() && m_open == decltype(m_open){};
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
        if (m_nesting.empty()) m_operands.push_back(token);
        return token.kind != ContentToken::kName || unescaped(token.text) != "/OC";
      default:
        return token.kind == ContentToken::kComment;
    }
  }

  bool run(std::string_view name, const std::vector<ContentToken>& operands) {
    if (Use* use = std::ranges::find(kUses, name, &Use::name); use != std::end(kUses))
      return noteNames(use->category, operands) || use->category == Pattern_K;
    const Bracket* bracket = std::ranges::find(kBrackets, name, &Bracket::name);
    if (bracket == std::end(kBrackets)) return true;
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
      m_uses.emplace(category, name);
      if (category == ExtGState_K && m_open[kState] == 0) m_lastingStates.push_back(name);
      hasName = true;
    }
    return hasName;
  }

  std::set<std::pair<Atom, Atom>>& m_uses;
  std::vector<Atom>& m_lastingStates;
  std::array<i64, kLevels> m_open = {};
  std::string m_nesting;  // the brackets that are awaited
  std::vector<ContentToken> m_operands;
};

}  // namespace

// Through all that one appearance draws.
class Appearances::Search {
 public:
  Search(Appearances& owner, CosObj widget) : m_owner(owner), m_widget(widget) {}

  bool staysInside(CosObj appearance) {
    add(appearance, {});
    while (!m_waiting.empty()) {
      const auto [content, resources] = m_waiting.back();
      m_waiting.pop_back();
      if (!read(content, resources) || (m_waiting.empty() && !addStrayFonts())) return false;
    }
    return true;
  }

 private:
  // Without resources of its own it has those of what draws it.
  void add(CosObj content, CosObj outer) {
    const CosObj resources = has(content, Resources_K) ? entryOf(content, Resources_K) : outer;
    if (!isNull(content) && m_seen[content].insert(resources).second)
      m_waiting.emplace_back(content, resources);
  }

  bool addFont(CosObj font, Atom name, CosObj outer) {
    for (const CCosObj glyph : membersOf(entryOf(font, CharProcs_K)))
      add(glyph, has(font, Resources_K) ? entryOf(font, Resources_K) : outer);
    return !isDict(font) || m_owner.m_fonts.mayDrawWith(font, name, outer);
  }

  bool read(CosObj streamOrString, CosObj resources) {
    const Content& content = m_owner.contentOf(streamOrString);
    m_resources.insert(resources);
    return content.isBalanced && !has(streamOrString, OC_K) && !leavesMaskOn(content, resources) &&
           std::ranges::all_of(content.uses,
                               [&](const auto& use) { return follow(use.first, use.second, resources); });
  }

  // Some readers then draw past the edges of the appearance.
  static bool leavesMaskOn(const Content& content, CosObj resources) {
    CCosObj mask;
    for (const Atom name : content.lastingStates) {
      const CosObj state = entryOf(entryOf(resources, ExtGState_K), name);
      if (has(state, SMask_K)) mask = entryOf(state, SMask_K);
    }
    return !isNull(mask) && !isName(mask, None_K);
  }

  bool follow(Atom category, Atom name, CosObj resources) {
    const CCosObj used = entryOf(entryOf(resources, category), name);
    if (category == Font_K) {
      if (!isDict(used)) m_strayFonts.insert(name);
      return addFont(used, name, resources);
    }
    if (category == ExtGState_K) {
      add(entryOf(entryOf(used, SMask_K), G_K), resources);
      return isDict(used) && std::ranges::all_of(elementsOf(entryOf(used, Font_K)), [&](CosObj font) {
               return addFont(font, kNoAtom, resources);
             });
    }
    const bool isImage = category == XObject_K && isName(entryOf(used, Subtype_K), Image_K);
    if (isStream(used) && !isImage) add(used, resources);
    return (isStream(used) || (category == Pattern_K && isDict(used))) && !has(used, OC_K);
  }

  // Honest appearances name fonts that they don't have. Each reader looks for those somewhere else.
  bool addStrayFonts() {
    if (m_strayFonts.empty()) return true;
    const Revision& document = m_owner.m_document;
    m_resources.insert({GetInheritedValue(m_widget, DR_K), entryOf(document.form, DR_K)});
    if (const TreePage* page = document.pageOf(m_widget))
      m_resources.insert({page->inherited(Resources_K), FindKey(page->dict, Resources_K)});
    return std::ranges::all_of(m_resources, [&](CosObj resources) {
      return std::ranges::all_of(m_strayFonts, [&](Atom name) {
        return addFont(entryOf(entryOf(resources, Font_K), name), name, resources);
      });
    });
  }

  Appearances& m_owner;
  const CosObj m_widget;
  std::vector<std::pair<CosObj, CosObj>> m_waiting;
  std::unordered_map<CosObj, Objects, CosObjHash> m_seen;  // each with its resources
  Objects m_resources;
  std::set<Atom> m_strayFonts;
};

bool Appearances::staysInside(CosObj appearance, CosObj widget) {
  return !isBoundless(entryOf(appearance, BBox_K)) && !changesPage(appearance, widget) &&
         Search(*this, widget).staysInside(appearance);
}

// Once anything on it could blend, some readers draw a page in another way. That shows where it overprints,
// or where its glyphs blend.
bool Appearances::changesPage(CosObj appearance, CosObj widget) {
  const TreePage* page = m_document.pageOf(widget);
  if (!page || !effectsOf(entryOf(appearance, Resources_K)).blend) return false;
  const PageEffects& ofPage = effectsOf(page->inherited(Resources_K));
  return (ofPage.overprint || ofPage.glyphsBlend) && !ofPage.blend && !blends(page->dict);
}

const PageEffects& Appearances::effectsOf(CosObj resources) {
  const auto [known, isNew] = m_effects.try_emplace(resources);
  if (isNew) known->second = pageEffectsBelow(resources, m_document);
  return known->second;
}

const Appearances::Content& Appearances::contentOf(CosObj streamOrString) {
  const auto [known, isNew] = m_contents.try_emplace(streamOrString);
  Content& content = known->second;
  if (!isNew) return content;
  const CCosString string = streamOrString;
  const std::optional<std::string> text =
      string.getType() == kCosString ? std::string(string.value()) : soundContentOf(streamOrString);
  content.isBalanced = text && BalanceReader(content.uses, content.lastingStates).isBalanced(*text);
  return content;
}

}  // namespace modanalysis
