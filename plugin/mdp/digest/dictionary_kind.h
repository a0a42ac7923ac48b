// What a dictionary is in its document. Digests treat these by rules of their own.
#pragma once

#include "host/api/pdmodel.h"
#include "plugin/foundation/cos/cos_object.h"

enum class DictionaryKind {
  kPlain,
  kCatalog,
  kPage,
  kTemplate,
  kFormResources,
  kField,
  kAnnotation,
  kAction,
  kRendition
};

using TemplateSet = miSet<CosObj, CosObjLess>;

// By its entries: dictionaries that only look like one of these count too.
DictionaryKind kindOf(CCosDict dict, _t_PDDoc* document, const TemplateSet& templates);
