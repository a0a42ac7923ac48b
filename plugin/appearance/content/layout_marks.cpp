// The writer's operators for marked content.
#include "plugin/appearance/content/layout.h"
#include "plugin/foundation/base/atoms.h"

// addTag must run first, because operands precede their operator. Its answer then picks the
// operator that takes properties or the one that doesn't.
void CLayout::mcPoint(Atom tag, CosObj properties, bool inlineProperties) {
  addOperator(addTag(tag, properties, inlineProperties) ? "DP" : "MP");
}

void CLayout::mcSequence(Atom tag, CosObj properties, bool inlineProperties) {
  if (tag == kNoAtom)
    addOperator("EMC");
  else
    addOperator(addTag(tag, properties, inlineProperties) ? "BDC" : "BMC ");
}

// Answers whether properties stand behind the tag.
bool CLayout::addTag(Atom tag, CosObj properties, bool inlineProperties) {
  addName(tag);
  if (hostCos_ObjGetType(properties) != kCosDict) return false;
  if (inlineProperties) {
    addDict(properties);
  } else {
    const Atom key = generateResourceName(Properties_K, "P");
    addName(key);
    // The tag is stored as the resource's name and the generated name as its key, and
    // createResources prefers the key for the entry.
    addResource(Properties_K, tag, key, properties);
  }
  return true;
}
