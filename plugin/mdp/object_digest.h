// Digests of PDF objects by what they mean, not how a file stores them: two revisions of an object are equal
// when their digests are. Only for comparisons within one run.
#pragma once

#include "host/api/pdmodel.h"
#include "plugin/foundation/containers.h"
#include "plugin/foundation/cos_object.h"
#include "plugin/mdp/hash_record.h"

// Lives on the stack of whoever needs digests, and remembers those of objects that it has met.
class CVeraneHash {
 public:
  // Boxes, resources, contents, rotation and actions, but no annotations.
  HashRec HashPageContents(CosObj page);
  // What an annotation does and looks like, but not where it stands.
  HashRec HashAnnot(CosObj annotation);

 private:
  void HashObjPriv(CCosObj object, HashRec& into);
  HashRec hashComposite(CCosObj object);
  HashRec hashEntries(CCosDict dict);
  HashRec hashElements(CCosArray array);
  HashRec hashStream(CCosStream stream);

  miMap<CosObj, HashRec, CosObjLess> m_known;
  i32 m_depth = 0;
};
