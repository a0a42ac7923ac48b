// The order in which the annotations of a page enter a digest: by identifiers that stay the same when /Annots
// is rearranged.
#pragma once

#include <string_view>

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/text.h"

// Whether it is the widget of a field that the form has.
bool IsValidFieldAnnot(CosObj annotation);

// Finds objects in arrays, and reads each array only once.
class ArrayIndexes {
 public:
  // Of the first element that is this very object; -1 when there is none.
  i32 GetArrayIndex(CCosArray array, CosObj object);

 private:
  using Indexes = miMap<CosObj, i32, CosObjLess>;
  miMap<CosObj, Indexes, CosObjLess> m_arrays;
};

// The name of a widget's field, with ".n" for the n-th of its separate widgets; else /NM; for a popup that of
// its parent and ".0"; else "Unknown".
CQSText GetID(CCosDict annotation, ArrayIndexes& indexes);

// -1, 0 or 1, by signed bytes. ASCII letters have no case, and _ : [ ] all count as a slash.
i32 CompareIDsCaseInsensitive(std::string_view a, std::string_view b);

// The dictionaries among the elements, in the order of the array.
miVector<CCosDict> annotationsOf(CCosArray annots);
// The same by their identifiers. Those with equal ones stay in the order of the array.
miVector<CCosDict> SortAnnots(CCosArray annots, ArrayIndexes& indexes);
