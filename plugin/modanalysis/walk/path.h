// The way from the catalog to an object that the walker reports, and what it tells of where the object
// belongs. Whatever lies behind /Parent or /P doesn't belong to what stands before it, but for the comment of
// a window.
#pragma once

#include <unordered_map>

#include "host/api/auditor.h"
#include "plugin/modanalysis/objects/revision.h"

namespace modanalysis {

enum AnnotClass { kAnnotClassNone, kAnnotClassNonWidget, kAnnotClassWidget };
AnnotClass GetAnnotClass(Atom subtype);

// What a change below an object may belong to.
struct Holder {
  bool isField = false, isWidget = false, isComment = false, isWindow = false, isPage = false;
};

// Of one document. Long ways lead through the same objects again and again.
class Holders {
 public:
  explicit Holders(const Revision& document) : m_document(document) {}
  const Holder& operator[](CosObj object);

 private:
  const Revision& m_document;
  std::unordered_map<CosObj, Holder, CosObjHash> m_known;
};

// Valid during one report.
class Path {
 public:
  struct Container {
    CosObj object;
    u32 position = 0;  // the depth when it is the reported object itself
    bool inWidget = false;
  };

  Path(const Revision& document, Holders& holders, CosObj object, tagAuditorStack* stack);

  // Position 0 is the catalog, depth - 1 holds the object.
  u32 depth() const { return m_depth; }
  // kNoAtom where the way goes on through an array, and outside the path.
  Atom keyAt(u32 position) const;
  CosObj objectAt(u32 position) const;

  // The nearest ones.
  std::optional<Container> GetContainingField() const;
  std::optional<Container> GetContainingNonWidgetAnnot() const;
  std::optional<Container> GetContainingPage() const;

  bool InNamesSubtree() const { return isBelowCatalog(Names_K); }
  bool InEmbeddedFilesSubtree() const;
  bool InPieceInfoSubtree() const;
  bool InQuenformSubtree() const { return isBelowCatalog(QuenForm_K); }
  bool InOutlinesSubtree(bool& viaAction) const;
  bool InStructSubTree() const { return isBelowCatalog(StructTreeRoot_K) || isBelowCatalog(MarkInfo_K); }
  bool InPermsSubTree(bool& viaDocMDP) const;

  // Whether a form XObject lies where one may change: in the form, in an appearance, on a spawned page.
  bool OnFormXObject(bool allowAnnotations) const;
  bool isStreamLength() const;

  // Such as Catalog->Pages->Kids->[0]->Contents->; only the beginning of a long way.
  CQSText AuditorStackCreateScrubberPathStr() const;

 private:
  enum class Finding { kHere, kNowhere, kFurtherUp };
  template <class Test>
  std::optional<Container> searchUpwards(Test test) const;
  bool leadsBack(u32 position) const;
  bool isBelowCatalog(Atom key) const;
  bool leavesThrough(Atom key) const;

  const Revision& m_document;
  Holders& m_holders;
  const CosObj m_object;
  tagAuditorStack* const m_stack;
  const u32 m_depth;
};

}  // namespace modanalysis
