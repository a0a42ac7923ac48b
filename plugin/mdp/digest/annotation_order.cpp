/*
 * Gives each annotation an identifier, turns it into UTF-8 and sorts by its folded bytes. The
 * identifier comes from the form field, from /NM or from a popup's parent. The ArrayIndexes that
 * callers pass along remembers the arrays already read, so many widgets of one field don't each
 * search its /Kids. A change to the identifiers or to their comparison changes the order of the
 * annotations.
 */
#include "plugin/mdp/digest/annotation_order.h"

#include <algorithm>
#include <compare>
#include <string>

#include "host/api/forms.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/modanalysis/objects/names.h"

namespace {

// Popups may name each other as parents.
constexpr i32 kMostPopupParents = 32;

CQSText textOf(const char* pdfText) {
  CQSText text;
  text.set(pdfText);
  return text;
}

CQSText idOfWidget(CosObj widget, ArrayIndexes& indexes) {
  CPDField* const field = hostQuenForm_FieldFromCosObj(widget);
  CQSText id = textOf(hostQuenForm_FieldGetName(field));
  const CCosDict dict = hostQuenForm_FieldGetCosObj(field);
  // A field that is its own widget has a /Subtype, and its name is enough. Otherwise the place in
  // /Kids tells its widgets apart: the second one of "Total" is "Total.1".
  if (!dict.known(Subtype_K) && dict.known(Kids_K)) {
    id += textOf(".");
    id.appendInt32(indexes.GetArrayIndex(arrayOf(dict, Kids_K), widget));
  }
  return id;
}

// The first source that fits wins, so a popup with its own /NM doesn't ask its parent. Without
// one, below a parent named "n1", it is "n1.0". Popups that name each other in a circle end at
// "Unknown" with 32 times ".0" behind it.
CQSText idOf(CCosDict annotation, ArrayIndexes& indexes, i32 parentsLeft) {
  if (IsValidFieldAnnot(annotation)) return idOfWidget(annotation, indexes);
  if (annotation.get(NM_K).getType() == kCosString) return modanalysis::GetNM(annotation);
  if (parentsLeft > 0 && isName(entryOf(annotation, Subtype_K), Popup_K) && annotation.known(Parent_K))
    return idOf(annotation.get(Parent_K), indexes, parentsLeft - 1) + textOf(".0");
  return textOf("Unknown");
}

std::string utf8Of(const CQSText& text) {
  constexpr i32 kUtf8 = 2;
  const HostBlock<char> bytes = text.getStringCopy(nullptr, CQSText::kUnicode, kUtf8);
  return bytes ? bytes.get() : "";
}

i8 folded(char byte) {
  if (byte == '_' || byte == ':' || byte == '[' || byte == ']') return '/';
  // As signed numbers the bytes of characters outside ASCII are negative and sort in front of all
  // ASCII. "a_1" and "A/1" are equal here.
  return static_cast<i8>(byte >= 'a' && byte <= 'z' ? byte - 'a' + 'A' : byte);
}

struct IdentifiedAnnot {
  std::string id;
  CCosDict annotation;
};

i32 CompareAnnotIDs(const IdentifiedAnnot& a, const IdentifiedAnnot& b) {
  return CompareIDsCaseInsensitive(a.id, b.id);
}

}  // namespace

bool IsValidFieldAnnot(CosObj annotation) {
  return hostPDModel_AnnotIsValid(annotation) && hostPDModel_AnnotGetSubtype(annotation) == Widget_K &&
         hostQuenForm_FieldFromCosObj(annotation);
}

i32 ArrayIndexes::GetArrayIndex(CCosArray array, CosObj object) {
  const auto [indexes, isNew] = m_arrays.try_emplace(array);
  // Only an array that is new to the map is read, so later changes to it go unnoticed. emplace
  // keeps the first index of an object that the array has twice.
  for (i32 i = 0, count = isNew ? array.size() : 0; i < count; ++i) indexes->second.emplace(array.get(i), i);
  const auto found = indexes->second.find(object);
  return found == indexes->second.end() ? -1 : found->second;
}

CQSText GetID(CCosDict annotation, ArrayIndexes& indexes) {
  return idOf(annotation, indexes, kMostPopupParents);
}

i32 CompareIDsCaseInsensitive(std::string_view a, std::string_view b) {
  // An identifier that another one begins with comes first: "N1" is before "N1.0".
  const std::strong_ordering order = std::lexicographical_compare_three_way(
      a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return folded(x) <=> folded(y); });
  return (order > 0) - (order < 0);
}

miVector<CCosDict> annotationsOf(CCosArray annots) {
  miVector<CCosDict> annotations;
  for (i32 i = 0, count = annots.size(); i < count; ++i)
    if (const CCosObj element = annots.get(i); element.getType() == kCosDict) annotations.push_back(element);
  return annotations;
}

miVector<CCosDict> SortAnnots(CCosArray annots, ArrayIndexes& indexes) {
  miVector<IdentifiedAnnot> all;
  // The identifiers are made once, before the sort, and not anew for each comparison.
  for (const CCosDict annotation : annotationsOf(annots))
    all.push_back({utf8Of(GetID(annotation, indexes)), annotation});
  // Several annotations can be "Unknown", and only a stable sort keeps those in the order of the
  // array.
  std::ranges::stable_sort(all, [](const auto& a, const auto& b) { return CompareAnnotIDs(a, b) < 0; });
  miVector<CCosDict> sorted;
  for (const IdentifiedAnnot& one : all) sorted.push_back(one.annotation);
  return sorted;
}
