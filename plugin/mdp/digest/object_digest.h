// Digests of PDF objects and whole documents by what they mean, not how a file stores them: two that say the
// same have the same one, whatever their numbers, the order of their entries, or what is direct and what not.
//
// Signatures hold the MD5 ones. What goes into them, and in which order, can never change.
#pragma once

#include <initializer_list>
#include <optional>

#include "host/api/pdmodel.h"
#include "host/api/verane.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/mdp/digest/annotation_order.h"
#include "plugin/mdp/digest/dictionary_kind.h"
#include "plugin/mdp/digest/digest_feed.h"

struct _t_WordAccess;

// Lives on the stack of whoever needs digests, and remembers those of the objects that it has met: it doesn't
// see their later changes, and is of no more use once an error has left it. It changes no document.
//
// MD5 digests raise for objects nested too deeply; quick ones leave those out.
class CVeraneHash {
 public:
  // Without a document, as for forms data, no dictionary has rules of its own, and HashObj is all there is.
  // The procedure answers what is part of a digest; without one everything is.
  CVeraneHash(_t_PDDoc* document, HashType type, Callback<VRSelectiveHashProc> isPart = nullptr,
              void* data = nullptr);

  HashRec HashObj(CosObj object);
  // Of the catalog's protected entries, the information, the XFA template, pages with their annotations and
  // fields, templates, embedded files and scripts. Raises when an annotation of a template has an invalid
  // action.
  HashRec HashPDDoc();
  // Boxes, resources, contents, rotation and actions, but no annotations.
  HashRec HashPageContents(_t_PDPage* page);
  // What an annotation does, but not where it stands. Appearances count in quick digests, and for stamps.
  HashRec HashAnnot(CCosDict annotation);
  // A field with all its widgets.
  HashRec HashField(CPDField* field);

  // From now on the document's templates and named pages count as the forms that are made of them, wherever
  // an object refers to one.
  void LoadTemplates();

  // Of the rules by which the MD5 digests are made. Major version in the high half.
  static constexpr i32 kVersion = 0x10002;
  static void GetVersion(u32* version, u32* again) { *version = *again = kVersion; }
  static bool IsVersionSupported(i32 version) { return version == kVersion; }
  // Whether this is the code of an error that digests raise themselves.
  static bool IsYourError(i32 code);

  // --- words, for comparisons within one run (library/word_hash.h); either may be null ---

  struct CPDWord;
  static void HashPDWord(_t_PDWordFinder* finder, _t_PDWord* word, u32* textHash, u32* styleHash);
  static void HashPDWord(_t_WordAccess* access, _t_PDWord* word, u32* textHash, u32* styleHash);
  static u32 HashHash(u32 a, u32 b);

 private:
  // --- any object (object_digest.cpp) ---

  bool ShouldHash(CosObj object, VRSelectiveHashObjType kind, VRSelectiveHashObjSubType subKind) const;
  void HashObjPriv(CosObj object, DigestFeed& into);
  // Of anything but an array or a plain dictionary.
  void hashOther(CCosObj object, DictionaryKind kind, DigestFeed& into);
  // Of those keys that the dictionary has, without the keys.
  void hashValues(CCosDict dict, std::initializer_list<Atom> keys, DigestFeed& into);
  HashRec HashDict(CCosDict dict, DictionaryKind kind);
  HashRec HashStream(CCosStream stream);
  // The keys and values of a dictionary, or the elements of an array under no key.
  miVector<std::pair<CCosObj, CCosObj>> membersOf(CCosObj container) const;
  bool isSelected(CCosDict dict, DictionaryKind kind) const;
  HashRec hashPageOf(CCosDict page);
  // Whether the walk may go one step further down; m_depth is the caller's to count.
  bool mayGoDeeper() const;

  std::optional<HashRec> IsHashed(CosObj object) const;
  HashRec AddCosObjHash(CosObj object, const HashRec& digest);

  // The digest of what fill(DigestFeed&) feeds.
  template <class Fill>
  HashRec digestOf(Fill fill) const {
    DigestFeed feed(m_type);
    fill(feed);
    return feed.finish();
  }
  // The same, made once for the object. Where the object is met inside itself, it counts as zeros.
  template <class Fill>
  HashRec digestOnce(CosObj object, Fill fill) {
    const auto [known, isNew] = m_known.try_emplace(object, m_type);
    if (isNew) known->second = digestOf(fill);
    return known->second;
  }
  // Made once too, for a digest that the object's own digest is a part of, and then replaces.
  template <class Fill>
  HashRec digestAround(CosObj object, Fill fill) {
    const std::optional<HashRec> known = IsHashed(object);
    return known ? *known : AddCosObjHash(object, digestOf(fill));
  }

  // --- the document (document_digest.cpp) ---

  HashRec HashCatalog();
  HashRec HashDocInfo();
  HashRec HashXFATemplate();
  HashRec HashTemplates();
  HashRec HashTemplate(CosObj name, CCosDict page);
  HashRec HashTemplateContents(CosObj page);
  HashRec HashEmbeddedFiles();
  HashRec HashNamedJavaScripts();
  HashRec hashNameTree(Atom tree, VRSelectiveHashObjType kind);
  bool isXFASelected() const;

  // --- pages and annotations (page_digest.cpp) ---

  using AnnotDigests = miMap<CosObj, HashRec, CosObjLess>;
  void hashPage(_t_PDPage* page, DigestFeed& into);
  void hashSortedAnnots(CCosArray annots, DigestFeed& into);
  AnnotDigests HashAnnots(CCosArray annots);
  void hashAppearance(CCosDict annotation, DigestFeed& into);

  // --- fields (field_digest.cpp) ---

  HashRec HashFieldAnnot(CosObj widget);
  HashRec HashQuenFormResource(CCosDict resources);

  // --- actions (action_digest.cpp) ---

  HashRec HashAction(CCosDict action);
  HashRec HashAdditionalAction(CCosDict triggers);
  HashRec HashRendObj(CCosDict rendition);
  void HashMediaClipData(CCosDict rendition, DigestFeed& into);

  _t_PDDoc* const m_document;
  const HashType m_type;
  const Callback<VRSelectiveHashProc> m_isPart;
  void* const m_data;
  const bool m_hasXFA;
  miMap<CosObj, HashRec, CosObjLess> m_known;
  ArrayIndexes m_indexes;
  TemplateSet m_templates;
  i32 m_depth = 0;
};
