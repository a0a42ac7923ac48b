// One side of an analysis: a document with its pages, annotations, fields and layers. Each is known by the
// place where it stands, never by its /Type.
#pragma once

#include <unordered_map>

#include "host/api/forms.h"
#include "plugin/foundation/text/text.h"
#include "plugin/modanalysis/objects/page_tree.h"

namespace modanalysis {

// The index of the last page that lists each annotation.
using AnnotPages = std::unordered_map<CosObj, i32, CosObjHash>;
void RecordAnnots(const PageTree& tree, AnnotPages& annotPages);

// For hostQuenForm_DocEnumFields: add the field's dictionary to FieldDicts, or to a set of the same order.
using FieldDicts = miMultiset<CosObj, CosObjLess>;
HostBool RecordPDFieldMulti(CPDField* field, void* fieldDicts);
HostBool RecordPDField(CPDField* field, void* set);

// For hostPDModel_NameTreeEnum: enters the value into a NameMap, where it replaces an earlier one.
using NameMap = miMap<CosObj, CosObj, LexicoGraphicOrder>;
HostBool RBNameTreeEnumProc(CosObj key, CosObj value, void* nameMap);
// Nothing when the document has no such tree.
void enumNameTree(_t_PDDoc* document, Atom tree,
                  Callback<HostBool(CosObj key, CosObj value, void* data)> procedure, void* data);

// The dictionaries in a page's /Annots, and the streams, which some readers take for their dictionaries.
std::vector<CCosObj> annotationsOf(CosObj page);

struct Revision {
  explicit Revision(_t_PDDoc* document);

  // The catalog, the form, pages, annotations and fields are judged by steps of their own.
  bool hasOwnStep(CosObj object) const;
  // What has the number of this object here; the null object for direct ones.
  CCosObj counterpartOf(CosObj indirect) const;
  // -1 for an annotation that no page lists.
  i32 pageIndexOf(CosObj annot) const;
  // Null for such a one.
  const TreePage* pageOf(CosObj annot) const;

  _t_PDDoc* const document;
  const CCosObj catalog, names, form;
  const PageTree tree;
  Objects pages, layers;
  AnnotPages annotPages;
  FieldDicts fieldDicts;  // those above other fields too
  Objects fieldsOnPages;  // the dictionaries of fields that have a widget on a page
  Objects listedFields;   // those that the form names itself; signatures may do without
  miSet<CQSText> fieldNames;
  NameMap templatePages;
};

}  // namespace modanalysis
