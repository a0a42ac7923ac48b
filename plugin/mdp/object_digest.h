// Digests of PDF objects by what they mean, not how a file stores them: two objects that say the same have
// the same one, whatever their numbers, the order of their entries, or what is direct and what not.
//
// Signatures hold the long ones. What goes into them, and in which order, can never change.
#pragma once

#include <optional>

#include "host/api/pdmodel.h"
#include "host/api/verane.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/mdp/dictionary_kind.h"
#include "plugin/mdp/hash_record.h"

// Lives on the stack of whoever needs digests, and remembers those of objects that it has met. It is of no
// more use once the host has raised an error in it.
class CVeraneHash {
 public:
  // Of the rules by which the long digests are made. Major version in the high half.
  static constexpr i32 kVersion = 0x10002;

  // Makes quick digests, only for comparisons within one run.
  CVeraneHash() = default;
  // Makes long ones of this document's objects; null for data that has no pages. The procedure answers what
  // is part of them, all without one.
  CVeraneHash(_t_PDDoc* document, Callback<VRSelectiveHashProc> isPart, void* data)
      : m_type(HashType::kMD5), m_document(document), m_isPart(isPart), m_data(data) {}

  // Raises for objects nested too deeply, and error 0x40000007 where a page, an annotation, a field or an
  // action is part of a long digest.
  HashRec HashObj(CosObj object);

  // Boxes, resources, contents, rotation and actions, but no annotations. Quick.
  HashRec HashPageContents(CosObj page);
  // What an annotation does and looks like, but not where it stands. Quick.
  HashRec HashAnnot(CosObj annotation);

 private:
  class Feed;

  bool shouldHash(CosObj object, VRSelectiveHashObjType kind, VRSelectiveHashObjSubType subKind) const;
  bool shouldHash(CCosDict dict, DictionaryKind kind) const;
  void HashObjPriv(CCosObj object, Feed& into);
  HashRec hashContainer(CosType type, CCosObj object);
  HashRec hashDict(CCosDict dict);
  HashRec hashArray(CCosArray array);
  HashRec hashStream(CCosStream stream);
  // By the rules for what the dictionary is in its document; nothing when it is nothing special.
  std::optional<HashRec> hashSpecial(CCosDict dict);

  HashType m_type = HashType::kQuick;
  _t_PDDoc* m_document = nullptr;
  Callback<VRSelectiveHashProc> m_isPart;
  void* m_data = nullptr;
  miMap<CosObj, HashRec, CosObjLess> m_known;
  i32 m_depth = 0;
};
