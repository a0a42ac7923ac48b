/*
 * Gathers what an analysis needs to know of one document: its pages, layers, annotations, fields
 * and templates, each in a set or map for quick look-up. The constructor reads the page tree first
 * and then fills the rest from it, from the host's form and from the name trees. The look-ups at
 * the end rely on these collections and change nothing.
 */
#include "plugin/modanalysis/objects/revision.h"

#include <algorithm>

#include "plugin/foundation/cos/cos_document.h"
#include "plugin/modanalysis/objects/names.h"

namespace modanalysis {
namespace {

// What is no field, and has no appearance and the subtype of something else, or none. No reader draws that as
// an annotation. An older list of a page leads there, when a program gave the number of a removed comment to
// its next object.
bool isSomethingElse(CosObj annot) {
  static constexpr std::string_view kOthers[] = {
      "Form",         "Image",        "Type0",  "Type1",         "MMType1",  "Type3", "TrueType",
      "CIDFontType0", "CIDFontType2", "Type1C", "CIDFontType0C", "OpenType", "XML"};
  // Any one of these keys is enough to keep the object as an annotation, whatever its subtype.
  if (has(annot, AP_K) || has(annot, FT_K) || has(annot, Kids_K) || has(annot, Parent_K)) return false;
  const CCosObj subtype = entryOf(annot, Subtype_K);
  // A missing subtype makes it something else, but one that is no name does not: such an object
  // stays in the list.
  return isNull(subtype) ||
         (subtype.getType() == kCosName &&
          std::ranges::find(kOthers, hostCore_AtomGetString(nameOf(subtype))) != std::end(kOthers));
}

}  // namespace

void RecordAnnots(const PageTree& tree, AnnotPages& annotPages) {
  i32 index = 0;
  for (const TreePage& page : tree.pages()) {
    // A later page overwrites an earlier one, so an annotation listed by pages 0 and 3 gets 3. The
    // index counts places in the tree, and a page listed twice has two.
    for (const CCosObj annot : annotationsOf(page.dict)) annotPages[annot] = index;
    ++index;
  }
}

HostBool RecordPDFieldMulti(CPDField* field, void* fieldDicts) {
  // The cast is unchecked: the caller must pass a FieldDicts here, and a set without duplicates to
  // RecordPDField.
  static_cast<FieldDicts*>(fieldDicts)->insert(hostQuenForm_FieldGetCosObj(field));
  return 1;
}

HostBool RecordPDField(CPDField* field, void* set) {
  static_cast<miSet<CosObj, CosObjLess>*>(set)->insert(hostQuenForm_FieldGetCosObj(field));
  return 1;
}

HostBool RBNameTreeEnumProc(CosObj key, CosObj value, void* nameMap) {
  (*static_cast<NameMap*>(nameMap))[key] = value;
  return 1;
}

void enumNameTree(_t_PDDoc* document, Atom tree, Callback<HostBool(CosObj, CosObj, void*)> procedure,
                  void* data) {
  const CosObj root = hostPDModel_DocGetNameTree(document, tree);
  if (hostPDModel_NameTreeIsValid(root)) hostPDModel_NameTreeEnum(root, procedure, data);
}

std::vector<CCosObj> annotationsOf(CosObj page) {
  std::vector<CCosObj> annots = elementsOf(entryOf(page, Annots_K));
  // What is dropped here gets no entry in `annotPages` either, so it has no page and no step as an
  // annotation.
  std::erase_if(annots,
                [](CCosObj annot) { return (!isDict(annot) && !isStream(annot)) || isSomethingElse(annot); });
  return annots;
}

// The members are initialised in the order of their declaration, and `names`, `form` and `tree`
// all need `catalog` before them.
Revision::Revision(_t_PDDoc* document)
    : document(document),
      catalog(CCosDoc(hostPDModel_DocGetCosDoc(document)).getRoot()),
      names(entryOf(catalog, Names_K)),
      form(entryOf(catalog, QuenForm_K)),
      tree(catalog) {
  for (const TreePage& page : tree.pages()) pages.insert(page.dict);
  for (const CCosObj layer : elementsOf(entryOf(entryOf(catalog, OCProperties_K), OCGs_K)))
    if (isDict(layer)) layers.insert(layer);

  hostQuenForm_DocEnumFields(document, 0, 0, RecordPDFieldMulti, &fieldDicts);
  // The names are read from the dictionaries just gathered, so the enumeration has to come first.
  for (const CosObj field : fieldDicts) fieldNames.insert(fieldNameOf(field));
  for (const CCosObj field : elementsOf(entryOf(form, Fields_K))) listedFields.insert(field);
  RecordAnnots(tree, annotPages);
  // The map has each annotation once, however many pages list it.
  for (const auto& [annot, page] : annotPages)
    if (isName(entryOf(annot, Subtype_K), Widget_K))
      fieldsOnPages.insert(hostQuenForm_FieldGetCosObj(hostQuenForm_FieldFromCosObj(annot)));

  enumNameTree(document, Templates_K, RBNameTreeEnumProc, &templatePages);
  // Both trees fill the same map, so where a name stands in both, the object from this second one
  // remains.
  enumNameTree(document, Pages_K, RBNameTreeEnumProc, &templatePages);
}

bool Revision::hasOwnStep(CosObj object) const {
  // Walks that ask this stop at such objects, which keeps one step from judging what belongs to
  // another.
  return object == catalog || object == form || pages.contains(object) || tree.nodes().contains(object) ||
         annotPages.contains(object) || fieldDicts.contains(object);
}

CCosObj Revision::counterpartOf(CosObj indirect) const {
  const u32 number = CPDFObjID(indirect).objectNumber;
  // The object may come from the other revision, as only its number is used. The generation isn't
  // compared, so what is found can be a different object under a reused number; isSameObject
  // tells.
  return number == 0 ? CCosObj() : hostCoreTool_CosDocGetObjByID(catalog.getCosDoc(), number);
}

i32 Revision::pageIndexOf(CosObj annot) const {
  const auto found = annotPages.find(annot);
  return found == annotPages.end() ? -1 : found->second;
}

const TreePage* Revision::pageOf(CosObj annot) const {
  const i32 index = pageIndexOf(annot);
  // The pointer leads into this revision's own tree and is good only as long as the revision
  // lives.
  return index < 0 ? nullptr : &tree.pages()[static_cast<size_t>(index)];
}

}  // namespace modanalysis
