// Layers: what of a document a viewer leaves out when it opens it, by the document's default configuration.
#pragma once

#include <unordered_set>

#include "host/api/cos.h"

namespace host {

class Layers {
 public:
  explicit Layers(_t_CosDoc* document);

  // For the /OC of a comment or a form, or the properties of a stretch of content: a layer, or what tells on
  // which layers that turns. Whatever names no layer of the document is shown.
  bool show(CosObj membership) const;
  // Whether contents with these resources may have stretches that aren't shown.
  bool hideSomeOf(CosObj resources) const;

 private:
  bool satisfy(CosObj expression, int& left) const;
  bool satisfyPolicy(CosObj membership) const;

  std::unordered_set<u64> shown_, hidden_;
};

}  // namespace host
