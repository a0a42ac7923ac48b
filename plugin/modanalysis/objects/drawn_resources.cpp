/*
 * Collects which streams are drawn with which resources, then finds the names that those resources
 * don't define. The constructor only walks pages, templates, annotations, fonts and nested forms,
 * and lists the streams in m_unread. The first call of lack() reads them, sorts their names and
 * empties the list; later calls just look names up. Names whose spelling is unclear are also kept
 * apart and match by their clear parts.
 */
#include "plugin/modanalysis/objects/drawn_resources.h"

#include <algorithm>

#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/content_tokens.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

LAZY_ATOM(CharProcs, "CharProcs")
LAZY_ATOM(G, "G")

// Readers take an escape without two digits for different letters.
constexpr char kUnclear = '#';

bool mayMean(std::string_view unclear, std::string_view name) {
  constexpr size_t kEscape = 3;
  // Of "A#4xB" only the A before the first escape and the B behind the last are certain, so "AzB"
  // and "ACCB" both match. A name as long as the limit may have been cut, so its end says nothing.
  const size_t rest = unclear.size() < kLongestName ? unclear.rfind(kUnclear) + kEscape : unclear.size();
  return name.starts_with(unclear.substr(0, unclear.find(kUnclear))) &&
         name.ends_with(unclear.substr(std::min(rest, unclear.size())));
}

}  // namespace

DrawnResources::DrawnResources(const Revision& revision) {
  for (const TreePage& page : revision.tree.pages()) addPage(page.dict, page.inherited(Resources_K));
  for (const auto& [name, page] : revision.templatePages) addPage(page, GetInheritedValue(page, Resources_K));
  // addResources() appends the forms, patterns and glyphs it finds to this same list, so the loop
  // goes by index and runs until nothing new comes.
  for (size_t i = 0; i < m_unread.size(); ++i) addResources(CosObj(m_unread[i].resources));
}

bool DrawnResources::lack(Atom category, Atom name) {
  for (const Drawing& drawing : std::exchange(m_unread, {})) read(drawing);
  m_used.clear();
  // Names from content are cut at this length as well, so a longer one is found only when it is
  // cut too.
  const std::string written = std::string(hostCore_AtomGetString(name)).substr(0, kLongestName);
  return (category == Font_K ? m_lackingFonts : m_lackingObjects).contains(written) ||
         std::ranges::any_of(m_unclear, [&](std::string_view unclear) { return mayMean(unclear, written); });
}

void DrawnResources::addPage(CosObj page, CosObj resources) {
  addNodesAbove(page);
  m_unread.push_back({entryOf(page, Contents_K), resources});
  // What the tree hands down and what the page itself inherits may differ. Then the content counts
  // with both, and a name is lacking if either doesn't define it.
  if (const CosObj named = GetInheritedValue(page, Resources_K); named != resources)
    m_unread.push_back({entryOf(page, Contents_K), named});
  for (const CCosObj annot : annotationsOf(page)) {
    for (const CCosObj appearance : membersOf(entryOf(annot, AP_K))) {
      addForm(appearance);
      if (isDict(appearance))
        for (const CCosObj state : membersOf(appearance)) addForm(state);
    }
  }
}

void DrawnResources::addNodesAbove(CosObj page) {
  // A node seen before ends the walk: those above it have been visited already, and parents that
  // lead in a circle stop here too.
  for (CCosObj node = entryOf(page, Parent_K); isDict(node) && m_seenNodes.insert(node).second;
       node = entryOf(node, Parent_K))
    if (const CCosDict resources = entryOf(node, Resources_K); isDict(resources))
      resources.forEach([&](Atom category, CCosObj) { m_categoriesOfNodes.insert(category); });
}

void DrawnResources::addForm(CosObj stream) {
  if (isStream(stream) && m_seenForms.insert(stream).second)
    m_unread.push_back({stream, entryOf(stream, Resources_K)});
}

void DrawnResources::addFont(CCosObj font) {
  if (!m_seenFonts.insert(font).second) return;
  if (!font.isIndirect()) m_directFonts.push_back(font);
  for (const CCosObj glyph : membersOf(entryOf(font, CharProcs_K)))
    m_unread.push_back({glyph, entryOf(font, Resources_K)});
}

void DrawnResources::addResources(CosObj resources) {
  if (!m_seenResources.insert(resources).second) return;
  for (const CCosObj object : membersOf(entryOf(resources, XObject_K)))
    if (!isName(entryOf(object, Subtype_K), Image_K)) addForm(object);
  for (const CCosObj pattern : membersOf(entryOf(resources, Pattern_K))) addForm(pattern);
  for (const CCosObj font : membersOf(entryOf(resources, Font_K))) addFont(font);
  for (const CCosObj state : membersOf(entryOf(resources, ExtGState_K))) {
    addForm(entryOf(entryOf(state, SMask_K), G_K));
    for (const CCosObj font : elementsOf(entryOf(state, Font_K))) addFont(font);
  }
}

void DrawnResources::read(const Drawing& drawing) {
  const CCosObj fonts = entryOf(drawing.resources, Font_K), objects = entryOf(drawing.resources, XObject_K);
  for (const std::string& name : namesIn(drawing.streams)) {
    const Atom key = hostCore_AtomFromString(name.c_str());
    if (!has(fonts, key)) m_lackingFonts.insert(name);
    if (!has(objects, key)) m_lackingObjects.insert(name);
    if (name.find(kUnclear) != name.npos) m_unclear.insert(name);
  }
}

// A name may be cut in two where a stream ends. Some readers join it. Where they get different data, any name
// may be drawn.
const DrawnResources::Names& DrawnResources::namesIn(CosObj streams) {
  const auto [known, isNew] = m_used.try_emplace(streams);
  if (!isNew) return known->second;
  std::string carried;
  for (const CCosObj stream : oneOrMany(streams)) {
    if (!isStream(stream)) continue;
    const std::optional<std::string> content = soundContentOf(stream);
    // A lone # has no certain part for mayMean() to check, so lack() is then true for every name.
    if (!content) known->second.emplace(1, kUnclear);
    carried += content.value_or("");
    for (const auto& [name, times] : countNames(carried)) known->second.insert(name);
    const size_t slash = carried.rfind('/');
    // With "/F" at the end of one stream and "1 12 Tf" in the next, both F and F1 are noted. A
    // character may take three bytes, as in #46, hence the factor.
    carried = slash == carried.npos ? "" : carried.substr(slash, 3 * kLongestName);
  }
  return known->second;
}

}  // namespace modanalysis
