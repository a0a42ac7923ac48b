// Digests of PDF objects by what they mean, not how a file stores them.
#pragma once

#include "host/api/verane.h"
#include "plugin/foundation/containers.h"
#include "plugin/foundation/cos_object.h"
#include "plugin/mdp/hash_record.h"

// Lives on the stack of whoever needs digests, and remembers those of objects that it has met.
class CVeraneHash {
 public:
  explicit CVeraneHash(_t_PDDoc* document, HashType type = HashType::kQuick);

  // Boxes, resources, contents, rotation and actions, but no annotations.
  void HashPageContents(_t_PDPage* page, void* digest);
  void HashAnnot(CosObj annotation, void* digest);

 private:
  _t_PDDoc* m_document;
  HashType m_type;
};
