/*
 * Sorts a dictionary into the kinds that digests tell apart. kindOf asks a row of tests from the
 * most specific to the most general and takes the first that fits. The tests use /Type where there
 * is one, and otherwise the entries that are typical of a kind, the document's form or the set of
 * templates.
 */
#include "plugin/mdp/digest/dictionary_kind.h"

#include <algorithm>
#include <span>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/mdp/digest/annotation_order.h"
#include "plugin/mdp/digest/entries.h"

namespace {

// Ink is in lower case: digests in signed documents were made so.
constinit CLazyAtom* const kAnnotations[] = {
    &Text_K,      &Link_K,           &FreeText_K, &Line_K,      &Square_K,      &Circle_K,
    &Highlight_K, &Underline_K,      &Squiggly_K, &StrikeOut_K, &Stamp_K,       &ink_K,
    &Popup_K,     &FileAttachment_K, &Sound_K,    &Movie_K,     &PrinterMark_K, &TrapNet_K,
    &Screen_K,    &Polygon_K,        &Polyline_K, &Caret_K};
// Looked up by /S, and only for dictionaries without a /Type. Sound and Movie are also in the list
// above, but there it is /Subtype that has to name them.
constinit CLazyAtom* const kActions[] = {&Text_K,       &GoTo_K,       &GoToR_K,       &Launch_K,
                                         &Thread_K,     &URI_K,        &Sound_K,       &Movie_K,
                                         &Hide_K,       &Named_K,      &SubmitForm_K,  &ResetForm_K,
                                         &ImportData_K, &JavaScript_K, &SetOCGState_K, &Rendition_K};

bool isType(CCosDict dict, Atom type) { return isName(dict.get(Type_K), type); }

// By its type, or without one by an entry that says what kind of it this is.
bool isA(CCosDict dict, Atom type, Atom key, std::span<CLazyAtom* const> kinds) {
  // A /Type decides alone: with another one the dictionary isn't of this kind, whatever its
  // /Subtype or /S says.
  if (dict.known(Type_K)) return isType(dict, type);
  const CCosObj kind = dict.get(key);
  return std::ranges::any_of(kinds, [&](CLazyAtom* one) { return isName(kind, *one); });
}

// It has to be the dictionary that the form in this document's catalog has as its /DR, since
// nothing in the dictionary itself tells.
bool DictIsQuenFormResource(CCosDict dict, _t_PDDoc* document) {
  const CCosDict catalog = CCosDoc(hostPDModel_DocGetCosDoc(document)).getRoot();
  return entryOf(entryOf(catalog, QuenForm_K), DR_K) == dict;
}

bool DictIsField(CCosDict dict) {
  // Cheap checks come first, so the form is asked only about dictionaries that can be widgets. An
  // error while asking means no field.
  if ((dict.known(Type_K) && !isType(dict, Annot_K)) || !dict.known(Subtype_K)) return false;
  return guard([&] { return IsValidFieldAnnot(dict); }, fail(false));
}

bool DictIsRendObj(CCosDict dict) { return isName(dict.get(S_K), MR_K) || isName(dict.get(S_K), SR_K); }

}  // namespace

// The order matters where several tests fit. The widget of a field is an annotation too, and would
// be kAnnotation if that were asked first. A dictionary of /Type /Action stays an action even if
// its /S is /MR, because renditions are asked for last.
DictionaryKind kindOf(CCosDict dict, _t_PDDoc* document, const TemplateSet& templates) {
  if (isType(dict, Catalog_K)) return DictionaryKind::kCatalog;
  if (isType(dict, Page_K)) return DictionaryKind::kPage;
  if (templates.contains(dict)) return DictionaryKind::kTemplate;
  if (DictIsQuenFormResource(dict, document)) return DictionaryKind::kFormResources;
  if (DictIsField(dict)) return DictionaryKind::kField;
  if (isA(dict, Annot_K, Subtype_K, kAnnotations)) return DictionaryKind::kAnnotation;
  if (isA(dict, Action_K, S_K, kActions)) return DictionaryKind::kAction;
  if (DictIsRendObj(dict)) return DictionaryKind::kRendition;
  return DictionaryKind::kPlain;
}
