#include "plugin/modanalysis/steps/structure.h"

#include <algorithm>
#include <map>
#include <set>

#include "plugin/modanalysis/objects/time_stamps.h"
#include "plugin/modanalysis/steps/annotations.h"

namespace modanalysis {
namespace {

LAZY_ATOM(ActualText, "ActualText")
LAZY_ATOM(AF, "AF")
LAZY_ATOM(Alt, "Alt")
LAZY_ATOM(ClassMap, "ClassMap")
LAZY_ATOM(Document, "Document")
LAZY_ATOM(IDTree, "IDTree")
LAZY_ATOM(MCID, "MCID")
LAZY_ATOM(Namespaces, "Namespaces")
LAZY_ATOM(Obj, "Obj")
LAZY_ATOM(ParentTree, "ParentTree")
LAZY_ATOM(ParentTreeNextKey, "ParentTreeNextKey")
LAZY_ATOM(RoleMap, "RoleMap")
LAZY_ATOM(StructParent, "StructParent")
LAZY_ATOM(StructParents, "StructParents")

// Pages, annotations and fields hang on elements, but are none.
bool isElement(CosObj object) {
  return std::ranges::any_of(Keys{S_K, ActualText_K, Alt_K, E_K, MCID_K},
                             [&](Atom key) { return has(object, key); });
}

// Such as the summary of a table, or the description of a field. Revision numbers may stand between them.
bool haveText(CosObj attributes) {
  return std::ranges::any_of(oneOrMany(attributes), [](CosObj some) {
    return std::ranges::any_of(membersOf(some), [](CCosObj value) { return value.getType() == kCosString; });
  });
}

bool isSameReference(CosObj now, CosObj before) {
  return isSameObject(now, before) || (isNull(now) && isNull(before));
}

// Readers don't agree on what a real counts.
std::optional<i32> countIn(const CCosInteger& number) {
  return number.getType() == kCosInteger ? std::optional(number.value()) : std::nullopt;
}

// By number. Pages and annotations find their elements there.
using Parents = std::multimap<i32, CCosObj>;
Parents parentsIn(CosObj tree) {
  Parents parents;
  Objects seen;
  for (std::vector<CCosObj> waiting{tree}; !waiting.empty();) {
    const CCosObj node = waiting.back();
    waiting.pop_back();
    if (!seen.insert(node).second) continue;
    const std::vector<CCosObj> kids = elementsOf(entryOf(node, Kids_K)),
                               entries = elementsOf(entryOf(node, Nums_K));
    waiting.insert(waiting.end(), kids.begin(), kids.end());
    for (size_t i = 0; i + 1 < entries.size(); i += 2)
      if (const std::optional<i32> number = countIn(entries[i])) parents.emplace(*number, entries[i + 1]);
  }
  return parents;
}

bool keepParents(Parents parents, const Parents& signedParents) {
  std::erase_if(parents, [&](const auto& entry) { return !signedParents.contains(entry.first); });
  return std::ranges::equal(parents, signedParents, [](const auto& a, const auto& b) {
    return a.first == b.first &&
           std::ranges::equal(oneOrMany(a.second), oneOrMany(b.second), isSameReference);
  });
}

// The pages, each with the numbers that it and its annotations have there.
using Places = std::set<std::pair<CPDFObjID, i32>>;
Places placesIn(const Revision& revision) {
  Places places;
  for (const TreePage& page : revision.tree.pages()) {
    const auto add = [&](CosObj entry) {
      if (const std::optional<i32> number = countIn(entry)) places.emplace(page.dict, *number);
    };
    add(entryOf(page.dict, StructParents_K));
    for (const CCosObj annot : annotationsOf(page.dict)) add(entryOf(annot, StructParent_K));
  }
  return places;
}

class StructureComparison {
 public:
  explicit StructureComparison(Analysis& analysis) : m_analysis(analysis) {}

  bool isSame() {
    const CosObj now = entryOf(m_analysis.current.catalog, StructTreeRoot_K),
                 before = entryOf(m_analysis.revision.catalog, StructTreeRoot_K);
    const Parents parents = parentsIn(entryOf(now, ParentTree_K)),
                  signedParents = parentsIn(entryOf(before, ParentTree_K));
    return keepsSettings(now, before) && keepsKids(entryOf(now, K_K), entryOf(before, K_K)) &&
           keepParents(parents, signedParents) && keepsPlaces(parents, signedParents) &&
           keepsElements(before);
  }

 private:
  // Of the whole tree. Programs add an empty map of roles.
  bool keepsSettings(CosObj now, CosObj before) {
    Comparison& comparison = m_analysis.comparison;
    return isNull(before) ||
           (comparison.CompareDirect(
                now, before, {K_K, ParentTree_K, ParentTreeNextKey_K, IDTree_K, Namespaces_K, RoleMap_K},
                true, Compared::kExact) &&
            comparison.CompareDirect(entryOf(now, RoleMap_K), entryOf(before, RoleMap_K), {}, true,
                                     Compared::kExact));
  }

  // A page that gains one would be spoken with the words of another.
  bool keepsPlaces(const Parents& parents, const Parents& signedParents) {
    if (parents.empty()) return true;
    const Places signedPlaces = placesIn(m_analysis.revision);
    std::set<i32> gained;
    for (const auto& place : placesIn(m_analysis.current))
      if (!signedPlaces.contains(place) || !signedParents.contains(place.second)) gained.insert(place.second);
    return std::ranges::all_of(parents, [&](const auto& entry) {
      return !gained.contains(entry.first) ||
             std::ranges::all_of(oneOrMany(entry.second),
                                 [&](CosObj element) { return isNull(element) || isSilent(element); });
    });
  }

  bool keepsElements(CosObj root) {
    bool areKept = true;
    walkBelow(entryOf(root, K_K), [&](CCosObj object) {
      if (object == root || isStream(object) ||
          (m_analysis.revision.hasOwnStep(object) && !isElement(object)))
        return false;
      areKept = areKept &&
                (!hasChanged(object) || keepsAllButKids(m_analysis.current.counterpartOf(object), object));
      return areKept;
    });
    return areKept;
  }

  bool hasChanged(CosObj object) const {
    const ObjectSets& sets = m_analysis.sets;
    const CPDFObjID id(object);
    return sets.modifiedObjects.contains(id) || sets.deletedObjects.contains(id) ||
           sets.newObjects.contains(id);
  }

  bool keepsAllButKids(CosObj now, CosObj before) {
    if (isArray(before)) return isArray(now) && keepsKids(now, before);
    return isDict(now) && isDict(before) &&
           std::ranges::all_of(entriesOf(now, before), [&](const Entry& entry) {
             if (entry.key == K_K) return keepsKids(entry.now, entry.before);
             const bool isWrapped = entry.key == P_K && isNewDocument(entry.now);
             return isSame(isWrapped ? entryOf(entry.now, P_K) : entry.now, entry.before);
           });
  }

  // By itself, or with a text of the page.
  bool speaks(CosObj element) const {
    const CosObj root = entryOf(m_analysis.current.catalog, StructTreeRoot_K);
    return std::ranges::any_of(Keys{ActualText_K, AF_K, Alt_K, E_K, MCID_K},
                               [&](Atom key) { return has(element, key); }) ||
           haveText(entryOf(element, A_K)) ||
           std::ranges::any_of(oneOrMany(entryOf(element, C_K)), [&](CosObj name) {
             return haveText(entryOf(entryOf(root, ClassMap_K), nameOf(name)));
           });
  }

  // Some programs put one around all elements of a tree that had several at its top.
  bool isNewDocument(CosObj element) const {
    return isName(entryOf(element, S_K), Document_K) && !speaks(element) &&
           m_analysis.sets.newObjects.contains(CPDFObjID(element));
  }

  std::vector<CCosObj> unwrapped(CosObj kids) const {
    const std::vector<CCosObj> all = oneOrMany(kids);
    return all.size() == 1 && isNewDocument(all.front()) ? oneOrMany(entryOf(all.front(), K_K)) : all;
  }

  // The order is that in which they are spoken.
  bool keepsKids(CosObj now, CosObj before) {
    const std::vector<CCosObj> signedKids = oneOrMany(before);
    auto next = signedKids.begin();
    return std::ranges::all_of(unwrapped(now),
                               [&](CCosObj kid) {
                                 if (next == signedKids.end() || !isSame(kid, *next))
                                   return (m_analysis.permissions.allowFormFill || tagsTimeStamps(kid)) &&
                                          isSilent(kid);
                                 ++next;
                                 return true;
                               }) &&
           next == signedKids.end();
  }

  // They may come where an author allows nothing else, and their fields are tagged like others.
  bool tagsTimeStamps(CosObj element) const {
    const std::vector<CCosObj> kids = oneOrMany(entryOf(element, K_K));
    return !kids.empty() && std::ranges::all_of(kids, [](CosObj kid) {
      return isTimeStamp(entryOf(entryOf(kid, Obj_K), V_K));
    });
  }

  // What it refers to is compared by itself.
  bool isSame(CCosObj now, CCosObj before) {
    return now.isIndirect() || before.isIndirect()
               ? isSameReference(now, before)
               : m_analysis.comparison.CompareDirect(now, before, Compared::kOneObject);
  }

  // Where comments may come, they may come with a description.
  bool describesNewComments(CosObj element) const {
    const auto isNewComment = [&](CosObj kid) {
      const CosObj object = entryOf(kid, Obj_K);
      return m_analysis.sets.newObjects.contains(CPDFObjID(object)) && m_analysis.current.pageOf(object) &&
             !CosObjIsWidgetAnnot(object);
    };
    return m_analysis.permissions.allowAnnotations && has(element, K_K) && !has(element, MCID_K) &&
           std::ranges::all_of(oneOrMany(entryOf(element, K_K)), isNewComment);
  }

  // A new element for annotations alone. The text of pages was signed with its elements.
  bool isSilent(CosObj element) {
    for (std::vector<CCosObj> waiting{element}; !waiting.empty();) {
      const CCosObj kid = waiting.back();
      waiting.pop_back();
      const bool isNew = !kid.isIndirect() || m_analysis.sets.newObjects.contains(CPDFObjID(kid));
      if (!isDict(kid) || !isNew || (speaks(kid) && !describesNewComments(kid))) return false;
      if (!m_silent.insert(kid).second) continue;
      const std::vector<CCosObj> kids = oneOrMany(entryOf(kid, K_K));
      waiting.insert(waiting.end(), kids.begin(), kids.end());
    }
    return true;
  }

  Analysis& m_analysis;
  Objects m_silent;
};

}  // namespace

bool CompareStructure(Analysis& analysis) {
  if (StructureComparison(analysis).isSame()) return true;
  analysis.records.AddDocumentChange(DocumentChange::kTags,
                                     entryOf(analysis.current.catalog, StructTreeRoot_K));
  return false;
}

}  // namespace modanalysis
