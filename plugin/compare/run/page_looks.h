// Digests of all that decides what the pages of a document look like. Pages with the same one needn't be
// drawn or read to know that they are alike; pages with different ones may still be.
#pragma once

#include <optional>

#include "host/api/pdmodel.h"
#include "plugin/compare/run/object_digests.h"

// Empty for what can't be read or lies too deep, which is like nothing else.
using Look = std::optional<Sha256>;
inline bool areAlike(const Look& a, const Look& b) { return a && a == b; }

// Only good as long as the document doesn't change.
class PageLooks {
 public:
  struct Annotation {
    Look look;  // wherever it stands
    _t_QSFixedRect rect;
  };

  explicit PageLooks(_t_PDDoc* document) : m_document(document) {}

  Look ofPage(i32 page);
  // Those that people see but the pixels of the page don't show: viewers make up their appearance.
  std::vector<Annotation> ofUndrawnAnnotations(_t_PDPage* page);

 private:
  Sha256 digestOf(_t_PDPage* page);
  void describeAnnotation(std::string& to, CCosDict annotation, ObjectDigests& entries);
  std::vector<CCosDict> visibleAnnotations(_t_PDPage* page) const;
  bool showsNothing(CCosDict annotation) const;
  CCosDict catalog() const;

  _t_PDDoc* m_document;
  ObjectDigests m_objects;
  ObjectDigests m_looseObjects{ObjectDigests::kLoose};
};
