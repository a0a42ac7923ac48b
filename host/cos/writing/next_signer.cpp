#include "host/cos/writing/next_signer.h"

#include <string_view>
#include <vector>

#include "host/cos/form_entry.h"
#include "host/cos/parser.h"

namespace host::cos {
namespace {

// A visible signature may go on any page. In an object stream a page takes some 200 bytes less, which makes a
// difference only where there are many.
constexpr i32 kFewPages = 100;

}  // namespace

NextSigner::NextSigner(_t_CosDoc& doc) : objects_(doc.objects) {
  const Slot pages = objects_.value(doc.root(), "Pages");
  mayTakeAnyPage_ = objects_.integer(pages, "Count").value_or(0) <= kFewPages;
  if (mayTakeAnyPage_) return;
  addEndsOf(pages);
  addPagesOf(objects_.value(objects_.value(doc.root(), kFormEntry), "Fields"));
}

// An invisible signature goes on the first page, and most visible ones on the last.
void NextSigner::addEndsOf(Slot pages) {
  constexpr int kDeepest = 100;
  for (const bool isFirst : {true, false}) {
    Slot node = pages;
    for (int depth = 0; depth < kDeepest; ++depth) {
      const Array* const kids = objects_[objects_.value(node, "Kids")].as<Array>();
      if (!kids || kids->items.empty()) break;
      node = isFirst ? kids->items.front() : kids->items.back();
    }
    add(node);
  }
}

void NextSigner::addPagesOf(Slot fields) {
  std::unordered_set<Slot> seen;
  for (std::vector<Slot> lists{fields}; !lists.empty();) {
    const Slot list = lists.back();
    lists.pop_back();
    const Array* const array = objects_[list].as<Array>();
    if (!array || !seen.insert(list).second) continue;
    for (const Slot field : array->items) {
      add(objects_.value(field, "P"));
      lists.push_back(objects_.value(field, "Kids"));
    }
  }
}

bool NextSigner::mayChange(u32 number, const PlainObject& object) {
  const std::string_view type = object.entry("/Type");
  if (!wanted_.contains(number) && type != "/Catalog" && object.entry("/FT") != "/Sig" &&
      !(type == "/Page" && mayTakeAnyPage_))
    return false;
  for (const std::string_view key : {"/AcroForm", "/Fields", "/Annots"})
    if (const std::optional<i64> referred = Scanner(object.entry(key)).integer())
      wanted_.insert(static_cast<u32>(*referred));
  return true;
}

}  // namespace host::cos
