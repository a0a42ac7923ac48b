// Signed fields that stand on a page, while the form doesn't list them. poppler leaves its own out of every
// form that isn't an object by itself, and viewers show their signatures all the same.
#pragma once

#include <optional>
#include <vector>

#include "host/forms/field_tree.h"

namespace host {

class UnlistedFields {
 public:
  explicit UnlistedFields(_t_PDDoc* document) : document_(document) {}

  // Puts those that are still on a page behind the fields of the form.
  void addTo(FieldTree& tree);

 private:
  std::vector<CosObj> search(const FieldTree& tree) const;

  _t_PDDoc* document_;
  std::optional<std::vector<CosObj>> found_;  // once somebody asked: only other programs make them
};

}  // namespace host
